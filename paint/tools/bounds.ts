/*
 * Draws the frame around the selection and its handles on the guide layer, and finds them again
 * for removal by flags in their data. Sizes are given in screen pixels and divided by the zoom, so
 * the frame has to be drawn anew to look the same at another zoom. The returned Bounds keeps the
 * rectangle as it was when drawn; moving or scaling the path does not update it.
 */
import {GUIDE_BLUE, removeFlaggedHelpers} from '../drawing/hover';
import {boundsOf} from '../drawing/items';
import {getGuideLayer} from '../drawing/layers';
import {paper} from '../graphics';

/**
 * The handles by their number: around the frame from the lower left corner on. The one across is four further, and
 * stays in place while this one is dragged.
 */
export const handlePlaces = [
  'bottomLeft',
  'leftCenter',
  'topLeft',
  'topCenter',
  'topRight',
  'rightCenter',
  'bottomRight',
  'bottomCenter'
] as const;

/** The frame around the selection. */
export interface Bounds {
  readonly path: paper.Group;
  readonly rect: paper.Rectangle;
  /** The plus in the middle, which keeps its size while the rest is scaled. */
  readonly anchor: paper.Item;
}

const helper = {isHelperItem: true, noSelect: true, noHover: true};

export function drawBounds(items: readonly paper.Item[]): Bounds {
  const pixel = 1 / paper.view.zoom;
  const rect = boundsOf(items);
  const frame = new paper.Path.Rectangle({rectangle: rect, insert: false});
  const anchor = drawAnchor(rect.center, 12 * pixel);
  const path = new paper.Group({children: [frame, anchor], insert: false});
  // Set on the group, from where the style passes to both the frame and the plus.
  Object.assign(path, {strokeColor: GUIDE_BLUE, strokeWidth: pixel, fillColor: null, guide: true});
  path.data = {isSelectionBound: true, isHelperItem: true};
  // The plus needs flags of its own, because scaling takes it out of the group and removal must
  // still find it.
  anchor.data = {isSelectionBound: true, isHelperItem: true};
  getGuideLayer().addChildren([
    path,
    ...handlePlaces.map((place, index) => drawScaleHandle(rect[place], index, pixel)),
    drawRotateHandle(rect.bottomCenter, pixel)
  ]);
  return {path, rect, anchor};
}

export const removeBounds = (): void => removeFlaggedHelpers(['isSelectionBound', 'isScaleHandle', 'isRotHandle']);
/**
 * Leaves the frame itself, which moves along with the items during a drag.
 */
export const removeBoundsHandles = (): void => removeFlaggedHelpers(['isScaleHandle', 'isRotHandle']);

function drawAnchor(centre: paper.Point, size: number): paper.Item {
  const bar = (width: number, height: number) =>
    new paper.Path.Rectangle({
      rectangle: new paper.Rectangle(-width / 2, -height / 2, width, height),
      radius: 1,
      insert: false
    });
  // Built at 12 units and then scaled, so the rounded ends shrink in proportion: at zoom 2 the
  // size is 6 and the factor 0.5.
  const anchor = bar(2, 12).unite(bar(12, 2), {insert: false});
  anchor.scale(size / 12);
  anchor.position = centre;
  return anchor;
}

function drawScaleHandle(point: paper.Point, index: number, pixel: number): paper.Group {
  const circle = (radius: number, fillColor: string, data: object) =>
    new paper.Path.Circle({
      center: point,
      radius: radius * pixel,
      fillColor,
      insert: false,
      data: {...helper, index, ...data}
    });
  const shadow = circle(5.5, 'black', {});
  shadow.opacity = 0.12;
  // Flag and number are on the blue circle as well as on the group: a hit names the circle, while
  // removing the group takes the shadow with it.
  return new paper.Group({
    children: [shadow, circle(4, GUIDE_BLUE, {isScaleHandle: true})],
    insert: false,
    data: {...helper, index, isScaleHandle: true}
  });
}

/** Hangs from the frame: a stem and a curved arrow with two heads. */
const ROTATE_ICON =
  'M-0.5 0H0.5V20H-0.5ZM-9.65 15.2 -4.9 15.6 -6.3 17.3C-2.7 20 2.7 20 6.3 17.3L4.9 15.6 9.65 15.2 8.6 ' +
  '19.9 7.5 18.6C3.1 21.9 -3.1 21.9 -7.5 18.6L-8.6 19.9Z';

function drawRotateHandle(point: paper.Point, pixel: number): paper.Item {
  const handle = new paper.CompoundPath({
    pathData: ROTATE_ICON,
    fillRule: 'nonzero',
    fillColor: GUIDE_BLUE,
    insert: false
  });
  // Scaled around the origin, where the stem begins, so that the move afterwards puts its top
  // exactly on the frame.
  handle.scale(pixel, new paper.Point(0, 0));
  handle.translate(point);
  handle.data = {...helper, isRotHandle: true};
  return handle;
}
