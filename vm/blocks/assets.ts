/*
 * Gives a project's scripts blocks that read, write and list its stored files and turn them into
 * costumes or sounds of the running target. The files are kept by the runtime's asset manager;
 * loading puts a copy on one target under the file's name, and by that name `check` and `unload`
 * find it again. Writing ends in `#store`, either at once or after a download. Failures in loading
 * and decoding are logged instead of thrown, so the script goes on.
 */
import {base64ToUint8Array, uint8ArrayToBase64} from '../../common/base64';
import {Cast} from '../../common/cast';
import {vmLog as log} from '../../common/logger';
import {getContentType, getFolder, type CustomAsset, type CustomAssetManager} from '../../project/custom-asset-manager';
import type {DrawableTarget} from '../../project/drawable-target';
import type {AssetRecord} from '../../project/records';
import type {BlockUtility} from '../engine/block-utility';
import type {Runtime} from '../engine/runtime';
import {PermissionDenied} from '../extensions/problems';
import {dataURLToResponse} from '../io/data-url-response';
import type {BlockArguments, BlockFunction, BlockPackage} from './block-package';

/**
 * Keys are in lower case and without parameters, the form to which `#download` reduces a content
 * type before it looks here.
 */
const formatOfType: Record<string, string> = {
  'image/png': 'png',
  'image/jpeg': 'jpg',
  'image/gif': 'gif',
  'image/bmp': 'bmp',
  'image/webp': 'webp',
  'image/svg+xml': 'svg',
  'audio/wav': 'wav',
  'audio/x-wav': 'wav',
  'audio/mpeg': 'mp3',
  'audio/mp3': 'mp3',
  'audio/ogg': 'ogg',
  'video/mp4': 'mp4',
  'application/json': 'json',
  'text/plain': 'txt',
  'text/csv': 'csv',
  'text/html': 'html'
};

/** Files of any kind that the project carries, used by its scripts. */
export class AssetBlocks implements BlockPackage {
  constructor(private readonly runtime: Runtime) {}

  get assetManager(): CustomAssetManager {
    return this.runtime.assetManager;
  }

  /**
   * The methods are handed over unbound although they use `this`, so the caller has to supply this
   * object as the receiver.
   */
  getPrimitives(): Record<string, BlockFunction> {
    return {
      assets_load: this.load,
      assets_unload: this.unload,
      assets_unloadall: this.unloadAll,
      assets_get: this.get,
      assets_byte: this.byteOf,
      assets_check: this.check,
      assets_set: this.set,
      assets_delete: this.deleteAsset,
      assets_allnames: this.allNames,
      assets_infolder: this.inFolder
    };
  }

  /**
   * A returned promise stands for loading still under way; undefined means that there is no such
   * file. Any KIND other than "sound" is loaded as a costume.
   */
  load(args: BlockArguments, {target}: BlockUtility): Promise<void> | undefined {
    const entry = this.assetManager.getAsset(Cast.toString(args.ASSET));
    if (!entry) return undefined;
    return args.KIND === 'sound' ? this.loadSound(entry, target) : this.loadCostume(entry, target);
  }

  async loadCostume({name, asset}: CustomAsset, target: DrawableTarget): Promise<void> {
    // A costume of that name counts as loaded already, so repeating the block adds no second one.
    if (target.getCostumeIndexByName(name) !== -1) return;
    try {
      const costume = {
        ...this.#mediaRecord(name, asset, asset.dataFormat === 'svg' ? 'ImageVector' : 'ImageBitmap'),
        bitmapResolution: 1
      };
      target.addCostume(await this.runtime.assetLoaders.loadCostumeFromAsset(costume, this.runtime));
    } catch (error) {
      log.warn(`Could not load asset "${name}" as a costume`, error);
    }
  }

  async loadSound({name, asset}: CustomAsset, target: DrawableTarget): Promise<void> {
    if (target.getSounds().some(sound => sound.name === name)) return;
    try {
      const sound = {...this.#mediaRecord(name, asset, 'Sound'), format: ''};
      const {soundBank} = target.sprite;
      target.addSound(await this.runtime.assetLoaders.loadSoundFromAsset(sound, sound.asset, this.runtime, soundBank));
    } catch (error) {
      log.warn(`Could not load asset "${name}" as a sound`, error);
    }
  }

  /** The same bytes under the same id, as a costume's or sound's own file. */
  #mediaRecord(name: string, {dataFormat, data, assetId}: AssetRecord, type: string) {
    const storage = this.runtime.storage!;
    // The `md5` field below is the file name made of id and format: id "abc" with format "png"
    // gives "abc.png".
    const asset = storage.createAsset(storage.AssetType[type], dataFormat, data, assetId, false);
    return {name, asset, assetId, md5: `${assetId}.${dataFormat}`, dataFormat};
  }

  unload(args: BlockArguments, util: BlockUtility): void {
    this.#unload(Cast.toString(args.ASSET), util.target);
  }

  unloadAll(args: BlockArguments, util: BlockUtility): void {
    // Goes by the names of the project's files and touches the current target alone. Costumes and
    // sounds whose names match no file stay.
    for (const {name} of this.assetManager.assets) this.#unload(name, util.target);
  }

  /**
   * Removes the first costume and the first sound of that name, both if both exist, whether or not
   * they came from a file. What they hold in the renderer and the sound bank is freed separately,
   * as is the file's object URL.
   */
  #unload(name: string, target: DrawableTarget): void {
    const costumeIndex = target.getCostumeIndexByName(name);
    const costume = costumeIndex === -1 ? null : target.deleteCostume(costumeIndex);
    // Tests the type and not the truth of the id, so that a skin numbered 0 would be freed as
    // well.
    if (typeof costume?.skinId === 'number') this.runtime.renderer?.destroySkin(costume.skinId);

    const soundIndex = target.getSounds().findIndex(sound => sound.name === name);
    const sound = soundIndex === -1 ? null : target.deleteSound(soundIndex);
    if (sound?.soundId !== undefined) target.sprite.soundBank?.removeSound(sound.soundId);

    if (this.assetManager.getAsset(name)) this.assetManager.releaseObjectURL(name);
  }

  check(args: BlockArguments, {target}: BlockUtility): boolean {
    const name = Cast.toString(args.ASSET);
    if (args.STATE === 'exists') return this.assetManager.getAsset(name) !== null;
    // Any STATE other than "exists" asks whether this target has a costume or sound of that name,
    // even when the project has no such file.
    return target.getCostumeIndexByName(name) !== -1 || target.getSounds().some(sound => sound.name === name);
  }

  get(args: BlockArguments): string | number {
    const entry = this.assetManager.getAsset(Cast.toString(args.ASSET));
    // A missing file reads as empty: 0 for its size, an empty text for every other property.
    if (!entry) return args.PROPERTY === 'size' ? 0 : '';
    const {name, asset} = entry;
    switch (args.PROPERTY) {
      case 'data uri':
        return asset.encodeDataURI(getContentType(asset.dataFormat));
      case 'base64':
        return uint8ArrayToBase64(asset.data);
      case 'url':
        return this.assetManager.getObjectURL(name);
      case 'size':
        // Counts bytes, not characters: the text "é" has size 2.
        return asset.data.length;
      case 'format':
        return asset.dataFormat;
      case 'folder':
        return getFolder(name);
      default:
        return asset.decodeText();
    }
  }

  byteOf(args: BlockArguments): number | string {
    const data = this.assetManager.getAsset(Cast.toString(args.ASSET))?.asset.data;
    // Scripts count from 1, so INDEX 1 reads data[0]. INDEX 0, a fraction or a place past the end
    // finds nothing and gives an empty text, while a byte of value 0 is kept by `??`.
    return data?.[Cast.toNumber(args.INDEX) - 1] ?? '';
  }

  allNames(): string {
    return this.assetManager.assets.map(entry => entry.name).join(',');
  }

  inFolder(args: BlockArguments): string {
    return this.assetManager
      .listFolder(Cast.toString(args.FOLDER))
      .map(entry => entry.name)
      .join(',');
  }

  deleteAsset(args: BlockArguments): void {
    this.assetManager.deleteAssetByName(Cast.toString(args.ASSET));
  }

  set(args: BlockArguments): Promise<void> | undefined {
    const name = Cast.toString(args.ASSET);
    const value = Cast.toString(args.VALUE);
    if (!name) return undefined;
    if (args.FORMAT === 'url') return this.#download(name, value);
    const isBase64 = args.FORMAT === 'base64';
    try {
      const bytes = isBase64 ? base64ToUint8Array(value) : encodeText(value);
      // An existing file keeps its format when its content is replaced; only a new one becomes
      // "bin" or "txt". Decoding comes first, so a value that cannot be decoded leaves the file as
      // it was.
      const format = this.assetManager.getAsset(name)?.asset.dataFormat;
      this.#store(name, bytes, format ?? (isBase64 ? 'bin' : 'txt'));
    } catch (error) {
      log.warn('could not decode a value into a custom asset', error);
    }
    return undefined;
  }

  #store(name: string, bytes: Uint8Array, format: string): void {
    // Where the lookup finds an entry, the entry's own name is passed on, which need not be
    // spelled as the script spelled it.
    this.assetManager.createAsset(this.assetManager.getAsset(name)?.name ?? name, bytes, format);
  }

  async #download(name: string, address: string): Promise<void> {
    const response = dataURLToResponse(address) ?? (await this.#fetch(address));
    if (!response) return;
    const bytes = new Uint8Array(await response.arrayBuffer());
    const type = (response.headers.get('content-type') ?? '').split(';')[0].trim().toLowerCase();
    // A known content type wins over the address's extension, and "bin" is the last resort.
    // `hasOwn` keeps a type such as "constructor" from finding an inherited property.
    this.#store(name, bytes, Object.hasOwn(formatOfType, type) ? formatOfType[type] : extensionOf(address) || 'bin');
  }

  async #fetch(address: string): Promise<Response | null> {
    // Parsed without a base, so a relative address is refused here.
    if (!URL.canParse(address)) {
      log.warn(`Not a valid URL for a custom asset: ${address}`);
      return null;
    }
    const {href, protocol} = new URL(address);
    const isLocal = protocol === 'data:' || protocol === 'blob:';
    try {
      // Data and blob addresses are read directly. All others go through the extension manager,
      // whose refusal arrives below as `PermissionDenied`.
      const response = await (isLocal ? fetch(href) : this.runtime.extensionManager.fetch(href));
      if (response.ok) return response;
      log.warn(`Could not fetch ${href} into a custom asset: HTTP ${response.status}`);
    } catch (error) {
      if (error instanceof PermissionDenied) log.warn(`Not allowed to fetch ${href} into a custom asset`);
      else log.warn(`Could not fetch ${href} into a custom asset`, error);
    }
    return null;
  }
}

/** UTF-8, where half a surrogate pair keeps its own code instead of becoming a replacement character. */
function encodeText(text: string): Uint8Array {
  const encoder = new TextEncoder();
  // With the `u` flag a complete pair counts as one character, so this matches only halves that
  // stand alone. Text without them takes the short way through the encoder.
  const half = /[\ud800-\udfff]/u;
  if (!half.test(text)) return encoder.encode(text);
  return Uint8Array.from(
    [...text].flatMap(character => {
      const code = character.charCodeAt(0);
      // The three-byte pattern of UTF-8, applied by hand: the lone half d800 becomes ed, a0, 80.
      return half.test(character)
        ? [0xe0 | (code >> 12), 0x80 | ((code >> 6) & 0x3f), 0x80 | (code & 0x3f)]
        : [...encoder.encode(character)];
    })
  );
}

/** Of the address's last path segment; empty for a name that only begins with its dot, and for what is no extension. */
function extensionOf(address: string): string {
  // Query and fragment are cut off first: "a/photo.PNG?v=2" gives "png", while "a/.env" gives an
  // empty text, as does an ending longer than 16 characters.
  return /(?<=[^/]\.)\w{1,16}$/.exec(address.split(/[?#]/)[0])?.[0].toLowerCase() ?? '';
}
