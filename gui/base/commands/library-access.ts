import {openModal, type ModalId} from '../reducers/modals';
import type {Command} from './command';

/** What a command does that opens a library; `action` is its name in the list of shortcuts. */
export const libraryAccess = (modal: ModalId, action: string): Pick<Command, 'category' | 'action' | 'run'> => ({
  category: 'libraryAccess',
  action: ['redux', action],
  run: ({store}) => store.dispatch(openModal(modal))
});
