/*
 * Walks an SVG tree from the root down and carries matrix, stroke width, fill and stroke from
 * groups to shapes. Paths with a stroke width other than zero get the matrix worked into their
 * data, and gradients they name are copied with coordinates to match; other shapes receive a
 * single combined transform attribute. Measured path boxes and the hidden path that measures them
 * outlive a call and serve later ones.
 */
import {
  apply,
  compose,
  IDENTITY,
  isIdentity,
  matrixText,
  meanScale,
  parseTransform,
  scaleFactors,
  type Matrix,
  type Point
} from './matrix';
import {round, transformPath} from './path-data';
import {SvgElement} from './svg-element';

export interface Box {
  x: number;
  y: number;
  width: number;
  height: number;
}
interface Inherited {
  matrix: Matrix;
  strokeWidth: string;
  fill: string | null;
  stroke: string | null;
}
type PageWindow = Pick<Window, 'document' | 'location'>;

/**
 * The walk goes on only into these. What is in neither set, such as a clipPath or mask, keeps its
 * attributes and its content untouched.
 */
const CONTAINERS = new Set([
  'a',
  'defs',
  'g',
  'marker',
  'glyph',
  'missing-glyph',
  'pattern',
  'svg',
  'switch',
  'symbol'
]);
const GRAPHICS = new Set(['circle', 'ellipse', 'image', 'line', 'path', 'polygon', 'polyline', 'rect', 'text', 'use']);
const PAINT = ['fill', 'stroke'] as const;

/**
 * Moves the transforms, strokes and fills of groups into the shapes, and bakes every transform of a stroked path into
 * its data, so that strokes, arcs and gradients stay right without any transform attribute. Changes the drawing in
 * place.
 */
export function applySvgTransforms(svg: Element, window: PageWindow, fixedBoundingBox?: Box): void {
  const page = window?.location?.href.split('#')[0];
  const measure = (data: string): Box => fixedBoundingBox ?? boundingBox(data, window.document);

  const walk = (element: Element, inherited: Inherited): void => {
    const matrix = compose(inherited.matrix, parseTransform(SvgElement.get(element, 'transform')));
    const own: Inherited = {
      matrix,
      strokeWidth: SvgElement.get(element, 'stroke-width') ?? inherited.strokeWidth,
      fill: SvgElement.get(element, 'fill') ?? inherited.fill,
      stroke: SvgElement.get(element, 'stroke') ?? inherited.stroke
    };
    if (CONTAINERS.has(element.localName)) {
      for (const child of element.children) walk(child, own);
      // The children have these values by now; a transform left here would move them twice.
      for (const name of ['transform', 'stroke-width', 'fill', 'stroke']) element.removeAttribute(name);
    } else if (element.localName === 'path' && SvgElement.get(element, 'd') && parseFloat(own.strokeWidth)) {
      // The stroke width defaults to 1, so paths without stroke paint come here too; those with
      // width 0 take the next branch and keep a transform attribute.
      bakePath(element, own);
    } else if (GRAPHICS.has(element.localName)) {
      const values = {'stroke-width': own.strokeWidth, fill: own.fill, stroke: own.stroke};
      for (const [name, value] of Object.entries(values)) if (value !== null) element.setAttribute(name, value);
      if (isIdentity(matrix)) element.removeAttribute('transform');
      else element.setAttribute('transform', matrixText(matrix));
    }
  };

  const bakePath = (path: Element, own: Inherited): void => {
    const {matrix} = own;
    let {strokeWidth} = own;
    if (!isIdentity(matrix)) {
      const data = SvgElement.get(path, 'd')!;
      for (const name of PAINT) {
        const id = referenceId(own[name], page);
        // The box comes from the data before it is transformed, as the gradient's shares refer to
        // that shape. Without a gradient the paint stays as it was.
        if (id) own[name] = transformGradient(id, svg, measure(data), matrix) ?? own[name];
      }
      path.setAttribute('d', transformPath(data, matrix));
      // A path has one stroke width, so the matrix is reduced to one factor, even where it
      // stretches unevenly.
      strokeWidth = String(meanScale(scaleFactors(matrix)) * parseFloat(strokeWidth));
    }
    path.removeAttribute('transform');
    path.setAttribute('stroke-width', strokeWidth);
    for (const name of PAINT) if (own[name]) path.setAttribute(name, own[name]!);
  };

  walk(svg, {matrix: IDENTITY, strokeWidth: '1', fill: null, stroke: null});
}

/** The id in "url(#id)", also where the reference spells out the page's own address. */
function referenceId(paint: string | null, page?: string): string | null {
  // Any brackets match: rgb(1, 2, 3) yields "1, 2, 3", and when no element has that id, the colour
  // stays.
  const target = /\(\s*['"]?([^'")]+)/.exec(paint ?? '')?.[1];
  if (!target) return null;
  return (page && target.startsWith(`${page}#`) ? target.slice(page.length) : target).replace(/^#+/, '');
}

/**
 * Keyed by path data and shared by all calls, since equal data has an equal box. At MAX_BOXES
 * entries the whole map is emptied.
 */
const boxes = new Map<string, Box>();
const MAX_BOXES = 1000;
let measuringPath: SVGPathElement | undefined;

function boundingBox(data: string, document: Document): Box {
  const known = boxes.get(data);
  if (known) return known;
  // Built again if the page has thrown the holder out, because getBBox needs an element that is in
  // the layout. For the same reason it is hidden by visibility and not by display.
  if (!measuringPath?.isConnected) {
    const holder = document.createElement('span');
    holder.className = 'scratch-svg-renderer-bbox';
    holder.setAttribute('aria-hidden', 'true');
    holder.style.cssText = 'visibility: hidden; position: absolute; left: -10000px; top: -10000px';
    measuringPath = SvgElement.create('path') as SVGPathElement;
    const svg = SvgElement.create('svg');
    svg.append(measuringPath);
    holder.append(svg);
    document.body.append(holder);
  }
  measuringPath.setAttribute('d', data);
  const {x, y, width, height} = measuringPath.getBBox();
  const box = {x, y, width, height};
  if (boxes.size >= MAX_BOXES) boxes.clear();
  boxes.set(data, box);
  return box;
}

/**
 * A copy of the gradient in the coordinates of the baked path. Answers the new paint, or null when there is no
 * gradient.
 */
function transformGradient(id: string, svg: Element, box: Box, matrix: Matrix): string | null {
  const defs: Element = svg.querySelector('defs') ?? svg.appendChild(SvgElement.create('defs'));
  const original = svg.querySelector(`[id="${CSS.escape(id)}"]`);
  if (!original) return null;
  const newId = `${id}-${matrixText(matrix).slice('matrix('.length, -1)}`;
  const paint = `url(#${newId})`;
  if (svg.querySelector(`[id="${CSS.escape(newId)}"]`)) return paint;

  const copy = original.cloneNode(true) as Element;
  copy.id = newId;
  // Without userSpaceOnUse, coordinates are shares of the box: with x 10 and width 40, an x1 of
  // 0.5 or 50% is placed at 30.
  const isInBox = SvgElement.get(copy, 'gradientUnits') !== 'userSpaceOnUse';
  const read = (name: string, fallback?: string): number => {
    const text = SvgElement.get(copy, name) ?? fallback ?? '';
    const value = parseFloat(text) || 0;
    if (!text.trim().endsWith('%')) return value;
    const whole = isInBox ? 1 : name.includes('x') ? box.width : box.height;
    return (value / 100) * whole;
  };
  const place = ({x, y}: Point): Point => (isInBox ? {x: box.x + x * box.width, y: box.y + y * box.height} : {x, y});
  const values: Record<string, number> = {};
  if (copy.localName.toLowerCase() === 'radialgradient') {
    const radius = read('r', '50%') * (isInBox ? meanScale({x: box.width, y: box.height}) : 1);
    ({x: values.cx, y: values.cy} = apply(matrix, place({x: read('cx', '50%'), y: read('cy', '50%')})));
    values.r = radius * meanScale(scaleFactors(matrix));
    if (copy.hasAttribute('fx') && copy.hasAttribute('fy')) {
      ({x: values.fx, y: values.fy} = apply(matrix, place({x: read('fx'), y: read('fy')})));
    }
  } else {
    const start = {x: read('x1', '0'), y: read('y1', '0')};
    const end = {x: read('x2', isInBox ? '1' : '100%'), y: read('y2', '0')};
    // SVG paints a gradient line without length in the colour of its last stop, so that colour
    // replaces the reference; without stops the caller keeps the old paint.
    if (start.x === end.x && start.y === end.y) {
      const stops = copy.querySelectorAll('stop');
      return stops[stops.length - 1]?.getAttribute('stop-color') ?? null;
    }
    const [from, to] = transformLine(place(start), place(end), matrix);
    [values.x1, values.y1, values.x2, values.y2] = [from.x, from.y, to.x, to.y];
  }
  for (const [name, value] of Object.entries(values)) copy.setAttribute(name, String(round(value) || 0));
  copy.setAttribute('gradientUnits', 'userSpaceOnUse');
  defs.append(copy);
  return paint;
}

/** The stripes of a linear gradient lie across its line, and must lie there after a skew too. */
function transformLine(start: Point, end: Point, matrix: Matrix): [Point, Point] {
  // The end turned by a quarter around the start, so that start and across span a stripe. Example:
  // from (0,0) to (1,0), across is (0,1). A skew that adds y to x gives side (1,1), normal (-1,1)
  // and share -1/2, so the end lands on (0.5,-0.5), at right angles to the skewed stripe.
  const across = {x: start.x - (end.y - start.y), y: start.y + (end.x - start.x)};
  const [from, to, side] = [start, end, across].map(point => apply(matrix, point));
  const normal = {x: -(side.y - from.y), y: side.x - from.x};
  const length = normal.x ** 2 + normal.y ** 2;
  // Zero when the stripe has shrunk to a point; then no normal exists and the moved ends are used
  // as they are.
  if (!length) return [from, to];
  const share = ((to.x - from.x) * normal.x + (to.y - from.y) * normal.y) / length;
  return [from, {x: from.x + share * normal.x, y: from.y + share * normal.y}];
}
