/*
 * Asks the user whether a project may use a permission, and remembers a yes for that project
 * window. askForPermission is the way in: it takes the window's prompt lock, opens one prompt and
 * waits for its done promise. The prompt page fetches its texts, reports the height it needs and
 * is shown only then.
 */
import type {WindowOptions} from '../../platform/desktop-runtime';
import type {SecurityPromptInfo} from '../../common/desktop-bridge';
import {getLocale, getStrings, translate} from '../l10n/translate';
import {APP_NAME} from '../product';
import {themed} from '../theme';
import {AbstractWindow} from './abstract-window';
import type {ProjectRunningWindow} from './project-running-window';
import {SecurityState, type AskedPermission} from './security-state';

const WIDTH = 440;

/** Asks the user about one permission, over the project that wants it. */
export class SecurityPromptWindow extends AbstractWindow {
  /** The user's answer. Closing the window is a no. */
  readonly done: Promise<boolean>;

  constructor(projectWindow: ProjectRunningWindow, type: AskedPermission) {
    super(projectWindow.window);
    const {window} = this;
    // A promise keeps its first result. The buttons resolve before they destroy the window, so the
    // no from the closed event cannot replace a yes.
    this.done = new Promise(resolve => {
      const answer = (allowed: boolean) => (): void => {
        resolve(allowed);
        void window.destroy();
      };
      window.on('closed', () => resolve(false));
      window.page.answer('allow', answer(true));
      window.page.answer('deny', answer(false));
    });
    window.page.answerHeld('init', (): SecurityPromptInfo => ({
      type,
      APP_NAME,
      locale: getLocale(),
      strings: getStrings()
    }));
    window.page.answer('ready', async ({height}: {height: number}) => {
      // The lower limit follows small contents: a height of 150 sets it to 150, while 320 leaves
      // it at 200.
      window.setSmallest({width: 200, height: Math.min(200, height)});
      await window.setContent({width: WIDTH, height});
      await window.show();
    });
    void this.loadURL(themed('zp-security-prompt://./security-prompt.html'));
  }

  override getPreload(): string {
    return 'security-prompt';
  }

  override getDimensions() {
    return {width: WIDTH, height: 320};
  }

  override isPopup(): boolean {
    return true;
  }

  override getTitle(): Pick<WindowOptions, 'title'> {
    return {title: `${translate('security-prompt.title')} - ${APP_NAME}`};
  }
}

export async function askForPermission(window: ProjectRunningWindow, type: AskedPermission): Promise<boolean> {
  const state = SecurityState.forWindow(window);
  // What is already allowed does not wait behind an open prompt about something else.
  if (state.allowed.has(type)) return true;
  // Requests of one window queue here, so its prompts come one after another.
  const lock = await state.acquirePromptLock();
  try {
    // It may have gone with the prompt before.
    if (window.window.isClosed()) return false;
    // An earlier prompt may have settled it.
    const allowed = state.allowed.has(type) || (await new SecurityPromptWindow(window, type).done);
    if (allowed) state.allowed.add(type);
    return allowed;
  } finally {
    // Released even when the prompt throws; otherwise later requests of this window would wait
    // forever.
    lock.releaseLock();
  }
}
