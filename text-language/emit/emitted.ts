import type {BlockMutation} from '../../project/records';
import type {FieldArray, InputArray} from '../../serialization/sb3/format';
import type {CommentDecl} from '../parser/syntax';
import type {Lookup} from '../lookup';
import type {SlotTable} from '../project-rest';
import type {BlockIdGenerator} from './block-ids';

/** A block as project files hold it, with its id until the project is finished. */
export interface EmittedBlock {
  id: string;
  opcode: string;
  next: string | null;
  parent: string | null;
  inputs: Record<string, InputArray>;
  fields: Record<string, FieldArray>;
  mutation?: BlockMutation;
  shadow?: boolean;
  topLevel?: boolean;
  x?: number;
  y?: number;
  comment?: string;
}
export type EmittedBlocks = Record<string, EmittedBlock>;

/** A comment with the block that it belongs to. */
export interface EmittedComment extends CommentDecl {
  blockId: string | null;
}

export interface EmittedScript {
  /** The script's first block; null when there is none. */
  topId: string | null;
  blocks: EmittedBlocks;
}

/** What a definition says about its calls. */
export interface ProcedureMeta {
  warp: boolean;
  customcolor: string | null;
  returns: string | null;
}

/** What the names of a script mean. */
export interface EmitOptions {
  /** In place of the opcode of the script's first block. */
  hatOpcode?: string | null;
  idGen?: BlockIdGenerator;
  /** Gets the comments that stand among the statements; without it they are dropped. */
  commentsOut?: EmittedComment[];
  /** Text of a custom block → ids of its arguments. */
  proceduresMapForTarget?: Lookup<readonly string[]>;
  /** Name of a custom block in the source → its text. */
  identToProccode?: Lookup<string>;
  procMeta?: Lookup<ProcedureMeta>;
  /** Names of variables, lists and messages → their ids. */
  varMap?: Lookup<string>;
  listMap?: Lookup<string>;
  broadcastNameToId?: ReadonlyMap<string, string>;
  /** Names of the script's own variables, and of cloud variables without their sign → the variable's full name. */
  localVars?: Lookup<string>;
  /** What usually stands in the slots of extension blocks. */
  slots?: SlotTable;
}

/** The scripts of one target, ready for `mergeCompiledScripts`. */
export interface CompiledTarget {
  name: string;
  scripts: CompiledScript[];
}
export interface CompiledScript {
  /** A block of the project as it was, whose script this one replaces. */
  oldTopId: string | null;
  newTopId: string | null;
  blocks: EmittedBlocks;
}
