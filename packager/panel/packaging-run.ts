/*
 * Turns the current settings into a packaged file, either for download or for a preview window.
 * Both ways clear the last result and go through `#run`, which wraps `#make` in a task, publishes
 * the file in `result` and turns a failure into null. `#make` brings the project up to date, waits
 * for the settings to load, and only then configures a new `Packager`. Progress flows from the
 * packager's events to the task, and from the shared progress store to the preview.
 */
import {saveBlobAs} from '../../ui/desktop/save-blob-as';
import {Packager, type PackageResult} from '../engine/packager';
import {translate} from '../locales/translate';
import type {PackagerOptions} from '../options';
import {Store} from '../page/store';
import {givenFile, loadProject, renewGivenFile} from '../page/load-project';
import {errorStore, progressStore, Task} from '../page/task';
import {withoutSecrets} from '../without-secrets';
import {PreviewWindow} from './preview-window';
import {unknownExtensions, type ProjectSettings} from './project-settings';

/**
 * `url` is an object URL for `blob`. It belongs to the run and stops working when `clear` revokes
 * it.
 */
export interface FinishedPackage extends PackageResult {
  blob: Blob;
  url: string;
}

/**
 * The first pattern that matches an asset's name gives the product shown in the progress text. A
 * name without a match leaves the text as it was.
 */
const largeAssets: ReadonlyArray<readonly [name: RegExp, shown: string]> = [
  [/^nwjs-/, 'NW.js'],
  [/^electron-/, 'Electron'],
  [/^webview-mac$/, 'WKWebView'],
  [/^steamworks\.js$/, 'Steamworks.js']
];

/** Makes files and previews of one project. Holds the last file until something changes. */
export class PackagingRun {
  readonly result = new Store<FinishedPackage | null>(null);
  #preview: PreviewWindow | null = null;
  /** Addresses of extensions that the page may call: the user has said so. */
  readonly #allowed = new Set<string>();

  constructor(private readonly settings: ProjectSettings) {}

  /** Forgets the last file; its preview stays open. */
  clear(): void {
    // Revoked before it is forgotten, as nothing else here releases the URL.
    const last = this.result.get();
    if (last) URL.revokeObjectURL(last.url);
    this.result.set(null);
    this.#preview = null;
  }

  async package(): Promise<void> {
    this.clear();
    const result = await this.#run(new Task(), {});
    // A download that nobody has asked for just now may be refused. The link stays.
    if (result && navigator.userActivation?.isActive !== false) saveBlobAs(result.filename, result.blob);
  }

  async preview(): Promise<void> {
    this.clear();
    let preview: PreviewWindow;
    try {
      // At once: later the browser no longer takes it for the user's wish.
      preview = new PreviewWindow();
    } catch (error) {
      return errorStore.set(error);
    }
    // Has to follow `clear`, which resets the field. The comparison below keeps a window opened
    // earlier from showing the progress of a later run.
    this.#preview = preview;
    const stop = progressStore.subscribe(() => {
      const {progress, text} = progressStore.get();
      if (this.#preview === preview) preview.setProgress(progress, text);
    });
    // The file made for a preview lands in `result` too, so it is offered as a download as well.
    const result = await this.#run(new Task(), {target: 'html'});
    stop();
    if (result) preview.setContent(result.blob);
    else preview.close();
  }

  /** Null when it failed, which the user has been told, or was aborted. */
  async #run(task: Task, changes: Partial<PackagerOptions>): Promise<FinishedPackage | null> {
    try {
      const made = await task.do(this.#make(task, changes));
      const result = {...made, blob: made.data, url: URL.createObjectURL(made.data)};
      this.result.set(result);
      task.done();
      return result;
    } catch {
      return null;
    }
  }

  /**
   * An extension that the settings already know passes without a question, unless it is led on,
   * which needs consent in any case. Consent is kept per full address for the life of this object,
   * even across `clear`; a refusal is not, so the same address is asked about again. The question
   * shows the address without its secrets.
   */
  #mayFetch(url: string, isLedOn = false): boolean {
    const {record, options} = this.settings;
    if (!isLedOn && !unknownExtensions(record, options.get()).includes(url)) return true;
    const question = isLedOn ? 'options.mayFollowExtension' : 'options.mayFetchExtension';
    if (!this.#allowed.has(url) && confirm(translate(question, {url: withoutSecrets(url)}))) this.#allowed.add(url);
    return this.#allowed.has(url);
  }

  /** The project may have been changed in the editor since it came from there. */
  async #renew(task: Task): Promise<void> {
    // Only projects whose analysis has `refused` set are renewed. If the file cannot be brought up
    // to date, the old record is used and marked outdated, which makes `PackageCard` show its
    // warning.
    const {settings} = this;
    const {record} = settings;
    if (!record.project.analysis.refused) return;
    const isCurrent = await renewGivenFile(task, record.title);
    const source = {type: 'file', id: '', url: '', ...givenFile.get()} as const;
    settings.renew(isCurrent ? await task.do(loadProject(task, source)) : {...record, isOutdated: true});
  }

  async #make(task: Task, changes: Partial<PackagerOptions>): Promise<PackageResult> {
    await this.#renew(task);
    task.setProgressText(translate('progress.loadingScripts'));
    // Stored images are read asynchronously, and an `ImageStore` holds null until then. Options
    // taken earlier could lack them.
    await this.settings.loaded();
    const options = this.settings.options.get();
    const packager = new Packager();
    // The clone keeps the packager from altering the stored options. `changes` comes last, so a
    // preview's `html` wins over the chosen target.
    packager.options = {...structuredClone(options), csp: options.custom.csp, ...changes};
    packager.mayFetchExtension = (url, isLedOn) => this.#mayFetch(url, isLedOn);
    packager.project = this.settings.record.project;
    task.whenAbort(() => packager.abort());
    // Progress moves with each event, but the text changes only if there is one to show.
    const show = (event: string, textFor: (detail: {progress: number; asset: string}) => string | undefined): void =>
      packager.addEventListener(event, ({detail}) => {
        const text = textFor(detail);
        if (text) task.setProgressText(text);
        task.setProgress(detail.progress);
      });
    show('fetch-extensions', () => translate('progress.downloadingExtensions'));
    show('large-asset-fetch', ({asset}) => {
      const thing = largeAssets.find(([name]) => name.test(asset))?.[1];
      return thing && translate('progress.loadingLargeAsset', {thing});
    });
    show('zip-progress', () => translate('progress.compressingProject'));
    return packager.package();
  }
}
