import {getSandbox} from '../../costume-image/sandbox';
import {SvgElement} from '../../costume-image/svg-element';

const {create} = SvgElement;

/**
 * The graphics library overlooks links, the places of drawings within the drawing, the sizes of symbols, and pictures that
 * fill shapes. This writes them as it understands them. Throws when that cannot be done.
 */
export function makeReadable(root: SVGSVGElement): void {
  if (!root.querySelector('a, svg, symbol, pattern')) return;
  // Only there things have a place and a size.
  getSandbox().append(root);
  try {
    for (const link of root.querySelectorAll('a:not(text a)')) becomeGroup(link).append(...link.childNodes);
    for (const use of root.querySelectorAll<SVGUseElement>('use[width], use[height]')) {
      const symbol = findElement(root, use.href.baseVal.slice(1));
      if (symbol?.localName === 'symbol') placeSymbol(symbol, use);
    }
    for (const drawing of root.querySelectorAll('svg')) placeDrawing(drawing);
    if (root.querySelector('pattern')) {
      const shapes = root.querySelectorAll<SVGGraphicsElement>('path, rect, circle, ellipse, polygon, polyline');
      shapes.forEach((shape, i) => placePattern(root, shape, i));
    }
  } finally {
    root.remove();
  }
}

function becomeGroup(element: Element): SVGElement {
  const group = create('g');
  for (const attribute of element.attributes) group.setAttributeNode(attribute.cloneNode() as Attr);
  element.replaceWith(group);
  return group;
}

function placeSymbol(symbol: Element, use: SVGUseElement): void {
  const drawing = create('svg');
  for (const [from, names] of [
    [symbol, ['viewBox', 'preserveAspectRatio', 'overflow']],
    [use, ['x', 'y', 'width', 'height']]
  ] as const) {
    for (const name of names) if (from.hasAttribute(name)) drawing.setAttribute(name, from.getAttribute(name)!);
  }
  drawing.append(...symbol.cloneNode(true).childNodes);
  becomeGroup(use).append(drawing);
}

function placeDrawing(drawing: SVGSVGElement): void {
  const outer = (drawing.parentNode as SVGGraphicsElement).getScreenCTM?.();
  const inner = drawing.getScreenCTM();
  if (!outer || !inner) return;
  const {a, d, e, f} = outer.inverse().multiply(inner);
  const {x, y, width, height} = drawing.viewBox.baseVal;
  if (width && height) {
    drawing.setAttribute('width', String(a * width));
    drawing.setAttribute('height', String(d * height));
  }
  const place = create('g', {transform: `translate(${e + a * x} ${f + d * y})`});
  drawing.replaceWith(place);
  place.append(drawing);
}

/** A picture that fills a shape lies below its outline then, cut to it. */
function placePattern(root: SVGSVGElement, shape: SVGGraphicsElement, at: number): void {
  const {fill, fillOpacity, stroke} = getComputedStyle(shape);
  const pattern = findElement(root, /^url\("#(.+)"\)/.exec(fill)?.[1]) as SVGPatternElement | null;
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
  const isWhole =
    tile.x <= box.x + SLACK &&
    tile.y <= box.y + SLACK &&
    tile.x + tile.width >= box.x + box.width - SLACK &&
    tile.y + tile.height >= box.y + box.height - SLACK;
  if (!isWhole || pattern.matches('[patternTransform], [viewBox]')) throw new Error('Pictures in a pattern');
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
  const place = create('g', {transform: `translate(${tile.x} ${tile.y})`, opacity: fillOpacity});
  place.append(content);
  const cut = create('g', {'clip-path': `url(#${id})`});
  cut.append(place);
  shape.replaceWith(group);
  group.append(clip, cut);
  if (stroke === 'none') return;
  shape.style.fill = 'none';
  group.append(shape);
}

const SLACK = 0.01;

const findElement = (root: Element, id = ''): Element | null => root.querySelector(`[id="${CSS.escape(id)}"]`);

const hasPicture = (root: Element, pattern: Element): boolean =>
  pattern.querySelector('image') !== null ||
  [...pattern.querySelectorAll<SVGUseElement>('use')].some(
    ({href}) => findElement(root, href.baseVal.slice(1))?.localName === 'image'
  );

const isForBox = ({baseVal}: SVGAnimatedEnumeration): boolean =>
  baseVal === SVGUnitTypes.SVG_UNIT_TYPE_OBJECTBOUNDINGBOX;

function tileOf(pattern: SVGPatternElement, box: DOMRect): {x: number; y: number; width: number; height: number} {
  const [x, y, width, height] = (['x', 'y', 'width', 'height'] as const).map(side => {
    const {value, valueInSpecifiedUnits, unitType} = pattern[side].baseVal;
    const isShare = isForBox(pattern.patternUnits) && unitType === SVGLength.SVG_LENGTHTYPE_PERCENTAGE;
    return isShare ? valueInSpecifiedUnits / 100 : value;
  });
  return isForBox(pattern.patternUnits)
    ? {x: box.x + x * box.width, y: box.y + y * box.height, width: width * box.width, height: height * box.height}
    : {x, y, width, height};
}
