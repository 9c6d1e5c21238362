import {errorText} from '../../common/error-text';
import type {VM} from '../../vm/virtual-machine';
import {loadVersion} from './load-version';
import {askToReplaceText, textLanguage, treeIsShown} from './project-and-tree';
import {exists, getFs, git, here, readCommitted, REPO_DIR, repoExists} from './repository';
import {keepUnapplied} from './unapplied';

/** In repositories of earlier versions it holds the whole project. */
const OLD_FORM = 'project.sb3';

const isName = (value: unknown): value is string => typeof value === 'string' && value !== '';

/** The project as it was in a commit, as a project file. Nothing else is touched. */
export async function readSnapshotAtCommit(oid: string): Promise<ArrayBuffer> {
  if (!isName(oid)) throw new Error('Invalid commit OID');
  const old = await readCommitted(oid, OLD_FORM);
  if (old) return toBuffer(old);
  const {promises} = getFs();
  try {
    const files = await promises.copy(REPO_DIR, '.git');
    const changes = new Map<string, Uint8Array | null>();
    for (const path of await files.listFiles(REPO_DIR)) changes.set(path, null);
    for (const path of await git.listFiles({...here(), ref: oid})) changes.set(path, await readCommitted(oid, path));
    await files.apply(REPO_DIR, changes);
    const {buildSb3FromPlinkenTree} = await textLanguage();
    return toBuffer(await buildSb3FromPlinkenTree({fs: {promises: files}, dir: REPO_DIR}));
  } catch (error) {
    throw new Error(`Failed to read snapshot at commit ${oid}: ${errorText(error)}`, {cause: error});
  }
}

async function toBuffer(data: ArrayBuffer | Uint8Array | Blob): Promise<ArrayBuffer> {
  if (data instanceof Blob) return data.arrayBuffer();
  return data instanceof ArrayBuffer ? data : new Uint8Array(data).buffer;
}

/** Loads the project that the working tree holds. Text that is not in order costs only itself: old commits open. */
export async function restoreProjectFromCurrentRef(vm: VM, {isOwn = true} = {}): Promise<void> {
  if (!vm) throw new Error('VM not provided');
  if (!(await repoExists())) throw new Error('Repository not initialized');
  const {promises} = getFs();
  try {
    const data = (await exists(`${REPO_DIR}/${OLD_FORM}`))
      ? await promises.readFile(`${REPO_DIR}/${OLD_FORM}`)
      : await (await textLanguage()).buildSb3FromPlinkenTree({fs: getFs(), dir: REPO_DIR});
    await loadVersion(vm, data, {isOwn});
    await keepUnapplied(new Map());
    treeIsShown(vm);
  } catch (error) {
    throw new Error(`Failed to restore project: ${errorText(error)}`, {cause: error});
  }
}

/** The working tree then holds exactly what the branch or commit does, and HEAD stands there. */
export async function checkOut(ref: string): Promise<void> {
  // Before anything is touched: what cannot be found must not cost the tree.
  const oid = await git.expandOid({...here(), oid: ref}).catch(() => git.resolveRef({...here(), ref}));
  const wanted = new Set(await git.listFiles({...here(), ref: oid}));
  const {promises} = getFs();
  await promises.atomically(async () => {
    await git.checkout({...here(), ref, force: true});
    const left = (await promises.listFiles(REPO_DIR, '.git')).filter(path => !wanted.has(path));
    await promises.apply(REPO_DIR, new Map(left.map(path => [path, null])));
    await keepUnapplied(new Map());
  });
}

export async function checkoutBranch(ref: string): Promise<'ok'> {
  if (!isName(ref)) throw new Error('Invalid branch reference');
  await askToReplaceText();
  return moveTo(ref, 'branch');
}

async function moveTo(ref: string, kind: 'branch' | 'commit'): Promise<'ok'> {
  await checkOut(ref).catch(error => {
    throw new Error(`Failed to checkout ${kind} ${ref}: ${errorText(error)}`, {cause: error});
  });
  return 'ok';
}

/** When the version does not load, all is as before. */
export async function checkoutBranchAndRestore({vm, ref}: {vm: VM; ref: string}): Promise<'ok'> {
  if (!isName(ref)) throw new Error('Invalid branch reference');
  return moveAndRestore(vm, ref, 'branch');
}

/** After this no branch is checked out. */
export async function checkoutCommitAndRestore({vm, oid}: {vm: VM; oid: string}): Promise<'ok'> {
  if (!isName(oid)) throw new Error('Invalid commit OID');
  return moveAndRestore(vm, oid, 'commit');
}

async function moveAndRestore(vm: VM, ref: string, kind: 'branch' | 'commit'): Promise<'ok'> {
  await askToReplaceText();
  return getFs().promises.atomically(async () => {
    await moveTo(ref, kind);
    await restoreProjectFromCurrentRef(vm);
    return 'ok' as const;
  });
}
