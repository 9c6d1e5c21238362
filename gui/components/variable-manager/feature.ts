/*
 * Offers one command that opens or closes the variable window, and puts the same toggle on
 * `window` while the feature runs, so code without access to the editor can call it.
 */
import {Variable} from 'lucide-react';
import type {Editor} from '../../commands/command';
import type {Feature} from '../../features';
import {closeModal, openModal} from '../../reducers/modals';

const toggle = ({store}: Editor): void => {
  const isOpen = store.getState().scratchGui.modals.variableManagerModal;
  store.dispatch(isOpen ? closeModal('variableManagerModal') : openModal('variableManagerModal'));
};

export const variableManager: Feature = {
  commands: [
    {
      id: 'variableManager',
      key: 'Ctrl+Shift+V',
      menu: ['tools', 2, 2],
      icon: Variable,
      label: {id: 'zp.menuBar.variableManager', defaultMessage: 'Variable Manager'},
      run: toggle
    }
  ],
  windows: {variableManagerModal: () => import('./window')},
  /** Addons and other tools know the window by this name. */
  start(editor) {
    const own = (): void => toggle(editor);
    const page = window as {__vantelleVariableManagerToggle?: () => void};
    page.__vantelleVariableManagerToggle = own;
    return () => {
      // Another start may have put its own function here since; only the one set by this start is
      // removed.
      if (page.__vantelleVariableManagerToggle === own) delete page.__vantelleVariableManagerToggle;
    };
  }
};
