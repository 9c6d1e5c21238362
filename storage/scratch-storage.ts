import type {AssetStore} from '../project/runtime-interface';
import {Asset, type AssetData} from './asset';
import {AssetType, DataFormat} from './asset-type';
import {BuiltinHelper} from './builtin-helper';
import {defaultAssets} from './default-assets';
import {BLANK_SVG_ID, defaultIds} from './default-ids';
import type {Helper, HelperEntry} from './helper';
import * as scratchFetch from './scratch-fetch';
import {WebHelper, type RequestFunction, type StoreAnswer} from './web-helper';

const BUILTIN_PRIORITY = 100;
const WEB_PRIORITY = -100;

/** Finds the files of projects by type, id and format in a list of sources, and uploads them. */
export class ScratchStorage implements AssetStore {
  static readonly Asset = Asset;
  static readonly AssetType = AssetType;
  readonly Asset = Asset;
  readonly AssetType = AssetType;
  readonly DataFormat = DataFormat;
  readonly scratchFetch = scratchFetch;
  /**
   * Both helpers are declared before the helper list because field initializers run in order and
   * the list reads them.
   */
  readonly builtinHelper = new BuiltinHelper();
  readonly webHelper = new WebHelper();
  /** Highest priority first; others add and remove temporary sources here. */
  _helpers: HelperEntry[] = [
    {helper: this.builtinHelper, priority: BUILTIN_PRIORITY},
    {helper: this.webHelper, priority: WEB_PRIORITY}
  ];
  /** Type name to the id of what stands in for a missing or broken asset. */
  readonly defaultAssetId: Record<string, string> = {};

  constructor() {
    const {bitmap, sound, vector, blank} = defaultAssets();
    this.setDefaultAssetId(
      AssetType.ImageBitmap,
      this.cache(AssetType.ImageBitmap, DataFormat.PNG, bitmap, defaultIds.bitmap)
    );
    this.setDefaultAssetId(AssetType.Sound, this.cache(AssetType.Sound, DataFormat.WAV, sound, defaultIds.sound));
    this.setDefaultAssetId(
      AssetType.ImageVector,
      this.cache(AssetType.ImageVector, DataFormat.SVG, vector, defaultIds.vector)
    );
    // The blank costume gets no entry among the default ids, so it is reached by its own id alone.
    this.cache(AssetType.ImageVector, DataFormat.SVG, blank, BLANK_SVG_ID);
  }

  addHelper(helper: Helper, priority = 0): void {
    this._helpers.push({helper, priority});
    // The sort is stable, so helpers of equal priority are asked in the order they were added. The
    // default of 0 falls between memory at 100 and the servers at -100.
    this._helpers.sort((a, b) => b.priority - a.priority);
  }

  addWebStore(
    types: readonly AssetType[],
    get: RequestFunction,
    create?: RequestFunction,
    update?: RequestFunction
  ): void {
    this.webHelper.addStore(types, get, create, update);
  }

  addWebSource(types: readonly AssetType[], get: RequestFunction): void {
    this.webHelper.addSource(types, get);
  }

  getDefaultAssetId(type: AssetType): string | undefined {
    return this.defaultAssetId[type.name];
  }

  setDefaultAssetId(type: AssetType, id: string): void {
    this.defaultAssetId[type.name] = id;
  }

  /** The asset when it is in memory. */
  get(assetId: string): Asset | null {
    return this.builtinHelper.get(assetId);
  }

  cache(assetType: AssetType, dataFormat: string, data: AssetData, id?: string | number | null): string {
    return this.builtinHelper.store(assetType, dataFormat, data, id);
  }

  createAsset(
    assetType: AssetType,
    dataFormat: string,
    data: AssetData | null,
    id?: string | null,
    generateId = false
  ): Asset {
    if (!dataFormat) throw new Error('Tried to create asset without a dataFormat');
    // The new asset is not put into memory here; that takes a call of cache.
    return new Asset(assetType, id, dataFormat, data, generateId);
  }

  /** Null when no source has the asset. Rejects with the sources' errors when some failed and none had it. */
  async load(
    assetType: AssetType,
    assetId: string | number,
    dataFormat: string = assetType.runtimeFormat
  ): Promise<Asset | null> {
    const errors: unknown[] = [];
    // The walk uses a copy, since helpers may be added or removed while a load is awaited.
    for (const {helper} of this._helpers.slice()) {
      try {
        const asset = await helper.load(assetType, String(assetId), dataFormat);
        if (asset) return asset;
      } catch (error) {
        // A rejection without a reason counts as not having the asset.
        if (error) errors.push(error);
      }
    }
    // The web helper rejects with an array of its own, so [[500]] becomes [500] here.
    if (errors.length) throw errors.flat();
    return null;
  }

  async store(
    assetType: AssetType,
    dataFormat: string | null | undefined,
    data: AssetData,
    assetId?: string | null
  ): Promise<StoreAnswer | string> {
    const format = dataFormat || assetType.runtimeFormat;
    const answer = await this.webHelper.store(assetType, format, data, assetId);
    // Reached only when the upload succeeded. An answer that is plain text carries no id, so the
    // caller's id is used; otherwise the server's id names the cached copy.
    this.cache(assetType, format, data, typeof answer === 'string' ? assetId : answer.id);
    return answer;
  }
}
