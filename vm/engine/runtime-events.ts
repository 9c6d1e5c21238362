/*
 * Types the arguments that each runtime event carries, and lists the same names once more in an
 * array that exists while the program runs. The runtime's operations emit these events with
 * arguments in the order given here. Nothing ties the two lists together: the interface admits any
 * string as a name, so an event added to it has to be put into the array by hand as well.
 */
import type {BlockContainer} from '../../project/block-container';
import type {DrawableTarget} from '../../project/drawable-target';
import type {MonitorStateMap} from '../../project/monitor-state-map';
import type {PlatformRecord} from '../../project/records';
import type {RuntimeOptions} from '../../project/runtime-interface';
import type {CategoryInfo} from './category-info';
import type {ChangeSource, CompilerOptions} from './runtime';
import type {Thread} from './thread';

/** What the listeners of each event are given. Blocks, devices and addons add events of their own. */
export interface RuntimeEvents {
  // Step and run state
  RUNTIME_STARTED: [];
  RUNTIME_STOPPED: [];
  /**
   * Emitted in a step even while scripts are held back for costumes that are still to be decoded.
   */
  BEFORE_EXECUTE: [];
  AFTER_EXECUTE: [];
  /**
   * This and PROJECT_RUN_STOP follow the number of running scripts as it leaves or reaches zero;
   * PROJECT_START instead marks a green flag.
   */
  PROJECT_RUN_START: [];
  PROJECT_RUN_STOP: [];
  PROJECT_START: [];
  /**
   * Comes before anything is stopped, so clones and threads still exist for the listener. A green
   * flag gives it ahead of PROJECT_START.
   */
  PROJECT_STOP_ALL: [];
  /**
   * The thread in `except` goes on running although it belongs to the target.
   */
  STOP_FOR_TARGET: [target: DrawableTarget, except?: Thread | null];
  /**
   * By now the targets are gone, but fonts and assets are cleared only after the listeners return.
   */
  RUNTIME_DISPOSED: [];
  COMPILE_ERROR: [target: DrawableTarget, error: any];
  SCRIPT_ERROR: [target: DrawableTarget | null, error: any, topBlockId: string];
  // Options
  TURBO_MODE_ON: [];
  TURBO_MODE_OFF: [];
  /**
   * The rate after clamping, which can differ from the one asked for.
   */
  FRAMERATE_CHANGED: [framerate: number];
  INTERPOLATION_CHANGED: [on: boolean];
  /**
   * Carries all options after the merge, not just the changed ones.
   */
  RUNTIME_OPTIONS_CHANGED: [options: RuntimeOptions];
  COMPILER_OPTIONS_CHANGED: [options: CompilerOptions];
  STAGE_SIZE_CHANGED: [width: number, height: number];
  /**
   * Sent when the first cloud variable comes or the last one goes, not for each variable.
   */
  HAS_CLOUD_DATA_UPDATE: [has: boolean];
  MIC_LISTENING: [listening: boolean];
  // Project, targets and loading
  PROJECT_LOADED: [];
  PROJECT_CHANGED: [source: ChangeSource];
  TARGETS_UPDATE: [isChange: boolean];
  MONITORS_UPDATE: [monitors: MonitorStateMap];
  SPRITE_INFO_CHANGED: [target: DrawableTarget, changes: Record<string, unknown>];
  targetWasCreated: [created: DrawableTarget, source?: DrawableTarget];
  targetWasRemoved: [removed: DrawableTarget];
  PLATFORM_MISMATCH: [platform: PlatformRecord, goOn: () => void];
  /**
   * The total grows as requests start, so the finished share can fall in between.
   */
  ASSET_PROGRESS: [finished: number, total: number, detail?: unknown];
  // Code area and extensions
  SCRIPT_GLOW_ON: [glow: {id: string}];
  SCRIPT_GLOW_OFF: [glow: {id: string}];
  BLOCK_GLOW_ON: [glow: {id: string}];
  BLOCK_GLOW_OFF: [glow: {id: string}];
  /**
   * `value` is the text to show and `fullValue` the unconverted value.
   */
  VISUAL_REPORT: [report: {id: string; value: string; fullValue: unknown}];
  TOOLBOX_EXTENSIONS_NEED_UPDATE: [];
  BLOCKS_NEED_UPDATE: [];
  /** A sprite, costume or sound has another name, and so have these blocks for it. */
  FIELD_VALUES_RENAMED: [change: {blocks: BlockContainer; fields: readonly string[]; oldName: string; newName: string}];
  /** A deleted variable of all sprites is there again, since a script uses it. */
  VARIABLE_RETURNED: [];
  BLOCK_DRAG_UPDATE: [isOutside: boolean];
  BLOCK_DRAG_END: [blocks: any, topId: string];
  EXTENSION_ADDED: [category: CategoryInfo];
  EXTENSION_FIELD_ADDED: [field: {name: string; implementation: unknown}];
  BLOCKSINFO_UPDATE: [category: CategoryInfo];
  EXTENSION_REMOVED: [extension: {id: string}];
  EXTENSIONS_REORDERED: [order: {ids: readonly string[]}];
  // Devices
  PERIPHERAL_LIST_UPDATE: [found: Record<string, any>];
  USER_PICKED_PERIPHERAL: [found: Record<string, any>];
  PERIPHERAL_CONNECTED: [];
  PERIPHERAL_DISCONNECTED: [];
  PERIPHERAL_REQUEST_ERROR: [failure: {message: string; extensionId: string}];
  PERIPHERAL_CONNECTION_LOST_ERROR: [failure: {message: string; extensionId: string}];
  PERIPHERAL_SCAN_TIMEOUT: [];

  /**
   * Lets extensions add names freely, at the price that a misspelled name compiles too.
   */
  [added: string]: any[];
}

/** Every event of the runtime. The virtual machine emits each again, under the same name. */
export const runtimeEvents = [
  'RUNTIME_STARTED',
  'RUNTIME_STOPPED',
  'BEFORE_EXECUTE',
  'AFTER_EXECUTE',
  'PROJECT_RUN_START',
  'PROJECT_RUN_STOP',
  'PROJECT_START',
  'PROJECT_STOP_ALL',
  'STOP_FOR_TARGET',
  'RUNTIME_DISPOSED',
  'COMPILE_ERROR',
  'SCRIPT_ERROR',
  'TURBO_MODE_ON',
  'TURBO_MODE_OFF',
  'FRAMERATE_CHANGED',
  'INTERPOLATION_CHANGED',
  'RUNTIME_OPTIONS_CHANGED',
  'COMPILER_OPTIONS_CHANGED',
  'STAGE_SIZE_CHANGED',
  'HAS_CLOUD_DATA_UPDATE',
  'MIC_LISTENING',
  'PROJECT_LOADED',
  'PROJECT_CHANGED',
  'TARGETS_UPDATE',
  'MONITORS_UPDATE',
  'SPRITE_INFO_CHANGED',
  'targetWasCreated',
  'targetWasRemoved',
  'PLATFORM_MISMATCH',
  'ASSET_PROGRESS',
  'SCRIPT_GLOW_ON',
  'SCRIPT_GLOW_OFF',
  'BLOCK_GLOW_ON',
  'BLOCK_GLOW_OFF',
  'VISUAL_REPORT',
  'TOOLBOX_EXTENSIONS_NEED_UPDATE',
  'BLOCKS_NEED_UPDATE',
  'FIELD_VALUES_RENAMED',
  'VARIABLE_RETURNED',
  'BLOCK_DRAG_UPDATE',
  'BLOCK_DRAG_END',
  'EXTENSION_ADDED',
  'EXTENSION_FIELD_ADDED',
  'BLOCKSINFO_UPDATE',
  'EXTENSION_REMOVED',
  'EXTENSIONS_REORDERED',
  'PERIPHERAL_LIST_UPDATE',
  'USER_PICKED_PERIPHERAL',
  'PERIPHERAL_CONNECTED',
  'PERIPHERAL_DISCONNECTED',
  'PERIPHERAL_REQUEST_ERROR',
  'PERIPHERAL_CONNECTION_LOST_ERROR',
  'PERIPHERAL_SCAN_TIMEOUT'
] as const;
