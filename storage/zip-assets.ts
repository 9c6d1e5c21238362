import {vmLog as log} from '../common/logger';
import {splitFirst} from '../common/names';
import type {AssetRecord, CostumeRecord, SoundRecord} from '../project/records';
import type {AssetStore, RuntimeInterface} from '../project/runtime-interface';
import {keepDecoded} from './decode-image';
import {readFile, type ReadFile} from './read-file';
import {syncFromAsset} from './sync-from-asset';
import {baseName, type ZipArchive, type ZipEntry} from './zip-archive';

type AssetType = AssetRecord['assetType'];

/** Costumes of Scratch 2 may keep their text in a picture of its own. */
export type LayeredCostume = CostumeRecord & {textLayerMD5?: string; textLayerAsset?: AssetRecord};

const BITMAP_FORMATS = ['png', 'bmp', 'jpeg', 'jpg', 'gif'];

/** A font or another file of the project, from its archive or else from the asset store. */
export async function getByMd5ext(
  runtime: RuntimeInterface,
  archive: ZipArchive | null | undefined,
  assetType: AssetType,
  md5ext: string
): Promise<AssetRecord | null> {
  const [id, extension] = splitFirst(md5ext, '.');
  if (extension === null) throw new Error(`No file ending in "${md5ext}"`);
  const storage = runtime.storage!;
  const format = extension.toLowerCase();
  const entry = archive?.findAsset(md5ext);
  return runtime.wrapAssetRequest(async () =>
    entry ? readAsset(storage, entry, assetType, format) : storage.load(assetType, id, format)
  );
}

/** Gives the costume its file out of the archive. Without one the costume stays without an asset. */
export async function deserializeCostume(
  costume: LayeredCostume,
  runtime: RuntimeInterface,
  archive?: ZipArchive | null,
  md5ext?: string | null,
  textLayerFile?: string
): Promise<void> {
  const fileName = md5ext || `${costume.assetId}.${costume.dataFormat}`;
  const {storage} = runtime;
  if (!storage) {
    log.warn(`No storage module present; cannot load costume asset: ${fileName}`);
    return;
  }
  if (costume.asset) {
    const {assetType, dataFormat, data} = costume.asset;
    setAsset(costume, storage.createAsset(assetType, dataFormat, copyBytes(data), null, true));
    return;
  }
  if (!archive) return;
  const entry = archive.findAsset(fileName);
  if (!entry) {
    log.error(`Could not find costume file associated with the ${costume.name} costume.`);
    return;
  }
  const format = (splitFirst(baseName(entry), '.')[1] ?? costume.dataFormat).toLowerCase();
  const {ImageBitmap, ImageVector} = storage.AssetType;
  const type = format === 'svg' ? ImageVector : ImageBitmap;
  // The browser may know it. Even if not, the file is kept for the next save.
  if (type === ImageBitmap && !BITMAP_FORMATS.includes(format)) {
    log.error(`Unexpected file format for costume: ${format}`);
  }
  const [asset, textLayer] = await Promise.all([
    readAsset(storage, entry, type, format),
    costume.textLayerMD5 ? readTextLayer(costume, storage, archive.get(textLayerFile ?? '')) : null
  ]);
  if (textLayer) costume.textLayerAsset = textLayer;
  setAsset(costume, asset);
}

/** The picture is worth having without its text too. */
async function readTextLayer(
  {name, textLayerMD5}: LayeredCostume,
  storage: AssetStore,
  entry: ZipEntry | undefined
): Promise<AssetRecord | null> {
  try {
    if (entry) return await readAsset(storage, entry, storage.AssetType.ImageBitmap, 'png', textLayerMD5);
    log.error(`Could not find text layer file associated with the ${name} costume.`);
  } catch (error) {
    log.error(`Could not read the text layer of the ${name} costume.`, error);
  }
  return null;
}

/** As `deserializeCostume`, for a sound. */
export async function deserializeSound(
  sound: SoundRecord,
  runtime: RuntimeInterface,
  archive?: ZipArchive | null,
  md5ext?: string | null
): Promise<void> {
  const fileName = md5ext || sound.md5;
  const {storage} = runtime;
  if (!storage) {
    log.warn(`No storage module present; cannot load sound asset: ${fileName}`);
    return;
  }
  if (!archive) return;
  const entry = archive.findAsset(fileName);
  if (!entry) {
    log.error(`Could not find sound file associated with the ${sound.name} sound.`);
    return;
  }
  const format = sound.dataFormat?.toLowerCase();
  setAsset(
    sound,
    await readAsset(storage, entry, storage.AssetType.Sound, format === 'mp3' || format === 'ogg' ? format : 'wav')
  );
}

function setAsset(record: CostumeRecord | SoundRecord, asset: AssetRecord): void {
  record.asset = asset;
  syncFromAsset(record);
}

const pending = new WeakMap<AssetStore, WeakMap<ZipEntry, Map<string, Promise<AssetRecord>>>>();

/** One file that several costumes or sounds use is read once. Without an id, the content gives it. */
function readAsset(
  storage: AssetStore,
  entry: ZipEntry,
  type: AssetType,
  format: string,
  id = ''
): Promise<AssetRecord> {
  const ofStore = getOrMake(pending, storage, () => new WeakMap<ZipEntry, Map<string, Promise<AssetRecord>>>());
  const reads = getOrMake(ofStore, entry, () => new Map<string, Promise<AssetRecord>>());
  const key = `${type.name}\0${format}\0${id}`;
  return getOrMake(reads, key, () => {
    const read = readFile.do(entry, type.name === 'ImageBitmap' ? type.contentType : undefined).then(file => {
      if (file.image) keepDecoded(file.bytes, file.image);
      return id
        ? storage.createAsset(type, format, file.bytes, id, false)
        : withContentId(storage, entry, type, format, file);
    });
    read.catch(() => reads.delete(key));
    return read;
  });
}

function withContentId(
  storage: AssetStore,
  entry: ZipEntry,
  type: AssetType,
  format: string,
  {bytes, contentId}: ReadFile
): AssetRecord {
  // The built-in files have ids that projects everywhere name, which are not the digests of our own drawings.
  const statedId = splitFirst(baseName(entry), '.')[0];
  const id = hasSameBytes(storage.get(statedId)?.data, bytes) ? statedId : contentId;
  const asset = storage.createAsset(type, format, bytes, id, !id);
  asset.clean = false;
  return asset;
}

export function hasSameBytes(a: Uint8Array | undefined, b: Uint8Array): boolean {
  return a?.length === b.length && a.every((byte, i) => byte === b[i]);
}

/** Also of bytes that went through JSON and came back as a record of numbered entries. */
function copyBytes(data: Uint8Array | ArrayBuffer): Uint8Array {
  if (data instanceof ArrayBuffer) return new Uint8Array(data.slice(0));
  return ArrayBuffer.isView(data) ? data.slice() : Uint8Array.from(Object.values(data));
}

function getOrMake<K, V>(map: {get(key: K): V | undefined; set(key: K, value: V): unknown}, key: K, make: () => V): V {
  let value = map.get(key);
  if (value === undefined) {
    value = make();
    map.set(key, value);
  }
  return value;
}
