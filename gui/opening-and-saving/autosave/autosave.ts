/*
 * Ties the countdown to the menu bar settings and saves the project each time it ends. Starting
 * keeps the editor in module state and follows changes of the settings; the returned function
 * undoes both. Each save goes through the shared save operation.
 */
import {defineMessages} from 'react-intl';
import {pageText} from '../../../ui/locales/page-text';
import {NotificationSystem} from '../../../ui/notices/notification-system';
import {getMenuBarSetting, subscribeMenuBarSettings} from '../../../ui/preferences/menu-bar-settings';
import type {Editor} from '../../base/commands/command';
import {operationOf} from '../../base/commands/operations';
import {isWritingProject} from '../write-file';
import {Countdown} from './countdown';

const messages = defineMessages({
  saved: {id: 'zp.menuBar.projectAutosaved', defaultMessage: 'Project autosaved successfully!'}
});

let editor: Editor | null = null;
/**
 * Exists from the moment the module loads, so the menu can subscribe before autosave starts.
 */
export const countdown = new Countdown(() => void performAutosave());

/**
 * Minutes become seconds: 5 gives 300. Zero means off, which the countdown understands.
 */
const period = (): number => (getMenuBarSetting('autosave_enabled') ? getMenuBarSetting('autosave_interval') * 60 : 0);

/** Saves the project every few minutes while the user wants that. */
export function startAutosave(of: Editor): () => void {
  editor = of;
  let current = period();
  countdown.start(current);
  const end = subscribeMenuBarSettings(() => {
    // Other settings tell their listeners too; comparing keeps them from restarting a running
    // period.
    if (current !== period()) countdown.start((current = period()));
  });
  return () => {
    end();
    // The timer stops before the editor is let go, as a save needs the editor.
    countdown.start(0);
    editor = null;
  };
}

async function performAutosave(): Promise<void> {
  const {projectChanged, mode} = editor!.store.getState().scratchGui;
  if (mode.isPlayerOnly || mode.isEmbedded) return;
  if (!projectChanged && getMenuBarSetting('autosave_only_when_changed')) return;
  // The next period comes soon enough.
  if (isWritingProject()) return;
  // The success notice depends on the result, so a failed or missing save operation shows none.
  const isSaved = await operationOf('saveSmart')?.({isQuiet: true});
  if (isSaved && getMenuBarSetting('autosave_notifications')) NotificationSystem.success(pageText(messages.saved));
}
