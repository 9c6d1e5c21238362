import {unusedName} from '../../common/names';
import type {DrawableTarget} from '../../project/drawable-target';
import {Variable} from '../../project/variable';
import type {Runtime} from './runtime';

export function rebuildTargetCaches(runtime: Runtime): void {
  runtime._targetsById.clear();
  runtime._spriteTargetsByName.clear();
  for (const target of runtime.targets) enterTarget(runtime, target);
  runtime._targetCachesDirty = false;
}

/** The first target of an id, and the first instance of a name, win. */
function enterTarget(runtime: Runtime, target: DrawableTarget): void {
  if (!runtime._targetsById.has(target.id)) runtime._targetsById.set(target.id, target);
  const {isStage, sprite} = target;
  if (!isStage && sprite && !runtime._spriteTargetsByName.has(sprite.name)) runtime._spriteTargetsByName.set(sprite.name, target);
}

export function addTarget(runtime: Runtime, target: DrawableTarget): void {
  runtime.targets.push(target);
  runtime.executableTargets.push(target);
  if (target.isStage && !runtime._stageTarget) runtime._stageTarget = target;
  if (!runtime._targetCachesDirty) enterTarget(runtime, target);
}

export function disposeTarget(runtime: Runtime, target: DrawableTarget): void {
  const at = runtime.targets.indexOf(target);
  if (at < 0) return;
  runtime.targets.splice(at, 1);
  target.dispose();
  if (runtime._targetsById.get(target.id) === target) runtime._targetsById.delete(target.id);
  // Another instance may have to take the name.
  if (runtime._spriteTargetsByName.get(target.sprite.name) === target) runtime.invalidateTargetCaches();
  if (runtime._stageTarget === target) runtime._stageTarget = null;
}

/** The scripts of later targets start first; the stage stays at 0. Answers the new place. */
export function repositionExecutable(runtime: Runtime, target: DrawableTarget, index: number, distance: number): number {
  const targets = runtime.executableTargets;
  if (index < 0 || Number.isNaN(distance)) return index;
  let wanted = Math.min(Math.trunc(index + distance), targets.length - 1);
  if (wanted <= 0) wanted = targets.length > 1 && targets[index === 0 ? 1 : 0].isStage ? 1 : 0;
  if (wanted !== index) {
    targets.splice(index, 1);
    targets.splice(wanted, 0, target);
  }
  return wanted;
}

export function setEditingTarget(runtime: Runtime, target: DrawableTarget | null): void {
  const before = runtime._editingTarget;
  runtime._editingTarget = target;
  runtime._scriptGlowsPreviousFrame.clear();
  runtime._updateGlows();
  if (target !== before) runtime.requestToolboxExtensionsUpdate();
}

export function createNewGlobalVariable(runtime: Runtime, name: string, id?: string | null, type?: string): Variable {
  const kind = typeof type === 'string' ? type : Variable.SCALAR_TYPE;
  const variable = new Variable(id, unusedName(name, runtime.getAllVarNamesOfType(kind)), kind);
  runtime.getTargetForStage()!.variables[variable.id] = variable;
  return variable;
}
