/*
 * Exercises the whole store against files in memory and a git server started for the run. Each
 * test begins with a fresh repository holding one sprite, Cat, and changes the project by
 * assigning to `vm.project`. The server lives through all tests, so each picks a repository name
 * of its own there, and `server.mode` decides how it behaves. Commands run through `server.git`
 * look at what has arrived or play the part of another person. `asked` stands for the user's
 * answers to questions.
 */
import {mkdtempSync, rmSync, writeFileSync} from 'node:fs';
import {tmpdir} from 'node:os';
import {dirname, join} from 'node:path';
import {afterAll, beforeAll, beforeEach, expect, it, vi} from 'vitest';
import type {VM} from '../../../../vm/virtual-machine';
import {showConfirm} from '../../../base/dialogs/simple-dialogs';
import {createGitAuthCallback} from '../remotes/credentials';
import {localizeGitError} from '../errors/git-error';
import {push, workingTree} from '../git-operations';
import {getFs, git, REPO_DIR} from '../history/repository';
import {startGitServer, type GitServer} from '../testing/git-server';
import {testVm, type TestVm} from '../testing/stand-ins';
import * as store from './index';

// Vitest lifts these calls above the imports, so the factories import what they need themselves
// instead of using names from the top.
vi.mock('../files/file-store', async () => ({
  DatabaseFileStore: (await import('../testing/memory-file-store')).MemoryFileStore
}));
vi.mock('../../../../text-language', async () => (await import('../testing/stand-ins')).language);
vi.mock('../load-version', async () => ({loadVersion: (await import('../testing/stand-ins')).loadTexts}));
// The tests run in Node, so requests go through the library's Node client.
vi.mock('isomorphic-git/http/web', () => import('isomorphic-git/http/node'));
vi.mock('../../../base/finish-edits', () => ({prepareSave: async () => {}}));
vi.mock('../../../base/dialogs/simple-dialogs', () => ({showConfirm: vi.fn(), whileOpen: vi.fn()}));
const asked = vi.mocked(showConfirm);

let server: GitServer;
let vm: TestVm & VM;
beforeAll(async () => {
  // Node has no window; a bare event target is enough to listen and dispatch on.
  vi.stubGlobal('window', new EventTarget());
  const stored = new Map<string, string>();
  vi.stubGlobal('localStorage', {
    // Null for a missing key, as the real storage answers.
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, value: string) => stored.set(key, value)
  });
  server = await startGitServer();
});
afterAll(() => server.close());
beforeEach(async () => {
  // Also drops answers queued by an earlier test. Until a test queues one, the answer is
  // undefined, which does not count as consent.
  asked.mockReset();
  server.mode = 'open';
  // The files outlast a single test, so the former repository has to go before a new one is made.
  await store.deleteRepository();
  vm = testVm({Cat: 'one\ntwo\nthree\n'});
  await store.initRepository({vm});
});

/**
 * Sorted, so that comparisons do not depend on the order in which files are listed, and without
 * git's own folder.
 */
const files = async (): Promise<string[]> => (await getFs().promises.listFiles(REPO_DIR, '.git')).toSorted();
/**
 * Takes in everything that has changed. Without `all` only what was staged is committed.
 */
const commit = (message: string): Promise<{oid: string}> => store.commit({vm, message, all: true});
it('tells what has changed, and commits what was staged', async () => {
  vm.project = {Cat: 'one\n2\nthree\n', Dog: 'wow\n'};
  await store.refreshRepository({vm});
  expect(store.getState().changes).toEqual([
    {filepath: 'Cat/main.plinken', description: 'modified', staged: false, unstaged: true},
    {filepath: 'Dog/main.plinken', description: 'untracked', staged: false, unstaged: true}
  ]);
  // Two files have changed but none is staged.
  await expect(store.commit({vm, message: 'Nothing'})).rejects.toMatchObject({code: 'NO_CHANGES'});
  // The error stays in the store until the next operation begins, which is why it is null again
  // after the commit below.
  expect(store.getState().error?.code).toBe('NO_CHANGES');
  await store.stageFiles({filepaths: 'Dog/main.plinken'});
  const {oid} = await store.commit({vm, message: 'A dog'});
  expect(store.getState()).toMatchObject({
    repo: {initialized: true, head: oid, branch: 'main'},
    changes: [{filepath: 'Cat/main.plinken'}],
    op: null,
    error: null,
    notice: {kind: 'committed'}
  });

  // A renamed sprite is one change.
  await commit('two');
  // Hund has the very content that Dog had, which is what makes it a rename.
  vm.project = {Cat: 'one\n2\nthree\n', Hund: 'wow\n'};
  await store.refreshRepository({vm});
  expect(store.getState().changes).toEqual([
    {
      filepath: 'Hund/main.plinken',
      oldPath: 'Dog/main.plinken',
      description: 'renamed',
      staged: false,
      unstaged: true
    }
  ]);
  // One path is given, but two entries are staged: the new file and the removal of the old one.
  expect(await store.stageFiles({filepaths: ['Hund/main.plinken']})).toEqual({staged: 2});
  await store.unstageAllFiles();
  // Unstaging has to undo both halves, or the pair would no longer be joined.
  expect(store.getState().changes).toMatchObject([{description: 'renamed'}]);
});

it('sees what changes while it looks', async () => {
  // The listener asks for a second refresh from within the first one, at the moment its changes
  // reach the store. The first has begun by then, so the call must get a promise of its own that
  // also sees Dog.
  const again: ReturnType<typeof store.refreshRepository> = new Promise(resolve => {
    const end = store.subscribe(({changes}) => {
      if (!changes.length) return;
      // Unsubscribes before asking again, since the second refresh would call the listener once
      // more.
      end();
      vm.project = {Cat: 'two\n', Dog: 'wow\n'};
      resolve(store.refreshRepository({vm}));
    });
  });
  vm.project = {Cat: 'two\n'};
  const first = store.refreshRepository({vm});
  // Both calls are made before the first has had its turn, so they share one promise.
  expect(store.refreshRepository({vm})).toBe(first);
  expect((await first).changes).toHaveLength(1);
  expect((await again).changes).toHaveLength(2);
});

it('undoes a commit by a further one', async () => {
  // The only commit so far is the one from the setup, and that has no parent to go back to.
  await expect(store.undoLastCommit({vm})).rejects.toMatchObject({code: 'NO_PREVIOUS_COMMIT'});
  vm.project = {Dog: 'wow\n'};
  await commit('A dog\n\nmore');
  await store.undoLastCommit({vm});
  expect(vm.project).toEqual({Cat: 'one\ntwo\nthree\n'});
  // Newest first. Undoing adds a commit and removes none, and its message takes just the first
  // line of the one undone.
  expect(store.getState().commits.map(({commit: {message}}) => message)).toEqual([
    'Undo: A dog\n',
    'A dog\n\nmore\n',
    'Initialize repository\n'
  ]);
  expect(store.getState().changes).toEqual([]);

  // Index 1 is the dog's commit, as index 0 is the one that undid it. Going to a commit instead of
  // a branch detaches the head.
  await store.checkoutCommit({vm, oid: store.getState().commits[1].oid});
  expect(vm.project).toEqual({Dog: 'wow\n'});
  expect(store.getState().repo).toMatchObject({branch: null, detached: true});
  await expect(store.undoLastCommit({vm})).rejects.toMatchObject({code: 'DETACHED_HEAD'});
  await store.checkoutBranch({vm, ref: 'main'});
  expect(vm.project).toEqual({Cat: 'one\ntwo\nthree\n'});
});

it('undoes a merge back to what was here, though what was merged is newer', async () => {
  // The branch starts before either commit, so both sides have one of their own and the merge
  // cannot be a fast-forward.
  await store.createBranch({ref: 'idea'});
  vm.project = {Cat: 'ONE\ntwo\nthree\n'};
  await commit('mine');
  await store.checkoutBranch({vm, ref: 'idea'});
  // Puts the commit on idea a minute later than the one on main. Undoing by date would then pick
  // the wrong parent of the merge.
  vi.setSystemTime(Date.now() + 60_000);
  vm.project = {Cat: 'one\ntwo\nTHREE\n'};
  await commit('idea');
  await store.checkoutBranch({vm, ref: 'main'});
  await store.applyMerge({vm, ours: 'main', theirs: 'idea'});
  // The two sides changed different lines, the first and the third, so both changes survive.
  expect(vm.project).toEqual({Cat: 'ONE\ntwo\nTHREE\n'});
  await store.undoLastCommit({vm});
  vi.useRealTimers();
  // The merged third line is gone, while the commit made on main remains.
  expect(vm.project).toEqual({Cat: 'ONE\ntwo\nthree\n'});
});

it('takes what has been begun along to a new branch', async () => {
  vm.project = {Cat: 'begun\n'};
  await store.createBranch({ref: 'idea'});
  // Creating a branch does not switch to it; that happens in the next step.
  expect(store.getState().branches).toEqual(['idea', 'main']);
  await store.checkoutBranch({vm, ref: 'idea'});
  // Both branches still point to the same commit, so there is nothing to replace the begun text
  // with.
  expect(vm.project).toEqual({Cat: 'begun\n'});
  expect(store.getState()).toMatchObject({repo: {branch: 'idea'}, changes: [{filepath: 'Cat/main.plinken'}]});
  await commit('On the new branch');
  await store.checkoutBranch({vm, ref: 'main'});
  // The text went into the commit on idea, so main shows its old content.
  expect(vm.project).toEqual({Cat: 'one\ntwo\nthree\n'});
});

it('shares versions through a server, and joins what two have made', async () => {
  const url = server.url('shared.git');
  server.mode = 'token';
  const onAuth = createGitAuthCallback({token: server.token, username: 'Ann'});
  // The address carries a user name and password, and the check below shows that the stored remote
  // has neither.
  await store.addRemoteEntry({vm, name: 'origin', url: url.replace('//', '//ann:old@')});
  expect(store.getState().remotes).toEqual([{name: 'origin', url}]);
  // Without a callback there are no credentials to offer, and the server demands a token.
  await expect(store.pushBranch({vm})).rejects.toMatchObject({code: 'AUTH'});
  asked.mockResolvedValueOnce(false);
  await expect(store.pushBranch({vm, onAuth})).rejects.toThrow();
  // After the refusal no branch has reached the server.
  expect(server.git('shared.git', 'branch')).toBe('');
  asked.mockResolvedValueOnce(true);
  await store.pushBranch({vm, onAuth});
  expect(server.git('shared.git', 'log', '--format=%an %s')).toBe('User Initialize repository');
  expect(store.getState().upstream).toEqual({remote: 'origin', branch: 'main', tracking: true, ahead: 0, behind: 0});

  // The other one clones, changes and pushes, though the server's default is a branch that nobody has.
  server.git('shared.git', 'symbolic-ref', 'HEAD', 'refs/heads/master');
  const mine = vm.project;
  await store.cloneRepository({vm, url, onAuth});
  expect(vm.project).toEqual(mine);
  vm.project = {Cat: 'one\ntwo\nthree!\n'};
  await commit('theirs');
  await store.pushBranch({vm, onAuth});
  // Still the two questions from the first pushes. Neither the clone, whose history was already on
  // the server, nor the later push asked again.
  expect(asked).toHaveBeenCalledTimes(2);

  // Back at the state before, with a commit of its own.
  const [, first] = store.getState().commits;
  asked.mockResolvedValue(true);
  // Moves the branch behind the store's back and leaves the files alone; the checkout after it
  // brings files and project into line.
  await git.branch({fs: getFs(), dir: REPO_DIR, ref: 'main', object: first.oid, force: true, checkout: false});
  await store.checkoutBranch({vm, ref: 'main'});
  expect(await store.pullBranch({vm, onAuth})).toMatchObject({kind: 'fast-forwarded'});
  expect(vm.project).toEqual({Cat: 'one\ntwo\nthree!\n'});
  await git.branch({fs: getFs(), dir: REPO_DIR, ref: 'main', object: first.oid, force: true, checkout: false});
  await store.checkoutBranch({vm, ref: 'main'});
  // The record of the remote branch goes back too, so that the pull has to learn of "theirs" from
  // the server again.
  await git.writeRef({fs: getFs(), dir: REPO_DIR, ref: 'refs/remotes/origin/main', value: first.oid, force: true});
  vm.project = {Cat: 'ONE\ntwo\nthree\n'};
  await commit('mine');
  await expect(store.pullBranch({vm, onAuth})).rejects.toMatchObject({code: 'DIVERGED'});
  // One commit on each side since the common one. The counts are current although the pull failed.
  expect(store.getState().upstream).toMatchObject({ahead: 1, behind: 1});
  await expect(store.pushBranch({vm, onAuth})).rejects.toMatchObject({code: 'NON_FAST_FORWARD'});
  expect(vm.project).toEqual({Cat: 'ONE\ntwo\nthree\n'});
  await store.applyMerge({vm, ours: 'main', theirs: 'origin/main'});
  // The first line comes from here and the third from the server.
  expect(vm.project).toEqual({Cat: 'ONE\ntwo\nthree!\n'});
  await store.pushBranch({vm, onAuth});
  expect(server.git('shared.git', 'log', '--format=%s', '--topo-order', 'main')).toContain(
    "Merge branch 'origin/main' into main"
  );
  expect(await store.pullBranch({vm, onAuth})).toMatchObject({kind: 'up-to-date'});
});

it('keeps the project while text that others have pushed has errors, and joins it with what goes on', async () => {
  // The five lines are always the same; anything passed is added after them, with a newline at the
  // end.
  const text = (...changed: string[]): string => ['one', 'two', 'three', 'four', 'five', ...changed, ''].join('\n');
  const read = async (): Promise<string> => new TextDecoder().decode(await workingTree.readWorktreeFile(path));
  const path = 'Cat/main.plinken';
  vm.project = {Cat: text()};
  const {oid} = await commit('mine');
  await store.addRemoteEntry({vm, name: 'origin', url: server.url('errors.git')});
  // Writes straight into the working tree, because the text with the open brace could not come
  // from a project that runs.
  await workingTree.changeWorktreeFiles(
    new Map([
      [path, text('six {')],
      ['Dog/main.plinken', 'wow\n']
    ])
  );
  await commit('theirs');
  await store.pushBranch({vm});
  // Returns main to the commit before the faulty text. The checkout may ask, hence one consent;
  // `mockClear` then forgets the calls, so that the tests below count only their own.
  const goBack = async (): Promise<void> => {
    await git.branch({fs: getFs(), dir: REPO_DIR, ref: 'main', object: oid, force: true, checkout: false});
    asked.mockResolvedValueOnce(true);
    await store.checkoutBranch({vm, ref: 'main'});
    asked.mockClear();
  };
  // Pulling and merging must treat faulty text alike, so both go through the same steps.
  for (const bring of [
    () => store.pullBranch({vm}),
    () => store.applyMerge({vm, ours: 'main', theirs: 'origin/main'})
  ]) {
    await goBack();
    // Set to true first, so that the check below proves that bringing in the text took it back.
    vm._vnCanTrustProject = true;
    await bring();
    expect(asked.mock.calls.map(([, question]) => question)).toEqual([
      expect.stringContaining('stays as it was until they are mended.\nCat/main.plinken:1: Open brace')
    ]);
    // The project keeps its old text, and Dog is held back as well, although Dog has no error.
    expect(vm.project).toEqual({Cat: text()});
    expect(vm._vnCanTrustProject).toBe(false);
    vm.project.Cat = text().replace('one', 'ONE');
    await store.refreshRepository({vm});
    // The working tree holds the faulty line and the edit made since in the project. Writing the
    // project out must not overwrite the former.
    expect(await read()).toBe(text('six {').replace('one', 'ONE'));
    await workingTree.writeWorktreeFile(path, text('six').replace('one', 'ONE'));
    await workingTree.applyPlinkenWorkspace(vm);
    // Once the text is mended, everything arrives together: the sixth line, the edit and Dog.
    expect(vm.project).toEqual({Cat: text('six').replace('one', 'ONE'), Dog: 'wow\n'});
  }

  // Earlier versions open without what cannot be read. That is not lost either.
  await goBack();
  await store.checkoutCommit({vm, oid: await git.resolveRef({fs: getFs(), dir: REPO_DIR, ref: 'origin/main'})});
  // The wording differs from that for a pull: here the version is opened with parts missing,
  // instead of the project staying as it was.
  expect(asked.mock.lastCall![1]).toContain('missing in the project until');
  vm.project = {...vm.project, Cat: vm.project.Cat.replace('one', 'ONE')};
  await store.refreshRepository({vm});
  // The project never held the sixth line, yet an edit elsewhere in the file leaves it in place.
  expect(await read()).toBe(text('six {').replace('one', 'ONE'));
});

it('leaves everything as it was when the server is no help', async () => {
  await store.addRemoteEntry({vm, name: 'origin', url: server.url('cut.git')});
  // Taken before any attempt and compared once at the end, so a trace left by any of them would
  // show.
  const before = await files();
  // Each entry has the attempt, the code it must reject with, and a pattern for the text that the
  // user gets to read.
  const failures: Array<[() => Promise<unknown>, string, RegExp]> = [
    [() => store.pullBranch({vm}), 'NO_UPSTREAM', /Push it once/],
    [() => store.cloneRepository({vm, url: server.url('empty.git')}), 'NOT_PLINKEN', /not a plinken project/],
    [() => store.cloneRepository({vm, url: `${server.url('cut.git')}/none`}), 'NOT_FOUND', /Check the address/],
    [() => store.createBranch({ref: '速度'}), 'INVALID_NAME', /letters from A to Z/],
    [() => store.createBranch({ref: '..'}), 'INVALID_NAME', /letters from A to Z/],
    [() => store.createBranch({ref: 'main'}), 'INVALID_NAME', /branch of this name already/]
  ];
  for (const [attempt, code, text] of failures) {
    const error = (await attempt().catch(thrown => thrown)) as Error;
    expect(error).toMatchObject({code});
    expect(localizeGitError(error.message)).toMatch(text);
  }
  server.mode = 'cut';
  await expect(store.pushBranch({vm})).rejects.toThrow();
  // The push that was cut off has left no branch on the server.
  expect(server.git('cut.git', 'branch')).toBe('');
  expect(await files()).toEqual(before);
  expect(store.getState().repo).toMatchObject({initialized: true, branch: 'main'});
  expect(store.getState().op).toBeNull();
});

it('keeps nothing of a repository that unpacks to more than any project', async () => {
  const url = server.url('hostile.git');
  await store.addRemoteEntry({vm, name: 'origin', url});
  await store.pushBranch({vm});
  const me = ['-c', 'user.name=Mallory', '-c', 'user.email='];
  const message = join(mkdtempSync(join(tmpdir(), 'message-')), 'blanks');
  // Eleven mebibytes of one letter compress to very little, so the size only shows on unpacking.
  // The message goes through a file because it is too long for a command line.
  writeFileSync(message, 'x'.repeat(11 * 2 ** 20));
  // The tree is the same and main is the parent, so nothing but the message sets this commit apart
  // from an ordinary next one.
  const hostile = server.git('hostile.git', ...me, 'commit-tree', 'main^{tree}', '-p', 'main', '-F', message);
  rmSync(dirname(message), {recursive: true});
  server.git('hostile.git', 'update-ref', 'refs/heads/main', hostile);
  // Git's own folder is included here, so that received objects left behind would be noticed.
  const before = await getFs().promises.listFiles(REPO_DIR);
  for (const receive of [store.fetchRemote, store.pullBranch, store.cloneRepository]) {
    await expect(receive({vm, url})).rejects.toThrow('Too large files');
    expect(await getFs().promises.listFiles(REPO_DIR)).toEqual(before);
  }
});

it('lets people go on while a server does not answer, and takes nothing by halves', async () => {
  await store.addRemoteEntry({vm, name: 'origin', url: server.url('slow.git')});
  await store.pushBranch({vm});
  // Random digits compress badly, which gives the transfer some size.
  const lines = Array.from({length: 500}, () => Math.random()).join('\n');
  vm.project.Cat = lines;
  await commit('mine');
  server.mode = 'silent';
  // The rejection is caught at once, as the promise is awaited only much later and would otherwise
  // count as unhandled.
  const push = store.pushBranch({vm}).catch((error: Error) => error);
  await expect.poll(() => store.getState().op?.name).toBe('push');
  vm.project.Cat = 'begun meanwhile\n';
  // This finishes while the push still waits, so the push cannot be holding the lock.
  await commit('meanwhile');
  // The commit was shown while it ran, and the push is shown again now that it is the only one
  // left.
  expect(store.getState().op).toMatchObject({name: 'push', message: 'Pushing main to origin…'});
  // Should the request that is to hang come only now.
  server.mode = 'cut';
  server.hangUp();
  expect(await push).toBeInstanceOf(Error);
  // Both "mine" and "meanwhile" are still missing on the server.
  expect(store.getState()).toMatchObject({op: null, upstream: {ahead: 2, behind: 0}});

  server.mode = 'open';
  await store.pushBranch({vm});
  const bo = ['-c', 'user.name=Bo', '-c', 'user.email='];
  // A commit on top of main that takes its tree from the one before, so pulling it brings back the
  // random lines.
  const theirs = server.git('slow.git', ...bo, 'commit-tree', 'main~1^{tree}', '-p', 'main', '-m', 'theirs');
  server.git('slow.git', 'update-ref', 'refs/heads/main', theirs);
  server.mode = 'cut answer';
  await expect(store.pullBranch({vm})).rejects.toThrow();
  // Had the remote branch been moved by the broken answer, this would say 1 behind.
  expect(await store.refreshTracking()).toMatchObject({ahead: 0, behind: 0});
  server.mode = 'open';
  await store.pullBranch({vm});
  expect(vm.project).toEqual({Cat: lines});
});

it('replaces what a server has when an extension wants that', async () => {
  await store.addRemoteEntry({vm, name: 'origin', url: server.url('forced.git')});
  await store.pushBranch({vm});
  const me = ['-c', 'user.name=Bo', '-c', 'user.email='];
  // Somebody else's commit on the server makes the two histories part, so the plain push further
  // down must fail.
  const theirs = server.git('forced.git', ...me, 'commit-tree', 'main^{tree}', '-p', 'main', '-m', 'theirs');
  server.git('forced.git', 'update-ref', 'refs/heads/main', theirs);
  vm.project = {Cat: 'two\n'};
  await commit('ours');
  // This `push` comes from the git operations directly and not from the store.
  await expect(push({vm})).rejects.toThrow();
  await push({vm, force: true});
  expect(server.git('forced.git', 'log', '--format=%s', '-1')).toBe('ours');
});

it('writes nothing into another repository that has come while a server was asked', async () => {
  const url = server.url('left.git');
  await store.addRemoteEntry({vm, name: 'origin', url});
  await store.pushBranch({vm});
  server.mode = 'token';
  // Plays a user who changes to another project while being asked for credentials. Both calls wait
  // for the lock, so they can finish only if the asking operation has let go of it.
  const leave = async (): Promise<{username: string; password: string}> => {
    await store.deleteRepository();
    await store.initRepository({vm: testVm({Fish: 'another project'})});
    return {username: 'Ann', password: server.token};
  };
  const ask = [store.fetchRemote, store.pushBranch, store.pullBranch, store.cloneRepository];
  for (const operation of ask) {
    // The first round finds the remote already there, while later ones start with the repository
    // that `leave` made and need it added.
    await store.addRemoteEntry({vm, name: 'origin', url}).catch(() => {});
    await expect(operation({vm, url, onAuth: leave})).rejects.toMatchObject({code: 'ABORTED'});
    // No remote branch either: whatever the server sent has not found its way into the new
    // repository.
    expect(await getFs().promises.listFiles(`${REPO_DIR}/.git/refs`)).toEqual(['heads/main']);
    expect(await files()).toEqual(['.gitignore', 'Fish/main.plinken']);
  }
});

it('asks once before a version replaces what is not committed', async () => {
  await store.createBranch({ref: 'idea'});
  vm.project = {Cat: 'two\n'};
  const {oid} = await commit('two');
  vm.project = {Cat: 'begun\n'};
  asked.mockResolvedValue(false);
  const ways = [
    () => store.undoLastCommit({vm}),
    () => store.checkoutBranch({vm, ref: 'idea'}),
    () => store.applyMerge({vm, ours: 'main', theirs: 'idea'})
  ];
  for (const [i, replace] of ways.entries()) {
    await expect(replace()).rejects.toMatchObject({code: 'ABORTED'});
    // The count runs on over the rounds, so each way adds exactly one question.
    expect(asked).toHaveBeenCalledTimes(i + 1);
    expect(asked.mock.lastCall![1]).toContain('in no commit: Cat/main.plinken');
    // A refusal keeps the text that was begun.
    expect(vm.project).toEqual({Cat: 'begun\n'});
  }
  // The window asks before it goes to a commit.
  await store.checkoutCommit({vm, oid});
  expect(asked).toHaveBeenCalledTimes(ways.length);
});

it('asks before commits are lost', async () => {
  await store.createBranch({ref: 'idea'});
  await store.checkoutBranch({vm, ref: 'idea'});
  vm.project = {Idea: 'x\n'};
  await commit('idea');
  await store.checkoutBranch({vm, ref: 'main'});
  asked.mockResolvedValueOnce(false);
  await expect(store.deleteBranch({ref: 'idea'})).rejects.toMatchObject({code: 'ABORTED'});
  expect(asked.mock.calls[0][1]).toContain('idea has a commit');
  // The user gave this up himself, so it is not kept as an error.
  expect(store.getState().error).toBeNull();

  const {pushBranch, addRemoteEntry, cloneRepository} = store;
  await addRemoteEntry({vm, name: 'origin', url: server.url('lost.git')});
  // Pushes main only, so the commit on idea still exists nowhere else.
  await pushBranch({vm});
  asked.mockResolvedValueOnce(false);
  await expect(cloneRepository({vm, url: server.url('lost.git')})).rejects.toMatchObject({code: 'ABORTED'});
  expect(asked.mock.calls[1][1]).toContain('has a commit that is in no file');
  // The refused clone has left both branches.
  expect(await store.listBranches()).toEqual(['idea', 'main']);
  await pushBranch({vm, branch: 'idea'});
  await cloneRepository({vm, url: server.url('lost.git')});
  // With idea pushed too, every commit is on the server, and the clone just made needed no
  // question.
  expect(asked).toHaveBeenCalledTimes(2);

  // Nobody knows what a remote has that is gone.
  await store.removeRemoteEntry({vm, name: 'origin'});
  expect(store.getState().upstream.remote).toBeNull();
  // No answer is queued any more, so the question that comes now counts as refused.
  await expect(cloneRepository({vm, url: server.url('lost.git')})).rejects.toMatchObject({code: 'ABORTED'});
  expect(asked).toHaveBeenCalledTimes(3);
});
