/*
 * Keeps at most one unfinished merge as JSON in the git folder, until null takes it away.
 */
import {getFs, GIT_DIR} from './repository';
import type {PendingMerge} from '../tree-interface';

const FILE = `${GIT_DIR}/pending-merge.json`;

export async function readPendingMerge(): Promise<PendingMerge | null> {
  // A file that cannot be read counts as no merge; broken JSON rejects.
  const text = await getFs()
    .promises.readFile(FILE, 'utf8')
    .catch(() => null);
  return text === null ? null : JSON.parse(text);
}

export async function keepPendingMerge(merge: PendingMerge | null): Promise<void> {
  const {promises} = getFs();
  if (merge) await promises.writeFile(FILE, JSON.stringify(merge));
  else await promises.rm(FILE, {force: true});
}
