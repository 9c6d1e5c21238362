/*
 * Turns a press, a drag and a release into a path in the current outline colour and width. The
 * press puts the path into the guide layer, a drag event adds a point to it or moves its second
 * one, and the release takes it to the painting layer, joins it to the ends found and reports the
 * change. Those ends are kept between events, and dragging or releasing needs the path that the
 * press made.
 */
import {ensureOutline} from './start-colors';
import type {PaintTool} from './tool';
import {snapToAngleStep} from '../drawing/geometry';
import {clearHitPoint, showHitPoint} from '../drawing/hover';
import {getGuideLayer, getPaintingLayer} from '../drawing/layers';
import {findOpenPathEnd, joinLine, pointOfEnd, pointsTouch, type LineEnd} from '../drawing/line-ends';
import {applyColorState} from '../drawing/style';
import type {Editor} from '../editor';
import {paper} from '../graphics';

/** How close to the end of another line it is taken, in pixels on screen. */
const SNAP_TOLERANCE = {line: 6, pen: 5};

/**
 * Draws straight lines, or as a pen, along the pointer. Where one starts or stops at the free end of another, both
 * become one. Until the release the line stands alone, so that dropping it changes nothing.
 */
export class LineTool implements PaintTool {
  readonly hasNoSelection = true;
  readonly #editor: Editor;
  readonly #isPen: boolean;
  readonly #tolerance: number;
  #line: paper.Path | null = null;
  #start: LineEnd | null = null;
  #end: LineEnd | null = null;

  constructor(editor: Editor, kind: keyof typeof SNAP_TOLERANCE) {
    this.#editor = editor;
    this.#isPen = kind === 'pen';
    this.#tolerance = SNAP_TOLERANCE[kind];
    editor.clearSelectedItems();
    ensureOutline(editor);
  }

  onMouseMove(event: paper.ToolEvent): void {
    const end = findOpenPathEnd(event.point, this.#tolerance);
    showHitPoint(end && pointOfEnd(end));
  }

  onMouseDown(event: paper.ToolEvent): void {
    this.#start = findOpenPathEnd(event.point, this.#tolerance);
    this.#end = null;
    const from = this.#start ? pointOfEnd(this.#start) : event.point;
    this.#line = new paper.Path({segments: [from], strokeCap: 'round', insert: false});
    if (!this.#isPen) this.#line.add(from);
    getGuideLayer().addChild(this.#line);
    this.#paint(this.#line);
  }

  onMouseDrag(event: paper.ToolEvent): void {
    const line = this.#line!;
    const from = line.firstSegment.point;
    const isStraight = !this.#isPen && event.modifiers.shift;
    const point = isStraight ? from.add(snapToAngleStep(event.point.subtract(from), 45)) : event.point;
    if (this.#isPen) line.add(point);
    this.#end = this.#findEnd(point);
    const target = this.#end && pointOfEnd(this.#end);
    // With Shift, an end counts only if it lies in the snapped direction. Taking another would
    // turn the line off its step of 45 degrees.
    if (target && isStraight && !isSameDirection(target.subtract(from), point.subtract(from))) this.#end = null;
    showHitPoint(this.#end && target);
    if (!this.#isPen) line.lastSegment.point = (this.#end && target) ?? point;
    this.#paint(line);
  }

  onMouseUp(): void {
    const line = this.#line!;
    const [start, end] = [this.#start, this.#end];
    clearHitPoint();
    this.#line = null;
    const {segments} = line;
    // A click in place leaves nothing. A pen path without a drag has one point, which is first and
    // last at once and so touches itself.
    if (!end && segments.length < 3 && pointsTouch(segments[0].point, segments.at(-1)!.point, this.#tolerance)) {
      line.remove();
      return;
    }
    getPaintingLayer().addChild(line);
    if (end) line.lastSegment.point = pointOfEnd(end);
    const {simplifySize} = this.#editor.state.penMode;
    if (this.#isPen && simplifySize > 0) line.simplify(simplifySize);
    this.#paint(joinLine(line, start, end));
    this.#editor.onUpdateImage();
  }

  deactivateTool(): void {
    clearHitPoint();
  }

  /** The line's own beginning, once there is something to close, or the end of another line. */
  #findEnd(point: paper.Point): LineEnd | null {
    const line = this.#line!;
    // A line that carries on another closes at the far end of that one, the end which the press
    // did not take.
    const own: LineEnd = this.#start
      ? {path: this.#start.path, isFirst: !this.#start.isFirst}
      : {path: line, isFirst: true};
    // The shared point counts once: two points carried on from a path of three make 2 + 3 - 1 = 4,
    // enough to close. A new straight line has only two and cannot close on itself.
    const count = line.segments.length + (this.#start ? this.#start.path.segments.length - 1 : 0);
    if (count > 3 && pointsTouch(pointOfEnd(own), point, this.#tolerance)) return own;
    return findOpenPathEnd(point, this.#tolerance, this.#start?.path);
  }

  #paint(path: paper.Path): void {
    const {strokeColor, strokeWidth} = this.#editor.state.color;
    applyColorState(path, {fillColor: null, strokeColor, strokeWidth});
  }
}

/**
 * Lengths do not matter, as both become unit vectors: (10, 0) and (200, 1) are about 0.005 apart
 * and match, (10, 0) and (100, 2) are about 0.02 apart and do not.
 */
const isSameDirection = (a: paper.Point, b: paper.Point): boolean => a.normalize().getDistance(b.normalize()) <= 0.01;
