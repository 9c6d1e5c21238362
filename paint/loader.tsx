import type {PaintState} from './state/types';
import {lazyComponent} from '../ui/controls/lazy-component';

const COSTUMES_TAB = 1;

let reducer: ((state: PaintState | undefined, action: {type: string}) => PaintState) | undefined;
let wasOpened = false;
let loading: Promise<typeof import('./index')> | undefined;

const load = (): Promise<typeof import('./index')> =>
  (loading ??= import('./index').then(
    module => {
      reducer = module.ScratchPaintReducer;
      return module;
    },
    error => {
      loading = undefined;
      throw error;
    }
  ));

/** The paint editor. Preload it while the page idles, so that the costumes tab shows it at once. */
export const PaintEditor = lazyComponent(load);

/** Await it before the project is saved: then every costume has what was drawn on it. */
export const finishEdits = async (): Promise<void> => (await loading)?.finishEdits();

/** Ends a stroke or the like that is under way, where its costume is about to go. */
export const endGestures = async (): Promise<void> => (await loading)?.endGestures();

/** Whether a stroke or the like is under way. */
export const isDrawing = async (): Promise<boolean> => (await loading)?.isDrawing() ?? false;

/** The slice `scratchPaint`: an empty record until the costumes tab was opened and the code for it is there. */
export function ScratchPaintReducer(
  state: PaintState | object = {},
  action: {type: string; activeTabIndex?: number}
): object {
  wasOpened ||= action.type === 'scratch-gui/navigation/ACTIVATE_TAB' && action.activeTabIndex === COSTUMES_TAB;
  return wasOpened && reducer ? reducer(state as PaintState, action) : state;
}
