import type {CostumeEntry, FrameEntry, MonitorEntry, SoundEntry} from '../serialization/sb3/format';
import {mayHaveFolder, STAGE_FOLDER} from './source-tree';

/** What the text has no words for. Without this file the project opens, only without these things. */
export const PROJECT_FOLDER = '.project';
export const REST_FILE = `${PROJECT_FOLDER}/rest.json`;

export interface ProjectRest {
  /** The keys of the sprites in the order of the project: it decides whose scripts run first. */
  order: string[];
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
  /** Apart from the sprites, since one of them may be called "Stage". */
  stage?: TargetRest;
  /** By the sprite's key, as `spriteKeys` finds it. */
  ofSprites?: Record<string, TargetRest>;
}

/** Commits of earlier versions call every target by its folder, in other members. */
interface FormerRest {
  sprites?: string[];
  targets?: Record<string, TargetRest>;
}

export function renewRest({sprites, targets, ...rest}: Partial<ProjectRest> & FormerRest): Partial<ProjectRest> {
  if (rest.order || !(sprites || targets)) return rest;
  const {[STAGE_FOLDER]: stage, ...ofSprites} = targets ?? {};
  return {...rest, order: sprites ?? [], ...(stage && {stage}), ...(targets && {ofSprites})};
}

/**
 * How the file calls the sprite of each folder: by its name, so that a folder can be renamed. `names` has the names by folder.
 * Of several sprites with one name, all but the first are called like their folders. `known` are the keys of a file that is
 * read: a sprite that got another name in the text is the one whose folder tells of the former one.
 */
export function spriteKeys(names: ReadonlyMap<string, string>, known?: readonly string[]): Map<string, string> {
  const keys = new Map<string, string>();
  const left = new Set(known);
  const taken = new Set<string>();
  const folders = [...names.keys()].sort();
  const give = (folder: string, key: string): void => {
    keys.set(folder, key);
    taken.add(key);
    left.delete(key);
  };
  for (const folder of folders) {
    const name = names.get(folder)!;
    if (!taken.has(name) && (!known || left.has(name))) give(folder, name);
  }
  for (const folder of folders) {
    if (!keys.has(folder)) give(folder, [...left].find(key => key === folder || mayHaveFolder(key, folder)) ?? folder);
  }
  return keys;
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
