import {EventEmitter} from '../../common/event-emitter';
import {BlockContainer} from '../../project/block-container';
import {xmlToMutation} from '../../project/block-xml';
import type {Comment} from '../../project/comment';
import {CustomAssetManager} from '../../project/custom-asset-manager';
import type {DrawableTarget} from '../../project/drawable-target';
import {getScripts, type HatScript} from '../../project/execute-cache';
import {FontManager} from '../../project/font-manager';
import type {MonitorRecord} from '../../project/monitor-record';
import {MonitorStateMap} from '../../project/monitor-state-map';
import {LAYER_GROUPS, platform, type BlockMutation, type PlatformRecord} from '../../project/records';
import type {RuntimeInterface, RuntimeOptions} from '../../project/runtime-interface';
import type {Variable} from '../../project/variable';
import {loadCostumeFromAsset} from '../../storage/load-costume';
import {loadSoundFromAsset} from '../../storage/load-sound';
import {getByMd5ext} from '../../storage/zip-assets';
import type {BlockFunction, HatInfo} from '../blocks/block-package';
import {core, utilities} from '../compiler/extension-blocks';
import {createIoDevices} from '../io';
import {ScratchLinkWebSocket} from '../io/scratch-link-web-socket';
import * as registry from './block-registry';
import type {CategoryInfo, ExtensionInfo} from './category-info';
import {CloudVariableCounter} from './cloud-variable-counter';
import {setFetch} from './fetch-with-timeout';
import {FrameLoop} from './frame-loop';
import {endInterpolation, interpolate} from './interpolation';
import {precompile, prewarmCompiler} from './precompile';
import {Profiler, type ProfilerFrame} from './profiler';
import * as projectOptions from './project-options';
import {runtimeEvents} from './runtime-events';
import * as monitors from './runtime-monitors';
import * as steps from './runtime-step';
import * as targets from './runtime-targets';
import {Sequencer} from './sequencer';
import {Thread} from './thread';
import {ThreadPool} from './thread-pool';

export interface CompilerOptions { enabled: boolean; warpTimer: boolean }
/** Who makes the change that is being reported. */
export type ChangeSource = 'user' | 'load' | 'replay';

const FASTEST = 500;
/** In pixels; graphics hardware serves no larger picture. */
const LARGEST_STAGE = 8192;
const LONGEST_STEP = 1000 / 30;

/** Prefix of the opcodes of the utilities that compile in place. */
const UTILITIES = 'pelmorautils_';

/** The running project of a page. */
export class Runtime extends EventEmitter implements RuntimeInterface {
  static readonly STAGE_WIDTH = 480;
  static readonly STAGE_HEIGHT = 360;
  static readonly MAX_CLONES = 300;
  static readonly THREAD_STEP_INTERVAL = 1000 / 60;
  static readonly THREAD_STEP_INTERVAL_COMPATIBILITY = 1000 / 30;

  // Targets
  _targets: DrawableTarget[] = [];
  _targetsById = new Map<string, DrawableTarget>();
  _spriteTargetsByName = new Map<string, DrawableTarget>();
  _targetCachesDirty = true;
  _stageTarget: DrawableTarget | null = null;
  _editingTarget: DrawableTarget | null = null;
  /** From the bottom layer up; the scripts of later ones start first. */
  executableTargets: DrawableTarget[] = [];
  _cloneCounter = 0;
  _refreshTargets = false;

  // Scripts
  threads: Thread[] = [];
  /** The running scripts by target and top block, without clicked scripts and those of monitors. */
  threadMap = new Map<string, Thread>();
  _threadsKilled = false;
  _monitorThreads = new Map<string, Thread>();
  readonly sequencer = new Sequencer(this);
  readonly threadPool = new ThreadPool();
  _nonMonitorThreadCount = 0;
  _lastStepDoneThreads: Thread[] | null = null;
  turboMode = false;
  redrawRequested = false;
  _scriptGlowsPreviousFrame = new Set<string>();
  _requestedGlows = new Set<string>();

  // Blocks
  readonly flyoutBlocks = new BlockContainer(this, true);
  readonly monitorBlocks = new BlockContainer(this, true);
  _primitives: Record<string, BlockFunction> = Object.create(null);
  _hats: Record<string, HatInfo> = Object.create(null);
  _edgeActivatedHats: string[] = [];
  _flowing: Record<string, {conditional: boolean; loop: boolean}> = Object.create(null);
  /** The extensions' categories, in the palette's order. */
  _blockInfo: CategoryInfo[] = [];
  monitorBlockInfo: RuntimeInterface['monitorBlockInfo'] = {};
  extensionButtons = new Map<string, (...args: any[]) => any>();
  addonBlocks: Record<string, registry.AddonBlock> = Object.create(null);
  _monitorState = new MonitorStateMap();

  // Time, in milliseconds
  readonly frameLoop: FrameLoop = new FrameLoop(this);
  currentStepTime = LONGEST_STEP;
  /** Stands still within a step. */
  currentMSecs = Date.now();
  /** Between the last two draws. */
  screenRefreshTime = 0;
  profiler: Profiler | null = null;

  // Devices and services
  readonly ioDevices: Record<string, any>;
  peripheralExtensions: Record<string, any> = Object.create(null);
  renderer: RuntimeInterface['renderer'] = null;
  audioEngine: RuntimeInterface['audioEngine'] = null;
  storage: RuntimeInterface['storage'] = null;
  v2BitmapAdapter: RuntimeInterface['v2BitmapAdapter'] = null;
  extensionManager: any = null;
  readonly assetLoaders: RuntimeInterface['assetLoaders'] = {loadCostumeFromAsset, loadSoundFromAsset, getByMd5ext};
  readonly fontManager = new FontManager(this);
  readonly assetManager = new CustomAssetManager(this);
  #makeSocket: ((type: string) => any) | null = null;

  // The project
  origin: string | null = null;
  readonly platform: PlatformRecord = {...platform};
  /** What extensions saved with the project. */
  extensionStorage: Record<string, unknown> = {};
  cloudOptions = {limit: 10};
  #cloudVariables = new CloudVariableCounter(this.cloudOptions);
  totalAssetRequests = 0;
  finishedAssetRequests = 0;
  changeSource: ChangeSource = 'user';

  // Put here by the editor, for extensions and its own windows
  declare _vnProjectTrusted?: boolean;
  declare talvoHost?: unknown;
  declare projectName?: string;

  // Options
  stageWidth: number = Runtime.STAGE_WIDTH;
  stageHeight: number = Runtime.STAGE_HEIGHT;
  runtimeOptions: RuntimeOptions = {
    maxClones: Runtime.MAX_CLONES,
    miscLimits: true,
    fencing: true,
    caseSensitiveLists: false,
    unsafeOptimisations: false
  };
  compilerOptions: CompilerOptions = {enabled: true, warpTimer: false};
  /** Opcode to {type, compile} of blocks that compile in place. */
  compilerExtensions = new Map<string, {type: string; compile: (...args: any[]) => string}>();
  /** The compiler logs what it writes. */
  debug = false;
  interpolationEnabled = false;
  extendableOperators = true;
  isPackaged = false;
  _defaultStoredSettings: Record<string, unknown>;
  _storedProjectOptions: Record<string, any> | null = null;

  // Privacy
  externalCommunicationMethods = {cloudVariables: false, customExtensions: false};
  enforcePrivacy = true;
  privacyRestrictionsActive = false;

  constructor() {
    super();
    this._registerBlockPackages();
    this.ioDevices = createIoDevices(this);
    askForScratchLink();
    this.resetRunId();
    for (const [name, block] of Object.entries(utilities)) this.compilerExtensions.set(UTILITIES + name, block);
    for (const [opcode, block] of Object.entries(core)) this.compilerExtensions.set(opcode, block);
    this._defaultStoredSettings = this._generateAllProjectOptions();
    this.on('HAS_CLOUD_DATA_UPDATE', (has: boolean) => this.setExternalCommunicationMethod('cloudVariables', has));
  }

  // Attachments

  attachRenderer(renderer: NonNullable<RuntimeInterface['renderer']>): void {
    this.renderer = renderer;
    renderer.setLayerGroupOrdering(LAYER_GROUPS);
    renderer.offscreenTouching = !this.runtimeOptions.fencing;
    this.applyPrivacyRule();
  }

  attachAudioEngine(engine: NonNullable<RuntimeInterface['audioEngine']>): void {
    this.audioEngine = engine;
    engine.onMicrophoneChange = listening => this.emitMicListening(listening);
  }

  attachV2BitmapAdapter(adapter: RuntimeInterface['v2BitmapAdapter']): void {
    this.v2BitmapAdapter = adapter;
  }

  attachStorage(storage: NonNullable<RuntimeInterface['storage']>): void {
    this.storage = storage;
    if (this.isPackaged) {
      // A player needs no digests: numbers tell its assets apart, and cost nothing.
      const createAsset = storage.createAsset.bind(storage);
      let last = 0;
      storage.createAsset = (type, format, data, id) => createAsset(type, format, data, id || String(++last), false);
    }
    if (storage.scratchFetch) setFetch(storage.scratchFetch.scratchFetch);
    this.resetRunId();
  }

  convertToPackagedRuntime(): void {
    if (this.storage) throw new Error('convertToPackagedRuntime must be called before attachStorage');
    this.isPackaged = true;
  }

  /** Requests of one run of the project carry one id. */
  resetRunId(): void {
    const fetcher = this.storage?.scratchFetch;
    fetcher?.setMetadata(fetcher.RequestMetadata.RunId, timeBasedUuid());
  }

  // Options

  /** Steps a second; 0 is one for each refresh of the display. */
  setFramerate(framerate: number): void {
    if (!Number.isFinite(framerate)) return;
    const allowed = framerate < 0 ? 1 : Math.min(framerate, FASTEST);
    this.frameLoop.setFramerate(allowed);
    this.emit('FRAMERATE_CHANGED', allowed);
  }

  setCompatibilityMode(on: boolean): void {
    this.setFramerate(on ? 30 : 60);
  }

  setInterpolation(on: boolean): void {
    if (this.interpolationEnabled && !on) endInterpolation(this);
    this.interpolationEnabled = on;
    this.frameLoop.setInterpolation(on);
    this.emit('INTERPOLATION_CHANGED', on);
  }

  setRuntimeOptions(changes: Partial<RuntimeOptions>): void {
    this.runtimeOptions = {...this.runtimeOptions, ...changes} as RuntimeOptions;
    this.emit('RUNTIME_OPTIONS_CHANGED', this.runtimeOptions);
    if (this.renderer) this.renderer.offscreenTouching = !this.runtimeOptions.fencing;
  }

  setCompilerOptions(changes: Partial<CompilerOptions>): void {
    this.compilerOptions = {...this.compilerOptions, ...changes};
    this.resetAllCaches();
    this.emit('COMPILER_OPTIONS_CHANGED', this.compilerOptions);
  }

  setStageSize(width: number, height: number): void {
    if (!Number.isFinite(width) || !Number.isFinite(height)) return;
    const newWidth = Math.min(Math.round(Math.max(1, width)), LARGEST_STAGE);
    const newHeight = Math.min(Math.round(Math.max(1, height)), LARGEST_STAGE);
    const addedWidth = newWidth - this.stageWidth;
    const addedHeight = newHeight - this.stageHeight;
    if (addedWidth === 0 && addedHeight === 0) return;
    if (!this._monitorState.empty()) {
      for (const {id, x, y} of this._monitorState.values()) {
        if (x !== null && y !== null) this.requestUpdateMonitor({id, x: x + addedWidth / 2, y: y + addedHeight / 2});
      }
      this.emit('MONITORS_UPDATE', this._monitorState.shallowClone());
    }
    this.stageWidth = newWidth;
    this.stageHeight = newHeight;
    this.renderer?.setStageSize(-newWidth / 2, newWidth / 2, -newHeight / 2, newHeight / 2);
    this.emit('STAGE_SIZE_CHANGED', newWidth, newHeight);
  }

  setExtendableOperators(on: boolean): void {
    this.extendableOperators = Boolean(on);
  }

  /** Kept for extensions that call it. */
  setInEditor(_inEditor: boolean): void {}

  enableDebug(): void {
    this.resetAllCaches();
    this.debug = true;
  }

  disableDebug(): void {
    this.resetAllCaches();
    this.debug = false;
  }

  resetAllCaches(): void {
    for (const target of this.targets) if (target.isOriginal) target.blocks.resetCache();
    this.flyoutBlocks.resetCache();
    this.monitorBlocks.resetCache();
  }

  // Options that the project carries in a comment

  findProjectOptionsComment(): Comment | null {
    return projectOptions.findProjectOptionsComment(this);
  }

  parseProjectOptions(): void {
    projectOptions.parseProjectOptions(this);
  }

  getStoredProjectOptions(): Record<string, any> | null {
    return this._storedProjectOptions;
  }

  _generateAllProjectOptions(): Record<string, unknown> {
    return projectOptions.generateAllProjectOptions(this);
  }

  generateDifferingProjectOptions(): Record<string, unknown> {
    return projectOptions.differences(this._generateAllProjectOptions(), this._defaultStoredSettings);
  }

  storeProjectOptions(extra?: Record<string, unknown> | null): void {
    projectOptions.storeProjectOptions(this, extra);
  }

  // Privacy: while the project can send something out, it must not read what the user keeps private

  setEnforcePrivacy(enforce: boolean): void {
    this.enforcePrivacy = enforce;
    this.applyPrivacyRule();
  }

  setExternalCommunicationMethod(name: string, used: boolean): void {
    if (!Object.hasOwn(this.externalCommunicationMethods, name)) throw new Error(`Unknown method: ${name}`);
    this.externalCommunicationMethods[name as keyof Runtime['externalCommunicationMethods']] = used;
    this.applyPrivacyRule();
  }

  private applyPrivacyRule(): void {
    this.privacyRestrictionsActive = this.enforcePrivacy && Object.values(this.externalCommunicationMethods).includes(true);
    this.renderer?.setPrivateSkinAccess?.(!this.privacyRestrictionsActive);
  }

  // Cloud variables

  hasCloudData(): boolean {
    return this.#cloudVariables.hasCloudVariables();
  }

  canAddCloudVariable(): boolean {
    return this.#cloudVariables.canAddCloudVariable();
  }

  getNumberOfCloudVariables(): number {
    return this.#cloudVariables.getNumberOfCloudVariables();
  }

  addCloudVariable(): void {
    const had = this.hasCloudData();
    this.#cloudVariables.addCloudVariable();
    if (!had && this.hasCloudData()) this.emit('HAS_CLOUD_DATA_UPDATE', true);
  }

  removeCloudVariable(): void {
    const had = this.hasCloudData();
    this.#cloudVariables.removeCloudVariable();
    if (had && !this.hasCloudData()) this.emit('HAS_CLOUD_DATA_UPDATE', false);
  }

  // Asset progress

  async wrapAssetRequest<T>(start: () => Promise<T>): Promise<T> {
    this.totalAssetRequests++;
    this.emitAssetProgress();
    try {
      return await start();
    } finally {
      this.finishedAssetRequests++;
      this.emitAssetProgress();
    }
  }

  emitAssetProgress(detail?: unknown): void {
    this.emit('ASSET_PROGRESS', this.finishedAssetRequests, this.totalAssetRequests, detail);
  }

  resetProgress(): void {
    this.finishedAssetRequests = 0;
    this.totalAssetRequests = 0;
    this.emitAssetProgress();
  }

  // Running

  start(): void {
    if (this.frameLoop.running) return;
    this.frameLoop.start();
    this.emit('RUNTIME_STARTED');
  }

  quit(): void {
    if (!this.frameLoop.running) return;
    this.frameLoop.stop();
    this.emit('RUNTIME_STOPPED');
  }

  stop(): void {
    this.quit();
  }

  updateCurrentMSecs(): void {
    this.currentMSecs = Date.now();
  }

  enableProfiling(onFrame: (frame: ProfilerFrame) => void): void {
    if (Profiler.available()) this.profiler = new Profiler(onFrame);
  }

  disableProfiling(): void {
    this.profiler = null;
  }

  _step(): void {
    steps.step(this);
  }

  _renderInterpolatedPositions(): void {
    const {frameLoop} = this;
    interpolate(this, Math.min(Math.max((frameLoop.now() - frameLoop._lastStepTime) / this.currentStepTime, 0), 1));
    this.renderer?.draw();
  }

  greenFlag(): void {
    steps.greenFlag(this);
  }

  stopAll(): void {
    steps.stopAll(this);
  }

  stopForTarget(target: DrawableTarget, except?: Thread | null): void {
    this.emit('STOP_FOR_TARGET', target, except);
    for (const thread of this.threads) if (thread.target === target && thread !== except) this._stopThread(thread);
  }

  /** Empties the runtime for another project. Options, extensions and the edited target stay. */
  dispose(): void {
    this.stopAll();
    for (const target of this.targets) if (target.isOriginal) target.deleteMonitors();
    while (this.targets.length) this.disposeTarget(this.targets[0]);
    this.renderer?.releaseUnattachedSkins?.();
    this.extensionStorage = {};
    if (!this._monitorState.empty()) {
      this._monitorState = new MonitorStateMap();
      this.emit('MONITORS_UPDATE', this._monitorState.shallowClone());
    }
    // The palette still shows them, but nothing of the next project is monitored yet.
    for (const block of Object.values(this.monitorBlocks._blocks)) block.isMonitored = false;
    this.monitorBlocks.resetCache();
    this.audioEngine?.releaseMicrophone();
    this.emit('RUNTIME_DISPOSED');
    this.ioDevices.clock.resetProjectTimer();
    this.fontManager.clear();
    this.assetManager.clear();
    if (this.hasCloudData()) this.emit('HAS_CLOUD_DATA_UPDATE', false);
    this.ioDevices.cloud.clear();
    this.#cloudVariables = new CloudVariableCounter(this.cloudOptions);
    this.resetProgress();
  }

  handleProjectLoaded(): void {
    this.emit('PROJECT_LOADED');
    this.resetRunId();
    setTimeout(() => this._prewarmCompiler(), 0);
  }

  precompile(): void {
    precompile(this);
  }

  _prewarmCompiler(): void {
    prewarmCompiler(this);
  }

  _getMonitorThreadCount(threads: readonly Thread[]): number {
    let count = 0;
    for (let i = 0; i < threads.length; i++) if (threads[i].updateMonitor) count++;
    return count;
  }

  _emitProjectRunStatus(count: number): void {
    if (this._nonMonitorThreadCount === 0 && count > 0) this.emit('PROJECT_RUN_START');
    if (this._nonMonitorThreadCount > 0 && count === 0) this.emit('PROJECT_RUN_STOP');
    this._nonMonitorThreadCount = count;
  }

  // Threads

  _pushThread(topBlockId: string, target: DrawableTarget, options?: {stackClick?: boolean; updateMonitor?: boolean}): Thread {
    return steps.pushThread(this, topBlockId, target, options);
  }

  _restartThread(thread: Thread): Thread {
    return steps.restartThread(this, thread);
  }

  /** It stays listed until the next step. */
  _stopThread(thread: Thread): void {
    thread.isKilled = true;
    this._threadsKilled = true;
    this.sequencer.retireThread(thread);
  }

  updateThreadMap(): void {
    steps.updateThreadMap(this);
  }

  isActiveThread(thread: Thread): boolean {
    return thread.stack.length > 0 && thread.status !== Thread.STATUS_DONE && thread.inThreadList;
  }

  isWaitingThread(thread: Thread): boolean {
    return thread.status === Thread.STATUS_PROMISE_WAIT || thread.status === Thread.STATUS_YIELD_TICK || !this.isActiveThread(thread);
  }

  startHats(opcode: string, matchFields?: Record<string, any> | null, target?: DrawableTarget | null): Thread[] {
    return steps.startHats(this, opcode, matchFields, target);
  }

  toggleScript(topBlockId: string, options: {target?: DrawableTarget | null; stackClick?: boolean} = {}): void {
    steps.toggleScript(this, topBlockId, options);
  }

  allScriptsDo(callback: (topBlockId: string, target: DrawableTarget) => void, target?: DrawableTarget | null): void {
    for (const owner of target ? [target] : this.executableTargets.toReversed()) {
      for (const topBlockId of owner.blocks.getScripts()) callback(topBlockId, owner);
    }
  }

  allScriptsByOpcodeDo(opcode: string, callback: (script: HatScript, target: DrawableTarget) => void, target?: DrawableTarget | null): void {
    for (const owner of target ? [target] : this.executableTargets.toReversed()) {
      for (const script of getScripts(owner.blocks, opcode)) callback(script, owner);
    }
  }

  // Blocks and extensions

  _registerBlockPackages(): void {
    registry.registerBlockPackages(this);
  }

  /** Blocks and compiled scripts reach the object as the runtime's "ext_" and the name. */
  compilerRegisterExtension(name: string, extension: unknown): void {
    (this as Record<string, unknown>)[`ext_${name}`] = extension;
  }

  registerHat(opcode: string, hat: HatInfo): void {
    this._hats[opcode] = hat;
    if (hat.edgeActivated && !this._edgeActivatedHats.includes(opcode)) this._edgeActivatedHats.push(opcode);
  }

  getOpcodeFunction(opcode: string): BlockFunction | undefined {
    return this._primitives[opcode];
  }

  getIsHat(opcode: string): boolean {
    return opcode in this._hats;
  }

  getIsEdgeActivatedHat(opcode: string): boolean {
    return Boolean(this._hats[opcode]?.edgeActivated);
  }

  _registerExtensionPrimitives(info: ExtensionInfo): void {
    registry.registerExtension(this, info);
  }

  _refreshExtensionPrimitives(info: ExtensionInfo): void {
    registry.refreshExtension(this, info);
  }

  _unregisterExtensionPrimitives(id: string): void {
    registry.unregisterExtension(this, id);
  }

  _setExtensionOrder(ids: readonly string[]): void {
    registry.setExtensionOrder(this, ids);
  }

  getBlocksXML(target?: DrawableTarget | null): Array<{id: string; xml: string}> {
    return registry.getBlocksXML(this, target);
  }

  getBlocksJSON(): Array<Record<string, any> | undefined> {
    return this._blockInfo.flatMap(category => category.blocks.map(({json}) => json));
  }

  getLabelForOpcode(opcode: string): {category: 'extension'; label: string} | undefined {
    return registry.getLabelForOpcode(this, opcode);
  }

  handleExtensionButtonPress(key: string): void {
    this.extensionButtons.get(key)?.();
  }

  makeMessageContextForTarget(target?: DrawableTarget | null): {targetType?: 'stage' | 'sprite'} {
    const owner = target ?? this._editingTarget ?? this.getTargetForStage();
    return owner ? {targetType: owner.isStage ? 'stage' : 'sprite'} : {};
  }

  addAddonBlock(block: registry.AddonBlock): void {
    registry.addAddonBlock(this, block);
  }

  getAddonBlock(procedureCode: string): registry.AddonBlock | null {
    return this.addonBlocks[procedureCode] ?? null;
  }

  xmlToMutation(source: string | Element): BlockMutation {
    return xmlToMutation(source);
  }

  // Targets

  get targets(): DrawableTarget[] {
    return this._targets;
  }

  set targets(replacement: DrawableTarget[]) {
    this._targets = replacement;
    this.invalidateTargetCaches();
  }

  /** To be called when the id of a target has changed. */
  invalidateTargetCaches(): void {
    this._targetCachesDirty = true;
    this._stageTarget = null;
    this.updateThreadMap();
  }

  _rebuildTargetCaches(): void {
    targets.rebuildTargetCaches(this);
  }

  addTarget(target: DrawableTarget): void {
    targets.addTarget(this, target);
  }

  disposeTarget(target: DrawableTarget): void {
    targets.disposeTarget(this, target);
  }

  getTargetById(id: string | null | undefined): DrawableTarget | undefined {
    if (this._targetCachesDirty) this._rebuildTargetCaches();
    return this._targetsById.get(id as string);
  }

  /** The original of the sprite, before its clones. */
  getSpriteTargetByName(name: string): DrawableTarget | undefined {
    if (this._targetCachesDirty) this._rebuildTargetCaches();
    return this._spriteTargetsByName.get(name);
  }

  getTargetByDrawableId(drawableId: number): DrawableTarget | undefined {
    return this.targets.find(target => target.drawableID === drawableId);
  }

  getTargetForStage(): DrawableTarget | undefined {
    this._stageTarget ??= this.targets.find(target => target.isStage) ?? null;
    return this._stageTarget ?? undefined;
  }

  getEditingTarget(): DrawableTarget | null {
    return this._editingTarget;
  }

  setEditingTarget(target: DrawableTarget | null): void {
    targets.setEditingTarget(this, target);
  }

  changeCloneCounter(change: number): void {
    this._cloneCounter += change;
  }

  clonesAvailable(): boolean {
    return this._cloneCounter < this.runtimeOptions.maxClones;
  }

  requestTargetsUpdate(target: DrawableTarget): void {
    if (target.isOriginal) this._refreshTargets = true;
  }

  requestRedraw(): void {
    this.redrawRequested = true;
  }

  moveExecutable(target: DrawableTarget, distance: number): number {
    return this.repositionExecutable(target, this.executableTargets.indexOf(target), distance);
  }

  setExecutablePosition(target: DrawableTarget, position: number): number {
    const index = this.executableTargets.indexOf(target);
    return this.repositionExecutable(target, index, position - index);
  }

  repositionExecutable(target: DrawableTarget, index: number, distance: number): number {
    return targets.repositionExecutable(this, target, index, distance);
  }

  removeExecutable(target: DrawableTarget): void {
    const index = this.executableTargets.indexOf(target);
    if (index >= 0) this.executableTargets.splice(index, 1);
  }

  getAllVarNamesOfType(type: string): string[] {
    return this.targets.flatMap(target => target.getAllVariableNamesInScopeByType(type, true));
  }

  createNewGlobalVariable(name: string, id?: string | null, type?: string): Variable {
    return targets.createNewGlobalVariable(this, name, id, type);
  }

  // Monitors, glows and reports

  getMonitorState(): MonitorStateMap {
    return this._monitorState;
  }

  monitorIdForBlock(baseId: string, fields: Record<string, any>): string {
    return monitors.monitorIdForBlock(baseId, fields);
  }

  _pushMonitors(): void {
    if (this.targets.length) this.monitorBlocks.runAllMonitored(this);
  }

  addMonitorScript(blockId: string, target?: DrawableTarget | null): void {
    steps.addMonitorScript(this, blockId, target);
  }

  requestAddMonitor(record: MonitorRecord): boolean {
    return monitors.requestAddMonitor(this, record);
  }

  requestUpdateMonitor(delta: any): boolean {
    return monitors.requestUpdateMonitor(this, delta);
  }

  requestHideMonitor(id: string): boolean {
    return monitors.requestUpdateMonitor(this, {id, visible: false});
  }

  requestShowMonitor(id: string): boolean {
    return monitors.requestUpdateMonitor(this, {id, visible: true});
  }

  requestRemoveMonitor(id: string): void {
    this._monitorState.delete(id);
  }

  requestRemoveMonitorByTargetId(targetId: string): void {
    this._monitorState.filter(record => record.targetId !== targetId);
  }

  visualReport(target: DrawableTarget | null, blockId: string, value: any): void;
  visualReport(blockId: string, value: any): void;
  visualReport(...args: any[]): void {
    const [target, blockId, value] = args.length > 2 ? args : [this._editingTarget, ...args];
    monitors.visualReport(this, target, blockId, value);
  }

  _updateGlows(finished?: readonly Thread[] | null): void {
    monitors.updateGlows(this, finished);
  }

  _collectRequestedGlows(threads: readonly Thread[], into: Set<string>): void {
    monitors.collectRequestedGlows(this, threads, into);
  }

  glowBlock(id: string, on: boolean): void {
    this.emit(on ? 'BLOCK_GLOW_ON' : 'BLOCK_GLOW_OFF', {id});
  }

  glowScript(id: string, on: boolean): void {
    this.emit(on ? 'SCRIPT_GLOW_ON' : 'SCRIPT_GLOW_OFF', {id});
  }

  quietGlow(scriptId: string): void {
    this._scriptGlowsPreviousFrame.delete(scriptId);
  }

  // Devices

  registerPeripheralExtension(extensionId: string, extension: unknown): void {
    this.peripheralExtensions[extensionId] = extension;
  }

  scanForPeripheral(extensionId: string): void {
    this.peripheralExtensions[extensionId]?.scan();
  }

  connectPeripheral(extensionId: string, peripheralId: string): void {
    this.peripheralExtensions[extensionId]?.connect(peripheralId);
  }

  disconnectPeripheral(extensionId: string): void {
    this.peripheralExtensions[extensionId]?.disconnect();
  }

  getPeripheralIsConnected(extensionId: string): boolean {
    return Boolean(this.peripheralExtensions[extensionId]?.isConnected());
  }

  configureScratchLinkSocketFactory(factory: (type: string) => any): void {
    this.#makeSocket = factory;
  }

  getScratchLinkSocket(type: string): any {
    if (this.#makeSocket) return this.#makeSocket(type);
    const SafariSocket = (globalThis as {Scratch?: {ScratchLinkSafariSocket?: any}}).Scratch?.ScratchLinkSafariSocket;
    return SafariSocket?.isSafariHelperCompatible() ? new SafariSocket(type) : new ScratchLinkWebSocket(type);
  }

  // Events that others report through the runtime

  emitProjectChanged(): void {
    this.emit('PROJECT_CHANGED');
  }

  emitCompileError(target: DrawableTarget, error: unknown): void {
    this.emit('COMPILE_ERROR', target, error);
  }

  emitBlockDragUpdate(isOutside: boolean): void {
    this.emit('BLOCK_DRAG_UPDATE', isOutside);
  }

  emitBlockEndDrag(blocks: any, topId: string): void {
    this.emit('BLOCK_DRAG_END', blocks, topId);
  }

  emitMicListening(listening: boolean): void {
    this.emit('MIC_LISTENING', listening);
  }

  fireTargetWasCreated(created: DrawableTarget, source?: DrawableTarget): void {
    this.emit('targetWasCreated', created, source);
  }

  fireTargetWasRemoved(removed: DrawableTarget): void {
    this.emit('targetWasRemoved', removed);
  }

  requestBlocksUpdate(): void {
    this.emit('BLOCKS_NEED_UPDATE');
  }

  requestToolboxExtensionsUpdate(): void {
    this.emit('TOOLBOX_EXTENSIONS_NEED_UPDATE');
  }
}

// Extensions name events by the class's constants.
for (const name of runtimeEvents) {
  const key = name.startsWith('target') ? name.replace(/[A-Z]/g, letter => `_${letter}`).toUpperCase() : name;
  Object.defineProperty(Runtime, key, {value: name, enumerable: true});
}

/** Lets a browser extension that speaks to hardware put its script into the page. */
function askForScratchLink(): void {
  const id = 'scratch-link-extension-script';
  if (typeof document === 'undefined' || !document.body || !/mozilla/i.test(navigator.userAgent)) return;
  if (window.origin === 'null' || document.getElementById(id)) return;
  const script = document.createElement('script');
  script.id = id;
  document.body.append(script);
  window.postMessage('inject-scratch-link-script', window.origin);
}

/** Version 1: from the time, with a random node. */
function timeBasedUuid(): string {
  const time = (BigInt(Date.now()) + 12219292800000n) * 10000n + BigInt(Math.floor(Math.random() * 10000));
  const hex = time.toString(16).padStart(15, '0');
  const random = Array.from(crypto.getRandomValues(new Uint8Array(8)), byte => byte.toString(16).padStart(2, '0')).join('');
  const variant = (8 + parseInt(random[0], 16) % 4).toString(16);
  return `${hex.slice(7)}-${hex.slice(3, 7)}-1${hex.slice(0, 3)}-${variant}${random.slice(1, 4)}-${random.slice(4)}`;
}
