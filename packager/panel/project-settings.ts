import {isOwnAddress} from '../../platform/desktop-runtime/addresses';
import {PATCHING} from '../../vm/extensions/code-of-blocks';
import {beginsWithOne, webGalleries} from '../../ui/desktop/galleries';
import {getLocalStorageItem, setLocalStorageItem} from '../../ui/preferences/local-storage';
import {
  DEFAULT_CLOUD_MODE,
  DEFAULT_OPTIONS,
  getDefaultPackageNameFromFileName,
  getWindowTitleFromFileName,
  withReachableCloud,
  type PackagerOptions
} from '../options';
import {Store} from '../page/store';
import {isWebAddress} from '../request';
import type {DownloadedProject} from '../project/downloaded-project';
import {withoutSecrets} from '../without-secrets';
import {ImageStore} from './image-store';
import {merge} from './merge-options';
import {getOption, withOption, type OptionAt, type OptionPath} from './option-paths';

/** The project that the user has picked. */
export interface ProjectRecord {
  /** On Scratch's website. */
  projectId: string | null;
  /** Names the project's stored settings: "#" and the id, "@" and the file's name, or "$" and the address. */
  uniqueId: string;
  title: string;
  project: DownloadedProject;
  /** It came from the editor, which can no longer give it. */
  isOutdated?: boolean;
}

/** Ids of the extensions that the user does not let run in the editor, and has not chosen for the package either. */
export function refusedExtensions({project: {analysis}}: ProjectRecord, {extensions}: PackagerOptions): string[] {
  const named: Record<string, string> = {
    ...analysis.extensionURLs,
    ...(analysis.usesPatching && {patching: PATCHING})
  };
  const refused = analysis.refused?.filter(url => !extensions.includes(url));
  return Object.keys(named).filter(id => refused?.includes(named[id]));
}

/** Addresses that only the project names: neither has its user allowed them in the editor, nor typed them here. */
export function unknownExtensions({project: {analysis}}: ProjectRecord, {extensions}: PackagerOptions): string[] {
  if (analysis.refused) return [];
  const named = Object.values(analysis.extensionURLs).filter(url => extensions.includes(url) && isWebAddress(url));
  return named.filter(url => !isOwnAddress(url) && !beginsWithOne(url, webGalleries));
}

/** The settings that hold an image, and the keys of what is stored. */
const imageKeys = {
  'app.icon': 'PackagerOptions.icon.',
  'cursor.custom': 'PackagerOptions.customCursorIcon.',
  'loadingScreen.image': 'PackagerOptions.loadingScreenImage.'
} as const;
export type ImagePath = keyof typeof imageKeys;
const imagePaths = Object.keys(imageKeys) as ImagePath[];

export const cloudVariablesOf = ({project}: ProjectRecord): string[] =>
  project.analysis.stageVariables.filter(({isCloud}) => isCloud).map(({name}) => name);

export function defaultOptionsFor(record: ProjectRecord): PackagerOptions {
  const options = DEFAULT_OPTIONS();
  const {projectId, uniqueId, title, project} = record;
  return {
    ...options,
    // Everybody who gets the packaged project can read it.
    projectId: projectId ?? `p4-${withoutSecrets(uniqueId)}`,
    cloudVariables: {
      ...options.cloudVariables,
      custom: Object.fromEntries(cloudVariablesOf(record).map(name => [name, DEFAULT_CLOUD_MODE]))
    },
    app: {
      ...options.app,
      packageName: getDefaultPackageNameFromFileName(title),
      windowTitle: getWindowTitleFromFileName(title)
    },
    extensions: Object.values(project.analysis.extensionURLs).filter(url => !project.analysis.refused?.includes(url))
  };
}

/** A project's settings: what is stored of earlier visits, and every change stored at once. */
export class ProjectSettings {
  defaults: PackagerOptions;
  readonly options: Store<PackagerOptions>;
  /** Stored apart from the others. */
  readonly images: Readonly<Record<ImagePath, ImageStore>>;
  readonly #key: string;

  /** `onChange` hears of what the user changes, not of images that are still being read. */
  constructor(
    public record: ProjectRecord,
    private readonly onChange: () => void
  ) {
    this.#key = `PackagerOptions.${record.uniqueId}`;
    this.defaults = defaultOptionsFor(record);
    this.options = new Store(without(refusedBy(record), this.complete(this.#stored())));
    const entries = imagePaths.map(path => [path, new ImageStore(imageKeys[path] + record.uniqueId)]);
    this.images = Object.fromEntries(entries);
    for (const path of imagePaths) {
      const {get, subscribe} = this.images[path];
      subscribe(() => this.options.set(withOption(this.options.get(), path, get())));
    }
  }

  /** For the same project with what has been changed in it meanwhile. What is new there joins the settings. */
  renew(record: ProjectRecord): void {
    const given = this.storable();
    const before = refusedBy(this.record);
    this.record = record;
    this.defaults = defaultOptionsFor(record);
    // Those that were refused before, and are in the settings, are there because the user wants them.
    const refused = refusedBy(record).filter(url => !before.includes(url));
    this.options.set(without(refused, this.complete(given)));
  }

  /** Once the stored images have been read. */
  async loaded(): Promise<void> {
    await Promise.all(imagePaths.map(path => this.images[path].loaded));
  }

  set<Path extends OptionPath>(path: Path, value: OptionAt<Path>): void {
    if (isImagePath(path)) this.images[path].set(value as File | null);
    this.#change(withOption(this.options.get(), path, value));
  }

  replace(options: PackagerOptions): void {
    for (const path of imagePaths) this.images[path].set(getOption(options, path));
    this.#change(options);
  }

  reset(paths: readonly OptionPath[] = Object.keys(this.defaults) as OptionPath[]): void {
    const isReset = (path: string): boolean => paths.some(reset => `${path}.`.startsWith(`${reset}.`));
    for (const path of imagePaths) if (isReset(path)) this.images[path].set(null);
    const defaults = structuredClone(this.defaults);
    this.#change(
      paths.reduce((options, path) => withOption(options, path, getOption(defaults, path)), this.options.get())
    );
  }

  #change(options: PackagerOptions): void {
    this.options.set(options);
    setLocalStorageItem(this.#key, JSON.stringify(this.storable()));
    this.onChange();
  }

  /** The settings, and which extensions the project had when they were made. */
  storable(): PackagerOptions & {projectExtensions: string[]} {
    return {...this.options.get(), projectExtensions: this.defaults.extensions};
  }

  /** What was stored or exported, with what it lacks for the project. */
  complete(given: any): PackagerOptions {
    const options = withReachableCloud(merge(given, this.defaults));
    // The project may have got more of them since. Those that its user has taken out stay out.
    const known = new Set([...options.extensions, ...[given?.projectExtensions ?? []].flat()]);
    const more = this.defaults.extensions.filter(url => !known.has(url));
    return {...options, extensions: [...options.extensions, ...more]};
  }

  #stored(): any {
    try {
      const options = JSON.parse(getLocalStorageItem(this.#key, '{}'));
      // Of an image, the text holds only that there was one.
      return imagePaths.reduce((all, path) => withOption(all, path, null), options);
    } catch {
      return {};
    }
  }
}

const refusedBy = ({project}: ProjectRecord): string[] => project.analysis.refused ?? [];

/** What the user does not let run in the editor is not for the game either. */
const without = (refused: string[], options: PackagerOptions): PackagerOptions => ({
  ...options,
  extensions: options.extensions.filter(url => !refused.includes(url))
});

const isImagePath = (path: string): path is ImagePath => Object.hasOwn(imageKeys, path);
