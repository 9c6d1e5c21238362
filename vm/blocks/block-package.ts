import type {BlockUtility} from '../engine/block-utility';
import type {Runtime} from '../engine/runtime';

export type BlockArguments = Record<string, any>;
/** Answers a value, nothing, or something with a `then` operation, on which the thread waits. */
export type BlockFunction = (args: BlockArguments, util: BlockUtility) => any;
export interface HatInfo {
  edgeActivated?: boolean;
  restartExistingThreads?: boolean;
}
export interface MonitoredBlock {
  isSpriteSpecific?: boolean;
  getId: (targetId: string | null, fields: Record<string, any>) => string;
}

/** The blocks of one category. Made once for each runtime and kept as its property "ext_" and the package's key. */
export interface BlockPackage {
  getPrimitives?(): Record<string, BlockFunction>;
  getHats?(): Record<string, HatInfo>;
  getMonitored?(): Record<string, MonitoredBlock>;
}
export type BlockPackageClass = new (runtime: Runtime) => BlockPackage;
