import type {Dispatch} from 'redux';
import type {AssetRecord} from '../../../project/records';
import type {AssetStore} from '../../../project/runtime-interface';
import {guiLog} from '../../../ui/desktop/gui-log';
import {closeAlertById, showAlert} from '../../reducers/alerts';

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
}

/**
 * Adds what the user chose, in the order of the files, with a notice until all has been tried. Those that cannot be
 * added are left out. After a file that cannot be read no other is.
 */
export async function addChosenFiles(
  dispatch: Dispatch,
  chooser: {files: Iterable<File> | null; value: string},
  add: (file: ChosenFile) => Promise<unknown>
): Promise<void> {
  dispatch(showAlert('importingAsset'));
  const report = (error: unknown): void => guiLog.error('A file could not be added:', error);
  try {
    for (const file of [...(chooser.files ?? [])]) {
      const bytes = await file.arrayBuffer();
      await add({bytes, mimeType: file.type, baseName: file.name.split('.')[0]}).catch(report);
    }
    // The same files can be chosen again.
    chooser.value = '';
  } catch (error) {
    report(error);
  }
  dispatch(closeAlertById('importingAsset'));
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
