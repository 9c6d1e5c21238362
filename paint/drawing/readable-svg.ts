import {getSandbox} from '../../costume-image/sandbox';
import {SvgElement} from '../../costume-image/svg-element';
import {paper} from '../graphics';
import {MIXED_TEXT, separateParts} from './text-parts';

const {create} = SvgElement;
const FRAMING = ['viewBox', 'preserveAspectRatio'];

type Fill = SVGPatternElement | SVGGradientElement;
type Area = Pick<DOMRect, 'x' | 'y' | 'width' | 'height'>;

const FILLS = 'pattern, linearGradient, radialGradient';
const SCALED_CLIP = 'clipPath[clipPathUnits="objectBoundingBox"]';
const SHAPES = 'path, rect, circle, ellipse, polygon, polyline';

/**
 * The graphics library overlooks links, choices, how parts of a text look, the places of drawings within the drawing, the
 * sizes of symbols, what patterns and gradients take from others, and pictures that fill shapes. This writes them as it
 * understands them. Throws when that cannot be done.
 */
export function makeReadable(root: SVGSVGElement): void {
  for (const choice of root.querySelectorAll('switch')) choose(choice);
  for (const fill of root.querySelectorAll<Fill>(FILLS)) completeFill(root, fill);
  if (!root.querySelector(`a, svg, symbol, mask, pattern, ${SCALED_CLIP}, ${MIXED_TEXT}`)) return;
  // Only there things have a place and a size.
  getSandbox().append(root);
  try {
    for (const text of root.querySelectorAll(MIXED_TEXT)) separateParts(text);
    for (const link of root.querySelectorAll('a:not(text a)')) becomeGroup(link).append(...link.childNodes);
    for (const use of root.querySelectorAll('use')) {
      const symbol = findElement(root, use.href.baseVal.slice(1));
      if (symbol?.localName === 'symbol') placeSymbol(symbol, use);
    }
    placeDrawings([...root.querySelectorAll('svg')]);
    for (const mask of root.querySelectorAll('mask')) cutMask(mask);
    if (root.querySelector(SCALED_CLIP)) {
      root
        .querySelectorAll<SVGGraphicsElement>(`g, image, text, ${SHAPES}`)
        .forEach((item, i) => placeClip(root, item, i));
    }
    if (root.querySelector('pattern')) {
      const shapes = root.querySelectorAll<SVGGraphicsElement>(SHAPES);
      shapes.forEach((shape, i) => placePattern(root, shape, i));
    }
  } finally {
    root.remove();
  }
}

/** Pages within drawings are the one thing that only browsers show; what stands behind them is for everybody else. */
function choose(choice: Element): void {
  const shown = [...choice.children].find(({localName}) => localName !== 'foreignObject');
  choice.replaceChildren(...(shown ? [shown] : []));
}

function becomeGroup(element: Element): SVGElement {
  const group = create('g');
  for (const attribute of element.attributes) group.setAttributeNode(attribute.cloneNode() as Attr);
  element.replaceWith(group);
  return group;
}

function placeSymbol(symbol: Element, use: SVGUseElement): void {
  const drawing = create('svg');
  copyAttributes(symbol, drawing, [...FRAMING, 'overflow']);
  copyAttributes(use, drawing, ['x', 'y', 'width', 'height']);
  drawing.append(...symbol.cloneNode(true).childNodes);
  becomeGroup(use).append(drawing);
}

function copyAttributes(from: Element, to: Element, names: readonly string[]): void {
  for (const name of names) if (from.hasAttribute(name)) to.setAttribute(name, from.getAttribute(name)!);
}

function placeDrawings(drawings: readonly SVGSVGElement[]): void {
  // First measured, then changed: in turns, the browser would lay out the whole picture for each.
  const places = drawings.map(drawing => {
    const outer = (drawing.parentNode as SVGGraphicsElement).getScreenCTM?.();
    const inner = drawing.getScreenCTM();
    // Without a size, nothing of it is seen.
    return outer && inner && outer.a * outer.d !== outer.b * outer.c ? outer.inverse().multiply(inner) : null;
  });
  for (const [i, drawing] of drawings.entries()) {
    if (!places[i]) continue;
    const {a, d, e, f} = places[i];
    const {x, y, width, height} = drawing.viewBox.baseVal;
    if (width && height) {
      drawing.setAttribute('width', String(a * width));
      drawing.setAttribute('height', String(d * height));
    }
    const place = create('g', {transform: `translate(${e + a * x} ${f + d * y})`});
    drawing.replaceWith(place);
    place.append(drawing);
  }
}

/** Black shapes are holes in the white ones below them. The library takes all of them for what is seen. */
function cutMask(mask: Element): void {
  const shapes = [...mask.children];
  const colors = shapes.map(shape => getComputedStyle(shape).fill);
  const isCut = colors.includes(BLACK) && !getComputedStyle(mask).getPropertyValue('mask-type').includes('alpha');
  if (!isCut || !shapes.every((shape, i) => shape.matches(SHAPES) && [BLACK, WHITE].includes(colors[i]))) return;
  const seen = shapes.reduce<paper.PathItem>(
    (area, shape, i) => {
      // Shares of the drawing's size, which the shape does not know alone.
      if (shape.matches('rect')) {
        const {width, height} = shape as SVGRectElement;
        for (const side of [width, height]) side.baseVal.convertToSpecifiedUnits(SVGLength.SVG_LENGTHTYPE_NUMBER);
      }
      const part = paper.project.importSVG(shape.cloneNode() as SVGElement, {
        insert: false,
        expandShapes: true,
        applyMatrix: true
      }) as paper.PathItem;
      return colors[i] === BLACK ? area.subtract(part, {insert: false}) : area.unite(part, {insert: false});
    },
    new paper.CompoundPath({insert: false})
  );
  mask.replaceChildren(create('path', {d: seen.pathData, fill: 'white'}));
}

const [BLACK, WHITE] = ['rgb(0, 0, 0)', 'rgb(255, 255, 255)'];

/** Clips in shares of what they cut get its size. */
function placeClip(root: Element, item: SVGGraphicsElement, at: number): void {
  const clip = findNamed(root, getComputedStyle(item).clipPath);
  if (!clip?.matches(SCALED_CLIP)) return;
  const {x, y, width, height} = item.getBBox();
  const id = `clip-${at}`;
  const own = create('clipPath', {id});
  for (const shape of clip.children) {
    const placed = shape.cloneNode(true) as Element;
    placed.setAttribute(
      'transform',
      `matrix(${width} 0 0 ${height} ${x} ${y}) ${shape.getAttribute('transform') ?? ''}`
    );
    own.append(placed);
  }
  item.before(own);
  item.style.clipPath = `url(#${id})`;
}

/** What a pattern or gradient does not say itself, another one may say for it, which in turn may name a third. */
function completeFill(root: Element, fill: Fill): void {
  const known = new Set<Element>([fill]);
  const next = ({href}: Fill) => findElement(root, href.baseVal.slice(1)) as Fill | null;
  for (let from = next(fill); from?.matches(FILLS) && !known.has(from); from = next(from)) {
    known.add(from);
    for (const attribute of from.attributes) {
      if (!fill.hasAttribute(attribute.name)) fill.setAttributeNode(attribute.cloneNode() as Attr);
    }
    if (!fill.childElementCount) fill.append(...from.cloneNode(true).childNodes);
  }
  for (const name of ['href', 'xlink:href']) fill.removeAttribute(name);
  if (fill.localName === 'pattern') return;
  // Some programs write plain colours as gradients of one stop. The library takes only those of two and more.
  const [stop = create('stop', {'stop-color': 'transparent'}), ...others] = fill.querySelectorAll('stop');
  if (!others.length) fill.append(stop, stop.cloneNode());
}

/** A picture that fills a shape lies below its outline then, cut to it. */
function placePattern(root: SVGSVGElement, shape: SVGGraphicsElement, at: number): void {
  const {fill, fillOpacity, stroke} = getComputedStyle(shape);
  const pattern = findNamed(root, fill) as SVGPatternElement | null;
  if (pattern?.localName !== 'pattern') return;
  const box = shape.getBBox();
  const tile = tileOf(pattern, box);
  const content = create('g');
  content.append(...[...pattern.childNodes].map(child => child.cloneNode(true)));
  const isScaled = isForBox(pattern.patternContentUnits) && !pattern.hasAttribute('viewBox');
  if (isScaled) content.setAttribute('transform', `scale(${box.width} ${box.height})`);
  const id = `fill-${at}`;
  if (!hasPicture(root, pattern)) {
    if (!isScaled && !isForBox(pattern.patternUnits)) return;
    const given = Object.fromEntries(Array.from(pattern.attributes, ({name, value}) => [name, value]));
    const own = create('pattern', {...given, id, patternUnits: 'userSpaceOnUse', ...tile});
    own.append(content);
    shape.before(own);
    shape.style.fill = `url(#${id})`;
    return;
  }
  const place = pattern.patternTransform.baseVal.consolidate()?.matrix ?? root.createSVGMatrix();
  if (!isWithin(box, tile, place.inverse())) throw new Error('Pictures in a pattern');
  const clip = create('clipPath', {id});
  const outline = shape.cloneNode(true) as SVGElement;
  const group = create('g');
  for (const name of ['transform', 'opacity', 'clip-path', 'mask', 'filter']) {
    const value = shape.getAttribute(name);
    if (value !== null) group.setAttribute(name, value);
    shape.removeAttribute(name);
    outline.removeAttribute(name);
  }
  outline.removeAttribute('id');
  clip.append(outline);
  const {a, b, c, d, e, f} = place.translate(tile.x, tile.y);
  const picture = create('g', {transform: `matrix(${[a, b, c, d, e, f].join(' ')})`, opacity: fillOpacity});
  const cut = create('g', {'clip-path': `url(#${id})`});
  cut.append(picture);
  shape.replaceWith(group);
  group.append(clip, cut);
  if (pattern.hasAttribute('viewBox')) {
    const drawing = create('svg', {width: tile.width, height: tile.height});
    copyAttributes(pattern, drawing, FRAMING);
    drawing.append(content);
    picture.append(drawing);
    placeDrawings([drawing as SVGSVGElement]);
  } else {
    picture.append(content);
  }
  if (stroke === 'none') return;
  shape.style.fill = 'none';
  group.append(shape);
}

const SLACK = 0.01;

/** Whether the tile of a pattern, which `toTile` leads to, is large enough for the shape in this box. */
const isWithin = ({x, y, width, height}: DOMRect, tile: Area, toTile: DOMMatrix): boolean =>
  [x, x + width].every(left =>
    [y, y + height].every(top => {
      const corner = new DOMPoint(left, top).matrixTransform(toTile);
      const [right, down] = [corner.x - tile.x, corner.y - tile.y];
      return right >= -SLACK && down >= -SLACK && right <= tile.width + SLACK && down <= tile.height + SLACK;
    })
  );

const findElement = (root: Element, id = ''): Element | null => root.querySelector(`[id="${CSS.escape(id)}"]`);
/** What a computed style refers to. */
const findNamed = (root: Element, style: string): Element | null =>
  findElement(root, /^url\("#(.+)"\)/.exec(style)?.[1]);

const hasPicture = (root: Element, pattern: Element): boolean =>
  pattern.querySelector('image') !== null ||
  [...pattern.querySelectorAll<SVGUseElement>('use')].some(
    ({href}) => findElement(root, href.baseVal.slice(1))?.localName === 'image'
  );

const isForBox = ({baseVal}: SVGAnimatedEnumeration): boolean =>
  baseVal === SVGUnitTypes.SVG_UNIT_TYPE_OBJECTBOUNDINGBOX;

function tileOf(pattern: SVGPatternElement, box: DOMRect): Area {
  const [x, y, width, height] = (['x', 'y', 'width', 'height'] as const).map(side => {
    const {value, valueInSpecifiedUnits, unitType} = pattern[side].baseVal;
    const isShare = isForBox(pattern.patternUnits) && unitType === SVGLength.SVG_LENGTHTYPE_PERCENTAGE;
    return isShare ? valueInSpecifiedUnits / 100 : value;
  });
  return isForBox(pattern.patternUnits)
    ? {x: box.x + x * box.width, y: box.y + y * box.height, width: width * box.width, height: height * box.height}
    : {x, y, width, height};
}
