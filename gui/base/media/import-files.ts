import {defineMessages} from 'react-intl';
import type {Dispatch} from 'redux';
import type {AssetRecord} from '../../../project/records';
import type {AssetStore} from '../../../project/runtime-interface';
import {guiLog} from '../../../ui/desktop/gui-log';
import {pageText} from '../../../ui/locales/page-text';
import {NotificationSystem} from '../../../ui/notices/notification-system';
import {closeAlertById, showAlert} from '../reducers/alerts';

const messages = defineMessages({
  failed: {
    id: 'zp.importFiles.failed',
    defaultMessage: '“{name}” could not be added. The file may be damaged, or of another kind.'
  }
});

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
 * added are left out, and the user hears of it. After a file that cannot be read no other is.
 */
export async function addChosenFiles(
  dispatch: Dispatch,
  chooser: {files: Iterable<File> | null; value: string},
  add: (file: ChosenFile) => Promise<unknown>
): Promise<void> {
  dispatch(showAlert('importingAsset'));
  for (const file of [...(chooser.files ?? [])]) {
    const bytes = await file.arrayBuffer().catch(error => reportFailedFile(file.name, error));
    if (!bytes) break;
    await add({bytes, mimeType: file.type, baseName: file.name.split('.')[0]}).catch(error =>
      reportFailedFile(file.name, error)
    );
  }
  // The same files can be chosen again.
  chooser.value = '';
  dispatch(closeAlertById('importingAsset'));
}

export function reportFailedFile(name: string, error: unknown): void {
  guiLog.error('A file could not be added:', error);
  NotificationSystem.error(pageText(messages.failed, {name}));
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
