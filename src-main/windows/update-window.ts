/*
 * Tells the user about a newer version and records what they decide. The window stays hidden until
 * its page has loaded. It can end by putting the update off, by going to the download site or by
 * being closed, and the shared flag "decided" keeps the closed event from counting a choice twice.
 */
import type {PermissionName} from '../../platform/desktop-runtime';
import type {UpdatePreload} from '../../common/desktop-bridge';
import {addresses} from '../addresses';
import {getLocale, getStrings, translate} from '../l10n/translate';
import {safelyOpenExternal} from '../native-ui/safely-open-external';
import {APP_NAME} from '../product';
import {ignoreUpdate, type Update} from '../update-check';
import {themed} from '../theme';
import {AbstractWindow} from './abstract-window';

const REMIND_AFTER_MS = 6 * 60 * 60 * 1000;
/**
 * Months count from zero, so this is 31 December 2999.
 */
const FOR_GOOD = new Date(2999, 11, 31);

/** Offers a new version. */
export class UpdateWindow extends AbstractWindow {
  static updateAvailable(currentVersion: string, update: Update): void {
    new UpdateWindow(currentVersion, update);
  }

  constructor(currentVersion: string, {version: latestVersion, security}: Update) {
    super();
    const {window} = this;
    const {page} = window;
    let decided = false;
    const ignore = async (permanently = false): Promise<void> => {
      // Set before the window goes, because the closed event would otherwise call this function
      // again and replace a permanent choice with six hours.
      decided = true;
      void window.destroy();
      const until = permanently ? FOR_GOOD : new Date(Date.now() + REMIND_AFTER_MS);
      // A security update comes back at the next start, whatever the user chose.
      await ignoreUpdate(latestVersion, security ? new Date(0) : until);
    };
    // Closing the window without a choice puts the update off for six hours, unless it is a
    // security update.
    window.on('closed', () => {
      if (!decided) void ignore();
    });
    page.answerHeld('getStrings', (): ReturnType<UpdatePreload['getStrings']> => ({
      appName: APP_NAME,
      locale: getLocale(),
      strings: getStrings()
    }));
    page.answerHeld('getInfo', (): ReturnType<UpdatePreload['getInfo']> => ({
      currentVersion,
      latestVersion,
      security,
      site: addresses.desktopSite
    }));
    page.answer('ignore', (permanently: boolean) => {
      void ignore(permanently);
    });
    page.answer('download', () => {
      // Going to the download is a decision too, but it records nothing as ignored, so the update
      // may be offered again.
      decided = true;
      void window.destroy();
      const versions = new URLSearchParams({from: currentVersion, to: latestVersion});
      void safelyOpenExternal(`${addresses.desktopSite}/update_available?${versions}`);
    });
    // Showing waits for the page, so the user does not see an empty window.
    page.on('loaded', () => this.show());
    void this.loadURL(themed('zp-update://./update.html'));
  }

  override getPreload(): string {
    return 'update';
  }

  override getDimensions() {
    return {width: 600, height: 500};
  }

  override isPopup(): boolean {
    return true;
  }

  override getGrantedPermissions(): PermissionName[] {
    // Its page reads one site, which may be one of this network.
    return ['local-network-access', 'loopback-network'];
  }

  override getTitle() {
    return {title: `${translate('update.window-title')} - ${APP_NAME}`};
  }
}
