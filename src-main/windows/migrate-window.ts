/*
 * Holds up the start of the program while a page moves stored data, then lets it go on. `run`
 * hands the resolver of its promise to the window. The page reports `done` or `continueAnyways`,
 * and `#finish` saves the versions, releases the start and closes the window, in that order. If
 * the page dies, a question offers the user to go on or to exit.
 */
import type {WindowOptions} from '../../platform/desktop-runtime';
import type {MigratePreload} from '../../common/desktop-bridge';
import {addresses} from '../addresses';
import {desktop} from '../desktop';
import {fillIn, getLocale, getStrings, translate} from '../l10n/translate';
import {askUser, tellUser} from '../native-ui/prompts';
import {Settings} from '../settings';
import {themed} from '../theme';
import {AbstractWindow, type CrashOutcome, type PageDeath} from './abstract-window';

/** Texts that the page ends with the address. */
const requests = ['migrate.error', 'migrate.timed-out'] as const;

/** Moves what older versions stored to where the pages look for it now. */
export class MigrateWindow extends AbstractWindow {
  static readonly LATEST_VERSION = 3;

  /** Resolves when the start may go on. Closing the window ends the program instead. */
  static run(saveVersions: () => Promise<void>): Promise<void> {
    return new Promise(resolve => new MigrateWindow(saveVersions, resolve));
  }

  #finished = false;

  constructor(
    readonly saveVersions: () => Promise<void>,
    readonly resolve: () => void
  ) {
    super();
    const {window} = this;
    const {page} = window;
    const oldDataVersion = Settings.dataVersion;
    window.on('closed', () => {
      // `#finish` sets the flag before it destroys the window, so its own closing is not taken for
      // the user giving up.
      if (!this.#finished) void desktop().quit(1);
    });
    page.answerHeld('getInfo', (): ReturnType<MigratePreload['getInfo']> => {
      const {supportEmail} = addresses;
      // A copy, because the loop below may overwrite entries that other windows should get
      // unchanged.
      const strings = {...getStrings()};
      if (!supportEmail) for (const key of requests) strings[key] = fillIn(`${strings[key]}{email}`, {email: ''});
      return {oldDataVersion, locale: getLocale(), strings, supportEmail};
    });
    page.answer('done', () => this.#finish(true));
    page.answer('continueAnyways', () => this.#finish(false));
    void this.loadURL(themed('zp-legacy://./migrate.html'));
  }

  override getPreload(): string {
    return 'migrate';
  }

  override getDimensions() {
    return {width: 450, height: 400};
  }

  override getBackgroundColor(): string {
    return '#333333';
  }

  override getTitle() {
    return {title: translate('migrate.title')};
  }

  override getWindowOptions(): WindowOptions {
    return {...super.getWindowOptions(), visible: true, throttled: false};
  }

  override async handleRendererProcessGone({reason, exitCode}: PageDeath): Promise<CrashOutcome> {
    const text = translate('migrate.renderer-gone', {code: String(exitCode), reason});
    const message = fillIn(`${text} {email}`, {email: addresses.supportEmail});
    // Dismissing the question counts as button 1, the exit, so going on takes a deliberate press.
    const answer = await askUser({
      kind: 'error',
      message,
      over: this.window,
      buttons: [translate('migrate.continue-anyways'), translate('migrate.exit')],
      dismissed: 1
    });
    if (answer === 0) void this.#finish(false);
    else void desktop().quit(1);
    return 'handled';
  }

  async #finish(success: boolean): Promise<void> {
    if (success) {
      // If this fails, the lines below are not reached and the start is not released.
      await this.saveVersions();
    } else {
      const afterword = translate('migrate.continue-anyways-afterword', {email: addresses.supportEmail});
      if (afterword) await tellUser('warning', afterword, {over: this.window});
      // Only logged, unlike after a success, so a user who has chosen to go on is not held up.
      await this.saveVersions().catch(error => console.error('Could not save the data version:', error));
    }
    this.#finished = true;
    this.resolve();
    await this.window.destroy();
  }
}
