/** An SVG picture with the place of its rotation centre. */
export interface Drawing {
  svg: string;
  rotationCenterX: number;
  rotationCenterY: number;
}
/** What an edit has done to a drawing: places of its new items, and the texts of those that are gone. */
export interface DrawingChanges {
  readonly added: readonly number[];
  readonly removed: readonly string[];
  /** The drawing in the paint editor's form, if its file has another one. */
  readonly drawing?: Drawing;
}
/** By this, items are told apart. Their numbers may have been rounded on their way. */
export interface ItemText {
  readonly words: string;
  readonly numbers: readonly number[];
}
interface Item {
  readonly xml: string;
  /** With the colours of its gradients: one with others is another item. */
  readonly text: string;
}
/** A drawing as the paint editor writes it: the items say where they are on the stage, whatever else there is. */
interface Items {
  readonly items: readonly Item[];
  readonly definitions: readonly string[];
  /** Attributes that all items inherit. */
  readonly inherited: string;
  readonly left: number;
  readonly top: number;
  readonly right: number;
  readonly bottom: number;
}

const FORM =
  /^<svg [^>]*viewBox="0,0,([\d.]+),([\d.]+)">(?:<defs>(.*?)<\/defs>)?<g transform="translate\(([-\d.e]+),([-\d.e]+)\)"><g([^>]*)>(.*)<\/g><\/g><\/svg>$/s;
const NUMBER = /-?\d+(?:\.\d+)?(?:e-?\d+)?/g;
/** Of a gradient. Two editors may have given the same one. */
const NAME = /(#|id=")i([0-9a-z]+)-/g;

/** The file that the paint editor has open. It may come from elsewhere, and `write` gives it the editor's own form. */
let opened: {readonly svg: string; write(): Drawing | undefined} | null = null;
export function noteOpened(svg: string, write: () => Drawing | undefined): void {
  opened = {svg, write};
}

const inOwnForm = (drawing: Drawing): Drawing =>
  (!FORM.test(drawing.svg) && opened?.svg === drawing.svg && opened.write()) || drawing;

function read({svg}: Drawing): Items | null {
  const [, width, height, defined = '', x, y, inherited, content] = FORM.exec(svg) ?? [];
  if (content === undefined) return null;
  const [left, top] = [-Number(x), -Number(y)];
  const definitions = elementsOf(defined);
  const byId = new Map(definitions.map(one => [/ id="([^"]*)"/.exec(one)?.[1], one]));
  const withDefinitions = (xml: string): string =>
    xml + Array.from(xml.matchAll(/url\(#([^)]*)\)/g), ([, id]) => byId.get(id) ?? '').join('');
  return {
    items: elementsOf(content).map(xml => ({xml, text: byId.size ? withDefinitions(xml) : xml})),
    definitions,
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

export function readText(xml: string): ItemText {
  const text = xml.replaceAll(NAME, '$1');
  return {words: text.replaceAll(NUMBER, '0'), numbers: (text.match(NUMBER) ?? []).map(Number)};
}

/** Some colours, such as #2e3436, read as infinite numbers. */
export const isSame = (one: ItemText | undefined, {words, numbers}: ItemText): boolean =>
  one?.words === words &&
  one.numbers.every((number, i) => number === numbers[i] || Math.abs(number - numbers[i]) < 0.01);

/** Looks for the same item in a long list. */
function finderIn(items: readonly ItemText[]): (item: ItemText) => boolean {
  const byWords = new Map<string, ItemText[]>();
  for (const item of items) {
    const alike = byWords.get(item.words);
    if (alike) alike.push(item);
    else byWords.set(item.words, [item]);
  }
  return item => byWords.get(item.words)?.some(other => isSame(other, item)) ?? false;
}

/** Does to the items in `present` what has made `next` of those in `before`. */
export function joinItems<T extends ItemText>(
  before: readonly ItemText[],
  present: readonly T[],
  next: readonly T[]
): T[] {
  const [wasThere, isThere] = [before, next].map(finderIn);
  const items = [...present];
  let below = -1;
  for (const item of next) {
    // Mostly they stand in the same order.
    const place = isSame(items[below + 1], item) ? below + 1 : items.findIndex(other => isSame(other, item));
    if (place >= 0) below = place;
    else if (!wasThere(item)) items.splice(++below, 0, item);
    // What stands there instead is the same in another form.
    else if (items[below + 1] && !wasThere(items[below + 1])) below++;
  }
  return items.filter(item => isThere(item) || !wasThere(item));
}

/** Undefined for drawings that come from elsewhere, and have no items to tell apart. */
export function findDrawingChanges(before: Drawing, next: Drawing): DrawingChanges | undefined {
  const drawings = [before, next].map(inOwnForm);
  const [old, now] = drawings.map(one => read(one)?.items.map(({text}) => text));
  if (!old || !now) return undefined;
  // Most of a large drawing is what it was, to the letter.
  let start = 0;
  while (start < old.length && old[start] === now[start]) start++;
  let rest = 0;
  while (rest < Math.min(old.length, now.length) - start && old.at(-1 - rest) === now.at(-1 - rest)) rest++;
  const [gone, come] = [old, now].map(texts => texts.slice(start, texts.length - rest));
  const [wasThere, isThere] = [gone, come].map(texts => finderIn(texts.map(readText)));
  return {
    added: come.flatMap((text, i) => (wasThere(readText(text)) ? [] : start + i)),
    removed: gone.filter(text => !isThere(readText(text))),
    ...(drawings[1] !== next && {drawing: drawings[1]})
  };
}

/**
 * Two have drawn on one picture at the same time: joins what both have made of it. Where it is not known what `next`
 * has changed, nothing is taken away. Null when the pictures come from elsewhere, and cannot be joined.
 */
export function joinDrawings(changes: DrawingChanges | undefined, present: Drawing, next: Drawing): Drawing | null {
  const [theirs, own] = [read(present), read(next)];
  // Undo has brought back a file from elsewhere. What the others have drawn meanwhile is worth more.
  if (!own && theirs?.items.length) return present;
  if (!theirs || !own) return null;
  const isNew = new Set(changes?.added ?? own.items.keys());
  const known = theirs.items.map(({xml, text}) => ({xml, ...readText(text)}));
  const drawn = own.items.map(({xml, text}) => ({xml: rename(xml), ...readText(text)}));
  const before = [...(changes?.removed ?? []).map(readText), ...drawn.filter((_, i) => !isNew.has(i))];
  const items = joinItems(before, known, drawn);
  // An empty one has no place.
  const empty = [present, next].find((_, i) => ![theirs, own][i].items.length);
  if (!items.length && empty) return empty;
  const placed = [theirs, own].filter(one => one.items.length);
  const [left, top] = [Math.min(...placed.map(one => one.left)), Math.min(...placed.map(one => one.top))];
  const width = round(Math.max(...placed.map(one => one.right)) - left);
  const height = round(Math.max(...placed.map(one => one.bottom)) - top);
  const size = ` width="${width}" height="${height}" viewBox="0,0,${width},${height}"`;
  const definitions = [...theirs.definitions, ...own.definitions.map(rename)].join('');
  const [centre, from] = own.items.length ? [next, own] : [present, theirs];
  return {
    svg: [
      next.svg.slice(0, next.svg.indexOf('>') + 1).replace(/ width=.* viewBox="[^"]*"/, size),
      definitions && `<defs>${definitions}</defs>`,
      `<g transform="translate(${round(-left)},${round(-top)})"><g${own.inherited}>`,
      ...items.map(({xml}) => xml),
      '</g></g></svg>'
    ].join(''),
    rotationCenterX: centre.rotationCenterX + from.left - left,
    rotationCenterY: centre.rotationCenterY + from.top - top
  };
}

const rename = (xml: string): string => xml.replaceAll(NAME, '$1i$2x-');
const round = (value: number): number => Math.round(value * 1e5) / 1e5;
