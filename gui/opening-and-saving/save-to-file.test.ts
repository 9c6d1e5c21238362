import {expect, it, vi} from 'vitest';
import {EventEmitter} from '../../common/event-emitter';
import {ArchiveStream} from '../../vm/operations/files';
import {guiInitialState} from '../reducers/root-reducer';
import {createGuiStore} from '../testing/gui-store';
import {createSaveOperations} from './save-to-file';

vi.stubGlobal('indexedDB', {databases: async () => []});

it('a project that is opened while a save begins does not go into the file of the one before', async () => {
  const written: string[] = [];
  const file = {
    name: 'Maze.sb3',
    createWritable: async () => ({
      write: async (data: Uint8Array) => written.push(new TextDecoder().decode(data)),
      close: async () => {},
      abort: async () => {}
    })
  };
  const vm = Object.assign(new EventEmitter(), {
    lastLoad: {number: 1},
    project: 'maze',
    async prepareSave() {},
    async whenEncoded() {},
    saveProjectSb3Stream() {
      const {project} = vm;
      return new ArchiveStream(async take => take(new TextEncoder().encode(project)));
    }
  });
  const store = createGuiStore(vm, {zp: {...guiInitialState.zp, fileHandle: file}});
  const {saveToLastFile} = createSaveOperations(store, {showSaveFilePicker: async () => file}).file;
  expect([await saveToLastFile!(), written]).toEqual([true, ['maze']]);

  // The text of a large project takes seconds, in which a small one opens.
  vm.prepareSave = async () => {
    vm.project = 'new project';
    vm.lastLoad = {number: 2};
  };
  expect([await saveToLastFile!(), written]).toEqual([false, ['maze']]);
});
