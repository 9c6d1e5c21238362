import {GitIndexManager} from 'isomorphic-git/managers';
import {pageText} from '../../../../ui/locales/page-text';
import type {Stats} from '../files/file-system';
import {BlobPacker} from './blob-packer';
import type {OnProgress} from '../progress';
import {exists, getFs, GIT_DIR, git, here, readHead, REPO_DIR} from './repository';
import {canIgnore, checkTree} from './tree-limits';

const staging = {id: 'vn.git.staging', defaultMessage: 'Staging files…'};

/** Path, and what of it is in the last commit, in the working tree and staged; git says what the numbers mean. */
export type StatusRow = [path: string, head: 0 | 1, workdir: 0 | 1 | 2, stage: 0 | 1 | 2 | 3];

export async function readStatus(filter = (path: string) => path !== '.gitignore'): Promise<StatusRow[]> {
  if (await readHead()) await checkTree('HEAD');
  const isWanted = (path: string): boolean => !/^\.git(\/|$)/.test(path) && filter(path);
  return (await git.statusMatrix({...here(), filter: isWanted, ignored: !(await canIgnore())})) as StatusRow[];
}

/** Side by side. */
const BATCH = 20;
/** In milliseconds, between two reports. */
const REPORT_EVERY = 100;
/** In bytes: such files are hashed and compressed beside the page. */
const LARGE = 2 ** 18;

interface Staged {
  filepath: string;
  oid: string;
  stats: Stats;
}

/** Puts the files into the index as the working tree has them. Answers how many there were. */
export async function stageRows(rows: readonly StatusRow[], onProgress?: OnProgress): Promise<number> {
  const {promises} = getFs();
  let reported = 0;
  const report = (completed: number): void => {
    if (performance.now() - reported < REPORT_EVERY) return;
    reported = performance.now();
    onProgress?.({phase: 'stage', message: pageText(staging), completed, total: Math.max(rows.length, 1)});
  };
  const present = rows.filter(([, , workdir]) => workdir !== 0);
  const gone = rows.filter(([, , workdir, stage]) => workdir === 0 && stage !== 0);
  const packer = new BlobPacker();
  const work = promises.atomically(async () => {
    const staged: Staged[] = [];
    for (let at = 0; at < present.length; at += BATCH) {
      report(at);
      const batch = present.slice(at, at + BATCH).map(async ([filepath]): Promise<Staged> => {
        const path = `${REPO_DIR}/${filepath}`;
        // First: if the file changes meanwhile, git sees it by these.
        const stats = await promises.lstat(path);
        const content = await promises.readFile(path);
        const oid =
          content.length < LARGE ? await git.writeBlob({...here(), blob: content}) : await store(content, packer);
        return {filepath, oid, stats};
      });
      staged.push(...(await Promise.all(batch)));
    }
    // Git's own way would write the whole index for each file.
    await changeIndex(index => {
      for (const file of staged) index.insert(file);
      for (const [filepath] of gone) index.delete({filepath});
    });
  });
  await work.finally(() => packer.end());
  return rows.length;
}

interface Index {
  insert(file: Staged): void;
  delete(file: {filepath: string}): void;
}

async function changeIndex(change: (index: Index) => void): Promise<void> {
  const {promises} = getFs();
  const orNull = (): null => null;
  const fs = {
    lstat: (path: string) => promises.lstat(path).catch(orNull),
    read: (path: string) => promises.readFile(path).then(bytes => Buffer.from(bytes), orNull),
    write: (path: string, bytes: Uint8Array) => promises.writeFile(path, bytes)
  };
  await GitIndexManager.acquire({fs, gitdir: GIT_DIR, cache: {}}, async (index: Index) => change(index));
}

/** Keeps a large file among git's objects. */
async function store(content: Uint8Array, packer: BlobPacker): Promise<string> {
  const {oid, packed} = await packer.pack(content);
  const folder = `${GIT_DIR}/objects/${oid.slice(0, 2)}`;
  const path = `${folder}/${oid.slice(2)}`;
  if (await exists(path)) return oid;
  await getFs().promises.mkdir(folder, {recursive: true});
  await getFs().promises.writeFile(path, packed);
  return oid;
}
