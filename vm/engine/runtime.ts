import {EventEmitter} from '../../common/event-emitter';
import {steadyTime} from '../../common/timer';
import {BlockContainer} from '../../project/block-container';
import {CustomAssetManager} from '../../project/custom-asset-manager';
import type {DrawableTarget} from '../../project/drawable-target';
import {FontManager} from '../../project/font-manager';
import {MonitorStateMap} from '../../project/monitor-state-map';
import {LAYER_GROUPS, platform, type PlatformRecord} from '../../project/records';
import type {RuntimeInterface, RuntimeOptions} from '../../project/runtime-interface';
import type {Sprite} from '../../project/sprite';
import {loadCostumeFromAsset} from '../../storage/load-costume';
import type {LaterCostumes} from '../../storage/later-costumes';
import {loadSoundFromAsset} from '../../storage/load-sound';
import {getByMd5ext} from '../../storage/zip-assets';
import type {BlockFunction, HatInfo} from '../blocks/block-package';
import {core, utilities} from '../compiler/extension-blocks';
import {createIoDevices} from '../io';
import {RecordingLeave} from '../io/recording-leave';
import type {CategoryInfo} from './category-info';
import {CloudVariableCounter} from './cloud-variable-counter';
import {setFetch} from './fetch-with-timeout';
import {FrameLoop} from './frame-loop';
import type {Profiler} from './profiler';
import {projectOptionOperations} from './project-options';
import {blockOperations, type AddonBlock} from './runtime-blocks';
import {deviceOperations} from './runtime-devices';
import {runtimeEvents, type RuntimeEvents} from './runtime-events';
import {monitorOperations} from './runtime-monitors';
import {optionOperations} from './runtime-options';
import {createRuntimePoints, type RuntimePoints} from './runtime-points';
import {projectOperations} from './runtime-project';
import {reportOperations} from './runtime-reports';
import {runOperations} from './runtime-run';
import {targetOperations} from './runtime-targets';
import {threadOperations} from './runtime-threads';
import {Sequencer} from './sequencer';
import type {Thread} from './thread';
import {ThreadPool} from './thread-pool';

export interface CompilerOptions {
  enabled: boolean;
  warpTimer: boolean;
}
/** Who makes the change that is being reported. */
export type ChangeSource = 'user' | 'load' | 'replay';

const LONGEST_STEP = 1000 / 30;

/** Prefix of the opcodes of the utilities that compile in place. */
const UTILITIES = 'pelmorautils_';

const runtimeOperations = {
  ...optionOperations,
  ...projectOptionOperations,
  ...projectOperations,
  ...runOperations,
  ...threadOperations,
  ...blockOperations,
  ...targetOperations,
  ...monitorOperations,
  ...deviceOperations,
  ...reportOperations
};
type RuntimeOperations = typeof runtimeOperations;
// The class gets them below.
// oxlint-disable-next-line typescript/no-unsafe-declaration-merging
export interface Runtime extends RuntimeOperations {}

/** The running project of a page: its state. What it does stands in the files of its operations. */
// oxlint-disable-next-line typescript/no-unsafe-declaration-merging
export class Runtime extends EventEmitter<RuntimeEvents> implements RuntimeInterface {
  static readonly STAGE_WIDTH = 480;
  static readonly STAGE_HEIGHT = 360;
  static readonly MAX_CLONES = 300;
  static readonly THREAD_STEP_INTERVAL = 1000 / 60;
  static readonly THREAD_STEP_INTERVAL_COMPATIBILITY = 1000 / 30;

  /** For our own code: plugins replace operations. */
  readonly points: RuntimePoints = createRuntimePoints(this);

  // Targets
  _targets: DrawableTarget[] = [];
  _targetsById = new Map<string, DrawableTarget>();
  _spriteTargetsByName = new Map<string, DrawableTarget>();
  /** What scripts that run since before a renaming still call these. Forgotten when the project starts or stops. */
  readonly formerSprites = new Map<string, Sprite>();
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
  addonBlocks: Record<string, AddonBlock> = Object.create(null);
  _monitorState = new MonitorStateMap();

  // Time, in milliseconds
  readonly frameLoop: FrameLoop = new FrameLoop(this);
  currentStepTime = LONGEST_STEP;
  /** The project's time. It stands still within a step, and while the project is paused. */
  currentMSecs = steadyTime();
  _isTimeHeld = false;
  /** By how much the project's time is behind the real one. */
  _timeLag = 0;
  /** Between the last two draws. */
  screenRefreshTime = 0;
  profiler: Profiler | null = null;

  // Devices and services
  readonly ioDevices: Record<string, any>;
  readonly recordingLeave = new RecordingLeave(this);
  peripheralExtensions: Record<string, any> = Object.create(null);
  renderer: RuntimeInterface['renderer'] = null;
  audioEngine: RuntimeInterface['audioEngine'] = null;
  storage: RuntimeInterface['storage'] = null;
  v2BitmapAdapter: RuntimeInterface['v2BitmapAdapter'] = null;
  extensionManager: any = null;
  readonly assetLoaders: RuntimeInterface['assetLoaders'] = {loadCostumeFromAsset, loadSoundFromAsset, getByMd5ext};
  readonly fontManager = new FontManager(this);
  readonly assetManager = new CustomAssetManager(this);
  _makeSocket: ((type: string) => any) | null = null;

  // The project
  origin: string | null = null;
  readonly platform: PlatformRecord = {...platform};
  /** What extensions saved with the project. */
  extensionStorage: Record<string, unknown> = {};
  cloudOptions = {limit: 10};
  _cloudVariables = new CloudVariableCounter(this.cloudOptions);
  totalAssetRequests = 0;
  finishedAssetRequests = 0;
  laterCostumes: LaterCostumes | null = null;
  hasDeletedVariables = false;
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
    this.applyRendererOptions();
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

  get targets(): DrawableTarget[] {
    return this._targets;
  }

  set targets(replacement: DrawableTarget[]) {
    this._targets = replacement;
    this.invalidateTargetCaches();
  }
}

// On the prototype, so that plugins can replace them on the object and still call them.
Object.assign(Runtime.prototype, runtimeOperations);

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
