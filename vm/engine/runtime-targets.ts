/*
 * Keeps the runtime's targets in two lists: `targets`, which the lookups search, and
 * `executableTargets`, whose order decides which target's scripts start first. Lookups by id and
 * by sprite name use two maps that share one dirty flag, so a change marks them stale and the next
 * lookup rebuilds them. The stage is remembered apart from the maps and searched for again once
 * forgotten. The rest tracks the edited target, the clone count and new global variables.
 */
import {unusedName} from '../../common/names';
import type {DrawableTarget} from '../../project/drawable-target';
import {Variable} from '../../project/variable';
import type {Runtime} from './runtime';
import {operations} from './runtime-operations';

export const targetOperations = operations({
  /** To be called when the id of a target has changed. */
  invalidateTargetCaches(): void {
    // The maps can wait for the next lookup, but the thread map has no such flag and `startHats`
    // reads it directly, so it is rebuilt at once.
    this._targetCachesDirty = true;
    this._stageTarget = null;
    this.updateThreadMap();
  },

  _rebuildTargetCaches(): void {
    this._targetsById.clear();
    this._spriteTargetsByName.clear();
    for (const target of this.targets) enterTarget(this, target);
    this._targetCachesDirty = false;
  },

  addTarget(target: DrawableTarget): void {
    this.targets.push(target);
    this.executableTargets.push(target);
    if (target.isStage && !this._stageTarget) this._stageTarget = target;
    // While the maps are stale the target is left out, since the rebuild walks the whole list
    // anyway.
    if (!this._targetCachesDirty) enterTarget(this, target);
  },

  disposeTarget(target: DrawableTarget): void {
    const at = this.targets.indexOf(target);
    if (at < 0) return;
    this.targets.splice(at, 1);
    target.dispose();
    // Two targets may share an id, and the map holds the first. Comparing the objects keeps a
    // later one from removing the first one's entry.
    if (this._targetsById.get(target.id) === target) this._targetsById.delete(target.id);
    // Another instance may have to take the name.
    if (this._spriteTargetsByName.get(target.sprite.name) === target) this.invalidateTargetCaches();
    if (this._stageTarget === target) this._stageTarget = null;
  },

  getTargetById(id: string | null | undefined): DrawableTarget | undefined {
    if (this._targetCachesDirty) this._rebuildTargetCaches();
    return this._targetsById.get(id as string);
  },

  /** The original of the sprite, before its clones. */
  getSpriteTargetByName(name: string): DrawableTarget | undefined {
    if (this._targetCachesDirty) this._rebuildTargetCaches();
    return this._spriteTargetsByName.get(name) ?? this.formerSprites.get(name)?.clones[0];
  },

  getTargetByDrawableId(drawableId: number): DrawableTarget | undefined {
    return this.targets.find(target => target.drawableID === drawableId);
  },

  getTargetForStage(): DrawableTarget | undefined {
    // A missing stage is not remembered, so the next call searches again.
    this._stageTarget ??= this.targets.find(target => target.isStage) ?? null;
    return this._stageTarget ?? undefined;
  },

  getEditingTarget(): DrawableTarget | null {
    return this._editingTarget;
  },

  setEditingTarget(target: DrawableTarget | null): void {
    const before = this._editingTarget;
    this._editingTarget = target;
    this._scriptGlowsPreviousFrame.clear();
    this._updateGlows();
    if (target !== before) this.requestToolboxExtensionsUpdate();
  },

  changeCloneCounter(change: number): void {
    this._cloneCounter += change;
  },

  clonesAvailable(): boolean {
    return this._cloneCounter < this.runtimeOptions.maxClones;
  },

  requestTargetsUpdate(target: DrawableTarget): void {
    if (target.isOriginal) this._refreshTargets = true;
  },

  requestRedraw(): void {
    this.redrawRequested = true;
  },

  moveExecutable(target: DrawableTarget, distance: number): number {
    return this.repositionExecutable(target, this.executableTargets.indexOf(target), distance);
  },

  setExecutablePosition(target: DrawableTarget, position: number): number {
    const index = this.executableTargets.indexOf(target);
    // For an unlisted target the index is -1, which `repositionExecutable` hands back before it
    // uses the distance.
    return this.repositionExecutable(target, index, position - index);
  },

  /** The scripts of later targets start first; the stage stays at 0. Answers the new place. */
  repositionExecutable(target: DrawableTarget, index: number, distance: number): number {
    const targets = this.executableTargets;
    if (index < 0 || Number.isNaN(distance)) return index;
    let wanted = Math.min(Math.trunc(index + distance), targets.length - 1);
    // Looks at the target that would stand at 0 once this one is taken out. In [stage, A, B],
    // moving B by -5 gives -3, finds the stage there and settles on 1: [stage, B, A].
    if (wanted <= 0) wanted = targets.length > 1 && targets[index === 0 ? 1 : 0].isStage ? 1 : 0;
    if (wanted !== index) {
      targets.splice(index, 1);
      targets.splice(wanted, 0, target);
    }
    return wanted;
  },

  removeExecutable(target: DrawableTarget): void {
    // Without the check, an index of -1 would make `splice` remove the last target.
    const index = this.executableTargets.indexOf(target);
    if (index >= 0) this.executableTargets.splice(index, 1);
  },

  getAllVarNamesOfType(type: string): string[] {
    return this.targets.flatMap(target => target.getAllVariableNamesInScopeByType(type, true));
  },

  createNewGlobalVariable(name: string, id?: string | null, type?: string): Variable {
    const kind = typeof type === 'string' ? type : Variable.SCALAR_TYPE;
    // Names of all targets count, not just the stage's, so a new global does not share its name
    // with a sprite's own variable.
    const variable = new Variable(id, unusedName(name, this.getAllVarNamesOfType(kind)), kind);
    // Needs a stage among the targets; without one this throws.
    this.getTargetForStage()!.variables[variable.id] = variable;
    return variable;
  }
});

/** The first target of an id, and the first instance of a name, win. */
function enterTarget(runtime: Runtime, target: DrawableTarget): void {
  if (!runtime._targetsById.has(target.id)) runtime._targetsById.set(target.id, target);
  const {isStage, sprite} = target;
  if (!isStage && sprite && !runtime._spriteTargetsByName.has(sprite.name))
    runtime._spriteTargetsByName.set(sprite.name, target);
}
