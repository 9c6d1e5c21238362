import type {Comment} from './comment';
import type {BlockInput, BlockMutation, BlockRecord, BlockField} from './records';
import type {RuntimeInterface} from './runtime-interface';

export interface VariableUse { referencingField: BlockField; type: string }
export type VariableUses = Record<string, VariableUse[]>;
export type CompileOutcome = {success: true; value: any} | {success: false; value: unknown};
export type ProcedureSignature = [names: string[], ids: string[], defaults: any[]];

export interface BlockCaches {
  inputs: Record<string, Record<string, BlockInput>>;
  procedureParamNames: Record<string, ProcedureSignature | null>;
  procedureDefinitions: Record<string, string | null>;
  procedureWarp: Record<string, boolean>;
  _executeCached: Record<string, any>;
  _monitored: Array<{blockId: string; target: any}> | null;
  scripts: Record<string, any[]>;
  compiledScripts: Record<string, CompileOutcome>;
  compiledProcedures: Record<string, any>;
  proceduresPopulated: boolean;
  topLevelScripts: Record<string, string>;
}

export interface BlockChange { id: string; element: 'field' | 'mutation' | 'checkbox'; name?: string; value: any }
export interface BlockMove { id: string; oldParent?: string; oldInput?: string; newParent?: string; newInput?: string;
  newCoordinate?: {x: number; y: number} }

export declare class BlockContainer {
  static readonly BRANCH_INPUT_PREFIX: string;
  constructor(runtime: RuntimeInterface, forceNoGlow?: boolean);
  runtime: RuntimeInterface;
  _blocks: Record<string, BlockRecord>;
  _scripts: string[];
  _cache: BlockCaches;
  forceNoGlow: boolean;
  duplicate(): BlockContainer;
  getBlock(id: string | null | undefined): BlockRecord | null;
  getScripts(): string[];
  getNextBlock(id: string): string | null;
  getBranch(id: string, branchNumber?: number): string | null;
  getOpcode(block: BlockRecord | null): string | null;
  getFields(block: BlockRecord | null): Record<string, BlockField> | null;
  getMutation(block: BlockRecord | null): BlockMutation | null;
  getInputs(block: BlockRecord | null): Record<string, BlockInput> | null;
  getTopLevelScript(id: string): string | null;
  getProcedureDefinition(code: string): string | null;
  isProcedureGlobal(definitionId: string): boolean;
  getGlobalProcedureDefinition(code: string): string | null;
  getProcedureDefinitionResolved(code: string): {definition: string; blocks: BlockContainer} | null;
  getProcedureWarp(definitionId: string): boolean;
  getProcedureParamNamesIdsAndDefaults(code: string): ProcedureSignature | null;
  getProcedureParamNamesAndIds(code: string): [names: string[], ids: string[]] | null;
  getProcedureParamNamesIdsAndDefaultsResolved(code: string): ProcedureSignature | null;
  populateProcedureCache(): void;
  getCachedCompileResult(topBlockId: string): CompileOutcome | null;
  cacheCompileResult(topBlockId: string, result: unknown): void;
  cacheCompileError(topBlockId: string, error: unknown): void;
  blocklyListen(event: any): void;
  createBlock(block: BlockRecord): void;
  createBlocks(blocks: readonly BlockRecord[]): void;
  changeBlock(change: BlockChange, runtime?: RuntimeInterface): void;
  moveBlock(move: BlockMove): void;
  deleteBlock(id: string): void;
  deleteAllBlocks(): void;
  resetCache(): void;
  emitProjectChanged(): void;
  runAllMonitored(runtime: RuntimeInterface): void;
  getAllVariableAndListReferences(blocks?: Record<string, BlockRecord> | null, includeBroadcasts?: boolean): VariableUses;
  updateBlocksAfterVarRename(variableId: string, newName: string): void;
  updateTargetSpecificBlocks(isStage: boolean): void;
  updateAssetName(oldName: string, newName: string, assetType: 'costume' | 'sound' | 'backdrop' | 'sprite'): void;
  updateSensingOfReference(oldName: string, newName: string, spriteName: string): boolean;
  toXML(comments?: Record<string, Comment>): string;
  blockToXML(id: string, comments?: Record<string, Comment>): string;
  mutationToXML(mutation: BlockMutation): string;
  /** Field values and the field values of the blocks in the inputs, by field name. */
  _getBlockParams(block: BlockRecord): Record<string, any>;
}
