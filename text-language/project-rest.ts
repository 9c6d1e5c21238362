import type {CostumeEntry, FrameEntry, MonitorEntry, SoundEntry} from '../serialization/sb3/format';

/** What the text has no words for. Without this file the project opens, only without these things. */
export const REST_FILE = '.project/rest.json';

export interface ProjectRest {
  /** The sprites' folders in the order of the project: it decides whose scripts run first. */
  sprites: string[];
  /** Messages that no script mentions. */
  messages?: string[];
  /** Monitors that no `watch` can describe. */
  monitors?: MonitorEntry[];
  /** What usually stands in the slots of extension blocks. */
  boxes?: SlotTable;
  extensionStorage?: Record<string, unknown>;
  fonts?: RestFont[];
  /** Files of the project that were missing when it was written. */
  customAssets?: Array<{name: string; md5ext: string}>;
  /** By the target's folder. */
  targets?: Record<string, TargetRest>;
}

/** A font of the project; `file` is the path of its file within the tree. */
export interface RestFont {
  system: boolean;
  family: string;
  fallback: string;
  md5ext?: string;
  file?: string;
}

export interface TargetRest {
  /** Costumes and sounds without a file, by their place in the list. */
  costumes?: Record<number, CostumeEntry>;
  sounds?: Record<number, SoundEntry>;
  extensionStorage?: Record<string, unknown>;
  /** In place of ids, which are new in every build, `blocks` holds the numbers of the target's scripts. */
  frames?: RestFrame[];
  /** By the text of a custom block: further attributes of its prototype's mutation. */
  procedures?: Record<string, Record<string, unknown>>;
}
export type RestFrame = Omit<FrameEntry, 'blocks'> & {blocks?: number[]};

/**
 * What stands in a slot unless something else was put there: a box for text, numbers or colours by its code in project
 * files, or the choice of a menu. It is also what comes back under a reporter.
 */
export type Slot = {code: number; value: string} | {menu: string; field: string; value: string};
/** By opcode and input. Null for conditions, which have no box. */
export type SlotTable = Record<string, Record<string, Slot | null>>;
