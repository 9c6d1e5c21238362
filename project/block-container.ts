import {emptyRecord} from '../common/empty-record';
import {vmLog} from '../common/logger';
import type {ScriptEdit} from '../platform/block-editor/script-edits';
import {applyScriptEdit, changeBlock} from './block-edits';
import {mutationToXML, scriptToXML} from './block-xml';
import type {Comment} from './comment';
import type {DrawableTarget} from './drawable-target';
import type {HatScript} from './execute-cache';
import type {BlockField, BlockInput, BlockMutation, BlockRecord} from './records';
import type {RuntimeInterface} from './runtime-interface';

export interface VariableUse {
  referencingField: BlockField;
  type: string;
}
export type VariableUses = Record<string, VariableUse[]>;
/**
 * A script's compiled form, or why it has none. `stage` is set on a script that calls global custom blocks: the caches
 * of the stage's container at that time, which a change there replaces.
 */
export type CompileOutcome = ({success: true; value: any} | {success: false; value: unknown}) & {
  stage?: BlockCaches;
  reported?: boolean;
};
export type ProcedureSignature = [names: string[], ids: string[], defaults: any[]];

export interface BlockCaches {
  /** Block id to its inputs without the branches. */
  inputs: Record<string, Record<string, BlockInput>>;
  procedureParamNames: Record<string, ProcedureSignature | null>;
  procedureDefinitions: Record<string, string | null>;
  procedureWarp: Record<string, boolean>;
  _executeCached: Record<string, any>;
  _monitored: BlockRecord[] | null;
  scripts: Record<string, HatScript[]>;
  compiledScripts: Record<string, CompileOutcome>;
  compiledProcedures: Record<string, any>;
  proceduresPopulated: boolean;
  topLevelScripts: Record<string, string>;
}

export interface BlockChange {
  id: string;
  element: 'field' | 'mutation' | 'checkbox';
  name?: string;
  value: any;
}
export interface BlockMove {
  id: string;
  oldParent?: string;
  oldInput?: string;
  newParent?: string;
  newInput?: string;
  newCoordinate?: {x: number; y: number};
}
export type AssetKind = 'costume' | 'sound' | 'backdrop' | 'sprite';

/** In these fields blocks name them. */
export const assetFields: Record<AssetKind, readonly string[]> = {
  costume: ['COSTUME'],
  sound: ['SOUND_MENU'],
  backdrop: ['BACKDROP'],
  sprite: ['TOWARDS', 'TO', 'OBJECT', 'VIDEOONMENU2', 'DISTANCETOMENU', 'TOUCHINGOBJECTMENU', 'CLONE_OPTION']
};

/** The blocks of one target, of the palette or of the monitors, with everything that is derived from them. */
export class BlockContainer {
  /** Inputs with this prefix hold the branches of a block. */
  static readonly BRANCH_INPUT_PREFIX = 'SUBSTACK';

  _blocks: Record<string, BlockRecord> = emptyRecord();
  /** Ids of the top-level blocks, in the order in which they became top-level. */
  _scripts: string[] = [];
  _scriptSet = new Set<string>();
  /** Replaced whole by every change, so that holders of an old one can tell. */
  _cache: BlockCaches = emptyCaches();

  /** With `forceNoGlow`, the blocks never glow and changes here are no changes of the project. */
  constructor(
    public runtime: RuntimeInterface,
    public forceNoGlow = false
  ) {}

  duplicate(): BlockContainer {
    const copy = new BlockContainer(this.runtime, this.forceNoGlow);
    Object.assign(copy._blocks, structuredClone({...this._blocks}));
    copy._scripts = [...this._scripts];
    copy._scriptSet = new Set(this._scriptSet);
    return copy;
  }

  // Reading

  getBlock(id: string | null | undefined): BlockRecord | null {
    return this._blocks[id as string] ?? null;
  }

  getScripts(): string[] {
    return this._scripts;
  }

  getNextBlock(id: string): string | null {
    return this._blocks[id]?.next ?? null;
  }

  getBranch(id: string, branchNumber?: number): string | null {
    const name =
      branchNumber && branchNumber !== 1
        ? BlockContainer.BRANCH_INPUT_PREFIX + branchNumber
        : BlockContainer.BRANCH_INPUT_PREFIX;
    return this._blocks[id]?.inputs[name]?.block ?? null;
  }

  getOpcode(block: BlockRecord | null | undefined): string | null {
    return block ? block.opcode : null;
  }

  getFields(block: BlockRecord | null | undefined): Record<string, BlockField> | null {
    return block ? block.fields : null;
  }

  getMutation(block: BlockRecord | null | undefined): BlockMutation | null {
    return block?.mutation ?? null;
  }

  /** The block's inputs without its branches. */
  getInputs(block: BlockRecord | null | undefined): Record<string, BlockInput> | null {
    if (!block) return null;
    return (this._cache.inputs[block.id] ??= Object.fromEntries(
      Object.entries(block.inputs).filter(([name]) => !name.startsWith(BlockContainer.BRANCH_INPUT_PREFIX))
    ));
  }

  /** The first block of the script that this block belongs to. */
  getTopLevelScript(id: string): string | null {
    const known = this._cache.topLevelScripts[id];
    if (known) return known;
    let block = this.getBlock(id);
    if (!block) return null;
    const seen = new Set([id]);
    while (block.parent) {
      if (seen.has(block.parent)) {
        vmLog.error(`Circular block parent chain detected at ${block.parent}`);
        return block.id;
      }
      seen.add(block.parent);
      const parent = this.getBlock(block.parent);
      if (!parent) break;
      block = parent;
    }
    return (this._cache.topLevelScripts[id] = block.id);
  }

  /** Where the block's script stands: the blocks inside have no place of their own. */
  getScriptPlace(id: string): {x: number; y: number} {
    const {x, y} = this.getBlock(this.getTopLevelScript(id)) ?? {};
    return {x: x ?? 0, y: y ?? 0};
  }

  // Custom blocks, named by their procedure code

  getProcedureDefinition(code: string): string | null {
    const {procedureDefinitions} = this._cache;
    if (procedureDefinitions[code] === undefined) {
      procedureDefinitions[code] =
        Object.values(this._blocks).find(
          block => block.opcode === 'procedures_definition' && this.getPrototype(block)?.mutation?.proccode === code
        )?.id ?? null;
    }
    return procedureDefinitions[code];
  }

  /** Whether every sprite may call it. */
  isProcedureGlobal(definitionId: string): boolean {
    const global = this.getPrototype(this.getBlock(definitionId))?.mutation?.global;
    return global === true || global === 'true';
  }

  getGlobalProcedureDefinition(code: string): string | null {
    const blocks = this.runtime.getTargetForStage()?.blocks;
    if (!blocks || blocks === this) return null;
    const definition = blocks.getProcedureDefinition(code);
    return definition && blocks.isProcedureGlobal(definition) ? definition : null;
  }

  /** The container's own definition first, then the stage's global one. */
  getProcedureDefinitionResolved(code: string): {definition: string; blocks: BlockContainer} | null {
    const own = this.getProcedureDefinition(code);
    if (own) return {definition: own, blocks: this};
    const global = this.getGlobalProcedureDefinition(code);
    return global ? {definition: global, blocks: this.runtime.getTargetForStage()!.blocks} : null;
  }

  /** Whether one of the blocks calls it, wherever it is defined. */
  callsProcedure(code: string): boolean {
    return Object.values(this._blocks).some(
      ({opcode, mutation}) => opcode === 'procedures_call' && mutation?.proccode === code
    );
  }

  /** Whether the custom block runs without screen refresh. */
  getProcedureWarp(definitionId: string): boolean {
    return (this._cache.procedureWarp[definitionId] ??= isTrue(
      this.getPrototype(this.getBlock(definitionId))?.mutation?.warp
    ));
  }

  getProcedureParamNamesIdsAndDefaults(code: string): ProcedureSignature | null {
    const {procedureParamNames} = this._cache;
    if (procedureParamNames[code] === undefined) {
      const prototype = Object.values(this._blocks).find(
        block => block.opcode === 'procedures_prototype' && block.mutation?.proccode === code
      );
      procedureParamNames[code] = prototype
        ? readSignature(prototype.mutation!)
        : (this.runtime.getAddonBlock(code)?.namesIdsDefaults ?? null);
    }
    return procedureParamNames[code];
  }

  getProcedureParamNamesAndIds(code: string): [names: string[], ids: string[]] | null {
    const signature = this.getProcedureParamNamesIdsAndDefaults(code);
    return signature && [signature[0], signature[1]];
  }

  getProcedureParamNamesIdsAndDefaultsResolved(code: string): ProcedureSignature | null {
    const own = this.getProcedureParamNamesIdsAndDefaults(code);
    if (own || !this.getGlobalProcedureDefinition(code)) return own;
    return this.runtime.getTargetForStage()!.blocks.getProcedureParamNamesIdsAndDefaults(code);
  }

  /** Fills the caches of definitions and signatures in one walk. */
  populateProcedureCache(): void {
    const cache = this._cache;
    if (cache.proceduresPopulated) return;
    cache.proceduresPopulated = true;
    for (const block of Object.values(this._blocks)) {
      if (block.opcode === 'procedures_definition') {
        const code = this.getPrototype(block)?.mutation?.proccode;
        if (code !== undefined) cache.procedureDefinitions[code] ??= block.id;
      } else if (block.opcode === 'procedures_prototype' && block.mutation) {
        cache.procedureParamNames[block.mutation.proccode] ??= readSignature(block.mutation);
      }
    }
  }

  private getPrototype(definition: BlockRecord | null): BlockRecord | null {
    return this.getBlock(definition?.inputs.custom_block?.block);
  }

  // Compiled scripts

  getCachedCompileResult(topBlockId: string): CompileOutcome | null {
    return this._cache.compiledScripts[topBlockId] ?? null;
  }

  cacheCompileResult(topBlockId: string, result: unknown): void {
    this._cache.compiledScripts[topBlockId] = {success: true, value: result};
  }

  cacheCompileError(topBlockId: string, error: unknown): void {
    this._cache.compiledScripts[topBlockId] = {success: false, value: error};
  }

  resetCache(): void {
    this._cache = emptyCaches();
  }

  // Editing

  /** Applies what the block editor reports. It shows the edited target unless another one is named. */
  blocklyListen(edit: ScriptEdit, owner: DrawableTarget | null = this.runtime.getEditingTarget()): void {
    applyScriptEdit(this, edit, owner);
  }

  createBlock(block: BlockRecord): void {
    this.createBlocks([block]);
  }

  createBlocks(blocks: ReadonlyArray<BlockRecord | null | undefined>): void {
    let added = false;
    for (const block of blocks) {
      if (!block || this._blocks[block.id]) continue;
      this._blocks[block.id] = block;
      if (block.topLevel) this._addScript(block.id);
      added = true;
    }
    if (added) this.noteChange();
  }

  changeBlock(change: BlockChange, runtime: RuntimeInterface = this.runtime): void {
    changeBlock(this, change, runtime, runtime.getEditingTarget());
  }

  moveBlock({id, oldParent, oldInput, newParent, newInput, newCoordinate}: BlockMove): void {
    const block = this.getBlock(id);
    if (!block) return;
    let changed = false;
    if (newCoordinate) {
      changed = block.x !== newCoordinate.x || block.y !== newCoordinate.y;
      block.x = newCoordinate.x;
      block.y = newCoordinate.y;
    }
    if (oldParent) {
      const parent = this.getBlock(oldParent);
      const input = oldInput === undefined ? undefined : parent?.inputs[oldInput];
      if (input?.block === id) input.block = null;
      else if (parent?.next === id) parent.next = null;
      block.parent = null;
      changed = true;
    }
    const parent = newParent ? this.getBlock(newParent) : null;
    if (parent) {
      this._deleteScript(id);
      if (newInput) {
        parent.inputs[newInput] = {
          name: newInput,
          block: id,
          shadow: block.shadow ? id : (parent.inputs[newInput]?.shadow ?? null)
        };
      } else {
        parent.next = id;
      }
      block.parent = parent.id;
      changed = true;
    } else {
      this._addScript(id);
    }
    this.resetCache();
    if (changed) this.emitProjectChanged();
  }

  /** Deletes the block with all that hangs on it. */
  deleteBlock(id: string): void {
    const waiting = [id];
    let deleted = false;
    while (waiting.length) {
      const block = this.getBlock(waiting.pop());
      if (!block) continue;
      if (block.next) waiting.push(block.next);
      for (const input of Object.values(block.inputs)) {
        if (input.block) waiting.push(input.block);
        if (input.shadow && input.shadow !== input.block) waiting.push(input.shadow);
      }
      this._deleteScript(block.id);
      delete this._blocks[block.id];
      deleted = true;
    }
    if (deleted) this.noteChange();
  }

  deleteAllBlocks(): void {
    for (const id of Object.keys(this._blocks)) this.deleteBlock(id);
  }

  emitProjectChanged(): void {
    if (!this.forceNoGlow) this.runtime.emitProjectChanged();
  }

  private noteChange(): void {
    this.resetCache();
    this.emitProjectChanged();
  }

  _addScript(id: string): void {
    const block = this.getBlock(id);
    if (!block) return;
    if (block.shadow) {
      block.topLevel = false;
    } else {
      if (!this._scriptSet.has(id)) {
        this._scriptSet.add(id);
        this._scripts.push(id);
      }
      block.topLevel = true;
    }
  }

  _deleteScript(id: string): void {
    if (this._scriptSet.delete(id)) this._scripts.splice(this._scripts.indexOf(id), 1);
    const block = this.getBlock(id);
    if (block) block.topLevel = false;
  }

  // Monitors

  /** Asks for a script of each monitored block. The runtime calls it in every step. */
  runAllMonitored(runtime: RuntimeInterface): void {
    const monitored = (this._cache._monitored ??= Object.values(this._blocks).filter(block => block.isMonitored));
    for (let i = 0; i < monitored.length; i++) {
      // A variable may go over to another target.
      runtime.addMonitorScript(monitored[i].id, runtime.getTargetById(monitored[i].targetId ?? null));
    }
  }

  /** Field values and the field values of the blocks in the inputs, by field name. */
  _getBlockParams(block: BlockRecord): Record<string, any> {
    const params: Record<string, any> = emptyRecord();
    const holders = [block, ...Object.values(block.inputs).map(input => this.getBlock(input.block))];
    for (const holder of holders) {
      for (const [name, field] of Object.entries(holder?.fields ?? {})) params[name] = field.value;
    }
    return params;
  }

  // Names that blocks refer to

  getAllVariableAndListReferences(
    blocks?: Record<string, BlockRecord> | null,
    includeBroadcasts = false
  ): VariableUses {
    const uses: VariableUses = emptyRecord();
    for (const {fields} of Object.values(blocks ?? this._blocks)) {
      const field = fields.VARIABLE ?? fields.LIST ?? (includeBroadcasts ? fields.BROADCAST_OPTION : undefined);
      if (!field) continue;
      const type = fields.VARIABLE ? '' : fields.LIST ? 'list' : 'broadcast_msg';
      const id = String(field.id);
      if (!Object.hasOwn(uses, id)) uses[id] = [];
      uses[id].push({referencingField: field, type});
    }
    return uses;
  }

  /** Those of these ids do not count. */
  usesVariable(variableId: string, except?: ReadonlySet<string>): boolean {
    return Object.values(this._blocks).some(
      ({id, fields}) =>
        (fields.VARIABLE ?? fields.LIST ?? fields.BROADCAST_OPTION)?.id === variableId && !except?.has(id)
    );
  }

  updateBlocksAfterVarRename(variableId: string, newName: string): void {
    for (const {fields} of Object.values(this._blocks)) {
      const field = fields.VARIABLE ?? fields.LIST ?? fields.BROADCAST_OPTION;
      if (field?.id === variableId) field.value = newName;
    }
    // Scripts that were prepared for running start by the names of messages.
    this.resetCache();
  }

  /** Clicks on the stage and on a sprite have hats of their own; blocks that change sides change hats. */
  updateTargetSpecificBlocks(isStage: boolean): void {
    const [from, to] = isStage
      ? ['event_whenthisspriteclicked', 'event_whenstageclicked']
      : ['event_whenstageclicked', 'event_whenthisspriteclicked'];
    for (const block of Object.values(this._blocks)) if (block.opcode === from) block.opcode = to;
  }

  updateAssetName(oldName: string, newName: string, assetType: AssetKind): void {
    const names = assetFields[assetType];
    if (!names) return;
    for (const {fields} of Object.values(this._blocks)) {
      const name = names.find(n => fields[n]);
      if (name && fields[name].value === oldName) fields[name].value = newName;
    }
    this.resetCache();
    this.runtime.emit('FIELD_VALUES_RENAMED', {blocks: this, fields: names, oldName, newName});
  }

  /**
   * Of an "of" block: the sprite, or "_stage_", and what is read of it. Null for other blocks, and where the project itself
   * chooses the sprite.
   */
  getSensed({opcode, fields, inputs}: BlockRecord): [spriteName: string, property: string] | null {
    const object = opcode === 'sensing_of' && inputs.OBJECT;
    if (!object || object.block !== object.shadow) return null;
    const spriteName = this.getBlock(object.block)?.fields.OBJECT?.value;
    return spriteName === undefined || !fields.PROPERTY ? null : [spriteName, fields.PROPERTY.value];
  }

  /** Follows a renamed variable in the blocks that read it from another sprite. */
  updateSensingOfReference(oldName: string, newName: string, spriteName: string): void {
    let changed = false;
    for (const block of Object.values(this._blocks)) {
      const sensed = this.getSensed(block);
      if (sensed?.[0] !== spriteName || sensed[1] !== oldName) continue;
      block.fields.PROPERTY.value = newName;
      changed = true;
    }
    if (changed) this.resetCache();
  }

  // Block editor XML

  toXML(comments?: Record<string, Comment>): string {
    return this._scripts.map(id => this.blockToXML(id, comments)).join();
  }

  blockToXML(id: string, comments?: Record<string, Comment>): string {
    return scriptToXML(this, id, comments);
  }

  mutationToXML(mutation: BlockMutation): string {
    return mutationToXML(mutation);
  }
}

function emptyCaches(): BlockCaches {
  return {
    inputs: emptyRecord(),
    procedureParamNames: emptyRecord(),
    procedureDefinitions: emptyRecord(),
    procedureWarp: emptyRecord(),
    _executeCached: emptyRecord(),
    _monitored: null,
    scripts: emptyRecord(),
    compiledScripts: emptyRecord(),
    compiledProcedures: emptyRecord(),
    proceduresPopulated: false,
    topLevelScripts: emptyRecord()
  };
}

const isTrue = (value: unknown): boolean => value === true || value === 'true';

/** A damaged list counts as empty. */
export function readSignature({argumentnames, argumentids, argumentdefaults}: BlockMutation): ProcedureSignature {
  return [readList(argumentnames), readList(argumentids), readList(argumentdefaults)];
}

/** One of the lists in the mutation of a custom block; damaged ones are empty. */
export function readList(text: unknown): any[] {
  if (Array.isArray(text)) return text;
  try {
    const list: unknown = JSON.parse(text as string);
    return Array.isArray(list) ? list : [];
  } catch {
    return [];
  }
}
