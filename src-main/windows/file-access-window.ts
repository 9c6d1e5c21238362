import {stat} from 'node:fs/promises';
import {isAbsolute} from 'node:path';
import type {FileAccessInfo} from '../../common/desktop-bridge';
import {getLocale, getStrings, translate} from '../l10n/translate';
import {getPlatform} from '../platform-facts';
import {APP_NAME} from '../product';
import {themed} from '../theme';
import {AbstractWindow} from './abstract-window';

/** Lists dropped files that the Flatpak sandbox hides, and the command that would show them to the application. */
export class FileAccessWindow extends AbstractWindow {
  /** In the order of their first report. */
  readonly paths: string[] = [];
  #ready = false;

  static async check(path: string): Promise<void> {
    if (getPlatform() !== 'linux-flatpak' || !(await missingFileAccess(path))) return;
    const window = AbstractWindow.singleton(FileAccessWindow);
    window.addPath(path);
    window.show();
  }

  constructor() {
    super();
    const {page} = this.window;
    page.answerHeld('init', (): FileAccessInfo => {
      this.#ready = true;
      return {
        locale: getLocale(),
        strings: getStrings(),
        APP_NAME,
        FLATPAK_ID: process.env.FLATPAK_ID || '[No App ID]',
        initialPaths: this.paths
      };
    });
    void this.loadURL(themed('zp-file-access://./file-access.html'));
  }

  override getPreload(): string {
    return 'file-access';
  }

  override getDimensions() {
    return {width: 600, height: 300};
  }

  override isPopup(): boolean {
    return true;
  }

  override getTitle() {
    return {title: `${translate('file-access.window-title')} - ${APP_NAME}`};
  }

  addPath(path: string): void {
    if (this.paths.includes(path)) return;
    this.paths.push(path);
    if (this.#ready) this.window.page.tell('newPath', path);
  }
}

/** Only a file that seems not to exist may be hidden; no permission would help against other errors. */
export async function missingFileAccess(path: string): Promise<boolean> {
  if (!isAbsolute(path)) return false;
  return stat(path).then(
    () => false,
    error => error.code === 'ENOENT'
  );
}
