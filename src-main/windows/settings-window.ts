/*
 * Shows the settings page in a single window and connects it to the desktop settings, the account
 * and the native message boxes. show() goes through the base class's singleton. The constructor
 * registers the answers before it loads the page, so that they are ready for its first questions.
 */
import type {WindowOptions} from '../../platform/desktop-runtime';
import {serveAccount} from '../account';
import {serveDesktopSettings} from '../desktop-settings';
import {translate} from '../l10n/translate';
import {alert, confirm} from '../native-ui/prompts';
import {APP_NAME} from '../product';
import {getTheme} from '../theme';
import {AbstractWindow} from './abstract-window';

/** There is only ever one. */
export class SettingsWindow extends AbstractWindow {
  static show(): void {
    AbstractWindow.singleton(SettingsWindow).show();
  }

  constructor() {
    super();
    const {window} = this;
    serveDesktopSettings(window.page);
    serveAccount(window);
    window.page.answerHeld('alert', (message: unknown) => alert(window, message));
    window.page.answerHeld('confirm', (message: unknown) => confirm(window, message));
    void this.loadURL('zp-editor://./settings/settings.html');
  }

  override getPreload(): string {
    // The page comes from the editor's own scheme and uses the editor's preload as well.
    return 'editor';
  }

  override getDimensions() {
    return {width: 900, height: 700};
  }

  override isPopup(): boolean {
    return true;
  }

  override getBackgroundColor(): string {
    // Follows the theme, so that the window does not flash in the wrong colour before the page has
    // painted.
    return getTheme() === 'dark' ? '#222222' : '#ffffff';
  }

  override getTitle() {
    return {title: `${translate('menu.settings')} - ${APP_NAME}`};
  }

  override getWindowOptions(): WindowOptions {
    return {...super.getWindowOptions(), visible: true};
  }
}
