import {clamp} from '../../common/numbers';
import type {DrawableTarget, SpriteInfo} from '../../project/drawable-target';
import type {Variable} from '../../project/variable';
import type {Restore, VM} from '../virtual-machine';
import {whenEncoded} from './drawn-pictures';
import {spriteSnapshot} from './files';
import {originalsOf} from './originals';
import {freeSpriteName, isReservedName} from './sprite-names';
import {noteSurroundings} from './surroundings';
import {restoreVariables} from './variables';

export function announceTargets(vm: VM, isChange = true): void {
  vm.emit('targetsUpdate', {
    source: vm.changeSource,
    targetList: originalsOf(vm.runtime).map(target => target.toJSON()),
    editingTarget: vm.editingTarget?.id ?? null
  });
  if (isChange) vm.runtime.emitProjectChanged();
}

/** The edited target's scripts, variables, comments and frames for the code area. */
export function announceWorkspace(vm: VM): void {
  const target = vm.editingTarget;
  if (!target) return;
  restoreVariables(vm.runtime, target);
  const stage = vm.runtime.getTargetForStage();
  // All is read when the code area asks for it: first that tells of its last edits.
  const wrap = (content: string): string => `<xml xmlns="http://www.w3.org/1999/xhtml">${content}</xml>`;
  const readVariables = (): [global: Variable[], local: Variable[]] => {
    // One that blocks here use may have been deleted with those last edits.
    if (vm.runtime.hasDeletedVariables) restoreVariables(vm.runtime, target);
    return [Object.values(stage?.variables ?? {}), target.isStage ? [] : Object.values(target.variables)];
  };
  const writeHeader = (): string => {
    const free = Object.values(target.comments).filter(({blockId}) => blockId === null);
    return [...free, ...Object.values(target.frames)].map(item => item.toXML()).join('');
  };
  vm.emit('workspaceUpdate', {
    /** Large workspaces load from the header and the records instead. */
    get xml() {
      const [global, local] = readVariables();
      const variables = [...global.map(v => v.toXML(false)), ...local.map(v => v.toXML(true))].join('');
      return wrap(`<variables>${variables}</variables>${writeHeader()}${target.blocks.toXML(target.comments)}`);
    },
    get headerXml() {
      return wrap(writeHeader());
    },
    blocks: {
      blocks: target.blocks._blocks,
      scripts: target.blocks._scripts,
      comments: target.comments,
      get variables() {
        return readVariables();
      }
    }
  });
}

/** Makes the target the one being edited. */
export function editTarget(vm: VM, target: DrawableTarget | null): void {
  vm.editingTarget = target;
  announceTargets(vm, false);
  announceWorkspace(vm);
  // Tells which of its scripts glow, when the code area has them.
  vm.runtime.setEditingTarget(target);
}

export function setEditingTarget(vm: VM, targetId: string): void {
  if (targetId === vm.editingTarget?.id) return;
  const target = vm.runtime.getTargetById(targetId);
  if (target) editTarget(vm, target);
}

export async function duplicateSprite(vm: VM, targetId: string): Promise<DrawableTarget> {
  const {runtime} = vm;
  const target = findSprite(vm, targetId);
  const {number} = vm.lastLoad;
  const apply = runtime.keepChangeSource();
  await whenEncoded();
  const copy = await target.duplicate();
  demandProject(vm, number, [copy]);
  apply(() => {
    // Another copy may have taken the name meanwhile.
    copy.sprite.name = freeSpriteName(runtime, copy.getName(), copy.sprite);
    runtime.addTarget(copy);
    copy.goBehindOther(target);
    editTarget(vm, copy);
    runtime.emitProjectChanged();
  });
  return copy;
}

/** Gives up sprites that were begun for the load of this number, when another project is open by now. */
export function demandProject(vm: VM, number: number, made: readonly DrawableTarget[]): void {
  if (vm.lastLoad.number === number) return;
  for (const target of made) target.dispose();
  throw new Error('Another project was opened meanwhile');
}

/** Answers how to put the sprite back. */
export function deleteSprite(vm: VM, targetId: string): Restore {
  const {runtime} = vm;
  const target = findSprite(vm, targetId);
  const snapshot = spriteSnapshot(runtime, target.id);
  const place = runtime.targets.indexOf(target);
  const putBack = noteSurroundings(vm, target);
  target.deleteMonitors();
  const {x, y} = target;
  const wasEdited = target.sprite.clones.includes(vm.editingTarget!);
  for (const instance of target.sprite.clones.toReversed()) runtime.disposeTarget(instance);
  if (wasEdited)
    editTarget(
      vm,
      runtime.targets.filter(other => other.isOriginal)[place] ??
        runtime.targets.findLast(other => other.isOriginal) ??
        null
    );
  announceTargets(vm);
  // Through the object: to bring a sprite back is an edit like adding one.
  return async () => {
    await vm.addSprite(snapshot);
    const restored = vm.editingTarget!;
    // Whoever places new sprites has moved it. It may have been parked where no script can send it.
    Object.assign(restored, {x, y});
    restored.updateAllDrawableProperties();
    vm.points.putBackSprite.run(restored, putBack);
    announceTargets(vm);
  };
}

export function renameSprite(vm: VM, targetId: string, name: string): void {
  const {runtime} = vm;
  const target = findSprite(vm, targetId);
  const {sprite} = target;
  const oldName = sprite.name;
  if (!name || name === oldName || isReservedName(name)) return;
  sprite.name = freeSpriteName(runtime, name, sprite);
  runtime.formerSprites.set(oldName, sprite);
  runtime.invalidateTargetCaches();
  for (const other of runtime.targets)
    if (other.isOriginal) other.blocks.updateAssetName(oldName, sprite.name, 'sprite');
  for (const {id, targetId: owner} of runtime.getMonitorState().values()) {
    if (owner === target.id) runtime.requestUpdateMonitor({id, spriteName: sprite.name});
  }
  announceTargets(vm);
}

/** Places are those in `originalsOf`, where the stage stays first. */
export function reorderTarget(vm: VM, from: number, to: number): boolean {
  const {targets} = vm.runtime;
  const originals = originalsOf(vm.runtime);
  const source = clamp(from, 0, originals.length - 1);
  const goal = clamp(to, 1, originals.length - 1);
  if (source === goal || originals[source]?.isStage) return false;
  const [moved] = originals.splice(source, 1);
  originals.splice(goal, 0, moved);
  vm.runtime.targets = [...originals, ...targets.filter(target => !target.isOriginal)];
  announceTargets(vm);
  return true;
}

/** In front of all other sprites on the stage. */
export function bringToFront({runtime}: VM, targetId: string): void {
  const target = runtime.getTargetById(targetId);
  if (!target) return;
  const layer = target.getLayerOrder();
  target.goToFront();
  if (target.getLayerOrder() !== layer) runtime.emitProjectChanged();
}

export function postSpriteInfo(vm: VM, info: SpriteInfo, targetId?: string): void {
  const target = targetId ? vm.runtime.getTargetById(targetId) : (vm._dragTarget ?? vm.editingTarget);
  if (!target) return;
  target.postSpriteInfo(info);
  // What only the pane shows has no other way to mark the project.
  if (!vm._dragTarget) vm.runtime.emitProjectChanged();
}

export function startDrag(vm: VM, targetId: string): void {
  const target = vm.runtime.getTargetById(targetId);
  if (!target) return;
  vm._dragTarget = target;
  target.startDrag();
}

export function stopDrag(vm: VM, targetId: string): void {
  const target = vm.runtime.getTargetById(targetId);
  vm._dragTarget = null;
  if (!target) return;
  target.stopDrag();
  vm.points.selectDragged.run(target.sprite.clones[0]?.id ?? target.id);
}

/** The sprite that the pointer takes on the stage. */
export const pickTarget = (vm: VM, drawableId: number): string | null =>
  vm.runtime.getTargetByDrawableId(drawableId)?.id ?? null;

function findSprite(vm: VM, targetId: string): DrawableTarget {
  const target = vm.runtime.getTargetById(targetId);
  if (!target) throw new Error('No target with the provided id.');
  if (target.isStage) throw new Error('The stage is not a sprite.');
  return target;
}
