/** An SVG picture with the place of its rotation centre. */
export interface Drawing {
  svg: string;
  rotationCenterX: number;
  rotationCenterY: number;
}
interface Item {
  xml: string;
  words: string;
  numbers: number[];
}
/** A drawing as the paint editor writes it: the items say where they are on the stage, whatever else there is. */
interface Items {
  items: Item[];
  definitions: string[];
  /** Attributes that all items inherit. */
  inherited: string;
  left: number;
  top: number;
  right: number;
  bottom: number;
}

const FORM =
  /^<svg [^>]*viewBox="0,0,([\d.]+),([\d.]+)">(?:<defs>(.*?)<\/defs>)?<g transform="translate\(([-\d.e]+),([-\d.e]+)\)"><g([^>]*)>(.*)<\/g><\/g><\/svg>$/s;
const NUMBER = /-?\d+(?:\.\d+)?(?:e-?\d+)?/g;
/** Of a gradient. Two editors may have given the same one. */
const NAME = /(#|id=")i([0-9a-z]+)-/g;

function read({svg}: Drawing): Items | null {
  const [, width, height, definitions = '', x, y, inherited, content] = FORM.exec(svg) ?? [];
  if (content === undefined) return null;
  const [left, top] = [-Number(x), -Number(y)];
  return {
    items: elementsOf(content).map(readItem),
    definitions: elementsOf(definitions),
    inherited,
    left,
    top,
    right: left + Number(width),
    bottom: top + Number(height)
  };
}

/** The outer elements. Neither texts nor values hold a ">" of their own. */
function elementsOf(xml: string): string[] {
  const elements: string[] = [];
  let [depth, start] = [0, 0];
  for (const {0: tag, index} of xml.matchAll(/<[^>]+>/g)) {
    if (!tag.endsWith('/>')) depth += tag.startsWith('</') ? -1 : 1;
    if (depth > 0) continue;
    elements.push(xml.slice(start, index + tag.length));
    start = index + tag.length;
  }
  return elements;
}

function readItem(xml: string): Item {
  const text = xml.replaceAll(NAME, '$1');
  return {xml, words: text.replaceAll(NUMBER, '0'), numbers: (text.match(NUMBER) ?? []).map(Number)};
}

/** The place of the same item. Its numbers may have been rounded on their way. */
const find = (items: readonly Item[], {words, numbers}: Item): number =>
  items.findIndex(
    other => other.words === words && other.numbers.every((number, i) => Math.abs(number - numbers[i]) < 0.01)
  );

/**
 * Two have drawn on one picture at the same time: joins what both have made of it. `base` is the picture that `next` was
 * drawn on, if it is known. Null when `present` comes from elsewhere, and has no items to tell apart.
 */
export function joinDrawings(base: Drawing | null, present: Drawing, next: Drawing): Drawing | null {
  const [theirs, own] = [read(present), read(next)];
  // Undo has brought back a file from elsewhere. What the others have drawn meanwhile is worth more.
  if (!own && theirs?.items.length) return present;
  // An empty one has no place.
  if (!theirs?.items.length || !own?.items.length) return null;
  const before = (base && read(base)?.items) ?? [];
  const items = theirs.items.filter(item => find(own.items, item) >= 0 || find(before, item) < 0);
  let below = -1;
  for (const item of own.items) {
    const place = find(items, item);
    if (place >= 0) below = place;
    else if (find(before, item) < 0) items.splice(++below, 0, {...item, xml: rename(item.xml)});
  }
  const definitions = [...theirs.definitions, ...own.definitions.map(rename)].join('');
  const [left, top] = [Math.min(theirs.left, own.left), Math.min(theirs.top, own.top)];
  const width = round(Math.max(theirs.right, own.right) - left);
  const height = round(Math.max(theirs.bottom, own.bottom) - top);
  const size = ` width="${width}" height="${height}" viewBox="0,0,${width},${height}"`;
  return {
    svg: [
      next.svg.slice(0, next.svg.indexOf('>') + 1).replace(/ width=.* viewBox="[^"]*"/, size),
      definitions && `<defs>${definitions}</defs>`,
      `<g transform="translate(${round(-left)},${round(-top)})"><g${own.inherited}>`,
      ...items.map(({xml}) => xml),
      '</g></g></svg>'
    ].join(''),
    rotationCenterX: next.rotationCenterX + own.left - left,
    rotationCenterY: next.rotationCenterY + own.top - top
  };
}

const rename = (xml: string): string => xml.replaceAll(NAME, '$1i$2x-');
const round = (value: number): number => Math.round(value * 1e5) / 1e5;
