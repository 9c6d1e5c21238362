/*
 * Checks that unsaved text and renamed sprites survive a restart of the page. A restart is played
 * by resetting the module registry and importing the git modules again, so their own variables
 * start afresh. What has to outlast a page is held outside them: the mocked file store and the
 * localStorage map.
 */
import {expect, it, vi} from 'vitest';
import {ZipArchive} from '../../../storage/zip-archive';
import {testVm} from './testing/stand-ins';

vi.mock('./files/file-store', async () => {
  const {MemoryFileStore} = await import('./testing/memory-file-store');
  const kept = new MemoryFileStore();
  return {
    DatabaseFileStore: class {
      /**
       * A constructor that returns an object makes `new` give that object, so each
       * DatabaseFileStore is the same store. Resetting modules does not reset mocks, so a later
       * page finds the files of the earlier one.
       */
      constructor() {
        return kept;
      }
    }
  };
});
vi.mock('./files/claim-database', () => ({claimDatabase: async () => '', changeDatabase: async () => false}));
vi.mock('../../../text-language', async () => (await import('./testing/stand-ins')).language);
vi.mock('../../base/finish-edits', () => ({prepareSave: async () => {}}));

vi.stubGlobal('window', {EditorPreload: {markFile: async (id: string) => id}});
const stored = new Map<string, string>();
vi.stubGlobal('localStorage', {
  getItem: (key: string) => stored.get(key) ?? null,
  setItem: (key: string, value: string) => stored.set(key, value)
});

const vm = testVm({Cat: 'one\ntwo\nthree\n'});
const path = 'Cat/main.plinken';

/** A page that starts finds what the one before it has left. */
async function startPage() {
  // Has to come before the imports, which would otherwise answer the modules of the previous page
  // with their state.
  vi.resetModules();
  const {workingTree: tree} = await import('./git-operations');
  const {giveUpTypedText} = await import('./typed-text');
  await tree.preparePlinkenWorkspace(vm);
  const read = async (): Promise<string> => new TextDecoder().decode(await tree.readWorktreeFile(path));
  return {tree, read, giveUpTypedText};
}

it('brings back what was being typed when the window was killed, unless the user had given it up', async () => {
  const first = await startPage();
  await first.tree.keepTypedText({[path]: {base: 'one\ntwo\nthree\n', text: 'typed\ntwo\nthree\n'}});
  const second = await startPage();
  expect(await second.read()).toBe('typed\ntwo\nthree\n');

  // Typed text and saved file both start from "typed, two, three". Typing changes line one to
  // "more" and the save changes line three to "saved", so the next page must merge them into
  // "more, two, saved".
  const typed = {[path]: {base: 'typed\ntwo\nthree\n', text: 'more\ntwo\nthree\n'}};
  await second.tree.keepTypedText(typed);
  await second.tree.writeWorktreeFile(path, 'typed\ntwo\nsaved\n');
  const third = await startPage();
  expect(await third.read()).toBe('more\ntwo\nsaved\n');

  await third.tree.keepTypedText({[path]: {base: 'more\ntwo\nsaved\n', text: 'given up\n'}});
  third.giveUpTypedText();
  // So does the user of another window.
  second.giveUpTypedText();
  expect(await (await startPage()).read()).toBe('more\ntwo\nsaved\n');
});

it('goes along with a sprite that is renamed before and after a restart', async () => {
  const target = {id: 'sprite', isOriginal: true, isStage: false, name: '', getName: () => target.name};
  const file = {id: 'mark', name: 'Game.sb3', createWritable: vi.fn()};
  const scratchGui = {vm: testVm({}), zp: {fileHandle: file}};
  Object.assign(scratchGui.vm.runtime, {targets: [target]});
  // Changes the name and the project's text together, while the target keeps its id, so the sprite
  // is renamed and not replaced.
  const rename = (name: string): void => {
    target.name = name;
    scratchGui.vm.project = {[name]: `sprite "${name}";\n\nmove\n`};
  };
  const start = async () => {
    vi.resetModules();
    // The store is set on the fresh module before git-operations is imported, so that both belong
    // to the same page.
    (await import('../../base/page-store')).setPageStore({getState: () => ({scratchGui})} as any);
    const git = await import('./git-operations');
    await git.importRepo({input: new ZipArchive([])});
    return git;
  };
  rename('Cat');
  const first = await start();
  await first.deleteRepo();
  await first.workingTree.preparePlinkenWorkspace(scratchGui.vm);
  // The tree now has an unfinished "move {" where the project has "move", so the text differs from
  // the project when the renames come.
  await first.writeWorktreeFile('Cat/main.plinken', 'sprite "Cat";\n\nmove {\n');
  rename('Dog');
  await first.noteSavedFile(file, {number: 1, file}, false);
  const second = await start();
  // This second rename happens after the restart but before preparing, so the tree has to go from
  // Cat to Fish although Dog came between.
  rename('Fish');
  const files = await second.workingTree.preparePlinkenWorkspace(scratchGui.vm);
  expect(files.filter(path => path.endsWith('main.plinken'))).toEqual(['Fish/main.plinken']);
  const text = new TextDecoder().decode(await second.readWorktreeFile('Fish/main.plinken'));
  // The header follows the project's new name, while the unfinished "move {" stays as it was
  // written.
  expect(text).toBe('sprite "Fish";\n\nmove {\n');
});
