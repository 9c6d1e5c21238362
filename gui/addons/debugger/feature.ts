import {Bug} from 'lucide-react';
import type {Command} from '../../commands/command';
import type {Feature} from '../../features';
import {closeModal, openModal} from '../../reducers/modals';
import {getDebuggerController} from './controller';
import {installThreadGlow} from './glow';

const WINDOW = 'debuggerModal';

const toggleWindow: Command = {
  id: 'debugger',
  menu: ['tools', 2, 1],
  icon: Bug,
  label: {id: 'zp.menuBar.debugger', defaultMessage: 'Debugger'},
  run: ({store}) => store.dispatch(store.getState().scratchGui.modals[WINDOW] ? closeModal(WINDOW) : openModal(WINDOW))
};

type Toggling = Window & {__oveltDebuggerToggle?: (() => void) | null};

export const debuggerFeature: Feature = {
  commands: [toggleWindow],
  windows: {[WINDOW]: () => import('./window/debugger-window')},
  start(editor) {
    installThreadGlow(getDebuggerController(editor.vm));
    const page: Toggling = window;
    const toggle = (): void => void toggleWindow.run(editor);
    page.__oveltDebuggerToggle = toggle;
    return () => {
      if (page.__oveltDebuggerToggle === toggle) page.__oveltDebuggerToggle = null;
    };
  }
};
