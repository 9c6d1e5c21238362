/*
 * Turns assets into requests through functions that each registered store supplies, and sends them
 * with one of two tools, depending on whether the asset is a project. Loading asks the matching
 * stores in the order they were added until one delivers bytes. Uploading uses just the first
 * store that offers the needed operation.
 */
import {Asset, type AssetData} from './asset';
import {AssetType} from './asset-type';
import {ProxyTool, TOOL_FILTER, type RequestConfig} from './fetch-tool';
import type {Helper} from './helper';

/** The request for an asset; false when the store has nothing for it. */
export type RequestFunction = (asset: Asset) => string | Partial<RequestConfig> | false;
/**
 * Types are kept by name, and a store without create or update can only be read.
 */
interface WebStore {
  types: string[];
  get: RequestFunction;
  create?: RequestFunction;
  update?: RequestFunction;
}
/** What a server answered to an upload; `id` is the name that it gave to the content. */
export interface StoreAnswer {
  id?: string;
  [field: string]: unknown;
}

/** Assets on the registered servers. */
export class WebHelper implements Helper {
  readonly stores: WebStore[] = [];
  readonly assetTool = new ProxyTool();
  readonly projectTool = new ProxyTool(TOOL_FILTER.READY);

  addStore(
    types: readonly AssetType[],
    get: RequestFunction,
    create?: RequestFunction,
    update?: RequestFunction
  ): void {
    this.stores.push({types: types.map(type => type.name), get, create, update});
  }

  addSource(types: readonly AssetType[], get: RequestFunction): void {
    this.addStore(types, get);
  }

  async load(assetType: AssetType, assetId: string, dataFormat: string): Promise<Asset | null> {
    const errors: unknown[] = [];
    // One empty asset serves every request function as a description, and receives the data of the
    // first store that delivers.
    const asset = new Asset(assetType, assetId, dataFormat);
    for (const store of this.storesOf(assetType)) {
      const request = store.get(asset);
      if (request === false) continue;
      try {
        const bytes = await this.toolFor(assetType).get(asConfig(request));
        if (!bytes) continue;
        asset.setData(bytes, dataFormat);
        return asset;
      } catch (error) {
        // A failing store does not end the search; its error counts only if no later store has the
        // asset.
        errors.push(error);
      }
    }
    if (errors.length) throw errors;
    return null;
  }

  async store(
    assetType: AssetType,
    dataFormat: string,
    data: AssetData,
    assetId?: string | null
  ): Promise<StoreAnswer | string> {
    const operation = assetId ? 'update' : 'create';
    // With an id the content is updated, without one it is created.
    const request = this.storesOf(assetType)
      .find(store => store[operation])
      ?.[operation]?.(new Asset(assetType, assetId, dataFormat));
    if (!request) throw new Error('No appropriate stores');
    // The store's own settings come last, so they can override the method and the body.
    const config = {body: data as BodyInit, method: assetId ? 'put' : 'post', ...asConfig(request)};
    const text = await this.toolFor(assetType).send(config);
    try {
      const answer = JSON.parse(text) as StoreAnswer;
      // An answer {"content-name": "9"} gives the id 9, and without that field the caller's id
      // remains. An id field in the answer itself wins over both.
      return {id: (answer['content-name'] as string | undefined) || assetId || undefined, ...answer};
    } catch {
      // An answer that is not JSON is handed on as text.
      return text;
    }
  }

  private storesOf(assetType: AssetType): WebStore[] {
    return this.stores.filter(store => store.types.includes(assetType.name));
  }

  private toolFor(assetType: AssetType): ProxyTool {
    return assetType.name === AssetType.Project.name ? this.projectTool : this.assetTool;
  }
}

function asConfig(request: string | Partial<RequestConfig>): RequestConfig {
  return typeof request === 'string' ? {url: request} : (request as RequestConfig);
}
