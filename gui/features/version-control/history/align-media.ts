import {unusedName} from '../../../../common/names';
import {
  firstFree,
  MAIN_FILE,
  mediaIn,
  plainName,
  renameMedia,
  SOURCE_ENDING,
  STAGE_FOLDER,
  unquote,
  type MediaLine
} from '../../../../text-language/source-tree';
import {bareOrQuoted, isIdentifier} from '../../../../text-language/write/names';
import {listBlobs} from '../project-files/loose-objects';
import {toBytes, toText} from '../text-merge';
import {readFolders} from './align-sprites';
import {changeTree} from './change-tree';
import {git, here, readBlob, readCommitted} from './repository';

/** A costume or sound, with the blob of its file. */
interface Media extends MediaLine {
  oid: string;
}
/** Blobs by path; null for what goes. */
type Changes = Map<string, string | null>;

const keyOf = ({kind, name}: MediaLine): string => `${kind} ${name}`;
const endingOf = (file: string): string => file.slice(file.lastIndexOf('.')).toLowerCase();

async function readMedia(folder: string | undefined): Promise<Media[]> {
  const main = folder === undefined ? null : await readCommitted(folder, MAIN_FILE);
  if (!main) return [];
  const blobs = await listBlobs(folder!);
  return mediaIn(toText(main)).flatMap(line => {
    const oid = blobs.get(line.file);
    return oid ? [{...line, oid}] : [];
  });
}

/**
 * Costumes and sounds with Chinese names lie in files that are called alike, and both sides may have made a new one of the same
 * name. Answers their tree and the former one with each of them in the file that it has in ours. Where both have made one, theirs
 * gets another name.
 */
export async function alignMedia(
  ours: string,
  theirs: string,
  base: string | null
): Promise<[theirs: string, base: string | null]> {
  const [our, their, former] = await Promise.all(
    [ours, theirs, base].map(tree => (tree ? readFolders(tree) : new Map<string, string>()))
  );
  const theirChanges: Changes = new Map();
  const formerChanges: Changes = new Map();
  for (const [folder, tree] of their) {
    const trees = [our.get(folder), tree, former.get(folder)];
    // What only one side has changed is taken as it is.
    if (!trees[0] || new Set(trees).size < trees.length) continue;
    const [own, theirMedia, formerMedia] = await Promise.all(trees.map(readMedia));
    const places = new Places(own, theirMedia, formerMedia);
    await change(base!, folder, formerMedia, places.find(formerMedia), formerChanges);
    await change(theirs, folder, theirMedia, places.find(theirMedia, true), theirChanges);
  }
  const apply = async (tree: string, changes: Changes): Promise<string> =>
    changes.size ? (await changeTree(tree, changes))! : tree;
  return [await apply(theirs, theirChanges), base && (await apply(base, formerChanges))];
}

/** Finds names and files for what a target has on the other side, and had before. */
class Places {
  private readonly own: ReadonlyMap<string, Media>;
  private readonly former: ReadonlySet<string>;
  private readonly ownFiles: ReadonlySet<string>;
  private readonly files: Set<string>;
  private readonly names: string[];
  /** What we have no more lies in one place in both trees. */
  private readonly found = new Map<string, string>();

  constructor(own: Media[], theirs: Media[], former: Media[]) {
    const all = [...own, ...theirs, ...former];
    this.own = new Map(own.map(media => [keyOf(media), media]));
    this.former = new Set(former.map(keyOf));
    this.ownFiles = new Set(own.map(({file}) => file.toLowerCase()));
    this.files = new Set(all.map(({file}) => file.toLowerCase()));
    this.names = all.map(({name}) => name);
  }

  find(list: Media[], isTheirs = false): Map<string, MediaLine> {
    const taken = new Map<string, string>();
    return new Map(
      list.map(media => {
        const key = keyOf(media);
        const own = this.own.get(key);
        const isNewHere = isTheirs && own && !this.former.has(key) && own.oid !== media.oid;
        const name = isNewHere ? unusedName(media.name, this.names) : media.name;
        if (isNewHere) this.names.push(name);
        let file = isNewHere ? this.freeFile(name, media) : this.fileOf(media, own);
        // One file was enough for both as long as they were the same.
        if ((taken.get(file) ?? media.oid) !== media.oid) file = this.freeFile(name, media);
        taken.set(file, media.oid);
        return [key, {kind: media.kind, name, file}];
      })
    );
  }

  private fileOf(media: Media, own: Media | undefined): string {
    if (own && endingOf(own.file) === endingOf(media.file)) return own.file;
    if (!this.ownFiles.has(media.file.toLowerCase())) return media.file;
    const key = `${keyOf(media)}${endingOf(media.file)}`;
    const file = this.found.get(key) ?? this.freeFile(media.name, media);
    this.found.set(key, file);
    return file;
  }

  private freeFile(name: string, {file}: Media): string {
    const folder = file.slice(0, file.lastIndexOf('/') + 1);
    const ending = endingOf(file);
    const isTaken = (candidate: string): boolean => this.files.has(`${candidate}${ending}`.toLowerCase());
    const free = firstFree(folder + plainName(name, 'asset'), isTaken) + ending;
    this.files.add(free.toLowerCase());
    return free;
  }
}

async function change(
  tree: string,
  folder: string,
  media: Media[],
  places: ReadonlyMap<string, MediaLine>,
  changes: Changes
): Promise<void> {
  const placeOf = (line: MediaLine): MediaLine => places.get(keyOf(line)) ?? line;
  if (media.every(line => line.file === placeOf(line).file && line.name === placeOf(line).name)) return;
  for (const {file} of media) changes.set(`${folder}/${file}`, null);
  for (const line of media) changes.set(`${folder}/${placeOf(line).file}`, line.oid);
  const renamed = media.filter(line => line.name !== placeOf(line).name);
  const isStage = folder === STAGE_FOLDER;
  // Every sprite may name a backdrop.
  const isForAll = isStage && renamed.some(({kind}) => kind === 'costume');
  const main = `${folder}/${MAIN_FILE}`;
  for (const [path, blob] of await listBlobs(tree)) {
    const isOwn = path.startsWith(`${folder}/`);
    if (!path.endsWith(SOURCE_ENDING) || !(isOwn || isForAll) || (!renamed.length && path !== main)) continue;
    const former = toText(await readBlob(changes.get(path) ?? blob));
    let text = path === main ? renameMedia(former, placeOf) : former;
    for (const kind of isOwn ? (['costume', 'sound'] as const) : (['costume'] as const)) {
      const names = new Map(renamed.filter(line => line.kind === kind).map(line => [line.name, placeOf(line).name]));
      if (names.size) text = renameUses(text, kind === 'costume' && isStage ? 'backdrop' : kind, names);
    }
    if (text !== former) changes.set(path, await git.writeBlob({...here(), blob: toBytes(text)}));
  }
}

/** What stands in front of their names in scripts. */
const USES = {
  costume: 'costume |looks\\.costume\\(',
  backdrop: '(?:when )?backdrop |looks\\.backdrops\\(',
  sound: 'playSound |playSoundUntilDone |sound\\.sounds_menu\\('
};

function renameUses(text: string, kind: keyof typeof USES, names: ReadonlyMap<string, string>): string {
  const uses = new RegExp(`(${USES[kind]})("(?:[^"\\\\\\n]|\\\\.)*"|\\w+)`, 'g');
  return text.replace(uses, (use, start: string, written: string) => {
    const isBare = !written.startsWith('"');
    const next = names.get(isBare ? written : unquote(written.slice(1, -1)));
    // Only behind "when" does a bare word name one.
    if (next === undefined || (isBare && !start.startsWith('when'))) return use;
    return start + bareOrQuoted(next, start.startsWith('when') && isIdentifier(next) && next !== 'at');
  });
}

/**
 * One may have renamed a costume, backdrop or sound that the other one goes on to use: its picture or recording tells which
 * it is. Answers the trees with one name for it, also in scripts, and the files of ours that change by that.
 */
export async function nameMedia(
  ours: string,
  theirs: string,
  base: string | null
): Promise<{trees: [ours: string, theirs: string, base: string | null]; changes: Changes}> {
  if (!base) return {trees: [ours, theirs, base], changes: new Map()};
  const trees = [ours, theirs, base];
  const folders = await Promise.all(trees.map(readFolders));
  const changes: Changes[] = [new Map(), new Map(), new Map()];
  for (const [folder, oid] of folders[2]) {
    if (folders.every(each => each.get(folder) === oid)) continue;
    const media = await Promise.all(folders.map(each => readMedia(each.get(folder))));
    const places = findNewNames(media as [Media[], Media[], Media[]]);
    for (const [i, tree] of trees.entries()) {
      if (places[i].size) await change(tree, folder, media[i], places[i], changes[i]);
    }
  }
  const named = trees.map(async (tree, i) => (changes[i].size ? (await changeTree(tree, changes[i]))! : tree));
  return {trees: (await Promise.all(named)) as [string, string, string], changes: changes[0]};
}

/** By their keys, what the costumes and sounds of each side are called in all of them. */
function findNewNames([our, their, former]: [Media[], Media[], Media[]]): Array<Map<string, MediaLine>> {
  const sides = [our, their, former];
  const places = sides.map(() => new Map<string, MediaLine>());
  const known = new Set(former.map(keyOf));
  for (const line of former) {
    const present = sides.map(side => {
      const same = side.find(other => keyOf(other) === keyOf(line));
      const others = same ? [same] : side.filter(({kind, oid}) => kind === line.kind && oid === line.oid);
      const renamed = others.filter(other => other === same || !known.has(keyOf(other)));
      return renamed.length === 1 ? renamed[0] : undefined;
    });
    const next = present.find(other => other && other.name !== line.name);
    if (!next) continue;
    // Somebody has given another one this name.
    const isTaken = sides.some((side, i) => side.some(other => keyOf(other) === keyOf(next) && other !== present[i]));
    if (isTaken) continue;
    for (const [i, other] of present.entries()) {
      if (other && other.name !== next.name) places[i].set(keyOf(other), {...other, name: next.name});
    }
  }
  return places;
}
