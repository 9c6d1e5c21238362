/*
 * Keeps asset data in memory under its id and hands it out as `Asset` objects. `store` fills the
 * record that `get` and `load` read, and `load` answers null directly, not as a promise, when the
 * id is not held.
 */
import {Asset, contentId, type AssetData} from './asset';
import type {AssetType} from './asset-type';
import type {Helper} from './helper';

export interface BuiltinAsset {
  type: AssetType;
  format: string;
  id: string;
  data: AssetData;
}

/** Assets in memory: the defaults and everything cached. */
export class BuiltinHelper implements Helper {
  /**
   * Without a prototype, the `in` test of `store` finds stored ids only, not inherited names such
   * as 'constructor'.
   */
  readonly assets: Record<string, BuiltinAsset> = Object.create(null);

  /**
   * Each call makes a new object, but its data is the stored reference, so changing bytes in place
   * changes them for all holders.
   */
  get(assetId: string): Asset | null {
    const held = this.assets[assetId];
    return held ? new Asset(held.type, held.id, held.format, held.data) : null;
  }

  load(_assetType: AssetType, assetId: string): Promise<Asset> | null {
    const asset = this.get(assetId);
    return asset && Promise.resolve(asset);
  }

  store(assetType: AssetType, dataFormat: string, data: AssetData, id?: string | number | null): string {
    if (!dataFormat) throw new Error('Data cached without specifying its format');
    // The number 0 is a valid id and becomes '0'; only null, undefined and '' lead to an id
    // computed from the content.
    let key = id === undefined || id === null ? '' : String(id);
    if (key === '') {
      if (!assetType.immutable) throw new Error('Tried to cache data without an id');
      key = contentId(data);
    }
    // For an immutable type the first entry stays, whereas a project stored again replaces the old
    // one.
    if (!(key in this.assets) || !assetType.immutable)
      this.assets[key] = {type: assetType, format: dataFormat, id: key, data};
    return key;
  }

  cache(assetType: AssetType, dataFormat: string, data: AssetData, id?: string | number | null): string {
    return this.store(assetType, dataFormat, data, id);
  }
}
