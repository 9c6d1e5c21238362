/*
 * Hands one workbench down through React context and renders a component again when the part of
 * the state it selects changes.
 */
import {createContext, useContext, useSyncExternalStore} from 'react';
import type {Workbench, WorkbenchState} from './workbench';

const Context = createContext<Workbench | null>(null);
export const WorkbenchProvider = Context.Provider;

export const useWorkbench = (): Workbench => useContext(Context)!;

/** Part of what is shown. The component follows it. */
export function useBench<T>(select: (state: WorkbenchState) => T): T {
  const workbench = useWorkbench();
  // `select` must return the same reference while the state is unchanged; a new object on each
  // call would make React render without end.
  return useSyncExternalStore(workbench.subscribe, () => select(workbench.state));
}
