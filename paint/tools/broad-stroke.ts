import {addShape, drawDot, union, type StartStroke, type StrokeOptions} from './stroke';
import {holdStep, turnRight} from '../drawing/geometry';
import {paper} from '../graphics';
import {paintLog} from '../log';

/** So many new points wait on each side of the outline before they are smoothed. */
const SMOOTHING_THRESHOLD = 20;
const SHARP_TURN = 126;
/** Up to this angle two smoothed pieces go over into each other; beyond it somebody drew a corner. */
const SLIGHT_TURN = 45;

/** Thin round strokes: one outline that grows at both ends, which are the two sides of the stroke. */
export const startBroadStroke: StartStroke = (event, options) => {
  const {brushSize: size, simplifySize} = options;
  const half = size / 2;
  event.tool.minDistance = Math.min(5, Math.max(2 / paper.view.zoom, half));
  event.tool.maxDistance = size;
  let last = event.point;
  let lastStep: paper.Point | null = null;
  let outline = drawDot(last, options);
  let smoothed = 0;
  const turns: paper.PathItem[] = [];

  const smooth = (tolerance: number): void => {
    smoothed = smoothEnds(outline, smoothed, tolerance) ?? smoothed;
  };

  return {
    drag({delta, modifiers}) {
      const step = holdStep(delta, modifiers);
      if (step.isZero()) return;
      const next = last.add(step);
      if (lastStep && simplifySize > 0 && Math.abs(lastStep.getDirectedAngle(step)) > SHARP_TURN) {
        smooth(1);
        smoothed++;
        turns.push(coverTurn(last.subtract(lastStep), last, next, half));
      }
      const side = turnRight(step.normalize(half));
      if (lastStep) {
        // Where two steps meet, the sides follow the bisector.
        const middle = turnRight(lastStep.normalize(half)).add(side).normalize(half);
        outline.firstSegment.point = last.subtract(middle);
        outline.lastSegment.point = last.add(middle);
      } else {
        outline.remove();
        const cap = new paper.Segment(last.subtract(step.normalize(half)), side.negate(), side);
        outline = addShape(
          new paper.Path({
            segments: [last.subtract(side), cap, last.add(side)],
            insert: false
          }),
          options
        );
      }
      outline.add(next.add(side));
      outline.insert(0, next.subtract(side));
      if (simplifySize > 0 && outline.segments.length > smoothed + 2 * SMOOTHING_THRESHOLD) smooth(simplifySize);
      lastStep = step;
      last = next;
    },
    finish({point, modifiers}) {
      if (!lastStep) return outline;
      const step = holdStep(point.subtract(last), modifiers);
      const ahead = (step.isZero() ? lastStep : step).normalize(half);
      const side = turnRight(ahead);
      const end = last.add(step);
      if (!step.isZero()) {
        outline.add(end.add(side));
        outline.insert(0, end.subtract(side));
      }
      if (simplifySize > 0) smooth(1);
      outline.add(new paper.Segment(end.add(ahead), side, side.negate()));
      outline.closed = true;
      return turns.reduce(addTurn, resolve(outline, options));
    }
  };
};

/**
 * Smooths what was added to both ends of the outline and leaves its middle and its two end points. Answers how many
 * points need no more of it, or nothing when there was too little to smooth.
 */
function smoothEnds(outline: paper.Path, smoothed: number, tolerance: number): number | undefined {
  const {segments} = outline;
  const count = segments.length;
  const added = Math.floor((count - smoothed) / 2) + 1;
  const frontEnd = Math.min(added + 1, Math.floor(count / 2));
  const backStart = Math.max(count - 1 - added, Math.floor(count / 2) + 1);
  if (frontEnd <= 1 || backStart >= count - 1) return undefined;
  const front = new paper.Path({segments: segments.slice(1, frontEnd), insert: false});
  const back = new paper.Path({segments: segments.slice(backStart, count - 1), insert: false});
  const {handleOut} = front.lastSegment.clone();
  const {handleIn} = back.firstSegment.clone();
  front.simplify(tolerance);
  back.simplify(tolerance);
  front.lastSegment.handleOut = handleOut;
  back.firstSegment.handleIn = handleIn;
  for (const joint of [front.lastSegment, back.firstSegment]) shareTangent(joint);
  // The last steps stay as they were drawn, and lead into what was smoothed.
  const [start, end] = [front.firstSegment, back.lastSegment];
  start.handleIn = start.handleOut.normalize(-start.point.getDistance(segments[0].point) / 3);
  end.handleOut = end.handleIn.normalize(-end.point.getDistance(segments[count - 1].point) / 3);
  outline.segments = [
    segments[0],
    ...front.segments,
    ...segments.slice(frontEnd, backStart),
    ...back.segments,
    segments[count - 1]
  ];
  return Math.max(2, outline.segments.length);
}

function shareTangent(joint: paper.Segment): void {
  const {handleIn, handleOut} = joint;
  const ahead = handleOut.normalize();
  const before = handleIn.normalize(-1);
  if (ahead.isZero() || before.isZero() || Math.abs(before.getDirectedAngle(ahead)) > SLIGHT_TURN) return;
  const tangent = before.add(ahead);
  joint.handleIn = tangent.normalize(-handleIn.length);
  joint.handleOut = tangent.normalize(handleOut.length);
}

/** The outline alone would be pinched where the stroke turns back. */
function coverTurn(from: paper.Point, turn: paper.Point, to: paper.Point, half: number): paper.PathItem {
  const band = (a: paper.Point, b: paper.Point): paper.Path => {
    const side = turnRight(b.subtract(a).normalize(half));
    return new paper.Path({
      segments: [a.subtract(side), b.subtract(side), b.add(side), a.add(side)],
      closed: true,
      insert: false
    });
  };
  const disc = new paper.Path.Circle({center: turn, radius: half, insert: false});
  return union(union(disc, band(from, turn)), band(turn, to));
}

/** An outline that crosses itself becomes one around everything that it covers. */
function resolve(outline: paper.Path, options: StrokeOptions): paper.PathItem {
  const whole = outline.unite(undefined as never, {insert: false});
  const simple = whole.reduce({simplify: true}) as paper.PathItem;
  if (simple.isEmpty()) return outline;
  simple.copyAttributes(outline, true);
  outline.replaceWith(simple);
  return simple;
}

function addTurn(stroke: paper.PathItem, turn: paper.PathItem): paper.PathItem {
  const whole = stroke.unite(turn, {insert: false});
  const isTorn = stroke instanceof paper.Path && !(whole instanceof paper.Path);
  if (areaOf(whole) < areaOf(stroke) || isTorn) {
    paintLog.warn('Skipping a merge.');
    return stroke;
  }
  whole.insertAbove(stroke);
  stroke.remove();
  return whole;
}

const areaOf = (item: paper.PathItem): number => Math.abs((item as paper.Path | paper.CompoundPath).area);
