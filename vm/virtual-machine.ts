import {EventEmitter} from '../common/event-emitter';
import {getMessageLocale, setMessages} from '../common/format-descriptor';
import type {DrawableTarget, SpriteInfo} from '../project/drawable-target';
import type {AssetRecord, CostumeRecord, PlatformRecord} from '../project/records';
import type {RuntimeInterface, RuntimeOptions} from '../project/runtime-interface';
import type {ScriptEdit, ScriptEditType} from '../platform/block-editor/script-edits';
import type {StageRenderer} from '../platform/renderer';
import type {ProjectInput} from '../serialization/parse-project';
import type {ReaderResult} from '../serialization/reader-result';
import type {ArchiveFile} from '../serialization/sb3/asset-lists';
import {
  prepareProjectText,
  serializeStandaloneBlocks,
  type SerializeOptions,
  type StandaloneBlocks,
  type StandaloneInput
} from '../serialization/sb3/write-project';
import type {ZipArchive} from '../storage/zip-archive';
import type {AddonBlock} from './engine/runtime-blocks';
import {Runtime, type ChangeSource, type CompilerOptions} from './engine/runtime';
import {runtimeEvents, type RuntimeEvents} from './engine/runtime-events';
import {ExtensionManager} from './extensions/extension-manager';
import * as blocks from './operations/blocks';
import {whenEncoded} from './operations/drawn-pictures';
import * as files from './operations/files';
import * as media from './operations/media';
import type {TargetId} from './operations/originals';
import * as projects from './operations/project';
import {createPoints, type VmPoints} from './operations/points';
import * as targets from './operations/targets';
import {makeOffered, restoreDeletedVariables} from './operations/variables';

export interface CloudProvider {
  createVariable(name: string, value: unknown): void;
  updateVariable(name: string, value: unknown): void;
  renameVariable(oldName: string, newName: string): void;
  deleteVariable(name: string): void;
  requestCloseConnection(): void;
}
export type LoadCause = 'file' | 'fetch' | 'restore point' | 'version control' | 'collaboration';
export interface LoadOptions {
  /** The user chose the project, so its extensions may be trusted like it. */
  vnCanTrustProject?: boolean;
  /** The user opens the project's file: what is left of a damaged one is better than nothing. */
  mayRecover?: boolean;
  /** Why the project is loaded; listeners find it in `lastLoad`. */
  cause?: LoadCause;
  /** It is another copy or version of the open project, and what is under way there goes on. */
  isSameProject?: boolean;
  /** The files of a project that comes unpacked, by name. */
  files?: Record<string, Uint8Array>;
  /** The input is a project object that its sender no longer uses. All others are copied. */
  isHandedOver?: boolean;
  skipGitImport?: boolean;
  /** Of a large project, costumes that nobody sees yet may come later; scripts wait for them. */
  isShownEarly?: boolean;
  /** What its targets are known by in other copies of the project. */
  targetIds?: readonly TargetId[];
  [further: string]: unknown;
}
/** Those of the runtime, and what the editor shows. */
export interface VmEvents extends RuntimeEvents {
  targetsUpdate: [update: {targetList: Array<Record<string, any>>; editingTarget: string | null; source: ChangeSource}];
  workspaceUpdate: [update: {readonly xml: string; headerXml: string; blocks: Record<string, any>}];
  LOCALE_CHANGED: [locale: string];
  LOAD_PROGRESS: [progress: {stage: string; loaded: number; total: number}];
}
export type Restore = () => Promise<void>;
export type {StandaloneBlocks};

/** Of the project's changes, those that only a palette block's copy for a monitor must follow. */
const monitorEdits = new Set<ScriptEditType>(['create', 'change']);
const variableEdits = new Set<ScriptEditType>(['var_create', 'var_rename', 'var_delete']);

/**
 * Everything that the editor asks of the running project. Re-emits the runtime's events under their own names.
 *
 * Plugins may replace its operations, so none of them calls another one: each calls functions of the folder
 * `operations`, and a wrapper sees every edit once. Our own code adds what it needs at `points` instead.
 */
export class VM extends EventEmitter<VmEvents> {
  static readonly SUPPORTS_SERIALIZE_META = true;

  readonly runtime = new Runtime();
  readonly extensionManager: ExtensionManager;
  editingTarget: DrawableTarget | null = null;
  /** Set by the editor when it has prepared the object. */
  initialized?: boolean;
  _vnCanTrustProject = false;
  _dragTarget: DrawableTarget | null = null;
  /** Requests that the code area answers when it is shown. */
  _pendingProcedureReturns: unknown = null;
  _pendingCategorySelection: unknown = null;
  /** `number` grows with every load. `project` and `projectCause` are of the one that first brought the present project. */
  lastLoad = {
    number: 0,
    cause: 'file' as LoadCause,
    project: 0,
    projectCause: 'file' as LoadCause,
    isRecovered: false
  };
  /** Where the project is kept besides files, for whoever can bring it back there. Restore points remember it. */
  home = '';
  /** Where others add to what the editor asks. */
  readonly points: VmPoints = createPoints(this);

  constructor() {
    super();
    const {runtime} = this;
    for (const event of runtimeEvents) {
      if (event !== 'PLATFORM_MISMATCH') runtime.on(event, (...args) => this.emit(event, ...args));
    }
    runtime.on('PLATFORM_MISMATCH', (platform: PlatformRecord, goOn: () => void) =>
      this.#askAboutPlatform(platform, goOn)
    );
    this.extensionManager = new ExtensionManager(this);
    runtime.extensionManager = this.extensionManager;
    runtime.on('TARGETS_UPDATE', (isChange: boolean) => targets.announceTargets(this, isChange));
    runtime.on('BLOCKS_NEED_UPDATE', () => targets.announceWorkspace(this));
    runtime.on('TOOLBOX_EXTENSIONS_NEED_UPDATE', () => void this.extensionManager.refreshBlocks());
    // Workspaces take these as listeners, without the object.
    this.blockListener = this.blockListener.bind(this);
    this.flyoutBlockListener = this.flyoutBlockListener.bind(this);
    this.monitorBlockListener = this.monitorBlockListener.bind(this);
    this.variableListener = this.variableListener.bind(this);
  }

  /** The reader waits for an answer of each of its listeners. This one answers when all of its own have. */
  #askAboutPlatform(platform: PlatformRecord, goOn: () => void): void {
    let open = this.listenerCount('PLATFORM_MISMATCH');
    if (open === 0) goOn();
    else
      this.emit('PLATFORM_MISMATCH', platform, () => {
        if (--open === 0) goOn();
      });
  }

  get renderer(): StageRenderer | null {
    return this.runtime.renderer;
  }

  /** The files of the project's costumes and sounds, its fonts and its other files. */
  get assets(): AssetRecord[] {
    const {runtime} = this;
    const records = [...new Set(runtime.targets.map(target => target.sprite))].flatMap(sprite => [
      ...sprite.costumes,
      ...sprite.sounds
    ]);
    return [
      ...records.flatMap(({asset}) => asset ?? []),
      ...runtime.fontManager.serializeAssets(),
      ...runtime.assetManager.serializeAssets()
    ];
  }

  // Running

  start(): void {
    this.runtime.start();
  }

  stop(): void {
    this.runtime.quit();
  }

  /** Ends the frame loop. */
  quit(): void {
    this.runtime.quit();
  }

  /** Empties the project. */
  clear(): void {
    projects.clear(this);
  }

  greenFlag(): void {
    this.runtime.greenFlag();
  }

  stopAll(): void {
    this.runtime.stopAll();
  }

  setTurboMode(on: boolean): void {
    this.runtime.turboMode = Boolean(on);
    this.runtime.emit(on ? 'TURBO_MODE_ON' : 'TURBO_MODE_OFF');
  }

  setCompatibilityMode(on: boolean): void {
    this.runtime.setCompatibilityMode(on);
  }

  setFramerate(framerate: number): void {
    this.runtime.setFramerate(framerate);
  }

  setInterpolation(on: boolean): void {
    this.runtime.setInterpolation(on);
  }

  setCompilerOptions(changes: Partial<CompilerOptions>): void {
    this.runtime.setCompilerOptions(changes);
  }

  setRuntimeOptions(changes: Partial<RuntimeOptions>): void {
    this.runtime.setRuntimeOptions(changes);
  }

  setStageSize(width: number, height: number): void {
    this.runtime.setStageSize(width, height);
  }

  storeProjectOptions(extra?: Record<string, unknown> | null): void {
    this.points.storeProjectOptions.run(extra);
  }

  postIOData(device: string, data: any): void {
    this.runtime.ioDevices[device]?.postData(data);
  }

  setCloudProvider(provider: CloudProvider | null): void {
    this.runtime.ioDevices.cloud.setProvider(provider);
  }

  setVideoProvider(provider: any): void {
    this.runtime.ioDevices.video.setProvider(provider);
  }

  async setLocale(locale: string, messages: Record<string, string>): Promise<void> {
    setMessages(locale, messages);
    this.emit('LOCALE_CHANGED', locale);
    await this.extensionManager.refreshBlocks();
  }

  getLocale(): string {
    return getMessageLocale();
  }

  // Attachments

  attachStorage(storage: NonNullable<RuntimeInterface['storage']>): void {
    this.runtime.attachStorage(storage);
  }

  attachRenderer(renderer: StageRenderer): void {
    this.runtime.attachRenderer(renderer);
  }

  attachAudioEngine(engine: NonNullable<RuntimeInterface['audioEngine']>): void {
    this.runtime.attachAudioEngine(engine);
  }

  attachV2BitmapAdapter(adapter: RuntimeInterface['v2BitmapAdapter']): void {
    this.runtime.attachV2BitmapAdapter(adapter);
  }

  // Projects

  /** Rejects with the reader's error; the project that was open then stays. */
  loadProject(input: ProjectInput, options?: LoadOptions): Promise<void> {
    return this.points.loadProject.run(input, options);
  }

  /** A step of loading, for those who want to see the project before it is read. */
  deserializeProject(project: any, archive: ZipArchive | null = null): Promise<ReaderResult> {
    return this.points.readProject.run(project, archive);
  }

  toJSON(targetId?: string | null, options?: SerializeOptions): string {
    return this.points.writeProject.run(targetId, options);
  }

  serializeAssets(targetId?: string): ArchiveFile[] {
    return files.collectFiles(this.runtime, targetId);
  }

  saveProjectSb3(type?: files.ArchiveForm, options?: SerializeOptions): Promise<any> {
    return files.collectArchive(this.#pack(options), type);
  }

  /** By name: project.json and every other file. */
  saveProjectSb3DontZip(options?: SerializeOptions): Record<string, Uint8Array> {
    const {json, assets} = this.captureProject(options);
    return {
      'project.json': new TextEncoder().encode(json),
      ...Object.fromEntries(assets.map(({fileName, fileContent}) => [fileName, fileContent]))
    };
  }

  /** The project as it is now, for whoever stores it later. Takes a hundredth of a second after `prepareSave`. */
  captureProject(options?: SerializeOptions): {json: string; assets: ArchiveFile[]} {
    restoreDeletedVariables(this.runtime);
    // Through the object, for plugins that change what this writes.
    return {json: this.toJSON(null, options), assets: files.collectFiles(this.runtime)};
  }

  /** Await it before you save a large project: else the page stands still while all of its text is written. */
  prepareSave(): Promise<void> {
    restoreDeletedVariables(this.runtime);
    return prepareProjectText(this.runtime);
  }

  saveProjectSb3Stream(_type?: string, options?: SerializeOptions): files.ArchiveStream {
    return new files.ArchiveStream(this.#pack(options));
  }

  /** Of the project as it is now, however late the archive is made. */
  #pack(options?: SerializeOptions): (take: (piece: Uint8Array) => void) => Promise<void> {
    const {json, assets} = this.captureProject(options);
    return take => this.points.packProject.run([files.projectFile(json), ...assets], take);
  }

  /** Runs work, in one turn, whose changes did not come from the user, such as the edits of others. */
  withChangeSource<T>(source: ChangeSource, work: () => T): T {
    return this.runtime.withChangeSource(source, work);
  }

  /** Who makes the change that is being reported. Events of changes carry it too. */
  get changeSource(): ChangeSource {
    return this.runtime.changeSource;
  }

  // Targets

  setEditingTarget(targetId: string): void {
    targets.setEditingTarget(this, targetId);
  }

  emitTargetsUpdate(triggerProjectChange = true): void {
    targets.announceTargets(this, triggerProjectChange);
  }

  emitWorkspaceUpdate(): void {
    targets.announceWorkspace(this);
  }

  refreshWorkspace(): void {
    if (!this.editingTarget) return;
    targets.announceWorkspace(this);
    targets.announceTargets(this, false);
  }

  async addSprite(input: ProjectInput, shared?: projects.SharedSprite): Promise<void> {
    await this.points.addSprite.run(input, shared);
  }

  async duplicateSprite(targetId: string): Promise<void> {
    await this.points.duplicateSprite.run(targetId);
  }

  /** Null when nothing was deleted. */
  deleteSprite(targetId: string): Restore | null {
    return this.points.deleteSprite.run(targetId);
  }

  renameSprite(targetId: string, name: string): void {
    this.points.renameSprite.run(targetId, name);
  }

  exportSprite(targetId: string, form?: files.ArchiveForm): Promise<any> {
    const json = {
      fileName: 'sprite.json',
      fileContent: new TextEncoder().encode(this.points.writeProject.run(targetId))
    };
    const all = [json, ...files.collectFiles(this.runtime, targetId)];
    return files.collectArchive(take => files.packFiles(all, take), form, 'application/x.scratch.sprite3');
  }

  reorderTarget(from: number, to: number): boolean {
    return this.points.reorderTarget.run(from, to);
  }

  postSpriteInfo(info: SpriteInfo, targetId?: string): void {
    targets.postSpriteInfo(this, info, targetId);
  }

  startDrag(targetId: string): void {
    targets.startDrag(this, targetId);
  }

  stopDrag(targetId: string): void {
    targets.stopDrag(this, targetId);
  }

  getTargetIdForDrawableId(drawableId: number): string | null {
    return this.points.pickTarget.run(drawableId);
  }

  // Costumes and sounds; the last argument names a target other than the one being edited

  /** The target wears it then, unless `isWorn` is false. */
  async addCostume(
    md5ext: string,
    costume: any,
    targetId?: string | null,
    version?: number | null,
    isWorn?: boolean
  ): Promise<void> {
    await this.points.addCostume.run(md5ext, costume, targetId, version, isWorn);
  }

  async addCostumeFromLibrary(md5ext: string, costume: any, targetId?: string | null): Promise<void> {
    await this.points.addCostume.run(md5ext, costume, targetId);
  }

  async addBackdrop(md5ext: string, costume: any): Promise<void> {
    await this.points.addCostume.run(md5ext, costume, this.runtime.getTargetForStage()?.id);
  }

  async duplicateCostume(index: number, targetId?: string): Promise<void> {
    await this.points.duplicateCostume.run(index, targetId);
  }

  deleteCostume(index: number, targetId?: string): Restore | null {
    return this.points.deleteCostume.run(index, targetId);
  }

  renameCostume(index: number, name: string, targetId?: string): void {
    this.points.renameCostume.run(index, name, targetId);
  }

  reorderCostume(targetId: string, from: number, to: number): boolean {
    return this.points.reorderCostume.run(targetId, from, to);
  }

  /** Makes it the one that the target wears. */
  selectCostume(index: number, targetId?: string): void {
    this.points.selectCostume.run(index, targetId);
  }

  getCostume(index: number, targetId?: string): string | null {
    return media.getCostume(this, index, targetId);
  }

  getExportedCostume(costume: CostumeRecord): Uint8Array {
    return media.getExportedCostume(costume);
  }

  getExportedCostumeBase64(costume: CostumeRecord): string {
    return media.getExportedCostumeBase64(costume);
  }

  updateSvg(index: number, svg: string, centreX: number, centreY: number, targetId?: string): void {
    this.points.updateSvg.run(index, svg, centreX, centreY, targetId);
  }

  updateBitmap(
    index: number,
    bitmap: ImageData | HTMLCanvasElement,
    centreX: number,
    centreY: number,
    resolution?: number,
    targetId?: string,
    encoded?: Uint8Array
  ): AssetRecord | undefined {
    return this.points.updateBitmap.run(index, bitmap, centreX, centreY, resolution, targetId, encoded);
  }

  /** Await it before you save or copy: encoding what was drawn goes on beside the page, and else takes its time. */
  whenEncoded(): Promise<void> {
    return whenEncoded();
  }

  async addSound(sound: any, targetId?: string): Promise<void> {
    await this.points.addSound.run(sound, targetId);
  }

  async duplicateSound(index: number, targetId?: string): Promise<void> {
    await this.points.duplicateSound.run(index, targetId);
  }

  deleteSound(index: number, targetId?: string): Restore | null {
    return this.points.deleteSound.run(index, targetId);
  }

  renameSound(index: number, name: string, targetId?: string): void {
    this.points.renameSound.run(index, name, targetId);
  }

  reorderSound(targetId: string, from: number, to: number): boolean {
    return this.points.reorderSound.run(targetId, from, to);
  }

  getSoundBuffer(index: number, targetId?: string): AudioBuffer | null {
    return media.getSoundBuffer(this, index, targetId);
  }

  updateSoundBuffer(
    index: number,
    buffer: AudioBuffer,
    file?: Uint8Array | media.SoundFile | null,
    targetId?: string
  ): void {
    this.points.updateSoundBuffer.run(index, buffer, file, targetId);
  }

  shareCostumeToTarget(index: number, targetId: string, sourceTargetId?: string): Promise<void> {
    return media.shareCostume(this, index, targetId, sourceTargetId);
  }

  shareSoundToTarget(index: number, targetId: string, sourceTargetId?: string): Promise<void> {
    return media.shareSound(this, index, targetId, sourceTargetId);
  }

  // Blocks and variables

  blockListener(edit: ScriptEdit, targetId?: string): void {
    this.points.editScript.run(edit, targetId);
  }

  /** Does what was done to the scripts of another copy of this project. */
  replayScripts(change: ScriptEdit | blocks.PlacedBlocks, targetId: string): void {
    this.points.replayScripts.run(change, targetId);
  }

  flyoutBlockListener(edit: ScriptEdit): void {
    if (edit.type === 'ui' && this.editingTarget) makeOffered(this.runtime, this.editingTarget, edit.blockId);
    this.runtime.flyoutBlocks.blocklyListen(edit);
  }

  /** Monitors outlive the palette's blocks, which come and go with its categories. */
  monitorBlockListener(edit: ScriptEdit): void {
    if (monitorEdits.has(edit.type)) this.points.editMonitor.run(edit);
  }

  variableListener(edit: ScriptEdit): void {
    if (variableEdits.has(edit.type)) this.runtime.getTargetForStage()?.blocks.blocklyListen(edit);
  }

  clearFlyoutBlocks(): void {
    this.runtime.flyoutBlocks.deleteAllBlocks();
  }

  exportStandaloneBlocks(input: StandaloneInput): StandaloneBlocks {
    return serializeStandaloneBlocks(input, this.runtime);
  }

  async shareBlocksToTarget(standalone: StandaloneBlocks, targetId: string, sourceTargetId?: string): Promise<void> {
    await this.points.shareBlocks.run(standalone, targetId, sourceTargetId);
  }

  /** `oldCode` is the procedure code before the edit. */
  updateGlobalProcedure(oldCode: string, mutationXml: string): void {
    this.points.updateGlobalProcedure.run(oldCode, mutationXml);
  }

  /** Removes extensions and their blocks from the whole project; the user's other blocks stay where they are. */
  removeExtensions(ids: readonly string[]): void {
    this.points.removeExtensions.run(ids);
  }

  setVariableValue(targetId: string, variableId: string, value: any): boolean {
    return this.points.setVariableValue.run(targetId, variableId, value);
  }

  getVariableValue(targetId: string, variableId: string): any {
    return blocks.findVariable(this, targetId, variableId)?.value ?? null;
  }

  addAddonBlock(block: AddonBlock): void {
    this.runtime.addAddonBlock(block);
  }

  getAddonBlock(procedureCode: string): AddonBlock | null {
    return this.runtime.getAddonBlock(procedureCode);
  }

  handleExtensionButtonPress(key: string): void {
    this.runtime.handleExtensionButtonPress(key);
  }

  // Devices

  scanForPeripheral(extensionId: string): void {
    this.runtime.scanForPeripheral(extensionId);
  }

  connectPeripheral(extensionId: string, peripheralId: string): void {
    this.runtime.connectPeripheral(extensionId, peripheralId);
  }

  disconnectPeripheral(extensionId: string): void {
    this.runtime.disconnectPeripheral(extensionId);
  }

  getPeripheralIsConnected(extensionId: string): boolean {
    return this.runtime.getPeripheralIsConnected(extensionId);
  }
}
