import type {PromptsPreload} from '../common/desktop-bridge';
import {callHeld, publish} from './publish';

/** The browser's own boxes would take the focus away from the page. */
export function publishPrompts(): void {
  publish('PromptsPreload', {
    alert: message => {
      shell.callHeld('alert', String(message));
    },
    confirm: message => callHeld('confirm')(String(message))
  } satisfies PromptsPreload);
}
