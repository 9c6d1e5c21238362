import {EventEmitter} from '../common/event-emitter';
import type {BlockRecord} from '../project/records';
import type {DrawableTarget, SpriteInfo} from '../project/drawable-target';
import type {RuntimeOptions} from '../project/runtime-interface';
import type {StageRenderer} from '../platform/renderer';
import type {CompilerOptions, Runtime} from './engine/runtime';

export interface CloudProvider {
  createVariable(name: string, value: unknown): void;
  updateVariable(name: string, value: unknown): void;
  renameVariable(oldName: string, newName: string): void;
  deleteVariable(name: string): void;
  requestCloseConnection(): void;
}
export interface LoadOptions { vnCanTrustProject?: boolean; skipGitImport?: boolean; [further: string]: unknown }
export type Restore = () => Promise<void>;
export type StandaloneBlocks = BlockRecord[] | {blocks: BlockRecord[]; frames?: any[]; extensionURLs?: any};

/** Everything that the editor asks of the running project. Re-emits the runtime's events under their own names. */
export declare class VM extends EventEmitter {
  runtime: Runtime;
  extensionManager: any;
  editingTarget: DrawableTarget | null;
  readonly renderer: StageRenderer | null;
  readonly assets: any[];
  initialized?: boolean;

  // Running
  start(): void;
  stop(): void;
  quit(): void;
  clear(): void;
  greenFlag(): void;
  stopAll(): void;
  setTurboMode(on: boolean): void;
  setCompatibilityMode(on: boolean): void;
  setFramerate(framerate: number): void;
  setInterpolation(on: boolean): void;
  setCompilerOptions(changes: Partial<CompilerOptions>): void;
  setRuntimeOptions(changes: Partial<RuntimeOptions>): void;
  setStageSize(width: number, height: number): void;
  storeProjectOptions(extra?: Record<string, unknown>): void;
  postIOData(device: string, data: any): void;
  setCloudProvider(provider: CloudProvider | null): void;
  setVideoProvider(provider: any): void;
  setLocale(locale: string, messages: Record<string, string>): Promise<void>;
  getLocale(): string;

  // Attachments
  attachStorage(storage: any): void;
  attachRenderer(renderer: StageRenderer): void;
  attachAudioEngine(engine: any): void;
  attachV2BitmapAdapter(adapter: any): void;

  // Projects
  loadProject(input: ArrayBuffer | Uint8Array | string | object, options?: LoadOptions): Promise<void>;
  toJSON(targetId?: string | null, options?: any): string;
  serializeAssets(): Array<{fileName: string; fileContent: Uint8Array}>;
  saveProjectSb3(type?: string, options?: any): Promise<any>;
  saveProjectSb3DontZip(): Record<string, Uint8Array>;
  saveProjectSb3Stream(type?: string, options?: any): any;

  // Targets
  setEditingTarget(targetId: string): void;
  emitTargetsUpdate(triggerProjectChange?: boolean): void;
  emitWorkspaceUpdate(): void;
  refreshWorkspace(): void;
  addSprite(input: string | object | ArrayBuffer | Uint8Array): Promise<void>;
  duplicateSprite(targetId: string): Promise<void>;
  deleteSprite(targetId: string): Restore;
  renameSprite(targetId: string, name: string): void;
  exportSprite(targetId: string, form?: string): Promise<any>;
  reorderTarget(from: number, to: number): boolean;
  postSpriteInfo(info: SpriteInfo, targetId?: string): void;
  startDrag(targetId: string): void;
  stopDrag(targetId: string): void;
  getTargetIdForDrawableId(drawableId: number): string | null;

  // Costumes and sounds; the last argument names a target other than the one being edited
  addCostume(md5ext: string, costume: any, targetId?: string, version?: number): Promise<void>;
  addCostumeFromLibrary(md5ext: string, costume: any): Promise<void>;
  addBackdrop(md5ext: string, costume: any): Promise<void>;
  duplicateCostume(index: number, targetId?: string): Promise<void>;
  deleteCostume(index: number, targetId?: string): Restore | null;
  renameCostume(index: number, name: string, targetId?: string): void;
  reorderCostume(targetId: string, from: number, to: number): boolean;
  getCostume(index: number, targetId?: string): string | ImageData | null;
  getExportedCostume(costume: any): Uint8Array;
  getExportedCostumeBase64(costume: any): string;
  updateSvg(index: number, svg: string, centreX: number, centreY: number, targetId?: string): void;
  updateBitmap(index: number, bitmap: ImageData, centreX: number, centreY: number, resolution: number, targetId?: string): void;
  addSound(sound: any, targetId?: string): Promise<void>;
  duplicateSound(index: number, targetId?: string): Promise<void>;
  deleteSound(index: number, targetId?: string): Restore | null;
  renameSound(index: number, name: string, targetId?: string): void;
  reorderSound(targetId: string, from: number, to: number): boolean;
  getSoundBuffer(index: number, targetId?: string): AudioBuffer | null;
  updateSoundBuffer(index: number, buffer: AudioBuffer, encoded?: Uint8Array, targetId?: string): void;
  shareCostumeToTarget(index: number, targetId: string): Promise<void>;
  shareSoundToTarget(index: number, targetId: string): Promise<void>;

  // Blocks and variables
  blockListener(event: any): void;
  flyoutBlockListener(event: any): void;
  monitorBlockListener(event: any): void;
  variableListener(event: any): void;
  clearFlyoutBlocks(): void;
  exportStandaloneBlocks(blocks: any): StandaloneBlocks;
  shareBlocksToTarget(blocks: StandaloneBlocks, targetId: string, sourceTargetId?: string): Promise<void>;
  updateGlobalProcedure(procedure: any, mutationXml: string): void;
  setVariableValue(targetId: string, variableId: string, value: any): boolean;
  getVariableValue(targetId: string, variableId: string): any;
  addAddonBlock(record: any): void;
  getAddonBlock(procedureCode: string): any;
  handleExtensionButtonPress(data: any): void;

  // Devices
  scanForPeripheral(extensionId: string): void;
  connectPeripheral(extensionId: string, peripheralId: string): void;
  disconnectPeripheral(extensionId: string): void;
  getPeripheralIsConnected(extensionId: string): boolean;
}
