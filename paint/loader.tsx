import {lazy} from 'react';
import type {PaintState} from './state/types';

const COSTUMES_TAB = 1;

let reducer: ((state: PaintState | undefined, action: {type: string}) => PaintState) | undefined;
let wasOpened = false;
let loading: Promise<typeof import('./index')> | undefined;

/** Fetches the editor's code. Call it while the page idles, so that the costumes tab shows the editor at once. */
export const loadPaintEditor = (): Promise<typeof import('./index')> =>
  (loading ??= import('./index').then(module => {
    reducer = module.ScratchPaintReducer;
    return module;
  }));

/** The paint editor. Suspends until its code is there and the store has its slice. */
export const PaintEditor = lazy(loadPaintEditor);

/** Await it before the project is saved: then every costume has what was drawn on it. */
export const finishEdits = async (): Promise<void> => (await loading)?.finishEdits();

/** The slice `scratchPaint`: an empty record until the costumes tab was opened and the code for it is there. */
export function ScratchPaintReducer(
  state: PaintState | object = {},
  action: {type: string; activeTabIndex?: number}
): object {
  wasOpened ||= action.type === 'scratch-gui/navigation/ACTIVATE_TAB' && action.activeTabIndex === COSTUMES_TAB;
  return wasOpened && reducer ? reducer(state as PaintState, action) : state;
}
