import type {Runtime} from '../platform/desktop-runtime';

let current: Runtime | undefined;

export function useDesktop(runtime: Runtime): void {
  current = runtime;
}

/** Windows, dialogs and the rest of the system. Not there yet while modules load. */
export function desktop(): Runtime {
  if (!current) throw new Error('The desktop runtime has not started');
  return current;
}

/** As three numbers, so that versions compare. */
export function runtimeVersion(): string {
  return /\d+(\.\d+){0,2}/.exec(current?.browserVersion ?? '')?.[0] ?? 'unknown';
}
