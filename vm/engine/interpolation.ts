/*
 * Smooths movement by drawing sprites between their states at the start and the end of a step.
 * setupInitialState has to run before the step changes the targets, because it keeps their state
 * in interpolationData; interpolate may then draw several times from it, and endInterpolation
 * drops it. Only the renderer's drawables get the values in between: the targets' own positions
 * stay as they were set.
 */
import type {DrawableTarget} from '../../project/drawable-target';
import type {Runtime} from './runtime';

/** Beyond these, a sprite has jumped and is drawn where it is. In stage units, degrees and percent. */
const LONGEST_MOVE = 50;
const LARGEST_TURN = 90;
const LARGEST_GROWTH = 100;

interface DrawnState {
  x: number;
  y: number;
  direction: number;
  size: number;
  costume: number;
  ghost: number;
}
const place: [number, number] = [0, 0];
const scale: [number, number] = [100, 100];

/** Remembers where every target stands at the start of a step. */
export function setupInitialState(runtime: Runtime): void {
  for (const target of runtime.targets) {
    // Comes before the stored state is overwritten, because it compares with that state: the last
    // draw may have stopped short of the end of the step.
    settle(target);
    if (target.isStage || !target.visible || target.drawableID === null) {
      target.interpolationData = null;
      continue;
    }
    const data: DrawnState = (target.interpolationData ??= {});
    data.x = target.x;
    data.y = target.y;
    data.direction = target.direction;
    data.size = target.size;
    data.costume = target.currentCostume;
    data.ghost = target.effects.ghost;
  }
}

/** Draws every target between where it stood and where it stands: 0 is the start of the last step, 1 its end. */
export function interpolate(runtime: Runtime, fraction: number): void {
  for (const target of runtime.targets) {
    const data: DrawnState | null = target.interpolationData;
    if (!data || !target.visible || target.drawableID === null) continue;
    if (hasMoved(target, data)) drawBetween(target, data, fraction);
  }
}

/** Draws every target where it is, when interpolation ends. */
export function endInterpolation(runtime: Runtime): void {
  for (const target of runtime.targets) {
    settle(target);
    target.interpolationData = null;
  }
}

function settle(target: DrawableTarget): void {
  const data: DrawnState | null = target.interpolationData;
  // A target that has not moved was never drawn in between, so its drawable needs no correction.
  if (data && hasMoved(target, data))
    drawAt(target, target.x, target.y, target.direction, target.size, target.effects.ghost);
}

function hasMoved(target: DrawableTarget, data: DrawnState): boolean {
  return (
    data.x !== target.x ||
    data.y !== target.y ||
    data.direction !== target.direction ||
    data.size !== target.size ||
    data.ghost !== target.effects.ghost
  );
}

function drawBetween(target: DrawableTarget, data: DrawnState, fraction: number): void {
  const between = (from: number, to: number): number => from + (to - from) * fraction;
  // A larger sprite may go further: at size 100 a move of 80 is smoothed, at size 20 it exceeds
  // the limit of 50 and counts as a jump.
  const jumps = Math.hypot(target.x - data.x, target.y - data.y) > Math.max(LONGEST_MOVE, target.size);
  // The shorter way round: from 170 to -170 gives (-340 + 540) % 360 - 180 = 20, a small turn
  // across the seam and not one of 340 degrees back.
  const turn = ((target.direction - data.direction + 540) % 360) - 180;
  // Another costume can have other dimensions, so a change of costume takes the new size at once.
  const resizes = data.costume === target.currentCostume && Math.abs(target.size - data.size) < LARGEST_GROWTH;
  drawAt(
    target,
    jumps ? target.x : between(data.x, target.x),
    jumps ? target.y : between(data.y, target.y),
    Math.abs(turn) > LARGEST_TURN ? target.direction : data.direction + turn * fraction,
    resizes ? between(data.size, target.size) : target.size,
    between(data.ghost, target.effects.ghost)
  );
}

function drawAt(target: DrawableTarget, x: number, y: number, direction: number, size: number, ghost: number): void {
  const {renderer, drawableID: id, rotationStyle} = target;
  if (!renderer || id === null) return;
  place[0] = x;
  place[1] = y;
  renderer.updateDrawablePosition(id, place);
  // A negative width mirrors the sprite. The sign follows the target's present direction and not
  // the one in between, so the flip is immediate.
  scale[0] = rotationStyle === 'left-right' && target.direction < 0 ? -size : size;
  scale[1] = size;
  renderer.updateDrawableDirectionScale(id, rotationStyle === 'all around' ? direction : 90, scale);
  renderer.updateDrawableEffect(id, 'ghost', ghost);
}
