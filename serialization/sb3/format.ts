/*
 * Describes the JSON of a project file, from the project with its targets and monitors down to
 * single inputs and fields. Blocks are stored per target by id, either as full entries or as
 * primitives, which are arrays; Array.isArray tells them apart. The two tables at the end name the
 * operators that serializeBlocks rewrites before it encodes.
 */
import type {BlockMutation, PlatformRecord} from '../../project/records';

/** Scratch 3 projects as they stand in files. */

export type Primitive = [code: number, ...values: any[]];
/**
 * A string is the id of another block; a primitive stands in the input itself, in place of a
 * block.
 */
export type InputValue = string | null | Primitive;
/**
 * The relation decides how the rest is read: 1 makes the first value both block and shadow, 2 has
 * no shadow, and 3 has the shadow as the second value.
 */
export type InputArray = [relation: 1 | 2 | 3, block: InputValue, shadow?: InputValue];
export type FieldArray = [value: any, id?: string | null];

/**
 * Much is optional because files may leave it out; deserializeBlocks then fills in null, false or
 * an empty record. Blocks written here have x and y only if they are topLevel, and
 * obscuredHeadShadows only if they are written whole.
 */
export interface BlockEntry {
  opcode: string;
  next?: string | null;
  parent?: string | null;
  inputs?: Record<string, InputArray>;
  fields?: Record<string, FieldArray>;
  shadow?: boolean;
  topLevel?: boolean;
  x?: number;
  y?: number;
  mutation?: BlockMutation;
  comment?: string;
  obscuredHeadShadows?: Array<string | null>;
}
export type BlockEntries = Record<string, BlockEntry | Primitive>;

/**
 * The text holds at most 8000 characters when written, and extraText the rest: 9000 characters are
 * split into 8000 and 1000. Readers must join both.
 */
export interface CommentEntry {
  blockId: string | null;
  x: number | null;
  y: number | null;
  width: number;
  height: number;
  minimized: boolean;
  text: string;
  extraText?: string;
}
export interface FrameEntry {
  title: string;
  x: number;
  y: number;
  width: number;
  height: number;
  collapsed: boolean;
  blocks?: string[];
}
export interface CostumeEntry {
  name: string;
  bitmapResolution?: number;
  dataFormat: string;
  assetId: string;
  md5ext?: string;
  rotationCenterX?: number;
  rotationCenterY?: number;
}
export interface SoundEntry {
  name: string;
  assetId: string;
  dataFormat: string;
  format?: string;
  rate?: number;
  sampleCount?: number;
  md5ext?: string;
}

export interface TargetEntry {
  isStage: boolean;
  name: string;
  variables: Record<string, [name: string, value: any, isCloud?: boolean]>;
  lists: Record<string, [name: string, items: any[]]>;
  broadcasts: Record<string, string>;
  blocks: BlockEntries;
  comments: Record<string, CommentEntry>;
  frames?: Record<string, FrameEntry>;
  currentCostume: number;
  costumes: CostumeEntry[];
  sounds: SoundEntry[];
  volume?: number;
  layerOrder?: number;
  [property: string]: any;
}

export interface MonitorEntry {
  id: string;
  mode: string;
  opcode: string;
  params: Record<string, any>;
  spriteName: string | null;
  value: any;
  width: number;
  height: number;
  x: number | null;
  y: number | null;
  visible: boolean;
  sliderMin?: number;
  sliderMax?: number;
  isDiscrete?: boolean;
}

/**
 * The open keys matter: whatever a loaded file said here beyond the renewed keys is carried into
 * the next save.
 */
export interface ProjectMeta {
  semver: string;
  vm: string;
  agent: string;
  origin?: string;
  platform?: PlatformRecord;
  [key: string]: any;
}

export interface ProjectEntry {
  extensionStorage?: Record<string, unknown>;
  targets: TargetEntry[];
  monitors: MonitorEntry[];
  extensions: string[];
  extensionURLs?: Record<string, string>;
  customFonts?: unknown[];
  customAssets?: unknown[];
  /** The blocks stand there one by one, each under its own id, and are to be taken as they are. */
  wholeBlocks?: true;
  meta: ProjectMeta;
}

/** Blocks without a counterpart in Scratch travel as reporters of stage variables of these names. */
export const SPECIAL_VARIABLES: Record<string, {name: string; value: string | number}> = {
  operator_pi: {name: 'ovelt.pi', value: Math.PI},
  operator_newline: {name: 'ovelt.newline', value: '\n'}
};

/** Operators whose row of operands can grow, with the names of their inputs before the number. */
export const VARIADIC_PREFIXES: Record<string, string> = {
  operator_add: 'NUM',
  operator_subtract: 'NUM',
  operator_multiply: 'NUM',
  operator_divide: 'NUM',
  operator_mod: 'NUM',
  operator_and: 'OPERAND',
  operator_or: 'OPERAND',
  operator_join: 'STRING'
};
