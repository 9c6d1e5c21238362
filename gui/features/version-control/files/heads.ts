import {isOutsideProject} from '../text-merge';
import type {FileSystem} from './file-system';
import {GIT_DIR, REPO_DIR} from './places';
import {hasWaitingText} from './waiting-text';

/** The commits at which branches and HEAD stand. */
async function readHeads(files: FileSystem): Promise<string[]> {
  const paths = (await files.listFiles(GIT_DIR)).filter(path => path === 'HEAD' || path.startsWith('refs/heads/'));
  const refs = await Promise.all(paths.map(path => files.readFile(`${GIT_DIR}/${path}`, 'utf8')));
  return refs.map(ref => ref.trim()).filter(ref => !ref.startsWith('ref:'));
}

/** Of a file that notes some. */
export const readHeadList = async (files: FileSystem, path: string): Promise<string[]> =>
  JSON.parse(await files.readFile(path, 'utf8').catch(() => '[]'));

/** The repository has no commits but those that these lists note, and nothing else that the user has done since. */
export async function hasOnly(files: FileSystem, lists: string[]): Promise<boolean> {
  const paths = await files.listFiles(REPO_DIR);
  if (!paths.length) return true;
  const notes = ['pending-merge.json', 'packed-refs'].map(name => `.git/${name}`);
  if (paths.some(path => notes.includes(path)) || (await hasWaitingText(files))) return false;
  const kept = await Promise.all(lists.map(list => readHeadList(files, list)));
  const heads = await readHeads(files);
  if (!heads.length || !heads.every(head => kept.flat().includes(head))) return false;
  const times = await Promise.all(lists.filter((_, i) => kept[i].length).map(list => files.stat(list)));
  const latest = Math.max(...times.map(({mtimeMs}) => mtimeMs));
  for (const path of paths) {
    const isOther = path === '.git/config' || (!path.startsWith('.git/') && isOutsideProject(path));
    if (isOther && (await files.stat(`${REPO_DIR}/${path}`)).mtimeMs > latest) return false;
  }
  return true;
}
