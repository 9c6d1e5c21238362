import {NotificationSystem} from '../../../ui/notices/notification-system';
import {promptLabels} from '../desktop/prompt-labels';
import {showAlert, showConfirm, showPrompt} from './simple-dialogs';
import type {EditorDialogs} from '../../../ui/windows/simple-dialog';
import {WindowManager} from '../../../ui/windows/window-manager';

let last: Promise<unknown> = Promise.resolve();

/** In place of the page's prompt: one at a time, in the order asked for. Null when the user cancels. */
export function queuedPrompt(message = '', defaultText = ''): Promise<string | null> {
  const answer = last.then(() => askForText(String(message), String(defaultText)));
  // A prompt that fails does not hold up those behind it.
  last = answer.catch(() => {});
  return answer;
}

const dialogs: EditorDialogs = {showAlert, showConfirm};

/** The browser's dialogs would look foreign. Addons ask through `__oveltPrompt`, and show notices of their own. */
export function installPageDialogs(): void {
  Object.assign(window, {prompt: queuedPrompt, __oveltPrompt: showPrompt, __oveltDialogs: dialogs, NotificationSystem});
  const bridge = window.PromptsPreload;
  if (!bridge) return;
  window.alert = message => bridge.alert(String(message ?? ''));
  window.confirm = message => bridge.confirm(String(message ?? ''));
}

function askForText(message: string, defaultText: string): Promise<string | null> {
  return new Promise(resolve => {
    const form = document.createElement('form');
    form.className = 'page-prompt';
    form.innerHTML = `
      <label><span></span><input class="field"></label>
      <div><button type="button" class="button"></button><button class="button button-primary"></button></div>`;
    const [text, input, cancel, ok] = form.querySelectorAll<HTMLElement>('span, input, button');
    text.textContent = message;
    cancel.textContent = promptLabels.cancel;
    ok.textContent = promptLabels.ok;
    const field = input as HTMLInputElement;
    field.value = defaultText;

    const dialog = WindowManager.createWindow({
      title: document.title || 'Ovelt',
      width: 400,
      height: 200,
      className: 'fits-content',
      resizable: false,
      minimizable: false,
      maximizable: false,
      alwaysOnTop: true,
      onClose: () => resolve(null)
    });
    cancel.addEventListener('click', () => dialog.close());
    form.addEventListener('submit', event => {
      event.preventDefault();
      resolve(field.value);
      dialog.close();
    });
    dialog.setContent(form).show().center();
    field.focus();
    field.select();
  });
}
