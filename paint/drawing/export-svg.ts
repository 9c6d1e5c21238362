import {dropUnwritable} from '../../common/xml-escape';
import {paper} from '../graphics';
import {UNITS, boardCentre} from './board';
import {getDrawnItems, isPointTextItem} from './items';
import {readText, type Drawing, type ItemText} from './join-drawings';
import {findAddress, knownAddress} from './pictures';
import {getPicture, getRasters, loadItem, type Picture, type SavedItem} from './saved-item';
import {scaleWithStrokes} from './strokes';
import {writeTextLines} from './text-lines';

/** An empty picture, since the library tries to load what it writes. */
const PLACE = 'data:image/gif;base64,R0lGODlhAQABAAAAACw=#';

/** What items inherit unless they say otherwise. Saves most of the text of large drawings. */
const inherited: Readonly<Record<string, string>> = {
  'fill-rule': 'nonzero',
  stroke: 'none',
  'stroke-width': '1',
  'stroke-linecap': 'butt',
  'stroke-linejoin': 'miter',
  'stroke-miterlimit': '10',
  'stroke-dasharray': '',
  'stroke-dashoffset': '0',
  'paint-order': 'fill'
};

/** One item as text, with marks in place of its pictures. */
interface Fragment {
  readonly content: string;
  readonly definitions: string;
  readonly pictures: readonly Picture[];
  readonly id: string;
}

export interface ExportedSvg {
  readonly width: number;
  readonly height: number;
  /** The rotation centre, from the upper left corner on. */
  readonly centreX: number;
  readonly centreY: number;
  readonly fragments: readonly Fragment[];
  readonly bounds: paper.Rectangle;
}

// Most items stay as they are from one edit to the next.
const known = new WeakMap<SavedItem, Fragment>();
let last = 0;

/** The drawing, which was just saved as these items, in stage units. `writeSvg` makes a text of it. */
export const exportSvg = (saved: readonly SavedItem[]): ExportedSvg => exportItems(getDrawnItems(), saved);

/** The same for an earlier drawing, as a file; undefined while pictures in it are not encoded yet. */
export function writeSaved(saved: readonly SavedItem[]): Drawing | undefined {
  const exported = exportItems(saved.map(loadItem), saved);
  const svg = writeSvg(exported);
  return svg === undefined ? svg : {svg, rotationCenterX: exported.centreX, rotationCenterY: exported.centreY};
}

function exportItems(items: readonly paper.Item[], saved: readonly SavedItem[]): ExportedSvg {
  const bounds = items.length ? getStrokeBounds(items) : new paper.Rectangle(0, 0, 0, 0);
  const {x, y} = boardCentre().divide(UNITS);
  return {
    width: bounds.width,
    height: bounds.height,
    bounds,
    centreX: bounds.width ? x - bounds.left : 0,
    centreY: bounds.height ? y - bounds.top : 0,
    fragments: items.map((item, i) => fragmentOf(saved[i], () => item))
  };
}

function fragmentOf(saved: SavedItem, load = () => loadItem(saved)): Fragment {
  const fragment = known.get(saved) ?? writeItem(load());
  known.set(saved, fragment);
  return fragment;
}

/** Tells the item from others, but not its pictures from others of the same size. */
export function describeItem(saved: SavedItem): ItemText {
  const {content, definitions} = fragmentOf(saved);
  return readText(content + definitions);
}

function getStrokeBounds(items: readonly paper.Item[]): paper.Rectangle {
  const bounds = items.map(item => item.strokeBounds).reduce((all, next) => all.unite(next));
  return new paper.Rectangle(bounds.x / UNITS, bounds.y / UNITS, bounds.width / UNITS, bounds.height / UNITS);
}

/** The text, at `scale` times the size of the stage; undefined while pictures in it are not encoded yet. */
export function writeSvg({fragments, bounds}: ExportedSvg, scale = 1): string | undefined {
  const {left, top, width, height} = bounds;
  const pictures = fragments.flatMap(fragment =>
    fragment.pictures.map((picture, i) => ({mark: markOf(fragment.id, i), picture}))
  );
  if (!pictures.every(({picture}) => knownAddress(picture))) return undefined;
  const definitions = fragments.map(fragment => fragment.definitions).join('');
  const attributes = Object.entries(inherited)
    .map(([name, value]) => value && ` ${name}="${value}"`)
    .join('');
  const size = `width="${round(scale * width)}" height="${round(scale * height)}"`;
  const content = fragments.map(fragment => fragment.content).join('');
  const svg = [
    '<svg xmlns="http://www.w3.org/2000/svg" xmlns:xlink="http://www.w3.org/1999/xlink" version="1.1" ',
    `${size} viewBox="0,0,${round(width)},${round(height)}">`,
    definitions && `<defs>${definitions}</defs>`,
    `<g transform="translate(${round(-left)},${round(-top)})"><g${attributes}>${content}</g></g></svg>`
  ].join('');
  return pictures.reduce((text, {mark, picture}) => text.replace(mark, () => knownAddress(picture)!), svg);
}

/** Afterwards `writeSvg` has all pictures of the drawing. */
export async function encodePictures({fragments}: ExportedSvg): Promise<void> {
  await Promise.all(fragments.flatMap(fragment => fragment.pictures).map(findAddress));
}

const markOf = (id: string, index: number): string => `${PLACE}${id}${index}.`;
const round = (value: number): string => String(Math.round(value * 1e5) / 1e5);

function writeItem(item: paper.Item): Fragment {
  const id = `i${(++last).toString(36)}-`;
  const rasters: {toDataURL?: () => string}[] = getRasters(item);
  rasters.forEach((raster, i) => (raster.toDataURL = () => markOf(id, i)));
  // Alone, it need not be compared with the whole drawing.
  const {parent, index} = item;
  item.remove();
  scaleWithStrokes(item, 1 / UNITS);
  try {
    const node = item.exportSVG({idPrefix: id, onExport: writeNode} as object) as SVGElement;
    const pictures = (rasters as paper.Raster[]).map(getPicture);
    // With gradients the library wraps the item into an SVG element that also has their definitions.
    const [definitions, content] = node.localName === 'svg' ? [...node.children] : [null, node];
    for (const [name, value] of Object.entries(inherited)) {
      if (content.getAttribute(name) === value) content.removeAttribute(name);
    }
    return {
      id,
      pictures,
      content: serialize(content),
      definitions: definitions ? [...definitions.children].map(serialize).join('') : ''
    };
  } finally {
    scaleWithStrokes(item, UNITS);
    parent?.insertChild(index, item);
    for (const raster of rasters) delete raster.toDataURL;
  }
}

function writeNode(item: paper.Item, node: SVGElement): SVGElement {
  if (isPointTextItem(item)) writeTextLines(item, node);
  const outline = node.getAttribute('d');
  if (outline) node.setAttribute('d', outline.replace(CLOSING_CURVE, closeExactly));
  return node;
}

const CLOSING_CURVE = /M([^Ma-z]+)(?=[a-z])([^Mz]*)c([^a-z]+)z/g;

/**
 * The library writes curves from where the last one ended. Browsers add that up roughly, and where an outline misses its
 * start by a hair, they paint a long spike on enlarged costumes. So a last curve that leads to the start says where it is.
 */
function closeExactly(outline: string, start: string, others: string, curve: string): string {
  const [fromX, fromY, toX, toY, right, down] = numbersIn(curve);
  const [x, y] = findEnd(others);
  if (Math.hypot(x + right, y + down) > 0.01) return outline;
  const [startX, startY] = numbersIn(start);
  const place = (across: number, along: number): string =>
    `${round(startX - right + across)},${round(startY - down + along)}`;
  return `M${start}${others}C${place(fromX, fromY)} ${place(toX, toY)} ${start}z`;
}

const numbersIn = (text: string): number[] => text.split(/[ ,]/).map(Number);

/** How far lines and curves lead. */
function findEnd(outline: string): [x: number, y: number] {
  let [x, y] = [0, 0];
  for (const [, command, places] of outline.matchAll(/([a-z])([^a-z]+)/g)) {
    const numbers = numbersIn(places);
    if (command !== 'v') x += numbers.at(command === 'h' ? -1 : -2)!;
    if (command !== 'h') y += numbers.at(-1)!;
  }
  return [x, y];
}

const serializer = new XMLSerializer();

/** Without the declarations that the root has, and characters that come with pasted text but that no file can hold. */
const serialize = (node: Element): string =>
  dropUnwritable(serializer.serializeToString(node))
    .replaceAll(' xmlns="http://www.w3.org/2000/svg"', '')
    .replace(/ xmlns:(ns\d+|xlink)="http:\/\/www\.w3\.org\/1999\/xlink"/g, '')
    .replace(/ ns\d+:href="/g, ' xlink:href="')
    .replace(/ data-paper-data="[^"]*"/g, '');
