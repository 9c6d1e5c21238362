/*
 * Lists the commands that start and stop the project and that duplicate or delete the sprite being
 * edited, with the backpack and stage full screen beside them. Most hand over to the vm or to an
 * operation at once. Deleting is the exception: it may first wait for an answer from the user.
 */
import {defineMessages} from 'react-intl';
import {pageText} from '../../../ui/locales/page-text';
import {confirmDeletion, whileEdited} from '../../base/dialogs/simple-dialogs';
import {settingsStore} from '../../base/addon-settings/settings-store';
import {deleteSprite} from '../../panes/sprites/delete-sprite';
import type {Command, Editor} from '../../base/commands/command';
import {byOperation} from '../../base/commands/operations';

const messages = defineMessages({
  deleteTitle: {id: 'shortcut.deleteSprite', defaultMessage: 'Delete Sprite'},
  deleteSprite: {
    id: 'shortcut.deleteSprite.confirm',
    defaultMessage: 'Are you sure you want to delete this sprite?',
    description: 'Question before the shortcut deletes a sprite'
  }
});

/**
 * False for the stage and also when there is no editing target, since undefined is not false. The
 * commands that use editingTarget with an exclamation mark rely on this as their isEnabled.
 */
const isSpriteShown = ({vm}: Editor): boolean => vm.editingTarget?.isStage === false;

async function askToDelete({vm, store}: Editor): Promise<void> {
  // With the addon every deletion is asked about, and none twice.
  const isAsked = settingsStore.getAddonEnabled('remove-sprite-confirm');
  // Looked up at the time of asking and not when the module loads, so the question is in the
  // language then in use.
  const [title, question] = [messages.deleteTitle, messages.deleteSprite].map(message => pageText(message));
  // Taken before anything is awaited, so the sprite that was asked about is the one deleted, even
  // if another is selected meanwhile.
  const {id} = vm.editingTarget!;
  // With the addon on, the left side is false and the dialog here never opens; otherwise a refusal
  // ends the function before deleteSprite.
  if (!isAsked && !(await confirmDeletion(title, question, whileEdited(vm)))) return;
  await deleteSprite(vm, store, id);
}

/** What runs the project, and what adds to it and takes from it. */
export const projectCommands: Command[] = [
  {
    id: 'greenFlag',
    key: 'Ctrl+Enter',
    category: 'projectControls',
    action: ['vm', 'greenFlag'],
    label: {id: 'shortcut.greenFlag', defaultMessage: 'Start Project (Green Flag)'},
    searchId: 'green-flag',
    keywords: ['run', 'start', 'play', 'flag', 'go'],
    run: ({vm}) => vm.greenFlag()
  },
  {
    id: 'stopAll',
    key: 'Ctrl+Shift+Enter',
    category: 'projectControls',
    action: ['vm', 'stopAll'],
    label: {id: 'shortcut.stopAll', defaultMessage: 'Stop All'},
    searchId: 'stop',
    keywords: ['halt', 'end', 'stop all'],
    run: ({vm}) => vm.stopAll()
  },
  {
    id: 'duplicateSprite',
    key: 'Ctrl+Shift+D',
    category: 'spriteManagement',
    action: ['vm', 'duplicateSprite'],
    label: {id: 'shortcut.duplicateSprite', defaultMessage: 'Duplicate Sprite'},
    isEnabled: isSpriteShown,
    run: ({vm}) => vm.duplicateSprite(vm.editingTarget!.id)
  },
  {
    id: 'toggleBackpack',
    key: 'Ctrl+Shift+B',
    category: 'view',
    action: ['callback', 'toggleBackpack'],
    ...byOperation('toggleBackpack'),
    label: {id: 'shortcut.toggleBackpack', defaultMessage: 'Toggle Backpack'}
  },
  {
    id: 'deleteSprite',
    key: 'Ctrl+Shift+X',
    category: 'spriteManagement',
    action: ['vm', 'deleteSprite'],
    label: messages.deleteTitle,
    isEnabled: isSpriteShown,
    run: askToDelete
  },
  {
    id: 'stageFullScreen',
    key: 'Ctrl+Shift+F',
    category: 'view',
    action: ['callback', 'setFullScreen'],
    ...byOperation('setFullScreen'),
    label: {id: 'shortcut.stageFullScreen', defaultMessage: 'Toggle Stage Fullscreen'}
  }
];
