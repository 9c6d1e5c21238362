import {getGuideLayer} from '../drawing/layers';
import {styleBrushPath, type BrushOptions} from '../drawing/style';
import {paper} from '../graphics';

export interface StrokeOptions extends BrushOptions {
  readonly brushSize: number;
  /** How far smoothing may move the outline. 0 leaves it as it was drawn. */
  readonly simplifySize: number;
  readonly isSquare: boolean;
}

/** A stroke of the brush from its press on, as a filled shape above the drawing. */
export interface Stroke {
  drag(event: paper.ToolEvent): void;
  /** The finished shape. It is made of several when its parts came apart. */
  finish(event: paper.ToolEvent): paper.PathItem;
}

export type StartStroke = (event: paper.ToolEvent, options: StrokeOptions) => Stroke;

/** What a press alone leaves. */
export function drawDot(center: paper.Point, options: StrokeOptions): paper.Path {
  const {brushSize: size, isSquare} = options;
  return addShape(
    isSquare ? sweepSquare(center, center, size) : new paper.Path.Circle({center, radius: size / 2, insert: false}),
    options
  );
}

export function addShape(path: paper.Path, options: StrokeOptions): paper.Path {
  styleBrushPath(path, options);
  getGuideLayer().addChild(path);
  return path;
}

/** Everything that a square covers on its way. */
export function sweepSquare(from: paper.Point, to: paper.Point, size: number): paper.Path {
  const x = to.x < from.x ? -size / 2 : size / 2;
  const y = to.y < from.y ? -size / 2 : size / 2;
  const corners = from.equals(to)
    ? ([
        [from, -x, -y],
        [from, x, -y],
        [from, x, y],
        [from, -x, y]
      ] as const)
    : ([
        [from, -x, -y],
        [from, x, -y],
        [to, x, -y],
        [to, x, y],
        [to, -x, y],
        [from, -x, y]
      ] as const);
  const path = new paper.Path({
    segments: corners.map(([at, right, down]) => at.add(new paper.Point(right, down))),
    closed: true,
    insert: false
  });
  path.clockwise = true;
  return path;
}

/** One item in place of both. */
export function union(a: paper.PathItem, b: paper.PathItem): paper.PathItem {
  const whole = a.unite(b, {insert: false});
  if (a.parent) whole.insertAbove(a);
  a.remove();
  b.remove();
  return whole;
}

/** Smooths a closed outline. Points along its straight sides keep them from bulging. */
export function smoothOutline(outline: paper.Path, tolerance: number): void {
  if (tolerance <= 0) return;
  const points = outline.curves.flatMap(curve => {
    const count = Math.max(1, Math.ceil(curve.length / 4));
    return Array.from({length: count}, (_, i) => curve.getPointAtTime(i / count));
  });
  // As an open line that returns to its beginning: closed ones come out dented there.
  outline.closed = false;
  outline.segments = [...points, points[0]].map(point => new paper.Segment(point));
  outline.simplify(tolerance);
  outline.closePath();
}
