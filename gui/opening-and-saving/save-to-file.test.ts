/*
 * Runs saves against file handles and a `vm` made up here, with `written` collecting each text
 * that reaches a file. The first test goes through the operations of `createSaveOperations`, where
 * the project can change between the steps of a save. The second calls `writeProject` directly, to
 * see which of several waiting saves get written and in what order.
 */
import {expect, it, vi} from 'vitest';
import {EventEmitter} from '../../common/event-emitter';
import {ArchiveStream} from '../../vm/operations/files';
import type {ProjectFile} from '../base/project-file';
import {createGuiStore} from '../testing/gui-store';
import type {VM} from '../../vm/virtual-machine';
import {createSaveOperations} from './save-to-file';
import {writeProject} from './write-file';

vi.stubGlobal('indexedDB', {databases: async () => []});

it('later saves go into the same file, but not those of a project that is opened while one begins', async () => {
  const written: string[] = [];
  const file = {
    name: 'Maze.sb3',
    createWritable: async () => ({
      write: async (data: Uint8Array) => written.push(new TextDecoder().decode(data)),
      // Raises `number` but leaves `project` at 1, so the save still belongs to the shown project
      // and answers true.
      close: async () => {
        // Text that is applied meanwhile.
        vm.lastLoad.number++;
      },
      abort: async () => {}
    })
  };
  const vm = Object.assign(new EventEmitter(), {
    lastLoad: {number: 1, project: 1},
    project: 'maze',
    async prepareSave() {},
    async whenEncoded() {},
    saveProjectSb3Stream() {
      const {project} = vm;
      return new ArchiveStream(async take => take(new TextEncoder().encode(project)));
    }
  });
  const store = createGuiStore(vm);
  const {saveAsNew, saveToLastFile} = createSaveOperations(store, {showSaveFilePicker: async () => file}).file;
  expect([await saveAsNew!(), written]).toEqual([true, ['maze']]);
  expect(store.getState().scratchGui.zp.fileHandle).toBe(file);

  // The text of a large project takes seconds, in which a small one opens.
  vm.prepareSave = async () => {
    vm.project = 'new project';
    vm.lastLoad = {number: 9, project: 9};
  };
  // `project` went from 1 to 9 during `prepareSave`, so the save ends before a writable is
  // created: the file keeps 'maze'.
  expect([await saveToLastFile!(), written]).toEqual([false, ['maze']]);
});

it('of the saves that wait for another one, only the last is written, and before a new one into the same file', async () => {
  const written: string[] = [];
  // In the application, all who write into a file take turns.
  let last = Promise.resolve();
  const choose = (): ProjectFile => ({
    name: 'Maze.sb3',
    async createWritable() {
      const before = last;
      let end = (): void => {};
      last = new Promise(resolve => (end = resolve));
      return {
        async write(data) {
          await before;
          written.push(new TextDecoder().decode(data as Uint8Array));
        },
        async close() {
          await new Promise(resolve => setTimeout(resolve, 5));
          end();
        },
        async abort() {}
      };
    }
  });
  // Two handle objects for one file: they share `last`, yet are not the same object.
  const [file, chosenAgain] = [choose(), choose()];
  const save = (text: string, into = file): Promise<void> => {
    const archive = new ArchiveStream(async take => take(new TextEncoder().encode(text)));
    return writeProject({saveProjectSb3Stream: () => archive} as VM, into);
  };
  const first = save('1');
  await vi.waitFor(() => expect(written).toEqual(['1']));
  // '1' is written but takes 5 ms to close, so 2, 3 and 4 wait together and 4 replaces the other
  // two. 5 comes through the other handle and is not merged with them.
  await Promise.all([first, save('2'), save('3'), save('4'), save('5', chosenAgain)]);
  expect(written).toEqual(['1', '4', '5']);
  // With nothing left waiting, a further save is written as usual.
  await save('6');
  expect(written).toEqual(['1', '4', '5', '6']);
});
