import type {Asset} from './asset';
import type {AssetType} from './asset-type';

/** A source of assets. Null, at once or in the end, says that the source does not hold the asset. */
export interface Helper {
  load(assetType: AssetType, assetId: string, dataFormat: string): Promise<Asset | null> | null;
}

export interface HelperEntry {
  helper: Helper;
  priority: number;
}
