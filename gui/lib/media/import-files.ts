import type {AssetRecord} from '../../../project/records';
import type {AssetStore} from '../../../project/runtime-interface';
import {guiLog} from '../../../ui/desktop/gui-log';

/** A new costume or sound as the virtual machine adds it. The caller gives it a name. */
export interface NewAsset {
  name: string | null;
  dataFormat: string;
  asset: AssetRecord;
  /** The file's name: id, dot, format. */
  md5: string;
  assetId: string;
}

export interface ChosenFile {
  bytes: ArrayBuffer;
  /** As the browser reports it; may be empty. */
  mimeType: string;
  /** Up to the first dot. */
  baseName: string;
  index: number;
  count: number;
}

/**
 * Reads what the user chose, one file after the other. What is done with a file does not hold up the next one. After a
 * file that cannot be read no other is.
 */
export async function readFilesSequentially(
  chooser: HTMLInputElement,
  onFile: (file: ChosenFile) => void,
  onError: (error: unknown) => void
): Promise<void> {
  const files = [...(chooser.files ?? [])];
  try {
    for (const [index, file] of files.entries()) {
      const bytes = await file.arrayBuffer();
      onFile({bytes, mimeType: file.type, baseName: file.name.split('.')[0], index, count: files.length});
    }
  } catch (error) {
    onError(error);
    return;
  }
  // The same files can be chosen again.
  chooser.value = '';
}

/** Adds every chosen file; those that cannot be added are left out. Resolves when all have been tried. */
export async function addChosenFiles(
  chooser: HTMLInputElement,
  add: (file: ChosenFile) => Promise<unknown>
): Promise<void> {
  const running: Array<Promise<unknown>> = [];
  const report = (error: unknown): void => guiLog.error('A file could not be added:', error);
  await readFilesSequentially(chooser, file => running.push(add(file).catch(report)), report);
  await Promise.all(running);
}

export function createAssetRecord(
  storage: AssetStore,
  type: AssetRecord['assetType'],
  dataFormat: string,
  bytes: Uint8Array
): NewAsset {
  const asset = storage.createAsset(type, dataFormat, bytes, null, true);
  return {name: null, dataFormat, asset, md5: `${asset.assetId}.${dataFormat}`, assetId: asset.assetId};
}

/** An empty drawing, which every asset store has. */
export const blankCostumeRecord = (name: string) => ({
  name,
  md5: 'cd21514d0531fdffb22204e0ec5ed84a.svg',
  rotationCenterX: 0,
  rotationCenterY: 0,
  bitmapResolution: 1,
  skinId: null
});

/** So that new sprites do not hide each other. */
export function placeSpriteRandomly<T extends object>(sprite: T): T & {x: number; y: number} {
  return Object.assign(sprite, {
    x: Math.floor(Math.random() * 200) - 100,
    y: Math.floor(Math.random() * 100) - 50
  });
}
