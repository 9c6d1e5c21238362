/*
 * Extends the shared asset storage with built-in default assets and with remote sources whose
 * addresses can change while the editor runs. The constructor caches the defaults at once; a
 * translator that comes later has them cached anew. The web stores and the extra helper are
 * registered by separate calls, and their callbacks read hosts, token and base address from the
 * fields at each request, so a setter takes effect without registering again.
 */
import type {Asset} from './asset';
import {AssetType, DataFormat} from './asset-type';
import {defaultAssets} from './default-assets';
import {BACKDROP_ID, defaultIds} from './default-ids';
import {firstProject, type Translator} from './default-project';
import {saferFetch} from './safer-fetch';
import {ScratchStorage} from './scratch-storage';

export type FetchBytes = (url: string) => Promise<Uint8Array | ArrayBuffer | null>;

/** The editor's one asset store: the servers of the open project, and the project of a new window under the id 0. */
export class GuiStorage extends ScratchStorage {
  projectHost = '';
  projectToken = '';
  assetHost = '';
  translator: Translator | null = null;
  /**
   * Null until the first addVantelleAssetStore call, which thereby knows that its helper is not
   * registered yet.
   */
  vantelleAssetsBase: string | null = null;
  /** How the page reaches the extra asset store: through a page around it, or through a cache. */
  fetchPlatformAsset: FetchBytes = async url => {
    const response = await saferFetch(url);
    return response.ok ? response.arrayBuffer() : null;
  };

  constructor() {
    super();
    this.cacheDefaultProject();
  }

  setProjectHost(host: string): void {
    this.projectHost = host;
  }

  setProjectToken(token: string): void {
    this.projectToken = token;
  }

  setAssetHost(host: string): void {
    this.assetHost = host;
  }

  getAssetHost(): string {
    return this.assetHost;
  }

  setTranslatorFunction(translator: Translator): void {
    this.translator = translator;
    this.cacheDefaultProject();
  }

  cacheDefaultProject(): void {
    const {backdrop, birds, pop} = defaultAssets();
    this.cache(AssetType.Project, DataFormat.JSON, JSON.stringify(firstProject(this.translator ?? undefined)), 0);
    this.cache(AssetType.ImageVector, DataFormat.SVG, backdrop, BACKDROP_ID);
    for (const [i, bird] of birds.entries()) {
      // Birds and ids are paired by position, so both lists must keep the same order.
      this.cache(AssetType.ImageVector, DataFormat.SVG, bird, defaultIds.birds[i]);
    }
    this.cache(AssetType.Sound, DataFormat.WAV, pop, defaultIds.pop);
  }

  /**
   * An empty host makes the first callback of a store return false instead of an address. The
   * token, when set, goes only into that callback's address for projects.
   */
  addOfficialScratchWebStores(): void {
    const project = (asset: Asset): string => `${this.projectHost}/${asset.assetId}`;
    const file = (asset: Asset): string => `${this.assetHost}/${fileName(asset)}`;
    const upload = (asset: Asset) => ({method: 'post', url: file(asset), withCredentials: true});
    this.addWebStore(
      [AssetType.Project],
      asset => this.projectHost !== '' && project(asset) + (this.projectToken ? `?token=${this.projectToken}` : ''),
      () => ({url: `${this.projectHost}/`, withCredentials: true}),
      asset => ({url: project(asset), withCredentials: true})
    );
    this.addWebStore(
      [AssetType.ImageVector, AssetType.ImageBitmap, AssetType.Sound, AssetType.Font, AssetType.CustomAsset],
      asset => this.assetHost !== '' && file(asset),
      upload,
      upload
    );
  }

  /** Assets of projects on the community platform. Later calls only move the address. */
  addVantelleAssetStore(baseUrl: string): void {
    const isFirst = this.vantelleAssetsBase === null;
    // Trailing slashes go, as the helper adds its own: 'assets//' becomes 'assets'.
    this.vantelleAssetsBase = baseUrl.replace(/\/+$/, '');
    if (!isFirst) return;
    this.addHelper({
      load: async (type, assetId, dataFormat) => {
        const bytes = await this.fetchPlatformAsset(`${this.vantelleAssetsBase}/${assetId}.${dataFormat}`);
        // Null bytes are passed on as the helper's sign that it does not hold the asset.
        return bytes && this.createAsset(type, dataFormat, new Uint8Array(bytes as ArrayBuffer), assetId);
      }
    });
  }
}

function fileName(asset: Asset): string {
  return `${asset.assetId}.${asset.dataFormat}`;
}
