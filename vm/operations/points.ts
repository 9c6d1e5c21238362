/*
 * Lists the operations that others may add to and makes a `NamedPoint` of each for one VM. The
 * functions take the VM first; `createPoints` fills it in, so that callers pass only the rest, as
 * in `vm.points.addSound.run(source, targetId)`. The types follow from the list, so a new entry is
 * a typed point without further work.
 */
import {NamedPoint} from '../../common/named-point';
import type {DrawableTarget} from '../../project/drawable-target';
import type {Restore, VM} from '../virtual-machine';
import {
  changeMonitor,
  editMonitor,
  editScript,
  removeExtensions,
  setVariableValue,
  shareBlocks,
  updateGlobalProcedure
} from './blocks';
import * as media from './media';
import * as projects from './project';
import {replayScripts} from './replay';
import * as targets from './targets';

/** What others may add to: see `NamedPoint`. */
const operations = {
  // The project and its files
  loadProject: projects.loadProject,
  readProject: projects.readProject,
  loadExtensions: projects.loadExtensions,
  writeProject: projects.writeProject,
  packProject: projects.packProject,
  storeProjectOptions: (vm: VM, extra?: Record<string, unknown> | null): void => vm.runtime.storeProjectOptions(extra),
  // Edits
  addSprite: projects.addSprite,
  duplicateSprite: targets.duplicateSprite,
  /** Null when nothing was deleted. */
  deleteSprite: (vm: VM, targetId: string): Restore | null => targets.deleteSprite(vm, targetId),
  renameSprite: targets.renameSprite,
  pickTarget: targets.pickTarget,
  selectDragged: targets.setEditingTarget,
  reorderTarget: targets.reorderTarget,
  bringToFront: targets.bringToFront,
  // The caller brings the work along, so the VM is not used. Running it as a point is what lets
  // others add to it.
  putBackSprite: (_: VM, restored: DrawableTarget, putBack: (restored: DrawableTarget) => void): void =>
    putBack(restored),
  editScript,
  editMonitor,
  changeMonitor,
  replayScripts,
  shareBlocks,
  updateGlobalProcedure,
  /** By the user, not by a script. */
  setVariableValue,
  removeExtensions,
  addCostume: media.addCostume,
  duplicateCostume: media.duplicateCostume,
  deleteCostume: media.deleteCostume,
  renameCostume: media.renameCostume,
  reorderCostume: media.reorderCostume,
  selectCostume: media.selectCostume,
  updateSvg: media.updateSvg,
  updateBitmap: media.updateBitmap,
  addSound: media.addSound,
  duplicateSound: media.duplicateSound,
  deleteSound: media.deleteSound,
  renameSound: media.renameSound,
  reorderSound: media.reorderSound,
  updateSoundBuffer: media.updateSoundBuffer
} satisfies Record<string, (vm: VM, ...args: any[]) => unknown>;

type Operations = typeof operations;
/**
 * Takes the leading `vm` off a signature: `(vm, index, name, targetId?) => void` becomes `(index,
 * name, targetId?) => void`.
 */
type Asked<F> = F extends (vm: VM, ...args: infer Args) => infer Result ? (...args: Args) => Result : never;
export type VmPoints = {readonly [Name in keyof Operations]: NamedPoint<Asked<Operations[Name]>>};

export function createPoints(vm: VM): VmPoints {
  // Reads `vm.runtime` only when called, so the runtime need not be there yet when the points are
  // made.
  const keep = (): ((f: () => void) => void) => vm.runtime.keepChangeSource();
  // `Object.fromEntries` forgets which name has which signature, hence the cast. It holds because
  // the names come from `operations` itself, as those of `VmPoints` do.
  return Object.fromEntries(
    Object.entries(operations).map(([name, run]) => [
      name,
      new NamedPoint((...args: any[]) => (run as (...all: any[]) => unknown)(vm, ...args), keep)
    ])
  ) as VmPoints;
}
