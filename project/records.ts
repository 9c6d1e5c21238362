/** The records that a project is made of. They are plain data, shared by the runtime, the project files and the editor. */

export interface BlockInput {
  name: string;
  /** What the input holds now. */
  block: string | null;
  /** The default value behind it; the same id as `block` while nothing covers it. */
  shadow: string | null;
}

export interface BlockField {
  name: string;
  value: any;
  /** Of variable, list and broadcast fields: the variable's id. */
  id?: string | null;
  variableType?: string;
}

export interface BlockMutation {
  tagName: string;
  children: BlockMutation[];
  /** Every further attribute, such as `proccode`, `argumentids`, `warp`, `itemcount` or `blockInfo`. */
  [attribute: string]: any;
}

export interface BlockRecord {
  id: string;
  opcode: string;
  next: string | null;
  parent: string | null;
  inputs: Record<string, BlockInput>;
  fields: Record<string, BlockField>;
  shadow: boolean;
  topLevel: boolean;
  x?: number;
  y?: number;
  mutation?: BlockMutation;
  /** Id of the comment that is attached to the block. */
  comment?: string;
  isMonitored?: boolean;
  /** Of a monitor block that belongs to one sprite: that sprite's target. */
  targetId?: string | null;
  booleanToggle?: boolean;
  obscuredHeadShadows?: Array<string | null>;
}

/** A stored file, as the asset store gives it. */
export interface AssetRecord {
  assetId: string;
  assetType: {name: string; contentType: string; runtimeFormat: string; immutable: boolean};
  dataFormat: string;
  data: Uint8Array;
  /** Already on the project server. */
  clean?: boolean;
  encodeDataURI(contentType?: string): string;
  decodeText(): string;
}

/** What a costume or sound was before its file turned out to be missing or unreadable; saving writes it back. */
export interface BrokenAsset {
  assetId: string;
  dataFormat: string;
  md5?: string;
  asset?: AssetRecord | null;
  [member: string]: unknown;
}

export interface CostumeRecord {
  name: string;
  assetId: string;
  dataFormat: string;
  /** The file's name: id, dot, format. */
  md5: string;
  asset?: AssetRecord | null;
  skinId?: number;
  rotationCenterX?: number;
  rotationCenterY?: number;
  bitmapResolution?: number;
  /** [width, height] in stage units, once loaded. */
  size?: [number, number];
  broken?: BrokenAsset;
}

export interface SoundRecord {
  name: string;
  assetId: string;
  dataFormat: string;
  md5: string;
  asset?: AssetRecord | null;
  /** The player's id in the sprite's sound bank, once loaded. */
  soundId?: string;
  format?: string;
  rate?: number;
  sampleCount?: number;
  broken?: BrokenAsset;
}

export type EffectValues = Record<
  'color' | 'fisheye' | 'whirl' | 'pixelate' | 'mosaic' | 'brightness' | 'ghost',
  number
>;
export type RotationStyle = 'all around' | 'left-right' | "don't rotate";
export type VideoState = 'off' | 'on' | 'on-flipped';

/** Names of the renderer's layer groups, from back to front. */
export const BACKGROUND_LAYER = 'background';
export const VIDEO_LAYER = 'video';
export const PEN_LAYER = 'pen';
export const SPRITE_LAYER = 'sprite';
export const LAYER_GROUPS = [BACKGROUND_LAYER, VIDEO_LAYER, PEN_LAYER, SPRITE_LAYER] as const;

export interface PlatformRecord {
  name: string;
  url: string;
}
/** Who made the saved file, and where the maker lives. */
export const platform: PlatformRecord = {name: 'Ovelt', url: ''};
