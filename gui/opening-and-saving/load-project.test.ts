/*
 * Checks what replaceProject keeps of the shown project, with a small imitation of the virtual
 * machine and a store from the testing helpers. The imitation counts its loads, since the number
 * of the last one tells whether a restore point still matches it. The restore point calls are
 * mocked.
 */
import {expect, it, vi} from 'vitest';
import {EventEmitter} from '../../common/event-emitter';
import {restorePointAPI} from '../../storage/restore-point-api';
import {createGuiStore} from '../testing/gui-store';
import {hasWorkToLose, replaceProject} from './load-project';
import {restorePoints} from './restore-points/controller';

/** A page that shows a changed project, which `prepareSave` holds up. */
function showChanged() {
  let isPrepared = (): void => {};
  const vm = Object.assign(new EventEmitter(), {
    lastLoad: {number: 1},
    project: 'changed',
    runtime: {precompile() {}},
    // Stays pending until goOn, so that the second project is asked for while the first is still
    // being kept.
    prepareSave: () => new Promise<void>(resolve => (isPrepared = resolve)),
    async whenEncoded() {},
    quit() {},
    async loadProject(project: string) {
      vm.lastLoad = {number: vm.lastLoad.number + 1};
      vm.project = project;
    }
  });
  const store = createGuiStore(vm, {projectChanged: true});
  return {vm, store, goOn: () => isPrepared()};
}

it('what is not saved is kept, also when two projects are opened one right after the other', async () => {
  const kept: string[] = [];
  vi.spyOn(restorePointAPI, 'writeSafetyRestorePoint').mockResolvedValue();
  vi.spyOn(restorePointAPI, 'captureSafetyRestorePoint').mockImplementation(async () => {
    kept.push(vm.project);
    return null;
  });
  const {vm, store, goOn} = showChanged();
  const open = (project: string) => replaceProject(store, async load => ((await load(project)) ? {} : null));
  const both = Promise.all([open('first'), open('second')]);
  await new Promise(resolve => setTimeout(resolve, 20));
  goOn();
  // The first is overtaken and answers false, yet what it kept is 'changed', captured before
  // 'second' was loaded.
  expect(await both).toEqual([false, true]);
  expect([kept, vm.project]).toEqual([['changed'], 'second']);
});

it('a restored project can be lost as soon as restore points are deleted', async () => {
  vi.spyOn(restorePointAPI, 'deleteRestorePoint').mockResolvedValue();
  vi.spyOn(restorePointAPI, 'getAllRestorePoints').mockResolvedValue({totalSize: 0, restorePoints: []});
  const {store} = showChanged();
  await replaceProject(store, async load => ((await load('restored')) ? {isUnsaved: true} : null), {isKept: true});
  // finishLoading notes the number of the load, here 2, in a timer; this later timer lets that run
  // first.
  await new Promise(resolve => setTimeout(resolve));
  expect(hasWorkToLose(store.getState())).toBe(false);
  await restorePoints.remove(1);
  expect(hasWorkToLose(store.getState())).toBe(true);
});
