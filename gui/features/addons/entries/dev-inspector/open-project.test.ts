/*
 * Loads a project with one drawn picture, opens its own JSON through `openProject` and checks the
 * result. The JSON names pictures without holding them, so equal assets show that the files were
 * handed over separately.
 */
import {expect, it} from 'vitest';
import {defaultProject} from '../../../../../storage/default-project';
import {VM} from '../../../../../vm/virtual-machine';
import {GuiStorage} from '../../../../../storage/gui-storage';
import {hasWorkToLose} from '../../../../opening-and-saving/load-project';
import {createGuiStore} from '../../../../testing/gui-store';
import {openProject} from './open-project';

it('a project that was edited as JSON keeps its pictures, and is not taken for saved', async () => {
  const vm = new VM();
  vm.attachStorage(new GuiStorage());
  const project = defaultProject();
  const assetId = '0123456789abcdef0123456789abcdef';
  Object.assign(project.targets[0].costumes[0], {assetId, md5ext: `${assetId}.svg`});
  const drawn = new TextEncoder().encode('<svg xmlns="http://www.w3.org/2000/svg"/>');
  await vm.loadProject(project, {files: {[`${assetId}.svg`]: drawn}});
  const files = vm.serializeAssets();
  expect(files).toMatchObject([{fileContent: drawn}]);

  const store = createGuiStore(vm);
  await openProject(store, JSON.parse(vm.toJSON()));
  // The first load, plus the one by `openProject`.
  expect(vm.lastLoad.number).toBe(2);
  expect(vm.serializeAssets()).toEqual(files);
  // Lets work that is already queued finish before the state is read.
  await new Promise(resolve => setTimeout(resolve));
  expect(hasWorkToLose(store.getState())).toBe(true);
});
