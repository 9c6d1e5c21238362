import {expect, it, vi} from 'vitest';
import {EventEmitter} from '../../common/event-emitter';
import {ArchiveStream} from '../../vm/operations/files';
import {createGuiStore} from '../testing/gui-store';
import {createSaveOperations} from './save-to-file';

vi.stubGlobal('indexedDB', {databases: async () => []});

it('later saves go into the same file, but not those of a project that is opened while one begins', async () => {
  const written: string[] = [];
  const file = {
    name: 'Maze.sb3',
    createWritable: async () => ({
      write: async (data: Uint8Array) => written.push(new TextDecoder().decode(data)),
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
  expect([await saveToLastFile!(), written]).toEqual([false, ['maze']]);
});
