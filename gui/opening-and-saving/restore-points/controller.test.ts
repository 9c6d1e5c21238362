/*
 * Runs the controller on stubbed storage and a bare emitter in place of the VM, to show that a
 * project swap halfway through keeps a point from being stored.
 */
import {expect, it, vi} from 'vitest';
import {EventEmitter} from '../../../common/event-emitter';
import {restorePointAPI} from '../../../storage/restore-point-api';
import {createGuiStore} from '../../testing/gui-store';
import {RestorePointController} from './controller';

it('a project that is opened while a point is being made does not get into it', async () => {
  const make = vi.spyOn(restorePointAPI, 'createRestorePoint').mockResolvedValue();
  vi.spyOn(restorePointAPI, 'removeExtraneousRestorePoints').mockResolvedValue();
  const vm = Object.assign(new EventEmitter(), {
    lastLoad: {number: 1},
    async prepareSave() {},
    async whenEncoded() {}
  });
  const store = createGuiStore(vm);
  const alerts = () => store.getState().scratchGui.alerts.alertsList.map(({alertId}) => alertId);
  const controller = new RestorePointController();
  controller.start(store);
  await controller.create(restorePointAPI.TYPE_MANUAL);
  expect(make).toHaveBeenCalledTimes(1);
  expect(alerts()).toEqual(['zpRestorePointSuccess']);

  // The load number goes from 1 to 2 after create has noted 1 and before it stores anything.
  vm.prepareSave = async () => {
    vm.lastLoad = {number: 2};
  };
  await controller.create(restorePointAPI.TYPE_MANUAL);
  // Still the one call of the first run.
  expect(make).toHaveBeenCalledTimes(1);
  // The notice of work in progress is gone too, without a success in its place.
  expect(alerts()).toEqual([]);
});
