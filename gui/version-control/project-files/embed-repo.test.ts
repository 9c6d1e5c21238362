/*
 * Runs the real git operations on a file store in memory and checks what becomes of a history that
 * travels inside a project file. Each test starts from a fresh repository with one commit, makes a
 * project file with save(), often altered on the way, and imports it again. The project is a plain
 * object of texts by path, so a restored version can be compared directly.
 */
import {beforeEach, describe, expect, it, vi} from 'vitest';
import {getSb3Compression} from '../../../serialization/sb3/compression';
import {writeZip, ZipArchive, type FileToZip} from '../../../storage/zip-archive';
import type {VM} from '../../../vm/virtual-machine';
import {showConfirm} from '../../dialogs/simple-dialogs';
import * as git from '../git-operations';
import {testVm, type TestVm, type Texts} from '../testing/stand-ins';

// Vitest lifts these calls above the imports, so each factory has to import its replacement
// itself.
vi.mock('../files/file-store', async () => ({
  DatabaseFileStore: (await import('../testing/memory-file-store')).MemoryFileStore
}));
vi.mock('../../../text-language', async () => (await import('../testing/stand-ins')).language);
vi.mock('../load-version', async () => ({loadVersion: (await import('../testing/stand-ins')).loadTexts}));
vi.mock('../../lib/finish-edits', () => ({prepareSave: async () => {}}));
vi.mock('../../dialogs/simple-dialogs', () => ({showConfirm: vi.fn()}));
const asked = vi.mocked(showConfirm);

let vm: TestVm & VM;
const commit = (message: string): Promise<string> => git.commitProject({vm, message});
/**
 * The log begins with the newest commit. Messages are trimmed because git ends them with a line
 * break.
 */
const messages = async (): Promise<string[]> =>
  (await git.git.log({fs: git.getFs(), dir: git.REPO_DIR})).map(({commit: {message}}) => message.trim());
const plain = (): Promise<Uint8Array<ArrayBuffer>> =>
  writeZip([{name: 'project.json', data: new Uint8Array(2), compression: 'STORE'}]);

beforeEach(async () => {
  // Also drops answers that were queued but not used, so calls counted in a test are its own.
  asked.mockReset();
  await git.deleteRepo();
  vm = testVm({Cat: 'cat\n', 'Cat/assets/hat.png': 'media'});
  // Makes the commit "Initialize repository", which is why that message ends the lists expected
  // below.
  await git.initRepo({vm});
});

const bytes = (text: string): Uint8Array => new TextEncoder().encode(text);

/** A project file with the history in it, as saving makes it. Files of the project stand there by their names. */
async function save(
  change: (files: FileToZip[]) => FileToZip[] = files => files,
  media: Record<string, string> = {}
): Promise<Uint8Array<ArrayBuffer>> {
  // The same files go to openHistory and into the archive, so the history can leave out objects
  // that can be made from them.
  const own = Object.entries(media).map(([fileName, text]) => ({fileName, fileContent: bytes(text)}));
  const history = (await git.openHistory(own))!;
  const files = [...own, ...history.files].map(({fileName: name, fileContent}) => ({
    name,
    data: fileContent as Uint8Array,
    compression: getSb3Compression(name)
  }));
  await history.wasSaved();
  // The change sees the complete list, project.json included, and can count, drop, replace or add
  // entries before they are zipped.
  return writeZip(change([{name: 'project.json', data: new Uint8Array(2), compression: 'STORE'}, ...files]));
}

it('takes the history along in the project file', async () => {
  // Gives 400 different contents and so at least 400 objects. Fewer than ten entries for them in
  // the archive, as expected below, means that they do not stand there one by one.
  for (let i = 0; i < 400; i++) vm.project[`Clone ${i}`] = `${i}\n`;
  await commit('many');
  // Written after the commit, so the working file differs from it and has to travel as a file of
  // its own. The hat is unchanged and stays out.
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

it('keeps the present history unless a file brings another and the user agrees', async () => {
  // Saved before the next commit, so this file lacks "only here", and taking its history would
  // lose that commit.
  const file = await save();
  vm.project.Cat = 'new\n';
  await commit('only here');
  expect(await git.importRepo({input: await plain()})).toMatchObject({imported: false, reason: 'absent'});
  asked.mockResolvedValueOnce(false);
  // A refusal rejects the import and leaves the present commits as they were; agreement further
  // down replaces them instead of joining the two histories.
  await expect(git.importRepo({input: file})).rejects.toMatchObject({name: 'AbortError'});
  expect(await messages()).toEqual(['only here', 'Initialize repository']);
  asked.mockResolvedValueOnce(true);
  await git.importRepo({input: file});
  expect(await messages()).toEqual(['Initialize repository']);

  // An edit that is in no commit would be lost just the same, so the question has to name its
  // file.
  await git.writeWorktreeFile('Cat/main.plinken', 'typed\n');
  asked.mockResolvedValueOnce(false);
  await expect(git.importRepo({input: file})).rejects.toMatchObject({name: 'AbortError'});
  expect(asked.mock.lastCall![1]).toContain('Cat/main.plinken');
  expect(new TextDecoder().decode(await git.readWorktreeFile('Cat/main.plinken'))).toBe('typed\n');
});

it('begins anew where a history is damaged, and writes nothing outside of its folder', async () => {
  const isObject = ({name}: FileToZip): boolean => name.includes('/objects/');
  // Without any objects the branch in the file points to a commit that cannot be read. The import
  // then has to leave no head behind, so that initRepo can start a new history.
  const damaged = await save(files => files.filter(file => !isObject(file)));
  expect(await git.importRepo({input: damaged})).toMatchObject({imported: false, reason: 'failed'});
  expect(await git.repoHasHead()).toBe(false);
  await git.initRepo({vm});
  expect(await messages()).toEqual(['Initialize repository']);

  const hostile = await save(files => [
    ...files,
    {name: '.ovelt-git/../../outside', data: new Uint8Array(1), compression: 'STORE'}
  ]);
  await git.importRepo({input: hostile});
  // The added entry climbs out of the history's folder by its name; the root must still hold
  // nothing but the repository.
  expect(await git.getFs().promises.readdir('/')).toEqual(['repo']);

  // The same when the disk has lost something.
  const {promises} = git.getFs();
  await promises.writeFile(`${git.REPO_DIR}/.git/refs/heads/main`, '0'.repeat(40));
  expect(await git.repoHasHead()).toBe(false);
  await git.initRepo({vm});
  expect(await messages()).toEqual(['Initialize repository']);
});

describe('files that project and history share', () => {
  const hat = 'a hat '.repeat(20_000);
  const shoe = 'a shoe '.repeat(20_000);
  const media = {'1.png': hat, '2.svg': shoe};
  // Counts loose objects only. Their folders are named by two hex digits, so a path that goes on
  // with "p" belongs to the pack folder.
  const isObject = ({name}: FileToZip): boolean => /\/objects\/[^p]/.test(name);
  const versions: Texts[] = [
    {Cat: 'cat\n', 'Cat/assets/hat.png': 'deleted '.repeat(9999)},
    {Cat: 'cat\n', 'Cat/assets/hat.png': 'changed '.repeat(9999), 'Cat/assets/shoe.svg': shoe},
    {Cat: 'cat\n', 'Cat/assets/hat.png': hat, 'Cat/assets/shoe.svg': shoe}
  ];
  let commits: string[];

  beforeEach(async () => {
    commits = [];
    for (const version of versions) {
      // A copy, so that nothing done to the open project can change the versions compared with
      // later.
      vm.project = {...version};
      commits.push(await commit('a version'));
    }
  });

  it('stand in the file once, and every version has its own again', async () => {
    const counts: number[] = [];
    const count = (files: FileToZip[]): FileToZip[] => {
      counts.push(files.filter(isObject).length);
      return files;
    };
    const old = await save(count);
    const file = await save(count, media);
    // Since then the project has lost one of them.
    const without = await save(count, {'1.png': hat});
    // With both files in the project, hat and shoe are left out of the history, two objects fewer
    // than without media. With the hat alone it is one fewer. The older hats have other contents
    // and stay in.
    expect(counts).toEqual([counts[0], counts[0] - 2, counts[0] - 1]);
    for (const each of [old, file, without]) {
      await git.deleteRepo();
      expect(await git.importRepo({input: each})).toMatchObject({reason: 'imported'});
      const rows = await git.git.statusMatrix({fs: git.getFs(), dir: git.REPO_DIR});
      // Each row is a path with its states in the head, the working folder and the index. 1,1,1
      // stands for a file that is the same in all three, so no row may be left over.
      expect(rows.filter(([, ...states]) => String(states) !== '1,1,1')).toEqual([]);
      for (const [i, oid] of commits.entries()) {
        await git.checkoutCommitAndRestore({vm, oid});
        expect(vm.project).toEqual(versions[i]);
      }
    }
  });

  it('are found under other names, and cost only themselves where they are missing or damaged', async () => {
    const isHat = ({name}: FileToZip): boolean => name === '1.png';
    const load = async (change: (files: FileToZip[]) => FileToZip[]): Promise<string | undefined> => {
      const file = await save(change, media);
      await git.deleteRepo();
      const {reason} = await git.importRepo({input: file});
      return reason;
    };
    // Puts other bytes under another name in the hat's place. With the hat's own bytes the object
    // is still found, because it is recognised by the id of its content and not by the file name.
    const replace = (data: Uint8Array) => (files: FileToZip[]) =>
      files.map((file): FileToZip => (isHat(file) ? {name: 'x.webp', data, compression: 'DEFLATE'} : file));
    expect(await load(replace(bytes(hat)))).toBe('imported');

    // These bytes give another id, so the hat's object cannot be made. All four commits remain,
    // the three versions and the first one, and only the version that uses this hat comes back
    // without it.
    expect(await load(replace(bytes('smaller')))).toBe('incomplete');
    expect(await messages()).toHaveLength(commits.length + 1);
    await git.checkoutCommitAndRestore({vm, oid: commits[0]});
    expect(vm.project['Cat/assets/hat.png']).toContain('deleted');
    await git.checkoutCommitAndRestore({vm, oid: commits[2]});
    expect(vm.project).toEqual({Cat: 'cat\n', 'Cat/assets/shoe.svg': shoe});
    vm.project['Cat/assets/hat.png'] = hat;
    await git.initRepo({vm});
    // The same content gives the same id as the one named in the commit, so putting the hat back
    // leaves nothing to commit.
    await expect(commit('the hat is back')).rejects.toThrow('No changes');
  });
});
