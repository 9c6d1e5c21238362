import type {CostumeEntry, FrameEntry, MonitorEntry, SoundEntry} from '../serialization/sb3/format';

/** What the text has no words for. Without this file the project opens, only without these things. */
export const PROJECT_FOLDER = '.project';
export const REST_FILE = `${PROJECT_FOLDER}/rest.json`;

export interface ProjectRest {
  /** The sprites' folders in the order of the project: it decides whose scripts run first. */
  sprites: string[];
  /** Who made the project, and when. */
  meta?: Record<string, unknown>;
  /** Messages that no script mentions. */
  messages?: string[];
  /** Monitors that no `watch` can describe. */
  monitors?: MonitorEntry[];
  /** What usually stands in the slots of extension blocks. */
  boxes?: SlotTable;
  extensionStorage?: Record<string, unknown>;
  fonts?: RestFont[];
  /** Names of the project's own files, unless they are in the order of the alphabet: scripts may count on theirs. */
  assetOrder?: string[];
  /** Files of the project that were missing when it was written, or whose names cannot be paths. */
  customAssets?: RestAsset[];
  /** By the target's folder. */
  targets?: Record<string, TargetRest>;
}

/** With the place of its file within the tree or, where that is missing, with the name that the project has for it. */
export interface RestAsset {
  name: string;
  file?: string;
  md5ext?: string;
}
export interface RestFont {
  system: boolean;
  family: string;
  fallback: string;
  file?: string;
  md5ext?: string;
}

export interface TargetRest {
  /** Costumes and sounds without a file, by their place in the list. */
  costumes?: Record<number, CostumeEntry>;
  sounds?: Record<number, SoundEntry>;
  /** The place of the present costume, if some have no file. */
  currentCostume?: number;
  /** Values of variables that are no text, by the variable's id. */
  values?: Record<string, unknown>;
  extensionStorage?: Record<string, unknown>;
  frames?: RestFrame[];
  /** By the text of a custom block: further attributes of its prototype's mutation. */
  procedures?: Record<string, Record<string, unknown>>;
}
/** Ids are new in every build, so that a folded frame knows its scripts by their places. */
export type RestFrame = Omit<FrameEntry, 'blocks'> & {scripts?: Array<[x: number, y: number]>};

/**
 * What stands in a slot unless something else was put there: a box for text, numbers or colours by its code in project
 * files, or the choice of a menu. It is also what comes back under a reporter.
 */
export type Slot = {code: number; value: string} | {menu: string; field: string; value: string};
/** By opcode and input. Null for conditions, which have no box. */
export type SlotTable = Record<string, Record<string, Slot | null>>;
