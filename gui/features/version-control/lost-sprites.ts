import {defineMessages} from 'react-intl';
import {pageText} from '../../../ui/locales/page-text';
import {MAIN_FILE, SOURCE_ENDING, spriteNameIn, STAGE_FOLDER} from '../../../text-language/source-tree';
import type {VM} from '../../../vm/virtual-machine';
import {showConfirm} from '../../base/dialogs/simple-dialogs';
import {openText} from '../../base/open-text';
import type {FileSystem} from './files/file-system';
import {isApplied, type Unapplied} from './files/waiting-text';
import {readFolders} from './history/align-sprites';
import {getFs, readCommitted, readHead, readPresent, REPO_DIR} from './history/repository';
import {toText} from './text-merge';
import {keepUnapplied, readUnapplied} from './unapplied';

/** What becomes of text whose sprite got another name, or was deleted, before the text was applied. */

const messages = defineMessages({
  title: {id: 'vn.git.deletedSprite.title', defaultMessage: 'Delete the text of “{name}”, too?'},
  text: {
    id: 'vn.git.deletedSprite',
    defaultMessage:
      'The sprite was deleted, but some of its text is not part of the project yet. With that text it comes back.'
  },
  yes: {id: 'vn.git.deletedSprite.yes', defaultMessage: 'Delete its text'},
  no: {id: 'vn.git.deletedSprite.no', defaultMessage: 'Keep the sprite'}
});

/** The names of the project's sprites, by their ids. */
export const spriteNames = ({runtime}: VM): Map<string, string> =>
  new Map(
    runtime.targets
      .filter(({isOriginal, isStage}) => isOriginal && !isStage)
      .map(target => [target.id, target.getName()])
  );

/** The folders of sprites, by their names. */
export async function readSpriteFolders(files: FileSystem): Promise<Map<string, string>> {
  const folders = new Map<string, string>();
  for (const folder of await files.readdir(REPO_DIR)) {
    const text = await files.readFile(`${REPO_DIR}/${folder}/${MAIN_FILE}`, 'utf8').catch(() => null);
    const name = text === null ? null : spriteNameIn(text);
    if (name !== null) folders.set(name, folder);
  }
  return folders;
}

/**
 * The same for sprites that the last commit has, and the tree has no more. In such a folder, a new sprite would look like
 * that one with other scripts.
 */
export async function readDeletedFolders(files: FileSystem): Promise<Map<string, string>> {
  const folders = new Map<string, string>();
  const head = await readHead();
  const present = new Set(await files.readdir(REPO_DIR));
  for (const [folder, oid] of head ? await readFolders(head) : []) {
    const main = present.has(folder) ? null : await readCommitted(oid, MAIN_FILE);
    const name = main && spriteNameIn(toText(main));
    if (name !== null) folders.set(name, folder);
  }
  return folders;
}

/** Brings text that waits into other folders, and the open files with it. */
export async function moveText(folders: ReadonlyMap<string, string>): Promise<void> {
  if (!folders.size) return;
  const {promises} = getFs();
  const changes = new Map<string, Uint8Array | null>();
  const moved: Array<[path: string, content: Uint8Array | null]> = [];
  const unapplied: Unapplied = new Map();
  for (const [path, side] of await readUnapplied()) {
    const [folder] = path.split('/');
    const to = folders.get(folder);
    const place = to === undefined ? path : to + path.slice(folder.length);
    unapplied.set(place, side);
    if (place === path) continue;
    changes.set(path, null);
    moved.push([place, await readPresent(path)]);
  }
  for (const [place, content] of moved) changes.set(place, content);
  await promises.atomically(async () => {
    await promises.apply(REPO_DIR, changes);
    await keepUnapplied(unapplied);
  });
  openText()?.move(folders);
}

/** The folders of sprites that the project has no more, though text in them was never applied. */
export async function findDeletedSprites(
  unapplied: Unapplied,
  readProject: (path: string) => Promise<Uint8Array | null>
): Promise<Set<string>> {
  const deleted = new Set<string>();
  for (const [path, side] of unapplied) {
    const [folder, file] = path.split('/');
    if (!file || folder === STAGE_FOLDER || !side.project || !path.endsWith(SOURCE_ENDING)) continue;
    if (await readProject(`${folder}/${MAIN_FILE}`)) continue;
    const text = await readPresent(path);
    if (text && !(await isApplied(text, side))) deleted.add(folder);
  }
  return deleted;
}

/** To be called before text is applied: without its sprite it would be an error, whatever else is applied. */
export async function settleDeletedSprites(readProject: (path: string) => Promise<Uint8Array | null>): Promise<void> {
  const {promises} = getFs();
  const unapplied = await readUnapplied();
  for (const folder of await findDeletedSprites(unapplied, readProject)) {
    const main = await promises.readFile(`${REPO_DIR}/${folder}/${MAIN_FILE}`, 'utf8').catch(() => '');
    const answers = {yes: pageText(messages.yes), no: pageText(messages.no), deletes: true};
    const title = pageText(messages.title, {name: spriteNameIn(main) ?? folder});
    const isGone = await showConfirm(title, pageText(messages.text), answers);
    const files = await promises.listFiles(`${REPO_DIR}/${folder}`);
    for (const path of files.map(file => `${folder}/${file}`)) {
      if (isGone) unapplied.delete(path);
      else unapplied.set(path, {project: null});
    }
    await promises.atomically(async () => {
      await keepUnapplied(unapplied);
      if (isGone) await promises.rm(`${REPO_DIR}/${folder}`, {recursive: true});
    });
  }
}
