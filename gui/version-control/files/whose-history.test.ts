/*
 * Plays through openings, savings and answers to check which project the editor's repository is
 * taken to belong to. Git, the dialog, the desktop bridge and the page's state are mocked; `open`
 * changes that state as a load would, and the tested functions read it. Each test has its own file
 * system, but `missing`, `sprite`, the dialog's calls and the module's memory carry on, so the
 * order of steps counts.
 */
import {expect, it, vi} from 'vitest';
import {showConfirm} from '../../dialogs/simple-dialogs';
import {setPageStore} from '../../lib/page-store';
import {MemoryFileStore} from '../testing/memory-file-store';
import {FileSystem} from './file-system';
import {askWhose, isOthersHistory, isOwnHistory, mayBelong, noteFile, noteHistory, rateAsOwn} from './whose-history';

vi.mock('../../dialogs/simple-dialogs', () => ({showConfirm: vi.fn()}));
vi.mock('isomorphic-git', () => ({
  // A single commit, whatever depth is asked for: it counts as the editor's own first one.
  log: async () => [{commit: {message: 'A fish\n\nand more', author: {timestamp: 0}}}],
  readTree: async () => ({tree: [{path: 'Fin'}]}),
  readBlob: async () => ({blob: new TextEncoder().encode('sprite "Fin";\n')})
}));
const asked = vi.mocked(showConfirm);

const missing = new Set<string>();
vi.stubGlobal('document', {documentElement: {lang: 'en'}});
vi.stubGlobal('window', {
  EditorPreload: {
    markFile: async (id: string) => `mark of ${id}`,
    isMarkedFileThere: async (mark: string) => !missing.has(mark)
  }
});

/**
 * The same name as in the commit, so the open project and the history have a sprite in common.
 */
let sprite = 'Fin';
const scratchGui = {
  vm: {
    lastLoad: {project: 0, cause: ''},
    runtime: {targets: [{isOriginal: true, isStage: false, getName: () => sprite}]}
  },
  zp: {fileHandle: null as unknown},
  projectTitle: ''
};
setPageStore({getState: () => ({scratchGui})} as unknown as Parameters<typeof setPageStore>[0]);

const file = (name: string) => ({id: name, name, createWritable: vi.fn()});
function open(name: string | null, title = name ?? 'Project', cause = 'file'): void {
  scratchGui.zp.fileHandle = name && file(name);
  scratchGui.projectTitle = title;
  const {lastLoad} = scratchGui.vm;
  // The new number makes the module forget what it knew of the project before.
  scratchGui.vm.lastLoad = {project: lastLoad.project + 1, cause};
}

it('keeps a history to the projects that it belongs to', async () => {
  const files = new FileSystem(new MemoryFileStore());
  open('Fish.sb3');
  await noteHistory(files);
  open('Crab.sb3');
  expect(await isOwnHistory(files)).toBe(false);
  // The first commit comes by itself: nobody has to hear of it.
  expect(await isOthersHistory(files)).toBe(false);
  expect(await rateAsOwn(files)).toBe(0);
  // The crab is saved over the fish.
  await noteFile(files, file('Fish.sb3'), file('Crab.sb3'));
  open('Fish.sb3');
  // The crab had no relation to pass on, so `noteFile` deleted the fish's entry.
  expect(await rateAsOwn(files)).toBe(0);

  await noteHistory(files);
  expect(await isOwnHistory(files)).toBe(true);
  open('Fish.sb3');
  await noteFile(files, file('Copy.sb3'), file('Fish.sb3'));
  open('Copy.sb3');
  // The copy has taken over the relation of the former file, which was noted as `history`.
  expect(await isOwnHistory(files)).toBe(true);
  expect(asked).not.toHaveBeenCalled();
});

it('asks once where nobody knows whose it is', async () => {
  const files = new FileSystem(new MemoryFileStore());
  open(null);
  // A project without a file has no mark, so nothing is written and the crab finds no owner.
  await noteHistory(files);
  asked.mockResolvedValueOnce(false);
  open('Crab.sb3');
  expect(await isOwnHistory(files)).toBe(false);
  expect(asked.mock.lastCall![1]).toContain('“A fish”');
  open('Crab.sb3');
  // Answered from the noted `none`, without a second question.
  expect(await isOwnHistory(files)).toBe(false);
  expect(asked).toHaveBeenCalledTimes(1);
  // Who opens version control to look for it may have pressed the wrong button.
  expect([await mayBelong(files), await mayBelong(files, true)]).toEqual([false, true]);
  sprite = 'Claw';
  expect(await mayBelong(files, true)).toBe(false);
  sprite = 'Fin';
  // All new projects together are asked once, and none that is only saved.
  asked.mockResolvedValueOnce(false);
  open(null);
  expect([await mayBelong(files), await mayBelong(files, true)]).toEqual([false, true]);
  await askWhose(files);
  open(null);
  // For new projects a noted no holds even when the history is sought.
  expect(await mayBelong(files, true)).toBe(false);
  open(null, 'Project', 'restore point');
  expect(await mayBelong(files)).toBe(true);
  open('Fish.sb3');
  asked.mockResolvedValueOnce(true);
  // The yes makes the fish an owner, on which the following steps rest.
  expect(await isOwnHistory(files)).toBe(true);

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
  // This title does not name the owner's file.
  expect(await mayBelong(files)).toBe(false);
  open(null, 'Fish');
  expect(await mayBelong(files)).toBe(false);
});
