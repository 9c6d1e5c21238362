/*
 * Tests what lies under a press and hands the gesture to one of four helpers, which then gets the
 * drag events and the release until the next press. Pointer moves only update the hover outline.
 * Arrow keys and nudge letters change points right here, and the change is reported when the key
 * goes up. The size at which points are shown is a setting of the whole library, so the
 * constructor turns it on and the tool has to be deactivated to turn it off.
 */
import {BoundsMover} from './bounds-mover';
import {watchDoubleClicks} from './double-click';
import {HandleTool} from './handle-tool';
import {directions, isForTool, isNudge} from './nudge-tool';
import {PointTool} from './point-tool';
import {SelectionBoxTool} from './selection-box-tool';
import type {PaintTool} from './tool';
import {makeHover, type HitOptions} from '../drawing/hover';
import {compareStacking} from '../drawing/items';
import {getSelectedDrawnItems, getSelectedPoints} from '../drawing/selection';
import type {Editor} from '../editor';
import {paper} from '../graphics';

/** Sizes on screen, in pixels. */
const HANDLE_RADIUS = 5.25;
const HANDLE_PADDING = 1;

/**
 * What the helpers have in common after the press. The press itself is not part of it, since each
 * of them takes other arguments there.
 */
interface Gesture {
  onMouseDrag(event: paper.ToolEvent): void;
  onMouseUp(event: paper.ToolEvent): void;
}

/** Changes the points and curves of paths. What the press hits decides which of its parts has the gesture. */
export class ReshapeTool implements PaintTool {
  readonly #editor: Editor;
  readonly #isDoubleClick = watchDoubleClicks();
  readonly #mover: BoundsMover;
  readonly #points: PointTool;
  readonly #handles: HandleTool;
  readonly #band: SelectionBoxTool;
  #gesture: Gesture | null = null;
  #hovered: paper.Item | null = null;
  #hasNudged = false;

  constructor(editor: Editor) {
    this.#editor = editor;
    this.#mover = new BoundsMover(editor, 'RESHAPE');
    this.#points = new PointTool(editor);
    this.#handles = new HandleTool(editor);
    this.#band = new SelectionBoxTool(editor, 'RESHAPE');
    // This makes 2 * 5.25 - 2.5 = 8 for the size of a drawn point.
    showPoints(2 * HANDLE_RADIUS - 2.5);
  }

  onMouseMove(event: paper.ToolEvent): void {
    const item = findHit(event.point)?.item;
    const hovered = item && !item.selected ? item : null;
    if (hovered === this.#hovered) return;
    this.#hovered = hovered;
    this.#editor.setHoveredItem(hovered && makeHover(hovered).id);
  }

  onMouseDown(event: paper.ToolEvent): void {
    this.#hovered = null;
    this.#editor.clearHoveredItem();
    // Asked at every press, whatever it hits, because the answer depends on the time of the press
    // just before.
    const doubleClicked = this.#isDoubleClick(event);
    const {alt: clone, shift: multiselect} = event.modifiers;
    const hit = findHit(event.point);
    if (!hit) {
      this.#band.onMouseDown(multiselect);
      this.#gesture = {
        onMouseDrag: next => this.#band.onMouseDrag(next),
        onMouseUp: next => this.#band.onMouseUpVector(next)
      };
    } else if (hit.item.selected && hit.type === 'segment') {
      this.#points.onMouseDown(hit.segment, multiselect, doubleClicked);
      this.#gesture = this.#points;
    } else if (hit.item.selected && hit.type === 'curve' && !doubleClicked) {
      const point = this.#points.add(hit);
      if (!multiselect) this.#editor.clearSelectedItems();
      point.selected = true;
      // Reported now, since a release without a drag would not count the new point as a change.
      // For the same reason the press is passed on as a single one: a double one would remove the
      // point again.
      this.#editor.onUpdateImage();
      this.#points.onMouseDown(point, multiselect, false);
      this.#gesture = this.#points;
    } else if (hit.item.selected && hit.type.startsWith('handle') && !doubleClicked) {
      this.#handles.onMouseDown(hit.segment, hit.type === 'handle-in' ? 'handleIn' : 'handleOut', multiselect);
      this.#gesture = this.#handles;
    } else {
      this.#mover.onMouseDown(event, hit, {clone, multiselect, doubleClicked});
      this.#gesture = this.#mover;
    }
  }

  onMouseDrag(event: paper.ToolEvent): void {
    this.#gesture?.onMouseDrag(event);
  }

  onMouseUp(event: paper.ToolEvent): void {
    this.#gesture?.onMouseUp(event);
    this.#gesture = null;
  }

  /** Arrows move the selected points, or else the selected items; "i" and "o" move points across their path. */
  onKeyDown(event: paper.KeyEvent): void {
    if (!isCommand(event) || !isForTool(this.#editor, event)) return;
    this.#hasNudged = true;
    const points = getSelectedPoints();
    const arrow = directions[event.key];
    if (!arrow) {
      // All steps are worked out before the first point moves, as a moved point changes the
      // directions at its neighbours.
      const steps = points.map(point => normalAt(point).multiply(event.key === 'o' ? 1 : -1));
      points.forEach((point, i) => (point.point = point.point.add(steps[i])));
      return;
    }
    // One pixel on screen: at a zoom of 4 the up arrow moves by (0, -0.25).
    const step = new paper.Point(arrow[0], arrow[1]).divide(paper.view.zoom);
    for (const point of points) point.point = point.point.add(step);
    if (!points.length) for (const item of getSelectedDrawnItems()) item.translate(step);
    event.preventDefault();
  }

  onKeyUp(event: paper.KeyEvent): void {
    if (!this.#hasNudged || !isNudge(event.key)) return;
    this.#hasNudged = false;
    this.#editor.onUpdateImage();
  }

  deactivateTool(): void {
    showPoints(0);
    this.#editor.clearHoveredItem();
  }
}

function showPoints(size: number): void {
  paper.settings.handleSize = size;
  paper.view.requestUpdate();
}

/** Points and handles that can be seen come first, then selected outlines, then everything else. */
function findHit(point: paper.Point): paper.HitResult | null {
  // The first stage with a hit decides, so a point is not lost to the area it lies on, even if
  // that is stacked higher.
  const stages: HitOptions[] = [
    {segments: true, match: ({item}) => item.selected},
    {handles: true, match: ({item, segment}) => segment.selected && !(item as paper.Path).fullySelected},
    {curves: true, match: ({item}) => item.selected},
    {fill: true, stroke: true, curves: true}
  ];
  // The reach stays the same on screen: 6.25 pixels are 6.25 units at a zoom of 1 and 3.125 at a
  // zoom of 2.
  const tolerance = (HANDLE_RADIUS + HANDLE_PADDING) / paper.view.zoom;
  for (const {match, ...options} of stages) {
    const hits = paper.project.hitTestAll(point, {
      segments: false,
      stroke: false,
      curves: false,
      fill: false,
      handles: false,
      guide: false,
      ...options,
      tolerance,
      match: (hit: paper.HitResult) =>
        // Pictures answer to every question, though they have no points.
        (hit.type !== 'pixel' || options.fill) &&
        !hit.item.data.isHelperItem &&
        !hit.item.data.noHover &&
        (match?.(hit) ?? true)
    });
    // Within a stage the topmost item wins, and among equals the hit that came first.
    if (hits.length) return hits.reduce((top, hit) => (compareStacking(top.item, hit.item) < 0 ? hit : top));
  }
  return null;
}

function isCommand({key, modifiers: {control, meta}}: paper.KeyEvent): boolean {
  return isNudge(key) && !control && !meta && getSelectedDrawnItems().length > 0;
}

/** The direction across the path at the point, between those of its two sides. */
function normalAt(point: paper.Segment): paper.Point {
  const {path, index} = point;
  // The lengths of the curves before the point add up to its place along the path.
  const offset = path.curves.slice(0, index).reduce((sum, curve) => sum + curve.length, 0);
  // Places past an end wrap around. On a closed path of length 100, the sides of the first point
  // are read at 0.01 and 99.99.
  const at = (place: number): paper.Point => path.getNormalAt((place + path.length) % path.length);
  // The mean is shorter at a corner: (1, 0) and (0, 1) give (0.5, 0.5), about 0.71 long, so a
  // nudge moves a sharp corner less than a smooth point.
  return at(offset + 0.01)
    .add(at(offset - 0.01))
    .divide(2);
}
