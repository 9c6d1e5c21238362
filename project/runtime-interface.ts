import type {EventEmitter} from '../common/event-emitter';
import type {AudioEngine, SoundBank} from '../platform/audio';
import type {StageRenderer} from '../platform/renderer';
import type {BlockContainer} from './block-container';
import type {DrawableTarget} from './drawable-target';
import type {MonitorFields, MonitorRecord} from './monitor-record';
import type {MonitorStateMap} from './monitor-state-map';
import type {AssetRecord, CostumeRecord, PlatformRecord, SoundRecord} from './records';

/** Costumes that are decoded once their project is shown. */
export interface LaterCostumes {
  add(decode: () => Promise<void>): void;
}

/**
 * The running project as the layers below the virtual machine see it: the block model, the asset loaders and the
 * project files. `vm/engine/runtime.ts` implements it; what only the virtual machine needs stands there alone.
 */
export interface RuntimeInterface extends EventEmitter {
  targets: DrawableTarget[];
  executableTargets: DrawableTarget[];
  stageWidth: number;
  stageHeight: number;
  renderer: StageRenderer | null;
  audioEngine: AudioEngine | null;
  storage: AssetStore | null;
  v2BitmapAdapter: BitmapAdapter | null;
  fontManager: any;
  assetManager: any;
  /** The asset loaders of the layer above, for duplicating a sprite and for the project's own fonts and files. */
  assetLoaders: AssetLoaders;
  extensionManager: any;
  extensionStorage: Record<string, unknown>;
  origin: string | null;
  platform: PlatformRecord;
  isPackaged: boolean;
  extendableOperators: boolean;
  runtimeOptions: RuntimeOptions;
  flyoutBlocks: BlockContainer;
  monitorBlocks: BlockContainer;
  monitorBlockInfo: Record<
    string,
    {isSpriteSpecific?: boolean; getId: (targetId: string | null, fields: Record<string, any>) => string}
  >;
  ioDevices: Record<string, any>;
  cloudOptions: {limit: number};
  totalAssetRequests: number;
  finishedAssetRequests: number;
  /** While a large project loads, and until all its costumes are there. No script runs meanwhile. */
  laterCostumes: LaterCostumes | null;
  /** Since the project was last written: blocks of other sprites may name one. */
  hasDeletedVariables: boolean;

  getTargetById(id: string | null | undefined): DrawableTarget | undefined;
  getTargetForStage(): DrawableTarget | undefined;
  getSpriteTargetByName(name: string): DrawableTarget | undefined;
  getEditingTarget(): DrawableTarget | null;
  getMonitorState(): MonitorStateMap;
  requestAddMonitor(record: MonitorRecord): boolean;
  requestUpdateMonitor(delta: any): boolean;
  requestRemoveMonitor(id: string): void;
  requestHideMonitor(id: string): boolean;
  requestShowMonitor(id: string): boolean;
  requestRemoveMonitorByTargetId(targetId: string): void;
  monitorIdForBlock(baseId: string, fields: Record<string, any>): string;
  addMonitorScript(topBlockId: string, target?: DrawableTarget | null): void;

  startHats(opcode: string, matchFields?: Record<string, any> | null, target?: DrawableTarget | null): any[];
  toggleScript(topBlockId: string, options: {target?: DrawableTarget; stackClick?: boolean}): void;
  stopForTarget(target: DrawableTarget, except?: any): void;
  disposeTarget(target: DrawableTarget): void;
  removeExecutable(target: DrawableTarget): void;
  setExecutablePosition(target: DrawableTarget, position: number): number;
  moveExecutable(target: DrawableTarget, distance: number): number;
  clonesAvailable(): boolean;
  changeCloneCounter(change: number): void;
  requestRedraw(): void;
  requestTargetsUpdate(target: DrawableTarget): void;
  requestBlocksUpdate(): void;
  quietGlow(scriptId: string): void;
  emitProjectChanged(): void;
  emitBlockDragUpdate(isOutside: boolean): void;
  emitBlockEndDrag(blocks: any, topId: string): void;
  fireTargetWasCreated(created: DrawableTarget, source?: DrawableTarget): void;
  fireTargetWasRemoved(removed: DrawableTarget): void;
  getAddonBlock(procedureCode: string): any;

  canAddCloudVariable(): boolean;
  addCloudVariable(): void;
  removeCloudVariable(): void;
  wrapAssetRequest<T>(start: () => Promise<T>): Promise<T>;
  emitAssetProgress(detail?: unknown): void;
  resetProgress(): void;
}

export interface AssetLoaders {
  loadCostumeFromAsset(costume: CostumeRecord, runtime: RuntimeInterface): Promise<CostumeRecord>;
  loadSoundFromAsset(
    sound: SoundRecord,
    asset: AssetRecord,
    runtime: RuntimeInterface,
    bank: SoundBank | null
  ): Promise<SoundRecord>;
  /** A font or another file of the project, from its archive or else from the asset store. */
  getByMd5ext(
    runtime: RuntimeInterface,
    archive: any,
    type: AssetRecord['assetType'],
    md5ext: string
  ): Promise<AssetRecord | null>;
}

export interface RuntimeOptions {
  maxClones: number;
  miscLimits: boolean;
  fencing: boolean;
  caseSensitiveLists: boolean;
  unsafeOptimisations: boolean;
  [further: string]: unknown;
}

/** The asset store as the loaders use it; `storage/scratch-storage.ts` implements it. */
export interface AssetStore {
  AssetType: Record<string, AssetRecord['assetType']>;
  DataFormat: Record<string, string>;
  load(type: AssetRecord['assetType'], id: string, format?: string): Promise<AssetRecord | null>;
  createAsset(
    type: AssetRecord['assetType'],
    format: string,
    data: Uint8Array | null,
    id?: string | null,
    makeId?: boolean
  ): AssetRecord;
  getDefaultAssetId(type: AssetRecord['assetType']): string | undefined;
  get(id: string): AssetRecord | null;
  scratchFetch: any;
}

/** Prepares bitmaps of older projects; `costume-image/bitmap-adapter.ts` implements it. */
export interface BitmapAdapter {
  convertResolution1Bitmap(dataUri: string, done: (error: unknown, dataUri?: string) => void): void;
  convertDataURIToBinary(dataUri: string): Uint8Array;
  resize(image: HTMLCanvasElement | HTMLImageElement, width: number, height: number): HTMLCanvasElement;
}

export type {MonitorFields};
