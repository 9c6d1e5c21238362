/*
 * Keeps an ordered list of named files and finds them by cleaned path, without regard to case.
 * Names are cleaned before they are stored, so a lookup only has to clean and lowercase what it is
 * asked for. Object URLs are cached under the stored spelling of a name, so they must be released
 * before a name changes or an entry leaves. Loading fetches records one after another and keeps
 * those that failed, so that saving can write them back.
 */
import {EventEmitter} from '../common/event-emitter';
import {vmLog as log} from '../common/logger';
import type {AssetRecord} from './records';
import type {RuntimeInterface} from './runtime-interface';

/** A file that the project carries besides its costumes and sounds, under a path-like name. */
export interface CustomAsset {
  name: string;
  asset: AssetRecord;
}
/** As the project file has it. */
export interface CustomAssetRecord {
  name: string;
  md5ext: string;
}

const CONTENT_TYPES: Record<string, string> = {
  png: 'image/png',
  jpg: 'image/jpeg',
  jpeg: 'image/jpeg',
  gif: 'image/gif',
  bmp: 'image/bmp',
  webp: 'image/webp',
  svg: 'image/svg+xml',
  wav: 'audio/wav',
  mp3: 'audio/mpeg',
  ogg: 'audio/ogg',
  mp4: 'video/mp4',
  json: 'application/json',
  txt: 'text/plain',
  csv: 'text/csv',
  html: 'text/html'
};

export function getContentType(dataFormat: string): string {
  // The own-property check keeps inherited names such as 'toString' from being taken for a type.
  return Object.hasOwn(CONTENT_TYPES, dataFormat) ? CONTENT_TYPES[dataFormat] : 'application/octet-stream';
}

export function getFolder(name: string): string {
  // Without a slash `lastIndexOf` gives -1; raised to 0 it yields '', where a bare slice would
  // return all but the last character.
  return name.slice(0, Math.max(0, name.lastIndexOf('/')));
}

/** A name that is safe as a path everywhere; empty when nothing of it is left. */
export function normalizePath(name: unknown): string {
  // Trimming and stripping come before the filter, so a segment that only then turns into '..' is
  // dropped too. Nothing is resolved: 'a/../b' becomes 'a/b', not 'b'.
  return (
    String(name ?? '')
      .replaceAll('\\', '/')
      .split('/')
      // oxlint-disable-next-line no-control-regex
      .map(segment => segment.trim().replace(/[\u0000-\u001f<>:"|?*]/g, ''))
      .filter(segment => segment !== '' && segment !== '.' && segment !== '..')
      .join('/')
  );
}

const fallbackType: AssetRecord['assetType'] = {
  contentType: 'application/octet-stream',
  name: 'CustomAsset',
  runtimeFormat: 'bin',
  immutable: true
};

/** The project's custom assets. Emits "change" after every change of the list. */
export class CustomAssetManager extends EventEmitter {
  assets: CustomAsset[] = [];
  /** Files that could not be found when the project was loaded; saving names them again. */
  private missing: CustomAssetRecord[] = [];
  private readonly urls = new Map<string, string>();

  constructor(readonly runtime: RuntimeInterface) {
    super();
  }

  get assetType(): AssetRecord['assetType'] {
    return this.runtime.storage?.AssetType.CustomAsset ?? fallbackType;
  }

  getAsset(name: string): CustomAsset | null {
    const wanted = normalizePath(name).toLowerCase();
    return this.assets.find(entry => entry.name.toLowerCase() === wanted) ?? null;
  }

  listFolder(folder: string): CustomAsset[] {
    const wanted = normalizePath(folder).toLowerCase();
    // Direct children only: 'x' finds 'x/a.png' but not 'x/y/a.png', and '' lists the files
    // outside any folder.
    return this.assets.filter(entry => getFolder(entry.name).toLowerCase() === wanted);
  }

  getUnusedName(name: string): string {
    const path = normalizePath(name) || 'asset';
    if (!this.getAsset(path)) return path;
    const fileAt = path.lastIndexOf('/') + 1;
    const dot = path.lastIndexOf('.');
    // A dot starts an extension only after the first character of the file name: 'x/Cat.png' gives
    // 'x/Cat2.png', but '.rc' gives '.rc2' and 'a.b/c' gives 'a.b/c2'.
    const end = dot > fileAt ? dot : path.length;
    for (let i = 2; ; i++) {
      const candidate = path.slice(0, end) + i + path.slice(end);
      if (!this.getAsset(candidate)) return candidate;
    }
  }

  /** Replaces an asset of the same name. */
  addAsset(name: string, asset: AssetRecord): void {
    const path = normalizePath(name);
    if (!path) return;
    const present = this.getAsset(path);
    // `remove` emits nothing, so a replacement is one event. The new entry goes to the end, which
    // shifts the indexes behind the old one.
    if (present) this.remove(present);
    this.assets.push({name: path, asset});
    this.changed();
  }

  createAsset(name: string, data: Uint8Array, dataFormat: string): AssetRecord {
    const asset = this.runtime.storage!.createAsset(this.assetType, dataFormat, data, null, true);
    this.addAsset(name, asset);
    return asset;
  }

  renameAsset(index: number, name: string): void {
    const entry = this.assets[index];
    const path = normalizePath(name);
    if (!entry || !path || path === entry.name) return;
    // Must run while the entry still has its old name, since the URL is found by it.
    this.releaseObjectURL(entry.name);
    const other = this.getAsset(path);
    // A rename that only changes case finds the entry itself and is allowed; if another entry has
    // the name, a number is added.
    entry.name = other && other !== entry ? this.getUnusedName(path) : path;
    this.changed();
  }

  deleteAsset(index: number): void {
    const entry = this.assets[index];
    if (!entry) return;
    this.remove(entry);
    this.changed();
  }

  deleteAssetByName(name: string): void {
    // An unknown name gives null, then index -1, for which `deleteAsset` finds no entry and
    // returns.
    this.deleteAsset(this.assets.indexOf(this.getAsset(name)!));
  }

  /** An address of the asset's bytes, made once; empty without an asset or a page. */
  getObjectURL(name: string): string {
    const entry = this.getAsset(name);
    if (!entry || typeof URL.createObjectURL !== 'function') return '';
    let url = this.urls.get(entry.name);
    if (!url) {
      const {data, dataFormat} = entry.asset;
      url = URL.createObjectURL(new Blob([data as BlobPart], {type: getContentType(dataFormat)}));
      this.urls.set(entry.name, url);
    }
    return url;
  }

  releaseObjectURL(name: string): void {
    const path = this.getAsset(name)?.name ?? name;
    const url = this.urls.get(path);
    if (url) URL.revokeObjectURL(url);
    this.urls.delete(path);
  }

  clear(): void {
    for (const url of this.urls.values()) URL.revokeObjectURL(url);
    this.urls.clear();
    this.missing = [];
    // No event when the list was empty already, even if missing records were dropped.
    if (!this.assets.length) return;
    this.assets = [];
    this.changed();
  }

  serializeJSON(): CustomAssetRecord[] | null {
    // A missing record is left out once an asset has taken its name.
    const records = [
      ...this.assets.map(({name, asset}) => ({name, md5ext: `${asset.assetId}.${asset.dataFormat}`})),
      ...this.missing.filter(({name}) => !this.getAsset(name))
    ];
    return records.length ? records : null;
  }

  serializeAssets(): AssetRecord[] {
    return this.assets.map(entry => entry.asset);
  }

  /** Takes over the files of a project, or those of a sprite beside the ones that are there. */
  async deserialize(list: unknown, archive: unknown, isSprite: boolean): Promise<void> {
    if (!isSprite) this.clear();
    if (!Array.isArray(list)) return;
    for (const record of list) {
      // `Object(null)` is an empty object, so a null entry fails the type checks below instead of
      // throwing. Of two records with one name, the first that loads wins.
      const {name, md5ext} = Object(record) as Partial<CustomAssetRecord>;
      if (typeof name !== 'string' || typeof md5ext !== 'string' || this.getAsset(name)) continue;
      try {
        const asset = await this.runtime.assetLoaders.getByMd5ext(this.runtime, archive, this.assetType, md5ext);
        if (asset) {
          this.addAsset(name, asset);
          continue;
        }
        log.error('could not add custom asset', `${name}: no file ${md5ext}`);
      } catch (error) {
        log.error('could not add custom asset', error);
      }
      this.missing.push({name, md5ext});
    }
  }

  private remove(entry: CustomAsset): void {
    this.releaseObjectURL(entry.name);
    this.assets.splice(this.assets.indexOf(entry), 1);
  }

  private changed(): void {
    this.emit('change');
  }
}
