import type {Runtime} from './runtime';

/** Some of the runtime's operations. A file holds those of one kind, and `runtime.ts` joins them. */
export const operations = <Operations>(table: Operations & ThisType<Runtime>): Operations => table;
