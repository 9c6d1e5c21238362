/*
 * Turns one downloaded project and its options into a single file to save: an HTML page that holds
 * everything, or a zip. `package()` loads the player's script, has the page written, checks its
 * script tags and, for targets other than 'html', lists the archive's files and streams them into
 * Blobs. The player's script and the list of missing extensions stay on the instance between these
 * steps, so their order matters. Progress leaves as events on the packager itself, and one abort
 * signal is asked between the steps.
 */
import {streamZip, ZipArchive, type FileToZip} from '../../storage/zip-archive';
import {takeTurns} from '../../common/turns';
import {AbortError} from '../errors';
import {SimpleCustomEvent, SimpleEventTarget} from '../event-target';
import {
  DEFAULT_OPTIONS,
  getDefaultPackageNameFromFileName,
  getWindowTitleFromFileName,
  usesUnsafeOptions,
  type PackagerOptions
} from '../options';
import type {DownloadedProject} from '../project/downloaded-project';
import {getAdapter, type PackagerAdapter} from './adapter';
import {createApplication} from './applications/create-application';
import {encodeBigString} from './encode-page';
import {generateExtensionURLs} from './extension-urls';
import {writePage} from './page-template';
import {loadPlayerRuntime} from './player-runtime';
import {generateGetProjectData} from './project-data';
import {assertBalancedScriptTags} from './script-tags';
import {writeRunScript, writeStartScript} from './start-script';

export interface PackageResult {
  /** A file of that type: applications are too large to lie in the page's memory as one piece. */
  data: Blob;
  type: 'text/html' | 'application/zip';
  filename: string;
  /** Addresses of extensions that the player loads from there, because their scripts could not be copied. */
  missingExtensions: string[];
}

/** The events' details. */
export interface PackagerEvents {
  'fetch-extensions': {progress: number};
  'large-asset-fetch': {asset: string; progress: number};
  'zip-progress': {progress: number};
}

/**
 * 4 × 1,048,576 = 4,194,304 bytes. Zip output is gathered until it reaches this size and then
 * becomes one Blob, which may be larger by what the last piece brought too much.
 */
const PART = 4 * 2 ** 20;

/** Makes one file of a project and the options for its player. Each packager works once. */
export class Packager extends SimpleEventTarget {
  static readonly DEFAULT_OPTIONS = DEFAULT_OPTIONS;
  static readonly usesUnsafeOptions = usesUnsafeOptions;
  static readonly getDefaultPackageNameFromFileName = getDefaultPackageNameFromFileName;
  static readonly getWindowTitleFromFileName = getWindowTitleFromFileName;

  /**
   * Neither this nor `project` has a default: the caller must set both before `package()`, and the
   * compiler does not check it.
   */
  options!: PackagerOptions;
  project!: DownloadedProject;
  used = false;
  /** Asked before the script of an extension is copied from the web. `isLedOn`: its site leads to this address. */
  mayFetchExtension: (url: string, isLedOn?: boolean) => boolean = () => true;
  /** What plays the project. */
  script = '';
  #missingExtensions: string[] = [];
  readonly #aborting = new AbortController();

  async package(): Promise<PackageResult> {
    const adapter = getAdapter();
    if (!adapter) throw new Error('Missing adapter');
    // The mark is set before the first await, so a second call is turned away even while the first
    // still runs. A missing adapter throws earlier and leaves the packager unused.
    if (this.used) throw new Error('Packager was already used');
    this.used = true;
    this.ensureNotAborted();
    this.script = await loadPlayerRuntime(this.options, this.project);
    this.ensureNotAborted();
    const page = await this.#writePage(adapter);
    this.ensureNotAborted();
    assertBalancedScriptTags(page);
    // Read only now, because `#writePage` replaces the array while it writes the start script.
    // Before that, it is still the empty one.
    const missingExtensions = this.#missingExtensions;
    if (this.options.target === 'html') {
      const type = 'text/html';
      return {data: new Blob([page], {type}), type, filename: this.generateFilename('html'), missingExtensions};
    }
    const type = 'application/zip';
    const parts = await this.#zip(await this.#listFiles(page, adapter));
    return {data: new Blob(parts, {type}), type, filename: this.generateFilename('zip'), missingExtensions};
  }

  /** Downloads end at once, other work at its next step. */
  abort(): void {
    this.#aborting.abort();
  }

  ensureNotAborted(): void {
    if (this.#aborting.signal.aborted) throw new AbortError();
  }

  generateFilename(extension: string): string {
    return `${this.options.app.windowTitle}.${extension}`;
  }

  /** For the player's addons. */
  getAddonOptions(): PackagerOptions['chunks'] {
    // A shallow copy, so that setting a field on the result leaves the options as they were.
    return {...this.options.chunks};
  }

  async #writePage(adapter: PackagerAdapter): Promise<Uint8Array<ArrayBuffer>> {
    const {options, project} = this;
    // The later count of tags would not notice this: a custom script with `</script><script>` in
    // it adds one tag of each kind, and the sums still agree.
    if (/<\/script/i.test(options.custom.js)) {
      throw new Error(
        'The script tags do not balance: the custom script holds "</script", which ends it there. The page would not open.'
      );
    }
    // Only an 'html' page carries the player inside it. For the others, null makes the template
    // link `script.js`, which `#listFiles` puts beside the page.
    const parts = await writePage(options, adapter, {
      runtime: options.target === 'html' ? this.script : null,
      startScript: async () => {
        const {urls, missing} = await generateExtensionURLs(options, adapter, this.mayFetchExtension, progress =>
          this.report('fetch-extensions', {progress})
        );
        this.#missingExtensions = missing;
        return writeStartScript(options, urls, this.getAddonOptions(), project.analysis.refused ?? []);
      },
      projectData: () => generateGetProjectData(project, options.target),
      runScript: writeRunScript(options)
    });
    return encodeBigString(parts);
  }

  async #listFiles(page: Uint8Array<ArrayBuffer>, adapter: PackagerAdapter): Promise<FileToZip[]> {
    const {options, project} = this;
    const bytes = new Uint8Array(project.arrayBuffer);
    // These names must match the addresses that the project-data scripts ask for:
    // `./assets/project.json` and its neighbours when an sb3 is unpacked, else `./project.zip`.
    // Unpacked entries are handed on as entries of the opened archive, and the whole project is
    // stored without another compression.
    const files: FileToZip[] =
      project.type === 'sb3' && options.target !== 'zip-one-asset'
        ? (await ZipArchive.open(bytes)).entries.map(entry => ({name: `assets/${entry.name}`, entry}))
        : [{name: 'project.zip', data: bytes, compression: 'STORE'}];
    files.push(
      {name: 'index.html', data: page, compression: 'DEFLATE'},
      {name: 'script.js', data: new TextEncoder().encode(this.script), compression: 'DEFLATE'}
    );
    // Plain zips are complete here. Other targets get the same files wrapped into an application.
    if (options.target.startsWith('zip')) return files;
    return createApplication(files, {
      options,
      project,
      adapter,
      signal: this.#aborting.signal,
      onProgress: (asset, progress) => this.report('large-asset-fetch', {asset, progress})
    });
  }

  async #zip(files: FileToZip[]): Promise<Blob[]> {
    this.ensureNotAborted();
    const report = (progress: number): void => this.report('zip-progress', {progress});
    const turn = takeTurns();
    const parts: Blob[] = [];
    let pieces: Uint8Array<ArrayBuffer>[] = [];
    let size = 0;
    // The browser copies what becomes a file: all at once, that would hold the page up.
    const hand = (): void => {
      parts.push(new Blob(pieces));
      pieces = [];
      size = 0;
    };
    await streamZip(
      (async function* () {
        // Files are handed over one by one as the zip asks for them. With four files the reports
        // are 0, 0.25, 0.5 and 0.75, then 1 once the last has been taken.
        for (const [i, file] of files.entries()) {
          await turn();
          report(i / files.length);
          yield file;
        }
        report(1);
      })(),
      piece => {
        pieces.push(piece as Uint8Array<ArrayBuffer>);
        size += piece.length;
        if (size >= PART) hand();
      }
    );
    // Hands over the rest that never reached the limit. If nothing is left, this adds an empty
    // Blob and no bytes.
    hand();
    return parts;
  }

  report<Name extends keyof PackagerEvents>(name: Name, detail: PackagerEvents[Name]): void {
    this.dispatchEvent(new SimpleCustomEvent(name, {detail}));
  }
}
