/*
 * Checks that the working tree, the project in the virtual machine and the Git history stay in
 * step while text is typed, blocks are dragged, versions are checked out and branches are merged.
 * Tree and Git operations are the real ones, on files in memory; the text language, the loader and
 * the dialogs are replaced. A test calls `start`, then plays the blocks by setting `vm.project`
 * and the typist by writing worktree files, and looks at both sides afterwards. The file system is
 * shared by all tests, so `start` has to clear it before anything else is done.
 */
import {beforeEach, expect, it, onTestFinished, vi} from 'vitest';
import type {VM} from '../../../vm/virtual-machine';
import {showConfirm} from '../../base/dialogs/simple-dialogs';
import {joinText} from '../source-editor/documents';
import {setOpenText, type OpenText} from '../../base/open-text';
import {setPageStore} from '../../base/page-store';
import type {Collaboration} from '../../base/rooms/collaboration';
import {setInstance} from '../../base/rooms/current';
import {getFs, git, REPO_DIR, workingTree as tree} from './git-operations';
import * as operations from './git-operations';
import {findReadableName} from './readable-names';
import {testVm, type TestVm, type Texts} from './testing/stand-ins';
import {writeWorktreeFile} from './tree-files';
import type {SourceProblems} from './tree-interface';

// Vitest lifts these calls above the imports, which is why the factories fetch the replacements
// with `await import` rather than use names imported here.
vi.mock('./files/file-store', async () => ({
  DatabaseFileStore: (await import('./testing/memory-file-store')).MemoryFileStore
}));
vi.mock('../../../text-language', async () => (await import('./testing/stand-ins')).language);
vi.mock('./load-version', async () => ({loadVersion: (await import('./testing/stand-ins')).loadTexts}));
vi.mock('../../base/finish-edits', () => ({prepareSave: async () => {}}));
vi.mock('../../base/dialogs/simple-dialogs', () => ({showConfirm: vi.fn(), whileOpen: vi.fn()}));
const askedAndAnswered = vi.mocked(showConfirm);

let vm: TestVm & VM;
const read = async (path: string): Promise<string> => new TextDecoder().decode(await tree.readWorktreeFile(path));
/**
 * The arguments that direct calls of `git` share.
 */
const here = {fs: getFs(), dir: REPO_DIR};

async function start(project: Texts): Promise<void> {
  // Takes the history along with the files, so that a test does not begin with the commits of the
  // one before.
  await getFs().promises.rm(REPO_DIR, {recursive: true, force: true});
  vm = testVm(project);
  setPageStore({getState: () => ({scratchGui: {vm, zp: {fileHandle: null}}})} as any);
  // Brings the project into the tree once, which gives later changes on either side something to
  // be compared with.
  await tree.preparePlinkenWorkspace(vm);
}
beforeEach(() => {
  // Drops answers as well as recorded calls. A test that sets no answer then gets `undefined` from
  // the dialog, which counts as a no.
  askedAndAnswered.mockReset();
});

/**
 * The braces become colons because the text language used here takes any `{` for an error: `when
 * flag {` turns into `when flag :`.
 */
const cat =
  'sprite "Cat" at 0,0;\nvar score = 0 id "s";\n\nwhen flag {\n  move 10;\n  turn 15;\n  say "hi";\n}\n'.replace(
    /[{}]/g,
    ':'
  );

it('asks in a room before another version takes the place of the project of all', async () => {
  await start({Cat: 'a\n'});
  await operations.createBranch({ref: 'idea'});
  // Being connected is all that matters here. The instance belongs to the module, so it is taken
  // away again when the test ends, or later tests would run in a room.
  setInstance({isConnected: true} as Collaboration);
  onTestFinished(() => setInstance(null as never));
  // The second argument of the latest dialog is its question.
  const asked = (): unknown => askedAndAnswered.mock.lastCall?.[1];
  const question = 'Replace the current project for everybody in the room?';
  vm.project = {Cat: 'b\n'};
  askedAndAnswered.mockResolvedValue(true);
  await operations.commitProject({vm, message: 'b'});
  // Has to be read before the checkout, while HEAD is still on the commit of `b`.
  const [{oid}] = await git.log({...here, depth: 1});
  await operations.checkoutBranchAndRestore({vm, ref: 'idea'});
  expect([vm.project, asked()]).toEqual([{Cat: 'a\n'}, question]);
  // From here on the dialog is answered with `undefined`. The checkout of `b` must fail, and the
  // project must still be `a`.
  askedAndAnswered.mockReset();
  await expect(operations.checkoutCommitAndRestore({vm, oid})).rejects.toThrow();
  expect([vm.project, asked()]).toEqual([{Cat: 'a\n'}, question]);
  // `b` was committed, so the question had one line. `c` is in no commit, so a second line names
  // the file that would be lost.
  vm.project = {Cat: 'c\n'};
  await expect(operations.checkoutBranchAndRestore({vm, ref: 'main'})).rejects.toThrow();
  expect(asked()).toBe(
    `${question}\nAnother version takes the place of your project. These changes are in no commit: Cat/main.plinken`
  );
});

it('joins typed text with what the project changes meanwhile', async () => {
  await start({Cat: cat});
  // The typist changes the score from 0 to 5 and the spoken word, and nothing of this has reached
  // the project yet.
  await tree.writeWorktreeFile('Cat/main.plinken', cat.replace('0 id', '5 id').replace('say "hi"', 'say "typed"'));
  // The game has run, and a block was dragged.
  vm.project.Cat = cat.replace('at 0,0', 'at 70,-3').replace('= 0', '= 99').replace('move 10', 'move 20');
  vm.project['Cat/assets/hat.svg'] = '<svg/>';
  await tree.preparePlinkenWorkspace(vm);
  // Of the project's changes only `move 20` has come into the text. The position there is still
  // `0,0`, and the typed score 5 stands against the 99 of the running game.
  const joined = cat.replace('0 id', '5 id').replace('say "hi"', 'say "typed"').replace('move 10', 'move 20');
  expect(await read('Cat/main.plinken')).toBe(joined);
  // What nobody has typed is as the project has it by now.
  await tree.applyPlinkenWorkspace(vm);
  // Applying takes the position `70,-3` from the project, since nobody typed one, but keeps the
  // typed score.
  const applied = joined.replace('at 0,0', 'at 70,-3');
  expect(vm.project).toEqual({Cat: applied, 'Cat/assets/hat.svg': '<svg/>'});
  expect(await read('Cat/main.plinken')).toBe(applied);
  expect(askedAndAnswered).not.toHaveBeenCalled();

  // Applied text is the project's: what that changes is written over it.
  vm.project.Cat = 'new\n';
  // After the text was applied nothing typed is left to protect, so the whole file follows the
  // project. The result lists the files of the tree, the new picture among them.
  expect(await tree.preparePlinkenWorkspace(vm)).toEqual(['.gitignore', 'Cat/assets/hat.svg', 'Cat/main.plinken']);
  expect(await read('Cat/main.plinken')).toBe('new\n');
});

it('keeps what others in a room do as soon as text has been applied', async () => {
  await start({Cat: 'a\nb\nc\nd\n'});
  // Plays a room in which somebody drags a block right after the held work is done, before the
  // caller goes on.
  const holdEdits = async <T>(work: () => Promise<T>): Promise<T> => {
    const result = await work();
    // The pattern begins with the whole line `typed`, so it fits after the first apply and no
    // longer once that line reads `typed more`.
    vm.project.Cat = vm.project.Cat.replace('typed\nb\nc\nd', 'typed\nb\nc\ndragged');
    return result;
  };
  setInstance({isConnected: true, isHost: true, holdEdits} as Collaboration);
  onTestFinished(() => setInstance(null as never));
  await tree.writeWorktreeFile('Cat/main.plinken', 'typed\nb\nc\nd\n');
  await tree.applyPlinkenWorkspace(vm);
  // This text still ends in `d`, as if the drag had not been seen. Compared with the text applied
  // before, the typist has changed the first line and the room the last one, so both changes must
  // survive.
  await tree.writeWorktreeFile('Cat/main.plinken', 'typed more\nb\nc\nd\n');
  await tree.applyPlinkenWorkspace(vm);
  expect(vm.project.Cat).toBe('typed more\nb\nc\ndragged\n');
});

it('marks lines that both have changed, and does not apply them', async () => {
  await start({Cat: 'a\nb\nc\n', Dog: 'wow\n'});
  await tree.writeWorktreeFile('Cat/main.plinken', 'a\ntyped\nc\n');
  await tree.deleteWorktreeFile('Dog');
  vm.project = {Cat: 'a\ndragged\nc\n', Dog: 'wow\n'};
  // Turns the rejection into a value, so that the list of problems in it can be looked at.
  const error: SourceProblems = await tree.applyPlinkenWorkspace(vm).catch(e => e);
  expect(error.problems).toMatchObject([{path: 'Cat/main.plinken', line: 2}]);
  expect(await read('Cat/main.plinken')).toBe(
    'a\n<<<<<<< your text\ntyped\n=======\ndragged\n>>>>>>> the project\nc\n'
  );
  expect(vm.project.Cat).toBe('a\ndragged\nc\n');
  // A commit must refuse the markers too, or they would get into the history.
  await expect(operations.commitProject({vm, message: 'x'})).rejects.toThrow('Still has conflict markers');
  await tree.writeWorktreeFile('Cat/main.plinken', 'a\nboth\nc\n');
  await tree.applyPlinkenWorkspace(vm);
  // With the conflict settled, the deletion of `Dog` goes through as well, because the project had
  // left that sprite as it was.
  expect(vm.project).toEqual({Cat: 'a\nboth\nc\n'});
});

it('brings a sprite back whole that was deleted in the text and changed in the project', async () => {
  // Two pictures that stay the same throughout. They show that more comes back than the one file
  // that was changed.
  const dog = {'Dog/assets/dog.png': 'dog', 'Dog/assets/old.png': 'old'};
  await start({Cat: 'a\n', Dog: 'wow\n', ...dog});
  await tree.deleteWorktreeFile('Dog');
  await tree.preparePlinkenWorkspace(vm);
  expect(await tree.listWorktreeFiles()).toEqual(['.gitignore', 'Cat/main.plinken']);
  // Only the script of `Dog` differs from what the text had deleted. Bringing back that file alone
  // would leave the sprite without its pictures.
  vm.project = {Cat: 'a\n', Dog: 'dragged\n', ...dog};
  await tree.applyPlinkenWorkspace(vm);
  expect(vm.project).toEqual({Cat: 'a\n', Dog: 'dragged\n', ...dog});
});

it('takes an underlined heading for no conflict', async () => {
  await start({Cat: 'a\n'});
  // Seven `=` are a conflict marker in a sprite's text, but in Markdown they underline a heading,
  // so there only rows of `<` and `>` count.
  await tree.writeWorktreeFile('README.md', 'My game\n=======\n');
  // Ten `=` are no marker either: the pattern wants exactly seven at the start of a line, with no
  // further one behind them.
  await tree.writeWorktreeFile('Cat/main.plinken', '==========\n');
  await tree.applyPlinkenWorkspace(vm);
  expect(vm.project).toEqual({Cat: '==========\n'});
  await operations.commitProject({vm, message: 'x'});
});

it('brings text of a deleted sprite into the tree before another one takes its place', async () => {
  await start({Cat: 'a\n'});
  // Sets the runtime's targets and the project to the same names. The names serve as ids too, so
  // `Dog` is another sprite than `Cat` and not a renamed one.
  const show = (...names: string[]): void => {
    const targets = names.map(name => ({id: name, isOriginal: true, isStage: false, getName: () => name}));
    Object.assign(vm.runtime, {targets});
    vm.project = Object.fromEntries(names.map(name => [name, 'a\n']));
  };
  show('Cat');
  await tree.preparePlinkenWorkspace(vm);
  const write = vi.fn(async () => {});
  // Registered after the first preparation, so the one call counted below comes from the second,
  // in which `Cat` is gone.
  setOpenText({write} as Partial<OpenText> as OpenText);
  onTestFinished(() => setOpenText(null));
  show('Dog');
  await tree.preparePlinkenWorkspace(vm);
  expect(write).toHaveBeenCalledTimes(1);
});

it('takes no line that the project only writes in another way for a change beside what is being typed', async () => {
  await start({Cat: 'a\nb\nc\nd\n'});
  // The language drops spaces at the end of a line, so the project gets `a` where the text has `a`
  // and two spaces.
  await tree.writeWorktreeFile('Cat/main.plinken', 'a  \nb\nc\nd\n');
  await tree.applyPlinkenWorkspace(vm);
  // Plays an editor: `text` is what has been typed since, and `base` is the state of the file that
  // this typing started from.
  const file = {base: await read('Cat/main.plinken'), text: 'typed\nb\nc\nd\n'};
  const write = async (): Promise<void> => {
    // Joins the typed text with what the file has become, then takes the result as the new base,
    // as otherwise the same changes would be joined once more at the next write.
    file.text = joinText('Cat/main.plinken', file.text, file.base, await read('Cat/main.plinken'));
    file.base = file.text;
    await writeWorktreeFile('Cat/main.plinken', file.text);
  };
  setOpenText({write} as Partial<OpenText> as OpenText);
  onTestFinished(() => setOpenText(null));
  // What was applied is noted a moment later.
  await operations.getRepoChanges(vm);
  vm.project.Cat = 'a\nb\nc\ndragged\n';
  await tree.preparePlinkenWorkspace(vm);
  await write();
  expect(await read('Cat/main.plinken')).toBe('typed\nb\nc\ndragged\n');
});

it('refuses text that is not in order, and keeps it', async () => {
  await start({Cat: 'a\n'});
  // A leading `./` is allowed and means the same file, as the path in the error below shows.
  await tree.writeWorktreeFile('./Cat/main.plinken', 'open {\n');
  await expect(tree.applyPlinkenWorkspace(vm)).rejects.toThrow('Cat/main.plinken:1: Open brace');
  expect(vm.project).toEqual({Cat: 'a\n'});
  // Preparing must not write the project's `a` over text that could not be applied, since that
  // text exists nowhere else.
  await tree.preparePlinkenWorkspace(vm);
  expect(await read('Cat/main.plinken')).toBe('open {\n');
  // Refused are an empty path, ways out of the tree, absolute paths, Git's own folder, dots or
  // nothing between slashes, and backslashes.
  for (const path of ['', '../x', '/x', '.git/HEAD', 'a/./b', 'a\\b', 'a//b']) {
    await expect(tree.writeWorktreeFile(path, '')).rejects.toThrow('Invalid workspace path');
  }
});

it('asks before another project takes the place of text that is saved nowhere', async () => {
  await start({Cat: 'a\n'});
  await tree.writeWorktreeFile('Cat/main.plinken', 'typed\n');
  // The different `project` number is what makes this another project. The typed text belongs to
  // number 1.
  const other = {...testVm({Dog: 'wow\n'}), lastLoad: {project: 2}} as TestVm & VM;
  // After a no, both sides stay untouched: the typed text in the tree and the project that wanted
  // its place.
  askedAndAnswered.mockResolvedValueOnce(false);
  await expect(tree.applyPlinkenWorkspace(other)).rejects.toMatchObject({name: 'AbortError'});
  expect(await read('Cat/main.plinken')).toBe('typed\n');
  expect(other.project).toEqual({Dog: 'wow\n'});
  // Who only looks does not ask.
  expect(await operations.getRepoChanges(other)).toEqual([{filepath: 'Cat/main.plinken', description: 'modified'}]);
  askedAndAnswered.mockResolvedValueOnce(true);
  // After a yes the tree holds the other project alone, and `Cat` is gone from it.
  expect(await tree.preparePlinkenWorkspace(other)).toEqual(['.gitignore', 'Dog/main.plinken']);
  // Two calls for two attempts prove that `getRepoChanges` in between asked nothing.
  expect(askedAndAnswered.mock.calls.map(([, question]) => question)).toEqual([
    expect.stringContaining('Cat/main.plinken'),
    expect.stringContaining('Cat/main.plinken')
  ]);
});

it('begins a history for a project that comes after one that was only shown as text', async () => {
  await start({Cat: 'a\n'});
  // Loads another project under a new number and tells which files the commit at HEAD has.
  const show = async (number: number, name: string): Promise<string[]> => {
    Object.assign(vm, {project: {[name]: 'b\n'}, lastLoad: {number, project: number}});
    await tree.preparePlinkenWorkspace(vm);
    return git.listFiles({...here, ref: 'HEAD'});
  };
  // The user had committed nothing of `Cat`, so the history starts over with `Dog` and holds no
  // trace of the first project.
  expect(await show(101, 'Dog')).toEqual(['.gitignore', 'Dog/main.plinken']);
  vm.project.Dog = 'c\n';
  await operations.commitProject({vm, message: 'by the user'});
  // Now there is a commit by the user. Loading `Fish` must leave that history alone, so HEAD still
  // has `Dog`.
  expect(await show(102, 'Fish')).toEqual(['.gitignore', 'Dog/main.plinken']);
});

it('knows what people call a file whose path cannot say it', async () => {
  // Characters that a path cannot hold become underscores, so `珍珠` gives the folder `__` and `喵`
  // the file `__.wav`.
  await start({
    __: 'sprite "珍珠";\nsound "喵" file "assets/__.wav";\nsound "pop" file "assets/pop.wav";\n',
    Cat: 'sprite "Cat";\n'
  });
  // The sprite in `__` has left the project, yet its names must still be found.
  vm.project = {Cat: 'sprite "Cat";\nsound "喵" file "assets/__.wav";\n'};
  await tree.preparePlinkenWorkspace(vm);
  // A name is given for what the path hides. For `pop.wav` that is the sprite alone, for
  // `Cat/assets/__.wav` the sound alone, and `null` means that there is nothing to add.
  const names = {
    '__/main.plinken': '珍珠',
    '__/assets/__.wav': '珍珠 · 喵',
    '__/assets/pop.wav': '珍珠',
    'Cat/main.plinken': null,
    'Cat/assets/__.wav': '喵',
    'README.md': null
  };
  // The second argument of `expect` puts the path into the message when a name is wrong.
  for (const [path, name] of Object.entries(names)) expect(await findReadableName(path), path).toBe(name);
});

it('commits no text with errors in place of the project after a restart', async () => {
  await start({Cat: 'a\n'});
  await tree.writeWorktreeFile('Cat/main.plinken', '{\n');
  vm.project = {Cat: 'a day of work\n'};
  // New numbers make the machine look as it does after a restart, when the broken text in the tree
  // is older than the project.
  Object.assign(vm.lastLoad, {number: 2, project: 2});
  await operations.getRepoChanges(vm);
  // Stages the broken text directly, so that a commit of staged files alone would take `{` into
  // the history.
  await git.add({fs: getFs(), dir: REPO_DIR, filepath: 'Cat/main.plinken'});
  askedAndAnswered.mockResolvedValueOnce(false);
  const commit = (): Promise<string> => operations.commitProject({vm, message: 'work', onlyStaged: true});
  // A no leaves the broken text in the tree, where it can still be mended.
  await expect(commit()).rejects.toMatchObject({name: 'AbortError'});
  expect(await read('Cat/main.plinken')).toBe('{\n');
  askedAndAnswered.mockResolvedValueOnce(true);
  await commit();
  // After a yes the project's text is committed, although the staged one was the broken line.
  expect(await tree.readHeadFile('Cat/main.plinken')).toBe('a day of work\n');
});

it('asks before a commit that is on no branch is left behind', async () => {
  await start({Cat: 'a\n'});
  // Sets the project, commits it under its own text as message, and returns the id of the commit.
  const commit = (text: string): Promise<string> => {
    vm.project = {Cat: text};
    return operations.commitProject({vm, message: text});
  };
  const first = await commit('first\n');
  await commit('second\n');
  // Checking out a commit rather than a branch leaves HEAD on no branch, so `aside` will be
  // reachable from HEAD alone.
  await operations.checkoutCommitAndRestore({vm, oid: first});
  await commit('aside\n');
  // Forgets earlier questions, so that the count at the end covers the two attempts to leave
  // `aside`.
  askedAndAnswered.mockClear();
  askedAndAnswered.mockResolvedValueOnce(false);
  await expect(operations.checkoutBranchAndRestore({vm, ref: 'main'})).rejects.toMatchObject({name: 'AbortError'});
  expect(vm.project).toEqual({Cat: 'aside\n'});
  // The new branch holds the commit, so the second attempt needs no question. That is why the
  // count stays at one.
  await operations.createBranch({ref: 'kept'});
  await operations.checkoutBranchAndRestore({vm, ref: 'main'});
  expect(vm.project).toEqual({Cat: 'second\n'});
  expect(askedAndAnswered).toHaveBeenCalledTimes(1);
});

it('leaves committed text as it was written when another version comes', async () => {
  await start({Cat: 'a\n'});
  // The spaces at the end make the committed text differ from what the project would write for the
  // same sprite.
  await tree.writeWorktreeFile('Cat/main.plinken', 'typed  \n');
  await operations.commitProject({vm, message: 'typed'});
  await tree.applyPlinkenWorkspace(vm);
  // In the first round `idea` is made at the current commit, so both branches point to the same
  // one. Each round leaves the branch for its commit and comes back.
  for (const ref of ['idea', 'main']) {
    if (ref === 'idea') await operations.createBranch({ref});
    const oid = await git.resolveRef({...here, ref});
    await operations.checkoutCommitAndRestore({vm, oid});
    await operations.checkoutBranchAndRestore({vm, ref});
    expect(vm.project).toEqual({Cat: 'typed\n'});
    // The project has `typed` without the spaces. This must not show up as a change, or a mere
    // checkout would rewrite committed text.
    expect(await operations.getRepoChanges(vm)).toEqual([]);
  }
  // A real change still has to be noticed and written.
  vm.project.Cat = 'dragged\n';
  expect(await operations.getRepoChanges(vm)).toMatchObject([{filepath: 'Cat/main.plinken'}]);
  expect(await read('Cat/main.plinken')).toBe('dragged\n');
});

it('settles a merge in the working tree', async () => {
  await start({Cat: 'a\nb\nc\n', Dog: 'x\n', 'Cat/assets/hat.png': '1'});
  await operations.createBranch({ref: 'idea'});
  const commit = async (project: Texts, message: string): Promise<string> => {
    vm.project = project;
    return operations.commitProject({vm, message});
  };
  // Our side changes the middle line and the picture, and deletes `Dog` by leaving it out.
  const ours = await commit({Cat: 'a\nours\nc\n', 'Cat/assets/hat.png': '2'}, 'ours');
  await operations.checkoutBranchAndRestore({vm, ref: 'idea'});
  // The other side changes the same line and picture, goes on with `Dog`, and adds `Fish`, which
  // is in nobody's way.
  const theirs = await commit({Cat: 'a\ntheirs\nc\n', Dog: 'y\n', Fish: 'f\n', 'Cat/assets/hat.png': '3'}, 'theirs');
  await operations.checkoutBranchAndRestore({vm, ref: 'main'});
  expect(vm.project).toEqual({Cat: 'a\nours\nc\n', 'Cat/assets/hat.png': '2'});

  const sides = {ours: 'main', theirs: 'idea'};
  // A picture and a sprite that one side deleted can only be taken whole. `Cat` is missing under
  // `whole` because its lines can be settled one by one.
  expect(await operations.mergeBranchesPreview(sides)).toEqual({
    result: null,
    conflicts: ['Cat/assets/hat.png', 'Cat/main.plinken', 'Dog/main.plinken'],
    whole: ['Cat/assets/hat.png', 'Dog/main.plinken'],
    problems: []
  });
  // With `Dog` decided beforehand, the lines in `Cat` are what is left to settle.
  const started = await operations.startEditorMerge({...sides, resolutions: {'Dog/main.plinken': 'theirs'}});
  expect(started).toEqual({merged: false, conflicts: ['Cat/main.plinken']});
  expect(await tree.getPendingMerge()).toMatchObject({oursOid: ours, theirsOid: theirs});
  // The tree now holds the merge: `Dog` has come back from their side and `Fish` has come in.
  const files = await tree.preparePlinkenWorkspace(vm);
  expect(files).toEqual([
    '.gitignore',
    'Cat/assets/hat.png',
    'Cat/main.plinken',
    'Dog/main.plinken',
    'Fish/main.plinken'
  ]);
  await expect(tree.completeEditorMerge()).rejects.toThrow('Still has conflict markers: Cat/main.plinken');

  await tree.abortEditorMerge();
  expect(await tree.getPendingMerge()).toBeNull();
  // Aborting takes `Dog` and `Fish` out again and leaves our version without changes.
  expect(await tree.preparePlinkenWorkspace(vm)).toEqual(['.gitignore', 'Cat/assets/hat.png', 'Cat/main.plinken']);
  expect(await operations.getRepoChanges(vm)).toEqual([]);

  // This time nothing is decided beforehand, so our side stands for the files taken whole: `Dog`
  // stays deleted and the picture is `2`.
  await operations.startEditorMerge(sides);
  await tree.writeWorktreeFile('Cat/main.plinken', 'a\nboth\nc\n');
  await tree.applyPlinkenWorkspace(vm);
  const merge = await tree.completeEditorMerge();
  expect(vm.project).toEqual({Cat: 'a\nboth\nc\n', Fish: 'f\n', 'Cat/assets/hat.png': '2'});
  const [{oid, commit: made}] = await git.log({...here, depth: 1});
  // The merge has our commit as first parent and theirs as second, so that later merges find both.
  expect([oid, made.parent, made.message]).toEqual([merge, [ours, theirs], "Merge branch 'idea' into main\n"]);
  expect(await operations.getRepoChanges(vm)).toEqual([]);
});

it('keeps two new sprites whose folders got the same name', async () => {
  const sprite = (name: string): string => `sprite "${name}";\n`;
  // The list of sprites in the form in which the file stands, so that texts can be compared
  // exactly.
  const rest = (...order: string[]): string => `${JSON.stringify({order}, null, 2)}\n`;
  await start({Cat: sprite('Cat')});
  await tree.writeWorktreeFile('.project/rest.json', rest('Cat'));
  await operations.commitProject({vm, message: 'order'});
  await operations.createBranch({ref: 'idea'});
  // Adds a sprite in the folder `__` whatever its name is, which makes the two branches collide.
  const add = async (name: string): Promise<void> => {
    vm.project = {...vm.project, __: sprite(name)};
    await tree.writeWorktreeFile('.project/rest.json', rest('Cat', name));
    await operations.commitProject({vm, message: name});
  };
  await add('小猫');
  await operations.checkoutBranchAndRestore({vm, ref: 'idea'});
  await add('小狗');
  await operations.checkoutBranchAndRestore({vm, ref: 'main'});
  await operations.startEditorMerge({ours: 'main', theirs: 'idea', resolutions: {}});
  // Our sprite keeps the folder, theirs moves to `___2`, and the list names both.
  expect(await read('__/main.plinken')).toBe(sprite('小猫'));
  expect(await read('___2/main.plinken')).toBe(sprite('小狗'));
  expect(await read('.project/rest.json')).toBe(rest('Cat', '小猫', '小狗'));

  // Both go on, and take over what the other one has done since. This project writes no list of its sprites.
  askedAndAnswered.mockResolvedValue(true);
  const change = async (folder: string, text: string): Promise<void> => {
    vm.project = {...vm.project, [folder]: text};
    await operations.commitProject({vm, message: text});
  };
  // Merges without conflicts, then loads the result into the machine, as the tests compare
  // `vm.project`.
  const merge = async (ours: string, theirs: string): Promise<void> => {
    await operations.checkoutBranchAndRestore({vm, ref: ours});
    expect(await operations.startEditorMerge({ours, theirs})).toMatchObject({merged: true});
    await operations.restoreProjectFromCurrentRef(vm);
  };
  const [cat, dog] = [sprite('小猫'), `${sprite('小狗')}run\n`];
  await operations.checkoutBranchAndRestore({vm, ref: 'idea'});
  // On `idea` the dog still lives in `__`, the folder that holds the cat on `main`. Its new line
  // has to reach `___2` there.
  await change('__', dog);
  await merge('main', 'idea');
  expect(vm.project).toEqual({Cat: sprite('Cat'), __: cat, ___2: dog});
  await operations.checkoutBranchAndRestore({vm, ref: 'idea'});
  await change('__', `${dog}jump\n`);
  await merge('idea', 'main');
  // In the other direction the dog keeps `__`, and the cat arrives as `___3`; on `main` the folder
  // `___2` is the dog's.
  expect(vm.project).toEqual({Cat: sprite('Cat'), __: `${dog}jump\n`, ___3: cat});
  expect(await read('.project/rest.json')).toBe(rest('Cat', '小猫', '小狗'));
});

it.each([true, false])('keeps two new sprites that got the same name (from the library: %s)', async isSamePicture => {
  // The first step also serves as the name of the costume, which gives the sprites of the two
  // sides different texts.
  const sprite = (name: string, ...steps: string[]): string =>
    [`sprite "${name}";`, '', `costume "${steps[0]}" file "assets/a.png";`, '', ...steps, ''].join('\n');
  // A picture from the library is the same on both sides, so equal pictures must not make two
  // sprites pass for one.
  const mine = (folder: string, name: string, ...steps: string[]): Texts => ({
    [folder]: sprite(name, ...steps),
    [`${folder}/assets/a.png`]: isSamePicture ? 'bat' : steps[0]
  });
  const cat = (...steps: string[]): Texts => mine('Cat', 'Cat', 'cat', ...steps);
  const commit = async (project: Texts): Promise<void> => {
    vm.project = project;
    await operations.commitProject({vm, message: 'work'});
  };
  const merge = async (ours: string, theirs: string): Promise<Texts> => {
    await operations.checkoutBranchAndRestore({vm, ref: ours});
    expect(await operations.startEditorMerge({ours, theirs})).toMatchObject({merged: true});
    await operations.restoreProjectFromCurrentRef(vm);
    return vm.project;
  };
  await start(cat('stop'));
  await operations.createBranch({ref: 'bo'});
  await commit({...cat('stop'), ...mine('Sprite2', 'Sprite2', 'ann')});
  await operations.checkoutBranchAndRestore({vm, ref: 'bo'});
  await commit({...cat('goto "Sprite2"', 'stop'), ...mine('Sprite2', 'Sprite2', 'bo', 'say "Sprite2"')});
  // Ann's sprite keeps its name and Bo's becomes `Sprite3`. The `goto` in `Cat` follows, while
  // `say "Sprite2"` is mere text and stays.
  const merged = {...mine('Sprite2', 'Sprite2', 'ann'), ...mine('Sprite3', 'Sprite3', 'bo', 'say "Sprite2"')};
  expect(await merge('main', 'bo')).toEqual({...cat('goto "Sprite3"', 'stop'), ...merged});

  // Both go on, and Bo knows nothing of the new name.
  await operations.checkoutBranchAndRestore({vm, ref: 'bo'});
  await commit({
    ...cat('goto "Sprite2"', 'stop', 'touching("Sprite2")'),
    ...mine('Sprite2', 'Sprite2', 'bo', 'say "Sprite2"', 'more')
  });
  // The newly added `touching("Sprite2")` must be led to `Sprite3` as well, although that name is
  // unknown on Bo's branch.
  const all = {
    ...cat('goto "Sprite3"', 'stop', 'touching("Sprite3")'),
    ...mine('Sprite2', 'Sprite2', 'ann'),
    ...mine('Sprite3', 'Sprite3', 'bo', 'say "Sprite2"', 'more')
  };
  await operations.createBranch({ref: 'back'});
  const back = await merge('back', 'main');
  // Which sprite has which folder may depend on the side that merges, so the texts are compared
  // sorted, without their paths.
  const contents = (project: Texts): string[] => Object.values(project).sort();
  expect(contents(back)).toEqual(contents(all));
  expect(await merge('main', 'bo')).toEqual(all);
  expect(contents(await merge('main', 'back'))).toEqual(contents(all));
});

it('merges sprites that one has renamed or deleted, and the other one has changed or played with', async () => {
  const cat = (name: string, folder: string, steps = ''): Texts => ({
    [folder]: `sprite "${name}";\n\nwhen flag:\n${steps}`,
    [`${folder}/assets/cat.png`]: 'cat'
  });
  // `place` is where the sprite stands, which changes by mere playing.
  const dog = (place: string): Texts => ({Dog: `sprite "Dog"${place};\n`, 'Dog/assets/dog.png': 'dog'});
  await start({...cat('Cat', 'Cat'), ...dog('')});
  await operations.createBranch({ref: 'idea'});
  // One side renames the cat, folder included, and deletes the dog by leaving it out.
  vm.project = cat('Tom', 'Tom');
  await operations.commitProject({vm, message: 'Tom'});
  await operations.checkoutBranchAndRestore({vm, ref: 'idea'});
  // The other side adds a step to the cat, but the dog has only moved to 5,5.
  vm.project = {...cat('Cat', 'Cat', 'move\n'), ...dog(' at 5,5')};
  await operations.commitProject({vm, message: 'move'});
  for (const [start, theirs, folder] of [
    ['idea', 'main', 'Cat'],
    ['main', 'idea', 'Tom']
  ]) {
    // Merging on a new branch leaves `main` and `idea` as they were for the second round.
    const ours = `${start}-merged`;
    await operations.checkoutBranchAndRestore({vm, ref: start});
    await operations.createBranch({ref: ours});
    await operations.checkoutBranchAndRestore({vm, ref: ours});
    expect(await operations.startEditorMerge({ours, theirs})).toMatchObject({merged: true});
    await operations.restoreProjectFromCurrentRef(vm);
    // The new name and the new step come together, in the folder of the side that merges. The dog
    // stays gone, as a new place is no work that would bring it back.
    expect(vm.project).toEqual(cat('Tom', folder, 'move\n'));
  }
  // Both have given it another name.
  await operations.checkoutBranchAndRestore({vm, ref: 'idea'});
  vm.project = cat('Kitty', 'Kitty', 'move\n');
  await operations.commitProject({vm, message: 'Kitty'});
  await operations.checkoutBranchAndRestore({vm, ref: 'main'});
  await operations.startEditorMerge({ours: 'main', theirs: 'idea'});
  await operations.restoreProjectFromCurrentRef(vm);
  // Two different new names cannot both stand, and ours, `Tom`, is kept.
  expect(vm.project).toEqual(cat('Tom', 'Tom', 'move\n'));
});

it('follows a sprite that one has renamed and gone on with into what the other one has done', async () => {
  const sprite = (name: string, ...steps: string[]): string => [`sprite "${name}";`, '', ...steps, ''].join('\n');
  const commit = async (project: Texts): Promise<void> => {
    vm.project = project;
    await operations.commitProject({vm, message: 'work'});
  };
  await start({Cat: sprite('Cat'), Sprite2: sprite('Sprite2', 'show', 'move'), 'Sprite2/assets/a.png': 'a'});
  await operations.createBranch({ref: 'bo'});
  // The next new one gets the name that has become free.
  const hero = sprite('Hero', 'show', 'move', 'stop');
  // The old `Sprite2` lives on as `Hero`, with a further step and another picture, while a new
  // sprite has taken its name.
  await commit({Cat: sprite('Cat'), Hero: hero, 'Hero/assets/b.png': 'b', Sprite2: sprite('Sprite2', 'hide')});
  await operations.checkoutBranchAndRestore({vm, ref: 'bo'});
  // Bo's `Sprite2` is still the old one, so his steps and his `goto` are meant for what is now
  // `Hero`.
  const changed = sprite('Sprite2', 'clone "Sprite2"', 'show', 'move');
  await commit({Cat: sprite('Cat', 'goto "Sprite2"'), Sprite2: changed, 'Sprite2/assets/a.png': 'a'});
  await operations.checkoutBranchAndRestore({vm, ref: 'main'});
  await operations.startEditorMerge({ours: 'main', theirs: 'bo'});
  await operations.restoreProjectFromCurrentRef(vm);
  // Going by the name would have put Bo's steps into the new `Sprite2`. It stays as it was, and
  // the names within the steps change to `Hero`.
  expect(vm.project).toEqual({
    Cat: sprite('Cat', 'goto "Hero"'),
    Hero: sprite('Hero', 'clone "Hero"', 'show', 'move', 'stop'),
    'Hero/assets/b.png': 'b',
    Sprite2: sprite('Sprite2', 'hide')
  });
});

it.each([false, true])('leads scripts to what the other one has renamed (after drawing on it: %s)', async hasDrawn => {
  // With `hasDrawn` the picture changes together with the name, so an equal picture cannot tell
  // which costume was renamed.
  const side = (costume: string, backdrop: string, ...steps: string[]): Texts => ({
    Cat: [`sprite "Cat";`, `costume "${costume}" file "assets/cat.png";`, '', 'show', ...steps, ''].join('\n'),
    'Cat/assets/cat.png': hasDrawn ? costume : 'cat',
    Stage: `backdrop "${backdrop}" file "assets/sky.png";\n`,
    'Stage/assets/sky.png': hasDrawn ? backdrop : 'sky'
  });
  await start(side('costume1', 'backdrop1'));
  await operations.createBranch({ref: 'bo'});
  vm.project = side('walk', 'sky');
  await operations.commitProject({vm, message: 'names'});
  await operations.checkoutBranchAndRestore({vm, ref: 'bo'});
  const steps = (costume: string, backdrop: string): string[] => [`costume "${costume}"`, `backdrop "${backdrop}"`];
  // The new steps use the old names, because this branch knows nothing of `walk` and `sky`.
  vm.project = side('costume1', 'backdrop1', ...steps('costume1', 'backdrop1'));
  await operations.commitProject({vm, message: 'steps'});
  for (const [ours, theirs] of [
    ['main', 'bo'],
    ['bo', 'main']
  ]) {
    await operations.checkoutBranchAndRestore({vm, ref: ours});
    await operations.createBranch({ref: `${ours}-joined`});
    await operations.checkoutBranchAndRestore({vm, ref: `${ours}-joined`});
    await operations.startEditorMerge({ours: `${ours}-joined`, theirs});
    await operations.restoreProjectFromCurrentRef(vm);
    // The result has to be the same whichever side takes in the other.
    expect(vm.project).toEqual(side('walk', 'sky', ...steps('walk', 'sky')));
  }
});

it('leads scripts to the same pictures when names were swapped, or a merge has changed them', async () => {
  // The place in `costumes` decides the picture: the first name gets `sits`, the second `runs`. A
  // backdrop's file name is its picture too.
  const side = (costumes: [string, string], backdrops: Record<string, string>, ...steps: string[]): Texts => {
    const [first, second] = costumes.map((name, i) => `costume "${name}" file "assets/${i}.png";`);
    const lines = Object.entries(backdrops).map(([name, file]) => `backdrop "${name}" file "assets/${file}.png";\n`);
    return {
      Cat: [`sprite "Cat";`, first, second, '', 'show', ...steps, ''].join('\n'),
      'Cat/assets/0.png': 'sits',
      'Cat/assets/1.png': 'runs',
      Stage: lines.join(''),
      ...Object.fromEntries(Object.values(backdrops).map(file => [`Stage/assets/${file}.png`, file]))
    };
  };
  const commit = async (project: Texts): Promise<void> => {
    vm.project = project;
    await operations.commitProject({vm, message: 'work'});
  };
  const merge = async (): Promise<void> => {
    await operations.checkoutBranchAndRestore({vm, ref: 'main'});
    expect(await operations.startEditorMerge({ours: 'main', theirs: 'bo'})).toMatchObject({merged: true});
    await operations.restoreProjectFromCurrentRef(vm);
  };
  await start(side(['a', 'b'], {plain: 'plain'}));
  await operations.createBranch({ref: 'bo'});
  // Swaps the names, so `a` now means `runs`, and adds a backdrop `sky` that shows `day`.
  await commit(side(['b', 'a'], {plain: 'plain', sky: 'day'}));
  await operations.checkoutBranchAndRestore({vm, ref: 'bo'});
  // For Bo `a` still means `sits`, and his own `sky` shows `night`. The words in `say "costume "`
  // look like a step but are text.
  await commit(side(['a', 'b'], {plain: 'plain', sky: 'night'}, 'say "costume "; costume "a"'));
  await merge();
  const backdrops = {plain: 'plain', sky: 'day', sky2: 'night'};
  // The step becomes `costume "b"`, because that is what `sits` is called on `main`. Keeping `a`
  // would show the wrong picture.
  expect(vm.project).toEqual(side(['b', 'a'], backdrops, 'say "costume "; costume "b"'));
  // Bo goes on, and knows nothing of the new names.
  await operations.checkoutBranchAndRestore({vm, ref: 'bo'});
  await commit(side(['a', 'b'], {plain: 'plain', sky: 'night'}, 'say "costume "; costume "a"', 'backdrop "sky"'));
  await merge();
  // Bo's `sky` is the one that came in as `sky2` at the first merge, so his new step must lead
  // there and not to `day`.
  expect(vm.project).toEqual(side(['b', 'a'], backdrops, 'say "costume "; costume "b"', 'backdrop "sky2"'));
});

it('leaves a costume deleted whose file the other one only calls otherwise', async () => {
  const side = (file: string, ...steps: string[]): Texts => ({
    Cat: [
      'sprite "Cat";',
      'costume "a" file "assets/a.png";',
      file && `costume "b" file "assets/${file}.png";`,
      ...steps
    ]
      .filter(Boolean)
      .join('\n'),
    'Cat/assets/a.png': 'a',
    ...(file && {[`Cat/assets/${file}.png`]: 'b'})
  });
  await start(side('b', 'show'));
  await operations.createBranch({ref: 'bo'});
  // One side deletes the costume `b` together with its picture.
  vm.project = side('', 'show');
  await operations.commitProject({vm, message: 'gone'});
  await operations.checkoutBranchAndRestore({vm, ref: 'bo'});
  // The other side only moves that picture from `b.png` to `c.png`. This must not count as work on
  // the costume, while the added `hide` must.
  vm.project = side('c', 'show', 'hide');
  await operations.commitProject({vm, message: 'file'});
  await operations.checkoutBranchAndRestore({vm, ref: 'main'});
  await operations.startEditorMerge({ours: 'main', theirs: 'bo'});
  await operations.restoreProjectFromCurrentRef(vm);
  expect(vm.project).toEqual(side('', 'show', 'hide'));
});

it('leaves deleted what somebody has deleted after both had merged the other one', async () => {
  const sprite = (name: string): Texts => ({[name]: `sprite "${name}";\n`});
  const work = async (branch: string, project: Texts): Promise<void> => {
    await operations.checkoutBranchAndRestore({vm, ref: branch});
    vm.project = project;
    await operations.commitProject({vm, message: 'work'});
  };
  const merge = async (ours: string, theirs: string): Promise<Texts> => {
    await operations.checkoutBranchAndRestore({vm, ref: ours});
    await operations.startEditorMerge({ours, theirs});
    await operations.restoreProjectFromCurrentRef(vm);
    return vm.project;
  };
  await start(sprite('Cat'));
  await operations.createBranch({ref: 'bo'});
  await work('main', {...sprite('Cat'), ...sprite('ann')});
  // Keeps the first state of `main` under a name of its own, so that it can be merged into `bo`
  // after `main` has moved on.
  await operations.createBranch({ref: 'ann'});
  await work('bo', {...sprite('Cat'), ...sprite('Bo'), ...sprite('Ann')});
  await merge('main', 'bo');
  // `Ann` and `ann` differ in capitals alone, which some file systems do not tell apart, so the
  // second gets the folder `ann_2` and keeps its name inside.
  const all = {...sprite('Cat'), ...sprite('Bo'), ...sprite('Ann'), ann_2: sprite('ann').ann};
  expect(await merge('bo', 'ann')).toEqual(all);
  await work('bo', sprite('Cat'));
  // Both branches have merged the other's work, so they have two nearest common ancestors, and
  // neither has all three sprites. Compared with just one of them, some would look newly added on
  // `main` and come back.
  expect(await merge('main', 'bo')).toEqual(sprite('Cat'));
});

it('merges what two have drawn, recorded and put on the stage', async () => {
  const sprite = (name: string, layer: number, ...lines: string[]): string =>
    [`sprite "${name}" layer ${layer};`, ...lines, ''].join('\n');
  const media = (word: string, name: string, file: string): string => `${word} "${name}" file "assets/${file}";`;
  // Commits a project together with the order of its sprites, which is in a file of its own.
  const side = async (project: Texts, order: string[]): Promise<void> => {
    vm.project = project;
    await tree.writeWorktreeFile('.project/rest.json', JSON.stringify({order}));
    await operations.commitProject({vm, message: 'side'});
  };
  const costume = (name: string, file: string): string => media('costume', name, file);
  await start({
    Cat: sprite('Cat', 1, costume('猫', '_.png'), costume('狗', '__2.png'), costume('鸟', '__3.png'), 'show;'),
    'Cat/assets/_.png': 'cat',
    'Cat/assets/__2.png': 'dog',
    'Cat/assets/__3.png': 'bird',
    Stage: 'show;\n'
  });
  await operations.createBranch({ref: 'idea'});
  // One has deleted a picture, and files are called anew; the other one draws on those that are left.
  await side(
    {
      Cat: sprite('Cat', 1, costume('狗', '_.png'), costume('鸟', '__2.png'), costume('new', 'new.png'), 'show;'),
      'Cat/assets/_.png': 'dog',
      'Cat/assets/__2.png': 'bird',
      'Cat/assets/new.png': 'mine',
      Ann: sprite('Ann', 2),
      Stage: `${media('backdrop', 'sky', 'sky.png')}\nshow;\n`,
      'Stage/assets/sky.png': 'mine'
    },
    ['Cat', 'Ann']
  );
  // On `main` the dog has moved to `_.png` and the bird to `__2.png`, so from here on the same
  // path means different pictures on the two branches.
  await operations.checkoutBranchAndRestore({vm, ref: 'idea'});
  await side(
    {
      Cat: sprite(
        'Cat',
        2,
        ...[costume('猫', '_.png'), costume('狗', '__2.png'), costume('鸟', '__3.png'), costume('new', 'new.png')],
        'show;',
        'costume "new";'
      ),
      'Cat/assets/_.png': 'cat',
      'Cat/assets/__2.png': 'dog',
      'Cat/assets/__3.png': 'blue bird',
      'Cat/assets/new.png': 'theirs',
      Bo: sprite('Bo', 1, 'when backdrop sky {', 'backdrop "sky";').replace(' {', ' :'),
      Stage: `${media('backdrop', 'sky', 'sky.png')}\nshow;\n`,
      'Stage/assets/sky.png': 'theirs'
    },
    ['Cat', 'Bo']
  );
  await operations.checkoutBranchAndRestore({vm, ref: 'main'});
  expect(await operations.startEditorMerge({ours: 'main', theirs: 'idea'})).toMatchObject({merged: true});
  await operations.restoreProjectFromCurrentRef(vm);
  // The blue bird lands in `__2.png`, following its costume and not its path. Their `new` and
  // `sky` become `new2` and `sky2`, along with the steps that use them. `Cat` takes layer 2 from
  // their side, which moves `Ann` up to 3.
  expect(vm.project).toEqual({
    Cat: sprite(
      'Cat',
      2,
      ...[costume('狗', '_.png'), costume('鸟', '__2.png'), costume('new', 'new.png'), costume('new2', 'new2.png')],
      'show;',
      'costume "new2";'
    ),
    'Cat/assets/_.png': 'dog',
    'Cat/assets/__2.png': 'blue bird',
    'Cat/assets/new.png': 'mine',
    'Cat/assets/new2.png': 'theirs',
    Ann: sprite('Ann', 3),
    Bo: sprite('Bo', 1, 'when backdrop sky2 :', 'backdrop "sky2";'),
    Stage: `${media('backdrop', 'sky', 'sky.png')}\n${media('backdrop', 'sky2', 'sky2.png')}\nshow;\n`,
    'Stage/assets/sky.png': 'mine',
    'Stage/assets/sky2.png': 'theirs'
  });
});

it('keeps the commits that are made during a merge, and drops the merge with its branch', async () => {
  await start({Cat: 'a\n'});
  await operations.createBranch({ref: 'idea'});
  // A third branch at the same commit, to switch to while a merge is waiting.
  await operations.createBranch({ref: 'aside'});
  vm.project = {Cat: 'ours\n'};
  await operations.commitProject({vm, message: 'ours'});
  await operations.checkoutBranchAndRestore({vm, ref: 'idea'});
  vm.project = {Cat: 'theirs\n', Fish: 'f\n'};
  const theirs = await operations.commitProject({vm, message: 'theirs'});
  await operations.checkoutBranchAndRestore({vm, ref: 'main'});
  const sides = {ours: 'main', theirs: 'idea'};

  await operations.startEditorMerge(sides);
  askedAndAnswered.mockResolvedValueOnce(true);
  await operations.checkoutBranchAndRestore({vm, ref: 'aside'});
  // Changing to another branch gives up the merge, since it was meant for `main`.
  expect(await tree.getPendingMerge()).toBeNull();
  await operations.checkoutBranchAndRestore({vm, ref: 'main'});

  await operations.startEditorMerge(sides);
  await tree.writeWorktreeFile('Cat/main.plinken', 'both\n');
  await tree.applyPlinkenWorkspace(vm);
  // An ordinary commit while the merge is still open.
  const between = await operations.commitProject({vm, message: 'between'});
  const merge = await tree.completeEditorMerge();
  const {commit} = await git.readCommit({...here, oid: merge});
  // The first parent is the commit made in between and not the one the merge began from, which
  // would drop it from the branch.
  expect(commit.parent).toEqual([between, theirs]);
  expect(vm.project).toEqual({Cat: 'both\n', Fish: 'f\n'});
  expect(await operations.getRepoChanges(vm)).toEqual([]);
});

it('takes along what is done with blocks while a merge waits', async () => {
  // The last line stands apart from the second, so a drag at the end and a conflict above can be
  // joined separately.
  const cat = (line: string, end = 'd'): string => `a\n${line}\nc\n\n${end}\n`;
  await start({Cat: cat('b'), Dog: 'x\n'});
  await operations.createBranch({ref: 'idea'});
  vm.project.Cat = cat('ours');
  await operations.commitProject({vm, message: 'ours'});
  await operations.checkoutBranchAndRestore({vm, ref: 'idea'});
  vm.project = {...vm.project, Cat: cat('theirs'), Fish: 'f\n'};
  await operations.commitProject({vm, message: 'theirs'});
  await operations.checkoutBranchAndRestore({vm, ref: 'main'});

  await operations.startEditorMerge({ours: 'main', theirs: 'idea'});
  // The machine still has our version without the merge. Blocks are changed in it, and `Bird` is
  // new.
  vm.project = {Cat: cat('ours', 'dragged'), Dog: 'dragged\n', Bird: 'new\n'};
  await expect(tree.applyPlinkenWorkspace(vm)).rejects.toThrow('Cat/main.plinken:2: Two versions stand here');
  // The settled text still ends in `d`. The drag must come from the project.
  await tree.writeWorktreeFile('Cat/main.plinken', cat('both'));
  // The program was started anew, with a project of its own.
  const other = {...testVm({Dog: 'wow\n'}), lastLoad: {project: 99}} as TestVm & VM;
  // Another project must not push the waiting merge out of the tree, even when it is prepared
  // there.
  await tree.preparePlinkenWorkspace(other);
  await tree.applyPlinkenWorkspace(vm);
  // `both` comes from the text, `dragged` and `Bird` from the blocks, and `Fish` from the merged
  // branch.
  const merged = {Cat: cat('both', 'dragged'), Dog: 'dragged\n', Bird: 'new\n', Fish: 'f\n'};
  expect(vm.project).toEqual(merged);
  await tree.applyPlinkenWorkspace(other);
  // The freshly started program takes over the merged project in place of its own.
  expect(other.project).toEqual(merged);
  await tree.completeEditorMerge();
  expect(await operations.getRepoChanges(other)).toEqual([]);
});
