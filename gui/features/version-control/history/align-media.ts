import {unusedName, withoutTrailingDigits as stemOf} from '../../../../common/names';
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
import {readFolders, type Folders} from './align-sprites';
import {changeTree} from './change-tree';
import {findMerges} from './follow-sprites';
import type {NamedTrees} from './name-sprites';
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
 * Costumes and sounds with Chinese names lie in files that are called alike. Answers their tree and the former one with each of
 * them in the file that it has in ours.
 */
export async function alignMedia(
  ours: string,
  theirs: string,
  base: string | null
): Promise<[theirs: string, base: string | null]> {
  const [our, their, former] = await Promise.all([ours, theirs, base].map(readFoldersOf));
  const theirChanges: Changes = new Map();
  const formerChanges: Changes = new Map();
  for (const [folder, tree] of their) {
    const trees = [our.get(folder), tree, former.get(folder)];
    // What only one side has changed is taken as it is.
    if (!trees[0] || new Set(trees).size < trees.length) continue;
    const [own, theirMedia, formerMedia] = await Promise.all(trees.map(readMedia));
    const places = new Places(own, theirMedia, formerMedia);
    await change(base!, folder, formerMedia, places.find(formerMedia), formerChanges);
    await change(theirs, folder, theirMedia, places.find(theirMedia), theirChanges);
  }
  return [await apply(theirs, theirChanges), base && (await apply(base, formerChanges))];
}

const readFoldersOf = async (tree: string | null): Promise<Folders> => (tree ? readFolders(tree) : new Map());
const apply = async (tree: string, changes: Changes): Promise<string> =>
  changes.size ? (await changeTree(tree, changes))! : tree;

/** Finds files for what a target has on the other side, and had before. */
class Places {
  private readonly own: ReadonlyMap<string, Media>;
  private readonly ownFiles: ReadonlySet<string>;
  private readonly files: Set<string>;
  /** What we have no more lies in one place in both trees. */
  private readonly found = new Map<string, string>();

  constructor(own: Media[], theirs: Media[], former: Media[]) {
    this.own = new Map(own.map(media => [keyOf(media), media]));
    this.ownFiles = new Set(own.map(({file}) => file.toLowerCase()));
    this.files = new Set([...own, ...theirs, ...former].map(({file}) => file.toLowerCase()));
  }

  find(list: Media[]): Map<string, MediaLine> {
    const taken = new Map<string, string>();
    return new Map(
      list.map(media => {
        const key = keyOf(media);
        let file = this.fileOf(media, this.own.get(key));
        // One file was enough for both as long as they were the same.
        if ((taken.get(file) ?? media.oid) !== media.oid) file = this.freeFile(media.name, media);
        taken.set(file, media.oid);
        return [key, {...media, file}];
      })
    );
  }

  private fileOf(media: Media, own: Media | undefined): string {
    if (own && endingOf(own.file) === endingOf(media.file)) return own.file;
    const key = `${keyOf(media)}${endingOf(media.file)}`;
    const isFree = !this.ownFiles.has(media.file.toLowerCase());
    const file = this.found.get(key) ?? (isFree ? media.file : this.freeFile(media.name, media));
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
const DECLARATION = '^(?:costume|backdrop) .* file .*';
/** Only behind "when" does a bare word name one. */
const NAME = '"""[^]*?"""|"(?:[^"\\\\\\n]|\\\\.)*"|(?<=\\bwhen backdrop )\\w+';

function renameUses(text: string, kind: keyof typeof USES, names: ReadonlyMap<string, string>): string {
  // Other texts are passed over as a whole: what they say may look like a use.
  const uses = new RegExp(`${DECLARATION}|(\\b(?:${USES[kind]}))?(${NAME})`, 'gm');
  return text.replace(uses, (use, start?: string, name = '') => {
    const next = start && names.get(name.startsWith('"') ? unquote(name.slice(1, -1)) : name);
    if (!next) return use;
    return start + bareOrQuoted(next, start.startsWith('when') && isIdentifier(next) && next !== 'at');
  });
}

type Three<T> = [ours: T, theirs: T, base: T];

/**
 * One may have renamed a costume, backdrop or sound that the other one goes on to use, and both may have made a new one of the
 * same name. Answers the trees of these commits with names by which each is the same one in all of them, also in scripts, and
 * the files of ours that change by that.
 */
export async function nameMedia(
  trees: NamedTrees['trees'],
  [ours, theirs, base]: NamedTrees['trees']
): Promise<NamedTrees> {
  const folders = await Promise.all(trees.map(readFoldersOf));
  const changes: Three<Changes> = [new Map(), new Map(), new Map()];
  const hasMerged = async (commit: string): Promise<boolean> => !!base && (await findMerges(commit, base)).length > 0;
  // Read once at the most, as it goes through the history.
  let isOursMerged: Promise<boolean> | undefined;
  let isTheirsMerged: Promise<boolean> | undefined;
  for (const [folder, own] of folders[0]) {
    const [, their, former] = folders.map(each => each.get(folder));
    // What only one side has changed is taken as it is. Every sprite may name a backdrop.
    const isWhole = own === former || their === former;
    if (!their || own === their || (isWhole && folder !== STAGE_FOLDER)) continue;
    const media = (await Promise.all([own, their, former].map(readMedia))) as Three<Media[]>;
    const inOurs = await follow(media[2], media[0], () => (isOursMerged ??= hasMerged(ours)));
    const inTheirs = await follow(media[2], media[1], () => (isTheirsMerged ??= hasMerged(theirs)));
    followPlaces(media[2], media[0], inOurs, inTheirs);
    followPlaces(media[2], media[1], inTheirs, inOurs);
    const places = findNames(media, inOurs, inTheirs);
    for (const [i, tree] of trees.entries()) if (tree) await change(tree, folder, media[i], places[i], changes[i]);
  }
  const named = trees.map(async (tree, i) => tree && apply(tree, changes[i]));
  return {trees: (await Promise.all(named)) as NamedTrees['trees'], changes: changes[0]};
}

/** By their former ones, the costumes and sounds that a side has now. */
type Followed = Map<Media, Media>;

/** What there is of a kind gets a name of its own. Answers by their keys, for each side, what is called otherwise now. */
function findNames(media: Three<Media[]>, inOurs: Followed, inTheirs: Followed): Three<Map<string, MediaLine>> {
  const places: Three<Map<string, MediaLine>> = [new Map(), new Map(), new Map()];
  const [known, theirKnown] = [inOurs, inTheirs].map(found => new Set(found.values()));
  for (const kind of ['costume', 'sound']) {
    const [our, their, former] = media.map(side => side.filter(line => line.kind === kind));
    const all = [...our, ...their, ...former].map(({name}) => name);
    const taken = new Set<string>();
    const give = (wanted: string, ...present: Array<Media | undefined>): void => {
      const name = taken.has(wanted) ? unusedName(wanted, all) : wanted;
      taken.add(name);
      all.push(name);
      for (const [i, line] of present.entries()) if (line) places[i].set(keyOf(line), {...line, name});
    };
    const theirAdded = their.filter(line => !theirKnown.has(line));
    for (const line of our) {
      if (known.has(line)) continue;
      const same = theirAdded.findIndex(other => isExact(line, other));
      give(line.name, line, same < 0 ? undefined : theirAdded.splice(same, 1)[0]);
    }
    // What somebody has deleted gives way.
    const sidesWith = (line: Media): number => Number(inOurs.has(line)) + Number(inTheirs.has(line));
    for (const line of former.toSorted((a, b) => sidesWith(b) - sidesWith(a))) {
      const present = [inOurs.get(line), inTheirs.get(line)];
      const others = present.flatMap(other => (other && other.name !== line.name ? [other.name] : []));
      // An earlier merge only counts up: what somebody has chosen says more.
      const chosen = others.find(name => stemOf(name) !== stemOf(line.name));
      if (sidesWith(line)) give(chosen ?? others[0] ?? line.name, ...present, line);
    }
    for (const line of theirAdded) give(line.name, undefined, line);
    for (const line of former) if (!sidesWith(line)) give(line.name, undefined, undefined, line);
  }
  return places;
}

const isExact = (a: Media, b: Media): boolean => a.name === b.name && a.oid === b.oid;

async function follow(former: Media[], now: Media[], hasMerged: () => Promise<boolean>): Promise<Followed> {
  const [byPlace, byPicture] = [false, true].map(isMerge => pair(former, now, isMerge));
  const isClear = former.every(line => byPlace.get(line) === byPicture.get(line));
  return isClear || !(await hasMerged()) ? byPlace : byPicture;
}

function pair(former: Media[], now: Media[], isMerge: boolean): Followed {
  const found = new Map<Media, Media>();
  const left = new Set(now);
  const known = new Set(former.map(({oid}) => oid));
  const hasName = (line: Media, other: Media): boolean => line.name === other.name;
  const hasPicture = (line: Media, other: Media): boolean => line.oid === other.oid;
  // A new one may have got the name that became free, and a copy may have kept the picture: they stand behind the old one. A
  // merge puts them elsewhere, and gives other names.
  const isFirst = (line: Media, other: Media): boolean =>
    hasPicture(line, other) || (hasName(line, other) && !known.has(other.oid));
  for (const isSame of [isExact, isMerge ? hasPicture : isFirst, hasName]) {
    for (const line of former) {
      const same = found.has(line)
        ? undefined
        : now.find(other => left.has(other) && other.kind === line.kind && isSame(line, other));
      if (!same) continue;
      found.set(line, same);
      left.delete(same);
    }
  }
  return found;
}

/**
 * Who has drawn on a costume and then named it has left it in its place. Where the other side has changed the picture, too, it
 * counts as another one: so both stay.
 */
function followPlaces(former: Media[], now: Media[], found: Followed, onOtherSide: Followed): void {
  const known = new Set(found.values());
  const partnerOf = (line: Media | undefined): Media | null | undefined => line && (found.get(line) ?? null);
  for (const kind of ['costume', 'sound']) {
    const [old, present] = [former, now].map(list => list.filter(line => line.kind === kind));
    for (const [i, line] of old.entries()) {
      if (found.has(line) || onOtherSide.get(line)?.oid !== line.oid) continue;
      const [before, after] = [old[i - 1], old[i + 1]].map(partnerOf);
      const at = before ? present.indexOf(before) + 1 : 0;
      const same = present[at];
      if (!same || known.has(same) || present[at - 1] !== before || present[at + 1] !== after) continue;
      found.set(line, same);
      known.add(same);
    }
  }
}
