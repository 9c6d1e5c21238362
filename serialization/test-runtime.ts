/*
 * Stands in for a runtime where no project runs: it holds plain data, and the editor hooks do
 * nothing or answer null. Targets put into the two arrays are what the lookups search, and
 * monitors and the count of cloud variables are kept inside the object. The helper objects are
 * built with a reference back to this runtime, so reading and writing code can reach its state
 * through them.
 */
import {EventEmitter} from '../common/event-emitter';
import {BlockContainer} from '../project/block-container';
import type {DrawableTarget} from '../project/drawable-target';
import {FontManager} from '../project/font-manager';
import {MonitorStateMap} from '../project/monitor-state-map';
import {platform} from '../project/records';
import type {RuntimeInterface} from '../project/runtime-interface';
import {CustomAssetManager} from '../project/custom-asset-manager';
import {loadCostumeFromAsset} from '../storage/load-costume';
import {loadSoundFromAsset} from '../storage/load-sound';
import {ScratchStorage} from '../storage/scratch-storage';
import {getByMd5ext} from '../storage/zip-assets';

/** As much of a runtime as readers and writers touch, without a stage, for tests and measurements. */
export class TestRuntime extends EventEmitter {
  /**
   * Both lists start empty and are filled from outside. The lookups below search this one, so a
   * target that is only in executableTargets is not found.
   */
  targets: DrawableTarget[] = [];
  executableTargets: DrawableTarget[] = [];
  stageWidth = 480;
  stageHeight = 360;
  renderer = null;
  audioEngine = null;
  storage = new ScratchStorage();
  v2BitmapAdapter = null;
  assetLoaders = {loadCostumeFromAsset, loadSoundFromAsset, getByMd5ext};
  /**
   * Fields are set from top to bottom, so this constructor receives a runtime that already has its
   * storage, while flyoutBlocks and the others below are still undefined.
   */
  fontManager: any = new FontManager(this.asInterface());
  assetManager = new CustomAssetManager(this.asInterface());
  extensionManager: any = null;
  extensionStorage: Record<string, unknown> = {};
  origin: string | null = null;
  /**
   * A shallow copy, so assigning to a field here leaves the shared platform record as it was.
   */
  platform = {...platform};
  isPackaged = false;
  extendableOperators = true;
  runtimeOptions = {
    maxClones: 300,
    miscLimits: true,
    fencing: true,
    caseSensitiveLists: false,
    unsafeOptimisations: false
  };
  flyoutBlocks = new BlockContainer(this.asInterface());
  monitorBlocks = new BlockContainer(this.asInterface(), true);
  /**
   * The ids must agree with those the monitors are stored under: for the target 'abc' the first
   * entry gives 'abc_xposition', while the answer has one id whatever the target.
   */
  monitorBlockInfo: RuntimeInterface['monitorBlockInfo'] = {
    motion_xposition: {isSpriteSpecific: true, getId: targetId => `${targetId}_xposition`},
    sensing_answer: {getId: () => 'answer'}
  };
  ioDevices: Record<string, any> = {};
  cloudOptions = {limit: 10};
  totalAssetRequests = 0;
  finishedAssetRequests = 0;
  private readonly monitors = new MonitorStateMap();
  private cloudVariables = 0;

  asInterface(): RuntimeInterface {
    // The cast through unknown turns off type checking, so a member that the interface has and
    // this class lacks shows up only when it is used.
    return this as unknown as RuntimeInterface;
  }

  getTargetById(id: string): DrawableTarget | undefined {
    return this.targets.find(target => target.id === id);
  }

  getTargetForStage(): DrawableTarget | undefined {
    return this.targets.find(target => target.isStage);
  }

  getMonitorState(): MonitorStateMap {
    return this.monitors;
  }

  requestAddMonitor(record: any): boolean {
    this.monitors.set(record.id, record);
    return true;
  }

  /**
   * Asking does not reserve a place, and adding does not check the limit. With a limit of 10, the
   * tenth addition makes this answer false.
   */
  canAddCloudVariable(): boolean {
    return this.cloudVariables < this.cloudOptions.limit;
  }

  addCloudVariable(): void {
    this.cloudVariables++;
  }

  /**
   * Starts the request at once and leaves the two counters alone, so progress events report
   * whatever numbers were put there from outside.
   */
  wrapAssetRequest<T>(start: () => Promise<T>): Promise<T> {
    return start();
  }

  emitAssetProgress(detail?: unknown): void {
    this.emit('ASSET_PROGRESS', this.finishedAssetRequests, this.totalAssetRequests, detail);
  }

  getEditingTarget(): null {
    return null;
  }
  getAddonBlock(): null {
    return null;
  }
  requestTargetsUpdate(): void {}
  requestBlocksUpdate(): void {}
  requestRedraw(): void {}
  emitProjectChanged(): void {}
  fireTargetWasCreated(): void {}
}
