import type {CostumeRecord, SoundRecord} from '../project/records';

/** Id, format and file name of a costume or sound follow its asset. */
export function syncFromAsset(record: CostumeRecord | SoundRecord): void {
  const {asset} = record;
  if (!asset) return;
  if (asset.assetId) record.assetId = asset.assetId;
  if (asset.dataFormat) record.dataFormat = asset.dataFormat;
  if (record.assetId && record.dataFormat) record.md5 = `${record.assetId}.${record.dataFormat}`;
}
