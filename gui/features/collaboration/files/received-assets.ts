import type {AssetRecord} from '../../../../project/records';
import {contentId} from '../../../../storage/asset';
import {hasSameBytes} from '../../../../storage/zip-assets';
import type {VM} from '../../../../vm/virtual-machine';

/** Files that edits of this room need, from all its members, by name. They go with the room. */
const received = new WeakMap<VM, Map<string, Uint8Array>>();
/** As much as a whole project may have. Beyond it stand earlier versions of sounds that were edited many times. */
const MOST_BYTES = 2 ** 29;

const assetTypes: Record<string, string> = {
  svg: 'ImageVector',
  ...Object.fromEntries(['png', 'jpg', 'jpeg', 'bmp', 'gif'].map(format => [format, 'ImageBitmap'])),
  wav: 'Sound',
  mp3: 'Sound',
  ogg: 'Sound',
  ...Object.fromEntries(['ttf', 'otf', 'woff', 'woff2'].map(format => [format, 'Font']))
};

/**
 * False for a file that has another one's name: files are known by their content, also to the restore points of all
 * projects.
 */
export function storeCollabAsset(vm: VM, md5ext: string, bytes: Uint8Array): boolean {
  const id = md5ext.split('.')[0].toLowerCase();
  // Built-in files have ids of their own, and everybody has them.
  if (!hasSameBytes(vm.runtime.storage?.get(id)?.data, bytes) && contentId(bytes) !== id) return false;
  keep(vm, md5ext, bytes);
  return true;
}

/** Who was away asks for them later, when the project may have other ones. */
export function keepOwnAssets(vm: VM, md5exts: readonly string[]): void {
  const needed = new Set(md5exts);
  for (const {assetId, dataFormat, data} of vm.assets)
    if (needed.delete(`${assetId}.${dataFormat}`)) keep(vm, `${assetId}.${dataFormat}`, data);
}

function keep(vm: VM, md5ext: string, bytes: Uint8Array): void {
  let files = received.get(vm);
  if (!files) received.set(vm, (files = new Map()));
  files.set(md5ext, bytes);
  let size = 0;
  for (const {length} of files.values()) size += length;
  for (const [oldest, {length}] of files) {
    if (size <= MOST_BYTES) break;
    files.delete(oldest);
    size -= length;
  }
}

export const dropCollabAssets = (vm: VM): void => void received.delete(vm);

const presentAsset = (vm: VM, md5ext: string): AssetRecord | undefined =>
  vm.assets.find(({assetId, dataFormat}) => `${assetId}.${dataFormat}` === md5ext);

/** The file from another member, from the project or from the asset store. */
export async function findCollabAsset(vm: VM, md5ext: string): Promise<Uint8Array | null> {
  const known = received.get(vm)?.get(md5ext) ?? presentAsset(vm, md5ext)?.data;
  if (known) return known;
  const {storage} = vm.runtime;
  const [id, format] = md5ext.split('.');
  return storage?.get(id)?.dataFormat === format ? (storage.get(id)?.data ?? null) : null;
}

/** The same as an asset that costumes and sounds can have. */
export async function createCollabAsset(vm: VM, md5ext: string): Promise<AssetRecord | null> {
  const present = presentAsset(vm, md5ext);
  if (present) return present;
  const {storage} = vm.runtime;
  const bytes = await findCollabAsset(vm, md5ext);
  if (!storage || !bytes) return null;
  const [id, format] = md5ext.split('.');
  const type = assetTypes[format.toLowerCase()] ?? 'CustomAsset';
  const asset = storage.createAsset(storage.AssetType[type], format, bytes, id, false);
  // The server on which this member keeps the project may not have it.
  asset.clean = false;
  return asset;
}
