/*
 * Shows a page from a gallery's offline copy in a popup. `open` first looks for a window with the
 * same path and scheme and brings that one back, so following a link twice does not leave two
 * windows. The title is ready before the load, for the page to ask for.
 */
import type {WindowOptions} from '../../platform/desktop-runtime';
import {translate} from '../l10n/translate';
import {PLATFORM_NAME} from '../product';
import {AbstractWindow} from './abstract-window';

/** A documentation page out of the offline copy of a gallery. */
export class ExtensionDocumentationWindow extends AbstractWindow {
  static open(path: string, scheme = 'zp-extensions'): void {
    const present = AbstractWindow.getWindowsByClass(ExtensionDocumentationWindow).find(
      w => w.path === path && w.scheme === scheme
    );
    (present ?? new ExtensionDocumentationWindow(path, scheme)).show();
  }

  constructor(
    readonly path: string,
    readonly scheme: string
  ) {
    super();
    const title = translate('extension-documentation.title', {APP_NAME: PLATFORM_NAME});
    this.window.page.answerHeld('getWindowTitle', () => title);
    void this.loadURL(`${scheme}://./${path}`);
  }

  override getPreload(): string {
    return 'extension-documentation';
  }

  override getDimensions() {
    return {width: 650, height: 700};
  }

  override isPopup(): boolean {
    return true;
  }

  override getWindowOptions(): WindowOptions {
    return {...super.getWindowOptions(), visible: true};
  }
}
