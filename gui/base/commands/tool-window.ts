import type {Stop} from '../../../common/event-emitter';
import {WindowManager} from '../../../ui/windows/window-manager';
import {closeModal, openModal, type ModalId} from '../reducers/modals';
import type {Command, Editor} from './command';

type Toggles = Record<string, (() => void) | null | undefined>;
const toggles = globalThis as unknown as Toggles;

/** The page's function of this name opens and closes a window, until the answer is called. */
export function publishToggle(name: string, toggle: () => void): Stop {
  toggles[name] = toggle;
  return () => {
    if (toggles[name] === toggle) toggles[name] = null;
  };
}

/** A command for a window that is there only while its function is published. */
export const byToggle = (name: string): Pick<Command, 'isOffered' | 'run'> => ({
  isOffered: () => Boolean(toggles[name]),
  run: () => toggles[name]?.()
});

/**
 * Opens and closes a window of the editor: `run` for its command, `start` for addons and others who know the global. One
 * that lies behind another comes to the front.
 */
export function toolWindow(id: ModalId, global: string, windowId: string = id) {
  const run = ({store}: Editor): void => {
    const isSeen = store.getState().scratchGui.modals[id] && WindowManager.getTopWindow()?.id === windowId;
    store.dispatch(isSeen ? closeModal(id) : openModal(id));
  };
  return {run, start: (editor: Editor): Stop => publishToggle(global, () => run(editor))};
}
