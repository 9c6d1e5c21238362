import type {TargetEntry} from '../serialization/sb3/format';
import {ESCAPES} from './parser/literals';
import {toForwardSlashes} from './paths';
import {quote} from './write/names';

/**
 * A project as a folder of text: a folder for each target with its sources and media, the project's own files in
 * "assets", and what the text has no words for in ".project".
 */
export const SOURCE_ENDING = '.plinken';
export const MAIN_FILE = `main${SOURCE_ENDING}`;
/** Names the source files of a project, where not all of them belong to it. Never a source file itself. */
export const IMPORT_LIST = `index${SOURCE_ENDING}`;
export const MANIFEST = 'manifest.json';
export const STAGE_FOLDER = 'Stage';
/** Media of a target inside its folder, and files of the project beside the targets. */
export const ASSETS_FOLDER = 'assets';
export const EXTENSIONS_FOLDER = 'extensions';

/** Folders of the tree that belong to no target. Names that begin with a dot are never read as sources either. */
const RESERVED = [ASSETS_FOLDER, EXTENSIONS_FOLDER];
export const mayBeTargetFolder = (name: string): boolean => !name.startsWith('.') && !RESERVED.includes(name);

/** Disks refuse names that are much longer. */
const LONGEST = 100;

/** The text as a name for files and ids: letters outside of ASCII do not survive every program that handles them. */
export function plainName(text: string, fallback: string): string {
  return text.slice(0, LONGEST).replace(/[^A-Za-z0-9_-]/g, '_') || fallback;
}

type Named = Pick<TargetEntry, 'name' | 'isStage'>;

/**
 * The folder of each target, in the order given. Every target has one of its own: "猫" and "狗" become "_" and "__2".
 * Names that differ only in case count as one, as they do on many disks. By their names, `former` has the folders that
 * targets had before. They keep them, whatever people have called them, and nobody takes that of one that is gone: versions
 * would compare and merge different sprites.
 */
export function folderNames(targets: readonly Named[], former: ReadonlyMap<string, string> = new Map()): string[] {
  const taken = new Set([...RESERVED, STAGE_FOLDER].map(name => name.toLowerCase()));
  const given = new Set<string>();
  const kept = targets.map(({name, isStage}) => {
    const folder = isStage ? undefined : former.get(name);
    // Those that are there already may differ only in case.
    if (!folder || taken.has(folder.toLowerCase()) || given.has(folder)) return null;
    given.add(folder);
    return folder;
  });
  for (const folder of former.values()) taken.add(folder.toLowerCase());
  return targets.map(({name, isStage}, i) => {
    if (isStage) return STAGE_FOLDER;
    if (kept[i] !== null) return kept[i];
    const folder = firstFree(plainName(name, 'target'), candidate => taken.has(candidate.toLowerCase()));
    taken.add(folder.toLowerCase());
    return folder;
  });
}

/** Whether a target of this name may have got this folder. */
export function mayHaveFolder(name: string, folder: string): boolean {
  const [plain, given] = [plainName(name, 'target'), folder].map(text => text.toLowerCase());
  return [given, given.replace(/_\d+$/, '')].includes(plain);
}

/** What a sprite's main source calls it; null when it says nothing. */
export function spriteNameIn(source: string): string | null {
  const [, name] = /^sprite "((?:[^"\\\n]|\\.)*)"/m.exec(source) ?? [];
  return name === undefined ? null : unquote(name);
}
/** A text of the language, without its quotes. */
export const unquote = (text: string): string => text.replace(/\\(.)/g, (_, escaped) => ESCAPES[escaped] ?? escaped);

export interface MediaLine {
  kind: 'costume' | 'sound';
  name: string;
  /** Within the folder of the target. */
  file: string;
}
const MEDIA = /^(costume|backdrop|sound) "((?:[^"\\\n]|\\.)*)" file "((?:[^"\\\n]|\\.)*)"/gm;

const toMediaLine = (word: string, name: string, file: string): MediaLine => ({
  kind: word === 'sound' ? 'sound' : 'costume',
  name: unquote(name),
  file: toForwardSlashes(unquote(file))
});

/** The costumes and sounds that a source declares. */
export const mediaIn = (source: string): MediaLine[] =>
  Array.from(source.matchAll(MEDIA), ([, word, name, file]) => toMediaLine(word, name, file));

/** The source with other names and files of what it declares. */
export const renameMedia = (source: string, rename: (line: MediaLine) => MediaLine): string =>
  source.replace(MEDIA, (_, word, oldName, oldFile) => {
    const {name, file} = rename(toMediaLine(word, oldName, oldFile));
    return `${word} ${quote(name)} file ${quote(file)}`;
  });

/** The name itself if it is free, else the first free one of name_2, name_3 and so on. */
export function firstFree(name: string, isTaken: (candidate: string) => boolean): string {
  let candidate = name;
  for (let i = 2; isTaken(candidate); i++) candidate = `${name}_${i}`;
  return candidate;
}

/** The target that a folder belongs to. Folders that people made may have the target's name as it is. */
export function findTargetOfFolder<T extends Named>(targets: readonly T[], folder: string): T | undefined {
  return (
    targets[folderNames(targets).indexOf(folder)] ??
    targets.find(({name}) => name === folder || plainName(name, 'target') === folder)
  );
}
