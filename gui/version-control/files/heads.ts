import type {FileSystem} from './file-system';
import {GIT_DIR} from './places';

/** The commits at which branches and HEAD stand. */
export async function readHeads(files: FileSystem): Promise<string[]> {
  const paths = (await files.listFiles(GIT_DIR)).filter(path => path === 'HEAD' || path.startsWith('refs/heads/'));
  const refs = await Promise.all(paths.map(path => files.readFile(`${GIT_DIR}/${path}`, 'utf8')));
  return refs.map(ref => ref.trim()).filter(ref => !ref.startsWith('ref:'));
}

/** Of a file that notes some. */
export const readHeadList = async (files: FileSystem, path: string): Promise<string[]> =>
  JSON.parse(await files.readFile(path, 'utf8').catch(() => '[]'));
