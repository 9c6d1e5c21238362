/*
 * Checks to which project a repository is said to belong while projects are opened, saved,
 * committed and restored one after another. `open` moves one shared fake page store from project
 * to project, and each test keeps its notes in fresh in-memory file stores. Git, the dialog and
 * the desktop bridge are stubbed, so the answers hang on file marks, titles, load causes and a
 * sprite's name.
 */
import {beforeEach, expect, it, onTestFinished, vi} from 'vitest';
import {showConfirm} from '../../../base/dialogs/simple-dialogs';
import {openProject} from '../../../base/open-project';
import {setPageStore} from '../../../base/page-store';
import {MemoryFileStore} from '../testing/memory-file-store';
import {FileSystem} from './file-system';
import {
  askWhose,
  forgetKnown,
  isOthersHistory,
  isOwner,
  isOwnerOrAsk,
  mayBelong,
  noteFile,
  noteHistory,
  noteTree,
  rateAsOwn
} from './whose-history';

vi.mock('../../../base/dialogs/simple-dialogs', () => ({showConfirm: vi.fn()}));
vi.mock('isomorphic-git', () => ({
  // `commits` is read when `log` runs, not when the mock is set up, so it can be declared further
  // down. The depth is ignored: two commits come back even for 1, and two satisfy `hasCommits`,
  // which wants more than one.
  log: async () => Array(commits).fill({commit: {message: 'A fish\n\nand more', author: {timestamp: 0}}}),
  readTree: async () => ({tree: [{path: 'Fin'}]}),
  readBlob: async () => ({blob: new TextEncoder().encode('sprite "Fin";\n')})
}));
const asked = vi.mocked(showConfirm);
let commits = 2;

beforeEach(() => {
  asked.mockReset();
});

const missing = new Set<string>();
vi.stubGlobal('document', {documentElement: {lang: 'en'}});
vi.stubGlobal('window', {
  EditorPreload: {
    markFile: async (id: string) => `mark of ${id}`,
    // A file counts as there until a test adds its mark to `missing`.
    isMarkedFileThere: async (mark: string) => !missing.has(mark)
  }
});

let sprite = 'Fin';
const scratchGui = {
  vm: {
    lastLoad: {project: 0, projectCause: ''},
    runtime: {targets: [{isOriginal: true, isStage: false, getName: () => sprite}]}
  },
  zp: {fileHandle: null as unknown},
  projectTitle: ''
};
setPageStore({getState: () => ({scratchGui})} as unknown as Parameters<typeof setPageStore>[0]);

/**
 * The id is the name, so two objects made for "Fish.sb3" get the same mark and count as one file.
 */
const file = (name: string) => ({id: name, name, createWritable: vi.fn()});
function open(name: string | null, title = name ?? 'Project', projectCause = 'file'): void {
  scratchGui.zp.fileHandle = name && file(name);
  scratchGui.projectTitle = title;
  const {lastLoad} = scratchGui.vm;
  // The count goes up even when the same name is opened again, so that a reopened project has to
  // be recognised by its file's mark.
  scratchGui.vm.lastLoad = {project: lastLoad.project + 1, projectCause};
}

it('keeps a history to the projects that it belongs to', async () => {
  const files = new FileSystem(new MemoryFileStore());
  open('Fish.sb3');
  await noteHistory(files);
  open('Crab.sb3');
  // False without a question: the fish owns the history and its file is still there, so
  // `mayBelong` already refuses.
  expect(await isOwnerOrAsk(files)).toBe(false);
  expect(await isOthersHistory(files)).toBe(true);
  expect(await rateAsOwn(files)).toBe(0);
  // The crab is saved over the fish.
  await noteFile(files, file('Fish.sb3'), openProject());
  open('Fish.sb3');
  // Nobody knew whether the crab had the history, so `noteFile` deleted the fish's note instead of
  // passing it on.
  expect(await rateAsOwn(files)).toBe(0);

  await noteHistory(files);
  expect(await isOwner(files)).toBe(true);
  open('Fish.sb3');
  await noteFile(files, file('Copy.sb3'), openProject());
  open('Copy.sb3');
  expect(await isOwner(files)).toBe(true);
  expect(asked).not.toHaveBeenCalled();
});

it('does not mistake a project for the one that was opened while it was saved or committed', async () => {
  const [fishes, crabs] = [new FileSystem(new MemoryFileStore()), new FileSystem(new MemoryFileStore())];
  open(null);
  const fish = openProject();
  open('Crab.sb3');
  // The fish has no file and so no mark: only the page's memory learns of this. The next line
  // gives it a file, and with that a lasting note.
  await noteHistory(fishes, fish);
  await noteFile(fishes, file('Fish.sb3'), fish);
  expect(await isOwner(fishes)).toBeUndefined();
  open('Fish.sb3');
  expect(await isOwner(fishes)).toBe(true);

  // The crab has its own.
  open('Crab.sb3');
  // What the page remembers is not kept per repository. Without this, the fish would still count
  // as an owner, and saving it below would note "Fish.sb3" for the crab's history.
  forgetKnown();
  await noteHistory(crabs);
  await noteFile(crabs, file('Fish.sb3'), fish);
  open('Fish.sb3');
  expect(await isOwner(crabs)).toBeUndefined();
  asked.mockImplementationOnce(async () => {
    open('Squid.sb3');
    return true;
  });
  // The yes was meant for a project that is no longer open, so it is dropped and the squid gets no
  // note.
  expect(await askWhose(crabs)).toBe(false);
  expect(await isOwner(crabs)).toBeUndefined();
});

it('finds the history that was noted last, whatever else was done beside the others', async () => {
  const [first, second] = [new FileSystem(new MemoryFileStore()), new FileSystem(new MemoryFileStore())];
  // Notes carry `Date.now()`. With a clock that stands still between steps, the three notes are
  // exactly one millisecond apart.
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  open('Fish.sb3');
  await noteHistory(first);
  vi.advanceTimersByTime(1);
  await noteHistory(second);
  vi.advanceTimersByTime(1);
  open('Crab.sb3');
  await noteHistory(first);
  await noteTree(first, openProject());
  open('Fish.sb3');
  // For the fish, the first history was noted at 0 and the second at 1. The crab's note at 2 and
  // the tree's mark lie in the first one but do not raise the fish's rating.
  expect(await rateAsOwn(second)).toBeGreaterThan(await rateAsOwn(first));
});

it('asks once where nobody knows whose it is', async () => {
  const files = new FileSystem(new MemoryFileStore());
  open(null);
  await noteHistory(files);
  asked.mockResolvedValueOnce(false);
  open('Crab.sb3');
  expect(await isOwnerOrAsk(files)).toBe(false);
  expect(asked.mock.lastCall![1]).toContain('“A fish”');
  open('Crab.sb3');
  expect(await isOwnerOrAsk(files)).toBe(false);
  expect(asked).toHaveBeenCalledTimes(1);
  // Who opens version control to look for it may have pressed the wrong button.
  expect([await mayBelong(files), await mayBelong(files, true)]).toEqual([false, true]);
  // The only sprite in the commit is "Fin", so now no name is shared and even a sought history is
  // refused.
  sprite = 'Claw';
  expect(await mayBelong(files, true)).toBe(false);
  sprite = 'Fin';
  // All new projects together are asked once, and none that is only saved.
  asked.mockResolvedValueOnce(false);
  open(null);
  expect([await mayBelong(files), await mayBelong(files, true)]).toEqual([false, true]);
  // Without a file, the no is noted under the title, as "/Project". The save that follows carries
  // it over to the mark of "New.sb3".
  await askWhose(files);
  await noteFile(files, file('New.sb3'), openProject());
  open('New.sb3');
  expect(await isOwner(files)).toBe(false);
  open(null);
  expect(await mayBelong(files, true)).toBe(false);
  // A restored project has neither a file's mark nor one of its title, so the no given for
  // "/Project" does not apply to it.
  open(null, 'Project', 'restore point');
  expect(await mayBelong(files)).toBe(true);
  open('Fish.sb3');
  asked.mockResolvedValueOnce(true);
  expect(await isOwnerOrAsk(files)).toBe(true);

  // Other projects are asked about it only once its file has gone, and what a restore point holds by its name.
  open('Squid.sb3');
  expect(await mayBelong(files)).toBe(false);
  missing.add('mark of Fish.sb3');
  expect(await mayBelong(files)).toBe(true);
  for (const title of ['Fish', 'After text was saved']) {
    open(null, title, 'restore point');
    expect(await mayBelong(files)).toBe(true);
  }
  open(null, 'Project', 'restore point');
  // The fish's file is still missing, but without a mark only names count, and "Project" does not
  // match "Fish.sb3".
  expect(await mayBelong(files)).toBe(false);
  open(null, 'Fish');
  expect(await mayBelong(files)).toBe(false);
});
