/*
 * Moves, turns, glides and bounces sprites and reports where they are. Blocks that name a
 * destination turn it into a position through `getTargetXY`, which may find none, and then leave
 * the sprite alone. Angles change between two systems: sprites count clockwise from up, while the
 * trigonometry counts counterclockwise from the right, so 90 minus one gives the other. A glide is
 * spread over many calls of the same block and keeps its state in the stack frame.
 */
import {Cast} from '../../common/cast';
import {Timer} from '../../common/timer';
import type {DrawableTarget} from '../../project/drawable-target';
import type {BlockUtility} from '../engine/block-utility';
import type {Runtime} from '../engine/runtime';
import type {BlockArguments, BlockFunction, BlockPackage, MonitoredBlock} from './block-package';

type Position = readonly [x: number, y: number];

const nothing = (): void => {};
const toDegrees = (radians: number): number => (radians * 180) / Math.PI;
const toRadians = (degrees: number): number => (degrees * Math.PI) / 180;
/**
 * Straight up (0, 10) has an `atan2` of 90 degrees and gives 0; left (-10, 0) gives -90. Down and
 * to the left (-1, -1) gives 225, so the result can exceed 180 and the range is left to
 * `setDirection`. No distance at all gives 90.
 */
const directionOf = (dx: number, dy: number): number => 90 - toDegrees(Math.atan2(dy, dx));

/** Directions are 90 to the right, 0 up, -90 to the left and 180 down. */
export class MotionBlocks implements BlockPackage {
  constructor(private readonly runtime: Runtime) {}

  getPrimitives(): Record<string, BlockFunction> {
    return {
      motion_movesteps: this.moveSteps,
      motion_gotoxy: this.goToXY,
      motion_goto: this.goTo,
      motion_turnright: this.turnRight,
      motion_turnleft: this.turnLeft,
      motion_pointindirection: this.pointInDirection,
      motion_pointtowards: this.pointTowards,
      motion_pointtowards_xy: this.pointTowards_xy,
      motion_pointtowards_xyfrom: this.pointTowards_xyfrom,
      motion_glidesecstoxy: this.glide,
      motion_glideto: this.glideTo,
      motion_ifonedgebounce: this.ifOnEdgeBounce,
      motion_setrotationstyle: this.setRotationStyle,
      motion_changexby: this.changeX,
      motion_setx: this.setX,
      motion_changeyby: this.changeY,
      motion_sety: this.setY,
      motion_xposition: this.getX,
      motion_yposition: this.getY,
      motion_direction: this.getDirection,
      // Of older projects, which load and run with them.
      motion_scroll_right: nothing,
      motion_scroll_up: nothing,
      motion_align_scene: nothing,
      motion_xscroll: nothing,
      motion_yscroll: nothing
    };
  }

  getMonitored(): Record<string, MonitoredBlock> {
    return {
      motion_xposition: {isSpriteSpecific: true, getId: targetId => `${targetId}_xposition`},
      motion_yposition: {isSpriteSpecific: true, getId: targetId => `${targetId}_yposition`},
      motion_direction: {isSpriteSpecific: true, getId: targetId => `${targetId}_direction`}
    };
  }

  moveSteps(args: BlockArguments, util: BlockUtility): void {
    this._moveSteps(Cast.toNumber(args.STEPS), util.target);
  }

  _moveSteps(steps: number, target: DrawableTarget): void {
    // Direction 90 becomes angle 0, so the steps go wholly into x; direction 0 becomes 90 degrees
    // and they go into y. Negative steps move backward.
    const angle = toRadians(90 - target.direction);
    target.setXY(target.x + steps * Math.cos(angle), target.y + steps * Math.sin(angle));
  }

  goToXY(args: BlockArguments, util: BlockUtility): void {
    util.target.setXY(Cast.toNumber(args.X), Cast.toNumber(args.Y));
  }

  goTo(args: BlockArguments, util: BlockUtility): void {
    const place = this.getTargetXY(args.TO, util);
    if (place) util.target.setXY(...place);
  }

  /**
   * Answers undefined when no sprite has the name, which callers must check before they use the
   * place.
   */
  getTargetXY(name: unknown, util: BlockUtility): Position | undefined {
    if (name === '_mouse_') return [util.ioQuery('mouse', 'getScratchX'), util.ioQuery('mouse', 'getScratchY')];
    if (name === '_random_') {
      const {stageWidth, stageHeight} = this.runtime;
      // Centred on the middle of the stage: with a width of 480, x falls between -240 and 240.
      return [Math.round(stageWidth * (Math.random() - 0.5)), Math.round(stageHeight * (Math.random() - 0.5))];
    }
    const target = this.runtime.getSpriteTargetByName(Cast.toString(name));
    return target && [target.x, target.y];
  }

  turnRight(args: BlockArguments, {target}: BlockUtility): void {
    target.setDirection(target.direction + Cast.toNumber(args.DEGREES));
  }

  turnLeft(args: BlockArguments, {target}: BlockUtility): void {
    target.setDirection(target.direction - Cast.toNumber(args.DEGREES));
  }

  pointInDirection(args: BlockArguments, util: BlockUtility): void {
    util.target.setDirection(Cast.toNumber(args.DIRECTION));
  }

  pointTowards(args: BlockArguments, util: BlockUtility): void {
    const {target} = util;
    // Handled before the lookup, where the same word would mean a random place instead of a random
    // direction. The result is a whole number from -180 to 180.
    if (args.TOWARDS === '_random_') return target.setDirection(Math.round(360 * Math.random()) - 180);
    const place = this.getTargetXY(args.TOWARDS, util);
    if (place) target.setDirection(directionOf(place[0] - target.x, place[1] - target.y));
  }

  pointTowards_xy(args: BlockArguments, {target}: BlockUtility): void {
    target.setDirection(directionOf(Cast.toNumber(args.X) - target.x, Cast.toNumber(args.Y) - target.y));
  }

  pointTowards_xyfrom(args: BlockArguments, util: BlockUtility): void {
    // Measures from the given point to the other; the sprite's own position plays no part.
    util.target.setDirection(
      directionOf(Cast.toNumber(args.X) - Cast.toNumber(args.FROMX), Cast.toNumber(args.Y) - Cast.toNumber(args.FROMY))
    );
  }

  glide(args: BlockArguments, util: BlockUtility): void {
    this.#glide(Cast.toNumber(args.SECS), [Cast.toNumber(args.X), Cast.toNumber(args.Y)], util);
  }

  /** The place counts when the glide begins; a sprite that vanishes on the way ends it. */
  glideTo(args: BlockArguments, util: BlockUtility): void {
    // This runs again on each call of a glide, so a random place or the mouse gives new values
    // every time. They go unused after the first call, since the end is kept in the frame.
    const place = this.getTargetXY(args.TO, util);
    if (place) this.#glide(Cast.toNumber(args.SECS), place, util);
  }

  #glide(seconds: number, place: Position, util: BlockUtility): void {
    const {target, stackFrame: frame} = util;
    // A missing timer marks the first call. It fixes start, end and duration, and later calls take
    // all three from the frame.
    if (!frame.timer) {
      frame.timer = new Timer(util.nowObj);
      frame.timer.start();
      frame.duration = seconds;
      [frame.startX, frame.startY] = [target.x, target.y];
      [frame.endX, frame.endY] = place;
      // With 0 seconds or less there is no waiting: the code goes on and puts the sprite at its
      // end in this same call.
      if (seconds > 0) return util.yield();
    }
    const done = frame.timer.timeElapsed() / (frame.duration * 1000);
    // The duration is tested as well because dividing by 0 gives no usable share. Gliding from x 0
    // to 100 in 2 seconds, 500 ms make `done` 0.25 and x 25. Each position is computed from the
    // start, so errors don't add up and moves made by other scripts meanwhile are overwritten.
    if (frame.duration > 0 && done < 1) {
      target.setXY(
        frame.startX + done * (frame.endX - frame.startX),
        frame.startY + done * (frame.endY - frame.startY)
      );
      util.yield();
    } else {
      // Sets the end itself, as the last step seldom falls exactly on a share of 1.
      target.setXY(frame.endX, frame.endY);
    }
  }

  ifOnEdgeBounce(args: BlockArguments, util: BlockUtility): void {
    this._ifOnEdgeBounce(util.target);
  }

  _ifOnEdgeBounce(target: DrawableTarget): void {
    const edgeX = this.runtime.stageWidth / 2;
    const edgeY = this.runtime.stageHeight / 2;
    const outer = target.getOuterBounds();
    // An early way out: if the outer bounds are wholly inside the stage, the second bounds aren't
    // needed. Touching the edge exactly doesn't count as inside.
    if (outer && outer.left > -edgeX && outer.right < edgeX && outer.bottom > -edgeY && outer.top < edgeY) return;
    const bounds = target.getBounds();
    if (!bounds) return;
    // Distances from each edge, with anything beyond it counted as 0. On a stage 480 wide, a right
    // bound of 250 gives 240 - 250 = -10 and so 0. If several edges are reached, the order of the
    // tests below decides: left, top, right, bottom.
    const left = Math.max(0, edgeX + bounds.left);
    const top = Math.max(0, edgeY - bounds.top);
    const right = Math.max(0, edgeX - bounds.right);
    const bottom = Math.max(0, edgeY + bounds.bottom);
    const nearest = Math.min(left, top, right, bottom);
    if (nearest > 0) return;
    // Away from the edge, and never quite along it, or the sprite would stay there.
    const angle = toRadians(90 - target.direction);
    let dx = Math.cos(angle);
    // Here y points down, which is why the sine is negated and a push away from the top is a
    // positive `dy`.
    let dy = -Math.sin(angle);
    if (left === nearest) dx = Math.max(0.2, Math.abs(dx));
    else if (top === nearest) dy = Math.max(0.2, Math.abs(dy));
    else if (right === nearest) dx = -Math.max(0.2, Math.abs(dx));
    else dy = -Math.max(0.2, Math.abs(dy));
    // Adding 90 leads from this downward system back to sprite directions. A sprite heading right
    // (90) into the right edge gets `dx` -1, an `atan2` of -180 degrees, and direction -90.
    target.setDirection(toDegrees(Math.atan2(dy, dx)) + 90);
    // Comes after the turn, so that the fence is applied to the sprite as it now points.
    const inside = target.keepInFence(target.x, target.y);
    if (inside) target.setXY(...inside);
  }

  setRotationStyle(args: BlockArguments, util: BlockUtility): void {
    util.target.setRotationStyle(args.STYLE);
  }

  changeX(args: BlockArguments, {target}: BlockUtility): void {
    target.setXY(target.x + Cast.toNumber(args.DX), target.y);
  }

  setX(args: BlockArguments, {target}: BlockUtility): void {
    target.setXY(Cast.toNumber(args.X), target.y);
  }

  changeY(args: BlockArguments, {target}: BlockUtility): void {
    target.setXY(target.x, target.y + Cast.toNumber(args.DY));
  }

  setY(args: BlockArguments, {target}: BlockUtility): void {
    target.setXY(target.x, Cast.toNumber(args.Y));
  }

  getX(args: BlockArguments, util: BlockUtility): number {
    // Only the reported value is tidied; the sprite keeps its exact position for further moves.
    return this.limitPrecision(util.target.x);
  }

  getY(args: BlockArguments, util: BlockUtility): number {
    return this.limitPrecision(util.target.y);
  }

  getDirection(args: BlockArguments, util: BlockUtility): number {
    return util.target.direction;
  }

  /** Hides what rounding errors leave of moves that cancel each other. */
  limitPrecision(value: number): number {
    const rounded = Math.round(value);
    // 10.0000000001 lies within the margin and reads as 10, while 0.3 is returned unchanged.
    return Math.abs(value - rounded) < 1e-9 ? rounded : value;
  }
}
