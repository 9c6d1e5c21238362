import type {Stop} from '../../../common/event-emitter';
import type {Logger} from '../../../common/logger';
import {xmlEscape} from '../../../common/xml-escape';
import {guiLog} from '../../../ui/desktop/gui-log';
import {fillText} from '../../../ui/locales/page-text';
import type {Editor} from '../../base/commands/command';
import {addonText} from '../../base/addon-settings/addon-texts';
import {createApi, type Userscript} from './api';
import {publishVariables} from './css-variables';
import {reportFailure} from './failure';
import type {AddonManifest} from '../../base/addon-settings/manifest';
import type {SettingsStore} from '../../base/addon-settings/settings-store';

export type AddonResources = Readonly<Record<string, unknown>>;

/** An addon from its start on. It can be switched off and on again, and is gone when the page is. */
export class RunningAddon {
  disabled = false;
  readonly self = new EventTarget();
  readonly settings = new EventTarget();
  /** Elements that are hidden while it is off, and how they are shown. */
  readonly ownElements = new Map<HTMLElement, string>();
  readonly log: Logger;
  /** A deleted plugin has none in the store. */
  readonly #manifest: AddonManifest;
  /** What it does while it is on, and the ends of what it is doing now. */
  readonly #work: Array<{begin: () => Stop | void; end?: Stop | void}> = [];
  readonly #styles = new Map<string, HTMLStyleElement>();

  constructor(
    readonly id: string,
    readonly resources: AddonResources,
    readonly store: SettingsStore,
    readonly editor: Editor,
    readonly enabledLate: boolean
  ) {
    this.#manifest = store.getAddonManifest(id);
    this.log = guiLog(`addon ${id}`);
  }

  /** Runs its scripts. One that fails leaves the others alone. */
  start(): void {
    this.refresh();
    for (const {url, if: condition} of this.#manifest.userscripts ?? []) {
      const script = this.resources[url] as Userscript | undefined;
      if (!script || !this.store.evaluateCondition(this.id, condition)) continue;
      void this.#run(script);
    }
  }

  async #run(script: Userscript): Promise<void> {
    const {id, editor, log} = this;
    const msg = (key: string, values?: Record<string, unknown>): string =>
      fillText(addonText(editor.store.getState().locales.locale, id, key) ?? key, values);
    try {
      await script({
        addon: createApi(this),
        console: {log: log.info, warn: log.warn, error: log.error},
        msg,
        safeMsg: (key, values) => xmlEscape(msg(key, values)),
        global: {}
      });
    } catch (error) {
      reportFailure(id, error);
    }
  }

  /** Begins now and whenever the addon is switched on again. What `begin` answers ends it when the addon is switched off. */
  readonly whileOn = (begin: () => Stop | void): void => {
    this.#work.push({begin, end: this.disabled ? undefined : begin()});
  };

  setEnabled(enabled: boolean): void {
    if (this.disabled === !enabled) return;
    this.disabled = !enabled;
    this.refresh();
    for (const [element, display] of this.ownElements) element.style.display = enabled ? display : 'none';
    for (const work of this.#work) {
      try {
        if (enabled) work.end = work.begin();
        else work.end?.();
      } catch (error) {
        // The rest of the addon still begins or ends.
        this.log.error(error);
      }
    }
    for (const event of enabled ? ['reenabled', 'enabled'] : ['disabled']) this.self.dispatchEvent(new Event(event));
  }

  settingsChanged(): void {
    this.refresh();
    this.settings.dispatchEvent(new Event('change'));
  }

  /** Its style variables, and the style sheets that apply now. */
  refresh(): void {
    const {id, store, resources} = this;
    if (!this.disabled) publishVariables(store, id);
    for (const {url, if: condition} of this.#manifest.userstyles ?? []) {
      const applies = !this.disabled && store.evaluateCondition(id, condition);
      const present = this.#styles.get(url);
      if (present) present.disabled = !applies;
      if (present || !applies || resources[url] === undefined) continue;
      const style = Object.assign(document.createElement('style'), {
        className: 'quillmarch-style',
        textContent: String(resources[url])
      });
      style.dataset.addons = id;
      document.head.append(style);
      this.#styles.set(url, style);
    }
  }
}
