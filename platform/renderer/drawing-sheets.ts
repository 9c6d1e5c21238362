import {decodeImage, decodeSvg, type Picture, type SvgDrawing} from './pictures';

/**
 * The browser makes a page of its own for every SVG image, which takes longer than most drawings. So the drawings that
 * wait while others are decoded become one image, each in a cell of its own.
 */
const MOST_DRAWINGS = 32;
const COLUMNS = 8;
const CELL = 512;
/** Milliseconds for which a drawing waits for others, one for each that came shortly before. */
const LONGEST_WAIT = 200;
const PAUSE = 500;

interface WaitingDrawing {
  drawing: SvgDrawing;
  resolve(picture: Picture | Promise<Picture>): void;
}

let waiting: WaitingDrawing[] = [];
let timer: ReturnType<typeof setTimeout> | undefined;
let askedAt = -Infinity;
let askedInARow = 0;

/** As `decodeSvg`, for a drawing that may be one of many. */
export function decodeDrawing(drawing: SvgDrawing): Promise<Picture> {
  const now = performance.now();
  askedInARow = now - askedAt > PAUSE ? 0 : askedInARow + 1;
  askedAt = now;
  if (!askedInARow || !canShare(drawing)) return decodeSvg(drawing);
  return new Promise(resolve => {
    waiting.push({drawing, resolve});
    if (waiting.length === MOST_DRAWINGS) decodeWaiting();
    else timer ??= setTimeout(decodeWaiting, Math.min(askedInARow, LONGEST_WAIT));
  });
}

function decodeWaiting(): void {
  clearTimeout(timer);
  timer = undefined;
  const together = waiting;
  waiting = [];
  void decodeTogether(together);
}

async function decodeTogether(together: WaitingDrawing[]): Promise<void> {
  const decodeEach = (): void => together.forEach(({drawing, resolve}) => resolve(decodeSvg(drawing)));
  if (together.length === 1) return decodeEach();
  const side = CELL * 2 ** (COLUMNS - 1);
  const cells = together.map(({drawing}, i) => cellOf(drawing, i));
  const sheet = `<svg xmlns="http://www.w3.org/2000/svg" width="${side}" height="${side}">${cells.join('')}</svg>`;
  const image = await decodeImage(sheet, side, side).catch(() => null);
  // One of them is damaged, and it must be known which.
  if (!image) return decodeEach();
  together.forEach(({drawing: {width, height}, resolve}, i) => {
    const [x, y] = placeOf(i);
    resolve({
      width,
      height,
      grain: 0,
      paint: (context, pixelWidth, pixelHeight) =>
        context.drawImage(image, x, y, wholeSize(width), wholeSize(height), 0, 0, pixelWidth, pixelHeight)
    });
  });
}

/** Powers of two keep every digit of the shapes' positions when the browser takes them off again. */
function placeOf(index: number): [x: number, y: number] {
  const offset = (step: number): number => (step ? CELL * 2 ** (step - 1) : 0);
  return [offset(index % COLUMNS), offset(Math.floor(index / COLUMNS))];
}

function cellOf({text, x, y, width, height}: SvgDrawing, index: number): string {
  const [left, top] = placeOf(index);
  const own = text
    .slice(text.indexOf('<svg'))
    .replace(/ width="[^"]*" height="[^"]*" viewBox="[^"]*"/, ` width="${width}" height="${height}" overflow="visible"`)
    .replace(/(\sid\s*=\s*["']|url\((?:["']|&quot;)?#|href\s*=\s*["']#)/g, `$1${index}-`);
  return (
    `<svg x="${left}" y="${top}" width="${CELL}" height="${CELL}">` +
    `<g style="transform:matrix(${placement(x, y, width, height).join(',')})">${own}</g></svg>`
  );
}

/**
 * How the browser fits a lone drawing into whole pixels: it cuts the size to 64ths, fits the drawing into that, and
 * stretches both to whole numbers.
 */
function placement(...box: [x: number, y: number, width: number, height: number]): number[] {
  const [x, y, width, height] = box.map(readAsViewBox);
  const [cutWidth, cutHeight] = box.slice(2).map(size => Math.floor(Math.fround(size) * 64) / 64);
  const across = Math.fround(Math.round(box[2]) / cutWidth);
  const down = Math.fround(Math.round(box[3]) / cutHeight);
  const isTall = width / height < cutWidth / cutHeight;
  const scale = isTall ? cutHeight / height : cutWidth / width;
  const left = -x - (isTall ? (width - (cutWidth * height) / cutHeight) / 2 : 0);
  const top = -y - (isTall ? 0 : (height - (cutHeight * width) / cutWidth) / 2);
  return [across * scale, 0, 0, down * scale, across * scale * left, down * scale * top];
}

/** What the browser takes for the whole number, in single precision. */
function wholeSize(size: number): number {
  const {fround} = Math;
  const given = fround(size);
  return fround(given * fround(Math.round(given) / given));
}

/** The browser adds up the digits of a view box in single precision, and thin lines show the last bit. */
function readAsViewBox(value: number): number {
  const {fround} = Math;
  const [whole, decimals = ''] = String(Math.abs(value)).split('.');
  let sum = 0;
  let share = 1;
  for (const digit of decimals) {
    share = fround(share * fround(0.1));
    sum = fround(sum + fround(Number(digit) * share));
  }
  return Math.sign(value) * fround(Number(whole) + sum);
}

const PLAIN_TAGS =
  /^(?:svg|g|path|rect|circle|ellipse|line|polyline|polygon|defs|linearGradient|radialGradient|stop|title|desc)$/;
/** What depends on the whole document, or moves, and references in a form that `cellOf` does not rename. */
const FAR_REACHING =
  /[\d.]v(?:w|h|min|max)\b|\drem\b|transform-|animation|transition|mix-blend-mode\s*:\s*(?!normal)\w|url\((?!(?:["']|&quot;)?#)/;
const ROOT_ATTRIBUTE =
  /^(?:version|xmlns(?::[\w.-]+)?|xml:space|id|data-[\w.-]+|baseProfile|enable-background|width|height|viewBox|fill|stroke)$/;

/** Whether the drawing looks the same beside others, and is one whole element that cannot end early. */
export function canShare({text, width, height}: SvgDrawing): boolean {
  if (!(width >= 1 && height >= 1 && Math.max(width, height) < CELL - 1) || FAR_REACHING.test(text)) return false;
  const start = text.indexOf('<svg');
  if (start < 0 || !/^(?:\s|<\?xml[^>]*\?>)*$/.test(text.slice(0, start))) return false;
  let depth = 0;
  const tags = /<(?:!--(?:(?!--)[^])*-->|(\/?)([\w:.-]+)((?:[^<>"']|"[^"<]*"|'[^'<]*')*?)(\/?)>|)/g;
  tags.lastIndex = start;
  for (let tag = tags.exec(text); tag; tag = tags.exec(text)) {
    const [whole, end, name, attributes, isEmpty] = tag;
    if (whole.startsWith('<!--')) continue;
    if (!name || !PLAIN_TAGS.test(name)) return false;
    if (tag.index === start) {
      const names = [...attributes.matchAll(/([\w:.-]+)\s*=\s*(?:"[^"]*"|'[^']*')/g)].map(match => match[1]);
      if (!names.every(one => ROOT_ATTRIBUTE.test(one))) return false;
    } else if (name === 'svg' && !end) return false;
    if (end) depth--;
    else if (!isEmpty) depth++;
    if (depth < 1 && !/^(?:\s|<!--(?:(?!--)[^])*-->)*$/.test(text.slice(tags.lastIndex))) return false;
  }
  return depth === 0;
}
