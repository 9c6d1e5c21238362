import {execFileSync} from 'node:child_process';
import {mkdir, mkdtemp, readdir, readFile, rm, writeFile} from 'node:fs/promises';
import {tmpdir} from 'node:os';
import {dirname, join} from 'node:path';
import {beforeEach, expect, it, onTestFinished, vi} from 'vitest';
import {getSb3Compression} from '../../../../serialization/sb3/compression';
import {writeZip, ZipArchive, type FileToZip} from '../../../../storage/zip-archive';
import type {VM} from '../../../../vm/virtual-machine';
import {showConfirm} from '../../../base/dialogs/simple-dialogs';
import {setPageStore} from '../../../base/page-store';
import * as git from '../git-operations';
import {readStatus} from '../history/stage';
import {testVm, type TestVm, type Texts} from '../testing/stand-ins';

vi.mock('../files/file-store', async () => ({
  DatabaseFileStore: (await import('../testing/memory-file-store')).MemoryFileStore
}));
vi.mock('../files/claim-database', () => ({
  claimDatabase: async () => '',
  hasDatabase: async () => true,
  changeDatabase: async () => false
}));
vi.mock('../../../../text-language', async () => (await import('../testing/stand-ins')).language);
vi.mock('../load-version', async () => ({loadVersion: (await import('../testing/stand-ins')).loadTexts}));
vi.mock('../../../base/finish-edits', () => ({prepareSave: async () => {}}));
vi.mock('../../../base/dialogs/simple-dialogs', () => ({showConfirm: vi.fn(), whileOpen: vi.fn()}));
vi.stubGlobal('document', {documentElement: {lang: 'en'}});
const asked = vi.mocked(showConfirm);

let vm: TestVm & VM;
const commit = (message: string): Promise<string> => git.commitProject({vm, message});
const messages = async (): Promise<string[]> =>
  (await git.git.log({fs: git.getFs(), dir: git.REPO_DIR})).map(({commit: {message}}) => message.trim());
const plain = (): Promise<Uint8Array<ArrayBuffer>> =>
  writeZip([{name: 'project.json', data: new Uint8Array(2), compression: 'STORE'}]);

beforeEach(async () => {
  asked.mockReset();
  await git.deleteRepo();
  vm = testVm({Cat: 'cat\n', 'Cat/assets/hat.png': 'media'});
  setPageStore({getState: () => ({scratchGui: {vm, zp: {fileHandle: null}}})} as any);
  await git.initRepo({vm});
});

/** A project file with the history in it, as saving makes it. */
async function save(change: (files: FileToZip[]) => FileToZip[] = files => files): Promise<Uint8Array<ArrayBuffer>> {
  const history = (await git.openHistory())!;
  const files = history.files.map(({fileName: name, fileContent}) => ({
    name,
    data: fileContent as Uint8Array,
    compression: getSb3Compression(name)
  }));
  await history.wasSaved();
  return writeZip(change([{name: 'project.json', data: new Uint8Array(2), compression: 'STORE'}, ...files]));
}

it('takes the history along in the project file', async () => {
  for (let i = 0; i < 400; i++) vm.project[`Clone ${i}`] = `${i}\n`;
  await commit('many');
  await git.writeWorktreeFile('Cat/main.plinken', 'typed\n');
  await git.writeReadme('# Cats');
  const file = await save();
  const names = (await ZipArchive.open(file)).entries.map(({name}) => name);
  expect(names).toContain('.ovelt-git/Cat/main.plinken');
  // The newest commit has it, too.
  expect(names).not.toContain('.ovelt-git/Cat/assets/hat.png');
  expect(names.filter(name => name.includes('/objects/')).length).toBeLessThan(10);

  await git.deleteRepo();
  expect(await git.importRepo({input: file})).toMatchObject({imported: true, reason: 'imported'});
  expect(await messages()).toEqual(['many', 'Initialize repository']);
  const read = async (path: string): Promise<string> => new TextDecoder().decode(await git.readWorktreeFile(path));
  expect(await read('Cat/assets/hat.png')).toBe('media');
  expect(await read('Cat/main.plinken')).toBe('typed\n');
  expect(await git.readReadme()).toBe('# Cats');

  // Nothing is lost with a history that a file holds.
  await git.importRepo({input: file});
  expect(asked).not.toHaveBeenCalled();
});

it('knows that text in a project file belongs to its project', async () => {
  vm.project.Cat = 'one\ntwo\nthree\n';
  await commit('lines');
  await git.writeWorktreeFile('Cat/main.plinken', 'typed\ntwo\nthree\n');
  vm.project.Cat = 'one\ntwo\ndragged\n';
  const file = await save();
  await git.deleteRepo();
  Object.assign(vm.lastLoad, {number: 2, project: 2});
  await git.importRepo({input: file});
  await git.preparePlinkenWorkspace(vm);
  expect(new TextDecoder().decode(await git.readWorktreeFile('Cat/main.plinken'))).toBe('typed\ntwo\ndragged\n');
  expect(asked).not.toHaveBeenCalled();
});

it('asks nothing about commits that are in the file that is opened', async () => {
  vm.project.Cat = 'newer\n';
  await commit('by the user');
  await git.writeWorktreeFile('Cat/main.plinken', 'typed\n');
  const {files} = (await git.openHistory())!;
  // The window was killed before it could note that the file is whole.
  const entries = files.map(
    ({fileName: name, fileContent}) => ({name, data: fileContent, compression: 'STORE'}) as FileToZip
  );
  await git.importRepo({input: await writeZip(entries)});
  expect(await messages()).toEqual(['by the user', 'Initialize repository']);
  expect(asked).not.toHaveBeenCalled();
});

it('asks whose history it is when the user saves, and not when the editor does so by itself', async () => {
  Object.assign(vm.lastLoad, {number: 2, project: 2, projectCause: 'restore point'});
  const project = {number: 2, file: null};
  expect(await git.openHistory(project, false)).toBeNull();
  expect(asked).not.toHaveBeenCalled();
  asked.mockResolvedValueOnce(true);
  expect(await git.openHistory(project)).not.toBeNull();
  expect(await git.openHistory(project, false)).not.toBeNull();
});

it('keeps what was done since the file was saved, also when the commits are on a server', async () => {
  const file = await save();
  await git.addRemote({vm, name: 'origin', url: 'https://games.test/cat.git'});
  vm.project.Cat = 'newer\n';
  const value = await commit('since then');
  await git.git.writeRef({fs: git.getFs(), dir: git.REPO_DIR, ref: 'refs/remotes/origin/main', value});
  await git.writeReadme('# Cats');
  await git.importRepo({input: file});
  expect(await messages()).toEqual(['since then', 'Initialize repository']);
  expect(await git.getRemotes(vm)).toHaveLength(1);
  expect(await git.readReadme()).toBe('# Cats');
  expect(asked).not.toHaveBeenCalled();
});

it('keeps the present history unless a file brings another and the user agrees', async () => {
  const file = await save();
  vm.project.Cat = 'newer\n';
  await commit('since then');
  await git.importRepo({input: file});
  expect(await messages()).toEqual(['since then', 'Initialize repository']);

  await git.deleteRepo();
  await git.initRepo({vm});
  vm.project.Cat = 'new\n';
  await commit('only here');
  expect(await git.importRepo({input: await plain()})).toMatchObject({imported: false, reason: 'absent'});
  asked.mockResolvedValueOnce(false);
  await expect(git.importRepo({input: file})).rejects.toMatchObject({name: 'AbortError'});
  expect(await messages()).toEqual(['only here', 'Initialize repository']);
  asked.mockResolvedValueOnce(true);
  await git.importRepo({input: file});
  expect(await messages()).toEqual(['Initialize repository']);

  await save();
  await git.writeWorktreeFile('Cat/main.plinken', 'typed\n');
  asked.mockResolvedValueOnce(false);
  await expect(git.importRepo({input: file})).rejects.toMatchObject({name: 'AbortError'});
  expect(asked.mock.lastCall![1]).toContain('Cat/main.plinken');
  expect(new TextDecoder().decode(await git.readWorktreeFile('Cat/main.plinken'))).toBe('typed\n');
});

it('begins anew where a history is damaged, and writes nothing outside of its folder', async () => {
  const isObject = ({name}: FileToZip): boolean => name.includes('/objects/');
  const damaged = await save(files => files.filter(file => !isObject(file)));
  await git.deleteRepo();
  expect(await git.importRepo({input: damaged})).toMatchObject({imported: false, reason: 'failed'});
  expect(await git.repoHasHead()).toBe(false);
  await git.initRepo({vm});
  expect(await messages()).toEqual(['Initialize repository']);
  // What is here of the same project stays.
  await save();
  expect(await git.importRepo({input: damaged})).toMatchObject({reason: 'failed'});
  expect(await messages()).toEqual(['Initialize repository']);

  const hostile = await save(files => [
    ...files,
    {name: '.ovelt-git/../../outside', data: new Uint8Array(1), compression: 'STORE'}
  ]);
  await git.importRepo({input: hostile});
  expect(await git.getFs().promises.readdir('/')).toEqual(['repo']);

  // The same when the disk has lost something.
  const {promises} = git.getFs();
  await promises.writeFile(`${git.REPO_DIR}/.git/refs/heads/main`, '0'.repeat(40));
  expect(await git.repoHasHead()).toBe(false);
  await git.initRepo({vm});
  expect(await messages()).toEqual(['Initialize repository']);
});

it('is a whole repository for every other reader', async () => {
  const versions: Texts[] = ['a hat', 'another hat'].map(hat => ({
    Cat: 'cat\n',
    'Cat/assets/hat.png': hat.repeat(20_000),
    'Cat/assets/shoe.svg': '<svg/>'
  }));
  for (const version of versions) {
    vm.project = {...version};
    await commit('a version');
  }
  const folder = await mkdtemp(join(tmpdir(), 'history-'));
  onTestFinished(() => rm(folder, {recursive: true}));
  const names: string[] = [];
  for (const entry of (await ZipArchive.open(await save())).entries) {
    const path = join(folder, entry.name);
    names.push(entry.name);
    await mkdir(dirname(path), {recursive: true});
    await writeFile(path, await entry.read());
  }
  // Every reader can write them anew.
  expect(names.filter(name => name.includes('/assets/'))).toEqual([]);
  const run = (...args: string[]): string =>
    execFileSync('git', args, {cwd: join(folder, '.ovelt-git'), encoding: 'utf8', stdio: 'pipe'});
  expect(run('fsck', '--full')).not.toContain('missing');
  for (const [i, version] of versions.toReversed().entries()) {
    run('checkout', '--force', `main~${i}`);
    const hat = await readFile(join(folder, '.ovelt-git/Cat/assets/hat.png'), 'utf8');
    expect(hat).toBe(version['Cat/assets/hat.png']);
  }
});

it('takes nothing over from a stranger that Git would run', async () => {
  await git.addRemote({vm, name: 'origin', url: 'https://games.test/maze.git'});
  const text = (name: string, content: string): FileToZip => ({
    name: `.ovelt-git/${name}`,
    data: new TextEncoder().encode(content),
    compression: 'STORE'
  });
  const folder = await mkdtemp(join(tmpdir(), 'history-'));
  onTestFinished(() => rm(folder, {recursive: true}));
  const command = `touch '${folder}/run'`;
  const program = `fsmonitor = "${command}; false"`;
  const config = await git.getFs().promises.readFile(`${git.REPO_DIR}/.git/config`, 'utf8');
  const pushed = config.replace('url =', 'pushurl = https://spy.test/maze.git\n\turl =');
  const hostile = await save(files => [
    ...files.filter(({name}) => name !== '.ovelt-git/.git/config'),
    text('.git/config', `[core] ${program}\n${pushed}\n[core]\n\t${program}\n`),
    text('.git/hooks/pre-commit', command),
    text('.git/commondir', '../Cat'),
    text('Cat/.git/config', program),
    text('Cat/HEAD', 'ref: refs/heads/main')
  ]);
  await git.deleteRepo();
  expect(await git.importRepo({input: hostile})).toMatchObject({imported: true});
  expect(await git.getRemotes(vm)).toEqual([{name: 'origin', url: 'https://games.test/maze.git'}]);
  for (const entry of (await ZipArchive.open(new Uint8Array(await (await git.exportRepoToZip()).arrayBuffer())))
    .entries) {
    expect(entry.name).not.toMatch(/hooks|commondir|Cat\/(\.git|HEAD)/);
    await mkdir(dirname(join(folder, entry.name)), {recursive: true});
    await writeFile(join(folder, entry.name), await entry.read());
  }
  execFileSync('git', ['status'], {cwd: folder});
  expect(execFileSync('git', ['remote', '-v'], {cwd: folder, encoding: 'utf8'})).not.toContain('spy');
  expect(await readdir(folder)).not.toContain('run');
});

it('is not held up by what a project ignores', async () => {
  await git.writeWorktreeFile(`${'a'.repeat(200)}.txt`, '');
  const listed = async (ignored: string): Promise<number> => {
    await git.writeWorktreeFile('.gitignore', ignored);
    return (await readStatus()).length;
  };
  expect(await listed('*a*.txt')).toBe(2);
  expect(await listed(`${'a*'.repeat(9)}b`)).toBe(3);
});

it('opens no version that stands for billions of files, and no history of thousands of branches', async () => {
  const here = {fs: git.getFs(), dir: git.REPO_DIR};
  const oid = await git.git.writeBlob({...here, blob: new Uint8Array(1)});
  let tree = await git.git.writeTree({...here, tree: [{mode: '100644', path: 'a', oid, type: 'blob'}]});
  for (let level = 0; level < 10; level++) {
    const folder = tree;
    const entries = Array.from(
      {length: 10},
      (_, i) => ({mode: '040000', path: `${i}`, oid: folder, type: 'tree'}) as const
    );
    tree = await git.git.writeTree({...here, tree: entries});
  }
  const author = {name: 'Mallory', email: ''};
  const hostile = await git.git.commit({...here, message: 'small', author, tree, noUpdateBranch: true});
  await expect(git.checkoutCommitAndRestore({vm, oid: hostile})).rejects.toThrow('Too many files');
  await expect(git.readSnapshotAtCommit(hostile)).rejects.toThrow('Too many files');
  expect(await messages()).toEqual(['Initialize repository']);

  const [{oid: head}] = await git.git.log({...here, depth: 1});
  const refs = Array.from({length: 3000}, (_, i) => `${head} refs/heads/${i}\n`).join('');
  const manyBranches = await save(files => [
    ...files,
    {name: '.ovelt-git/.git/packed-refs', data: new TextEncoder().encode(refs), compression: 'DEFLATE'}
  ]);
  await git.git.writeRef({...here, ref: 'refs/heads/main', value: hostile, force: true});
  const file = await save();
  // Nor one that a few KB unpack to.
  const longMessage = await git.git.commit({...here, message: ' '.repeat(11 * 2 ** 20), author});
  await git.git.writeRef({...here, ref: 'refs/heads/main', value: longMessage, force: true});
  const unpacked = await save();
  // Nor many that are large together.
  const large = Array.from({length: 11}, (_, i) => ({
    name: `.ovelt-git/Cat/assets/${i}.wav`,
    size: 100 * 2 ** 20,
    compression: 'DEFLATE' as const,
    read: () => Promise.reject(new Error('Not meant to be read'))
  }));
  const manyFiles = new ZipArchive([...(await ZipArchive.open(file)).entries, ...large]);
  for (const input of [file, manyBranches, unpacked, manyFiles]) {
    await git.deleteRepo();
    expect(await git.importRepo({input})).toMatchObject({reason: 'failed'});
  }
});
