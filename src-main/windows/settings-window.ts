import type {WindowOptions} from '../../platform/desktop-runtime';
import {serveDesktopSettings} from '../desktop-settings';
import {translate} from '../l10n/translate';
import {APP_NAME} from '../product';
import {AbstractWindow} from './abstract-window';

/** There is only ever one. */
export class SettingsWindow extends AbstractWindow {
  static show(): void {
    AbstractWindow.singleton(SettingsWindow).show();
  }

  constructor() {
    super();
    serveDesktopSettings(this.window.page);
    void this.loadURL('zp-editor://./settings/settings.html');
  }

  override getPreload(): string {
    return 'editor';
  }

  override getDimensions() {
    return {width: 900, height: 700};
  }

  override isPopup(): boolean {
    return true;
  }

  override getTitle() {
    return {title: `${translate('menu.settings')} - ${APP_NAME}`};
  }

  override getWindowOptions(): WindowOptions {
    return {...super.getWindowOptions(), visible: true};
  }
}
