/*
 * Picks sprite names that stay distinct: a wish is checked against the reserved words and the
 * names of other originals, the stage's included.
 */
import {unusedName} from '../../common/names';
import type {Sprite} from '../../project/sprite';
import type {Runtime} from '../engine/runtime';

/** Blocks use these for something else. */
const reserved = ['_mouse_', '_stage_', '_edge_', '_myself_', '_random_'];

export function freeSpriteName(runtime: Runtime, name: string, sprite: Sprite): string {
  const others = runtime.targets
    .filter(target => target.sprite !== sprite && target.isOriginal)
    .map(target => target.getName());
  // Clones are left out, and so is the sprite's own name.
  return unusedName(name, [...reserved, ...others]);
}

export function isReservedName(name: string): boolean {
  return reserved.includes(name);
}
