import {emptyRecord} from '../common/empty-record';
import {vmLog} from '../common/logger';
import {randomId} from '../common/random-id';
import type {BlockContainer} from './block-container';
import {BlockFrame} from './block-frame';
import {Comment} from './comment';
import type {MonitorRecord} from './monitor-record';
import type {BlockRecord} from './records';
import type {RuntimeInterface} from './runtime-interface';
import {Variable} from './variable';

interface DeletedVariable {
  variable: Variable;
  monitor?: MonitorRecord;
  monitorBlock?: BlockRecord;
}

/** What "of" blocks read of a sprite or of the stage itself, whatever its variables are called. */
const ownProperties = {
  sprite: ['x position', 'y position', 'direction', 'costume #', 'costume name', 'size', 'volume'],
  stage: ['background #', 'backdrop #', 'backdrop name', 'volume']
};

/** What owns scripts, variables, comments and frames. */
export abstract class Target {
  id = randomId();
  variables: Record<string, Variable> = emptyRecord();
  comments: Record<string, Comment> = emptyRecord();
  frames: Record<string, BlockFrame> = emptyRecord();
  /** What extensions saved with this target. */
  extensionStorage: Record<string, unknown> = {};
  /** Hat block id to its last value. */
  _edgeActivatedHatValues: Record<string, any> = emptyRecord();
  _customState: Record<string, any> = emptyRecord();
  /** Undo makes a deleted variable anew. It is the same one, which running scripts still hold, and has its monitor again. */
  readonly #deletedVariables = new Map<string, DeletedVariable>();
  abstract isStage: boolean;

  constructor(
    public runtime: RuntimeInterface,
    public blocks: BlockContainer
  ) {}

  abstract getName(): string;

  // Variables

  /** The target's own variable, else the stage's. */
  lookupVariableById(id: string): Variable | undefined {
    if (Object.hasOwn(this.variables, id)) return this.variables[id];
    const stage = this.isStage ? undefined : this.runtime.getTargetForStage();
    return stage && Object.hasOwn(stage.variables, id) ? stage.variables[id] : undefined;
  }

  lookupVariableByNameAndType(name: string, type = '', skipStage = false): Variable | undefined {
    const own = findVariable(this.variables, name, type);
    if (own || skipStage || this.isStage) return own;
    const stage = this.runtime.getTargetForStage();
    return stage && findVariable(stage.variables, name, type);
  }

  lookupOrCreateVariable(id: string, name: string): Variable {
    return this.lookupOrCreate(id, name, Variable.SCALAR_TYPE);
  }

  lookupOrCreateList(id: string, name: string): Variable {
    return this.lookupOrCreate(id, name, Variable.LIST_TYPE);
  }

  private lookupOrCreate(id: string, name: string, type: string): Variable {
    const found = this.lookupVariableById(id) ?? this.lookupVariableByNameAndType(name, type);
    if (found) return found;
    return this.addMissingVariable(id, name, type);
  }

  /** Damaged blocks name variables that nobody made. One that was for all sprites until it was deleted is so again. */
  addMissingVariable(id: string, name: string, type: string): Variable {
    const stage = this.runtime.getTargetForStage();
    if (!stage?.hasDeletedVariable(id)) return this.addVariable(id, name, type);
    const returned = stage.addVariable(id, name, type);
    this.runtime.emit('VARIABLE_RETURNED');
    return returned;
  }

  /** Whether making this variable gives one back that was deleted here. */
  hasDeletedVariable(id: string): boolean {
    return this.#deletedVariables.has(id);
  }

  /** Without an id the variable gets a new one. */
  addVariable(id: string | null, name: string, type: string): Variable {
    const before = this.#deletedVariables.get(id ?? '');
    if (before?.variable.type !== type) {
      const made = new Variable(id, name, type);
      this.variables[made.id] = made;
      return made;
    }
    const {variable, monitor, monitorBlock} = before;
    this.#deletedVariables.delete(variable.id);
    this.variables[variable.id] = variable;
    variable.name = name;
    if (type === Variable.BROADCAST_MESSAGE_TYPE) variable.value = name;
    const {monitorBlocks} = this.runtime;
    if (monitorBlock && !monitorBlocks.getBlock(variable.id)) monitorBlocks.createBlock(monitorBlock);
    if (monitor) this.runtime.requestAddMonitor(monitor);
    return variable;
  }

  /** By id, or, without one, by the name that a reporter gave. */
  lookupBroadcastMsg(id: string | null | undefined, name: string | null | undefined): Variable | undefined {
    if (id) {
      const message = this.lookupVariableById(id);
      if (!message) {
        vmLog.error(`Cannot find broadcast message with id ${id}.`);
      } else if (
        message.type !== Variable.BROADCAST_MESSAGE_TYPE ||
        (name && message.name.toLowerCase() !== name.toLowerCase())
      ) {
        vmLog.error(
          `Found broadcast message with id ${id}, but its name or type did not match the expected name ${name}.`
        );
      } else {
        return message;
      }
      return undefined;
    }
    const wanted = String(name ?? '').toLowerCase();
    return Object.values(this.runtime.getTargetForStage()?.variables ?? {}).find(
      variable => variable.type === Variable.BROADCAST_MESSAGE_TYPE && variable.name.toLowerCase() === wanted
    );
  }

  createVariable(id: string, name: string, type: string, isCloud = false): void {
    if (Object.hasOwn(this.variables, id)) return;
    const variable = this.addVariable(id, name, type);
    if (isCloud && this.isStage) this.addToCloud(variable);
  }

  /** Unless the project has as many cloud variables as it may have. */
  addToCloud(variable: Variable): void {
    const {runtime} = this;
    if (!runtime.canAddCloudVariable()) return;
    variable.isCloud = true;
    runtime.addCloudVariable();
    runtime.ioDevices.cloud?.requestCreateVariable(variable);
  }

  renameVariable(id: string, newName: string): void {
    if (!Object.hasOwn(this.variables, id)) return;
    const {runtime} = this;
    const variable = this.variables[id];
    const oldName = variable.name;
    variable.name = newName;
    if (variable.type === Variable.BROADCAST_MESSAGE_TYPE) variable.value = newName;
    if (variable.isCloud && this.isStage) runtime.ioDevices.cloud?.requestRenameVariable(oldName, newName);
    if (variable.type === Variable.SCALAR_TYPE && !this.hidesVariable(oldName)) {
      for (const target of runtime.targets) {
        if (target.isOriginal) target.blocks.updateSensingOfReference(oldName, newName, this.nameForSensing);
      }
    }
    const monitorBlock = runtime.monitorBlocks.getBlock(id);
    if (!monitorBlock) return;
    runtime.monitorBlocks.updateBlocksAfterVarRename(id, newName);
    runtime.requestUpdateMonitor({id, params: runtime.monitorBlocks._getBlockParams(monitorBlock)});
  }

  /** What "of" blocks call it. */
  get nameForSensing(): string {
    return this.isStage ? '_stage_' : this.getName();
  }

  /** Whether "of" blocks read something else under this name. */
  hidesVariable(name: string): boolean {
    return ownProperties[this.isStage ? 'stage' : 'sprite'].includes(name);
  }

  /** Hands a variable over with its value and its monitor. */
  moveVariable(id: string, to: Target): void {
    const {runtime} = this;
    to.variables[id] = this.variables[id];
    delete this.variables[id];
    const [targetId, spriteName] = to.isStage ? [null, null] : [to.id, to.getName()];
    const block = runtime.monitorBlocks.getBlock(id);
    if (block) block.targetId = targetId;
    const monitor = runtime.getMonitorState().get(id);
    if (!monitor) return;
    runtime.requestRemoveMonitor(id);
    runtime.requestAddMonitor(monitor.set('targetId', targetId).set('spriteName', spriteName));
  }

  deleteVariable(id: string): void {
    if (!Object.hasOwn(this.variables, id)) return;
    const variable = this.variables[id];
    const {name, isCloud} = variable;
    const {monitorBlocks} = this.runtime;
    this.#deletedVariables.set(id, {
      variable,
      monitor: this.runtime.getMonitorState().get(id),
      monitorBlock: monitorBlocks.getBlock(id) ?? undefined
    });
    delete this.variables[id];
    this.runtime.hasDeletedVariables = true;
    variable.isCloud = false;
    if (isCloud && this.isStage) {
      this.runtime.ioDevices.cloud?.requestDeleteVariable(name);
      this.runtime.removeCloudVariable();
    }
    monitorBlocks.deleteBlock(id);
    this.runtime.requestRemoveMonitor(id);
  }

  /** The names of the variables of one type that the target sees. */
  getAllVariableNamesInScopeByType(type: string = Variable.SCALAR_TYPE, skipStage = false): string[] {
    const stage = skipStage || this.isStage ? undefined : this.runtime.getTargetForStage();
    return [...Object.values(this.variables), ...Object.values(stage?.variables ?? {})]
      .filter(variable => variable.type === type)
      .map(variable => variable.name);
  }

  /**
   * Copies that share no variable with these. For another set of blocks the copies get ids of their own, and the blocks
   * follow; otherwise two sprites would hold variables of one id.
   */
  duplicateVariables(blocks?: BlockContainer): Record<string, Variable> {
    const uses = blocks?.getAllVariableAndListReferences(null, true);
    const copies: Record<string, Variable> = emptyRecord();
    for (const id of Object.keys(this.variables)) {
      const source = this.variables[id];
      const copy = new Variable(blocks ? null : source.id, source.name, source.type, source.isCloud);
      copy.value = Array.isArray(source.value) ? source.value.slice() : source.value;
      copies[blocks ? copy.id : id] = copy;
      if (uses && Object.hasOwn(uses, id)) for (const {referencingField} of uses[id]) referencingField.id = copy.id;
    }
    blocks?.resetCache();
    return copies;
  }

  // Comments and frames

  createComment(
    id: string | null,
    blockId: string | null | undefined,
    text: string,
    x: number | null,
    y: number | null,
    width: number,
    height: number,
    minimized?: boolean
  ): void {
    if (id && Object.hasOwn(this.comments, id)) return;
    const comment = new Comment(id, text, x, y, width, height, minimized);
    if (blockId) {
      const block = this.blocks.getBlock(blockId);
      comment.blockId = blockId;
      if (block) {
        this.freeComment(block.comment);
        block.comment = comment.id;
      } else vmLog.warn(`Could not find block with id ${blockId} associated with commentId: ${comment.id}`);
    }
    this.comments[comment.id] = comment;
  }

  /** One block has room for one comment; the one before lies free. */
  private freeComment(id: string | undefined): void {
    const comment = id && Object.hasOwn(this.comments, id) ? this.comments[id] : null;
    if (!comment?.blockId) return;
    const {x, y} = this.blocks.getScriptPlace(comment.blockId);
    Object.assign(comment, {blockId: null, x: comment.x ?? x, y: comment.y ?? y});
  }

  /** Comments go with their blocks. */
  dropLostComments(): void {
    for (const {id, blockId} of Object.values(this.comments))
      if (blockId && !this.blocks.getBlock(blockId)) delete this.comments[id];
  }

  createFrame(
    id: string | null,
    title: string,
    x: number,
    y: number,
    width: number,
    height: number,
    collapsed?: boolean,
    blocks?: string[]
  ): BlockFrame {
    if (id && Object.hasOwn(this.frames, id)) return this.frames[id];
    const frame = new BlockFrame(id, title, x, y, width, height, collapsed, blocks);
    return (this.frames[frame.id] = frame);
  }

  // What hats and extensions remember

  hasEdgeActivatedValue(hatId: string): boolean {
    return Object.hasOwn(this._edgeActivatedHatValues, hatId);
  }

  /** Stores the value and answers the one before. */
  updateEdgeActivatedValue(hatId: string, value: any): any {
    const before = this.hasEdgeActivatedValue(hatId) ? this._edgeActivatedHatValues[hatId] : undefined;
    this._edgeActivatedHatValues[hatId] = value;
    return before;
  }

  clearEdgeActivatedValues(): void {
    this._edgeActivatedHatValues = emptyRecord();
  }

  getCustomState(key: string): any {
    return Object.hasOwn(this._customState, key) ? this._customState[key] : undefined;
  }

  setCustomState(key: string, value: any): void {
    this._customState[key] = value;
  }

  /** Those of the target itself and of its variables. */
  deleteMonitors(): void {
    const {monitorBlocks} = this.runtime;
    this.runtime.requestRemoveMonitorByTargetId(this.id);
    for (const id of Object.keys(this.variables)) {
      this.runtime.requestRemoveMonitor(id);
      monitorBlocks.deleteBlock(id);
    }
    for (const {id, targetId} of Object.values(monitorBlocks._blocks))
      if (targetId === this.id) monitorBlocks.deleteBlock(id);
  }

  dispose(): void {
    this._customState = emptyRecord();
  }
}

function findVariable(variables: Record<string, Variable>, name: string, type: string): Variable | undefined {
  for (const id of Object.keys(variables)) {
    const variable = variables[id];
    if (variable.name === name && variable.type === type) return variable;
  }
  return undefined;
}
