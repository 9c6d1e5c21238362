import {unusedName} from '../../../../common/names';
import {
  firstFree,
  MAIN_FILE,
  mediaIn,
  plainName,
  renameMedia,
  SOURCE_ENDING,
  STAGE_FOLDER,
  type MediaLine
} from '../../../../text-language/source-tree';
import {bareOrQuoted, isIdentifier, quote} from '../../../../text-language/write/names';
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
  // Every sprite may name a backdrop.
  const isForAll = folder === STAGE_FOLDER && renamed.some(({kind}) => kind === 'costume');
  const main = `${folder}/${MAIN_FILE}`;
  for (const [path, blob] of await listBlobs(tree)) {
    const isOwn = path.startsWith(`${folder}/`);
    if (!path.endsWith(SOURCE_ENDING) || !(isOwn || isForAll) || (!renamed.length && path !== main)) continue;
    const former = toText(await readBlob(changes.get(path) ?? blob));
    let text = path === main ? renameMedia(former, placeOf) : former;
    for (const line of renamed) {
      if (isOwn || line.kind === 'costume') text = renameUses(text, line, placeOf(line).name, folder === STAGE_FOLDER);
    }
    if (text !== former) changes.set(path, await git.writeBlob({...here(), blob: toBytes(text)}));
  }
}

const USES = {
  costume: ['costume ', 'looks.costume('],
  backdrop: ['backdrop ', 'looks.backdrops('],
  sound: ['playSound ', 'playSoundUntilDone ', 'sound.sounds_menu(']
};

/** Scripts name costumes and sounds as texts. */
function renameUses(text: string, {kind, name}: MediaLine, to: string, isOfStage: boolean): string {
  const what = kind === 'costume' && isOfStage ? 'backdrop' : kind;
  const bare = (word: string): string => `when backdrop ${bareOrQuoted(word, isIdentifier(word) && word !== 'at')} `;
  const renamed = what === 'backdrop' ? text.replaceAll(bare(name), () => bare(to)) : text;
  return USES[what].reduce((all, start) => all.replaceAll(start + quote(name), () => start + quote(to)), renamed);
}
