import {decodeImage, decodeSvg, type Picture, type SvgDrawing} from './pictures';

/**
 * The browser makes a page of its own for every SVG image, which takes longer than most drawings. So the drawings that
 * wait while others are decoded become one image, each in a cell of its own.
 */
const MOST_DRAWINGS = 16;
const COLUMNS = 4;
const CELL = 512;
/** Milliseconds for which a drawing waits for others, one for each that came shortly before. */
const LONGEST_WAIT = 200;
const PAUSE = 500;

interface WaitingDrawing {
  drawing: SvgDrawing;
  /** The same without its fonts. */
  plain: SvgDrawing;
  resolve(picture: Picture | Promise<Picture>): void;
}

/** By their embedded fonts: reading a font takes longer than most drawings, too. */
const waiting = new Map<string, WaitingDrawing[]>();
let timer: ReturnType<typeof setTimeout> | undefined;
let askedAt = -Infinity;
let askedInARow = 0;

/** As `decodeSvg`, for a drawing that may be one of many. */
export function decodeDrawing(drawing: SvgDrawing): Promise<Picture> {
  const now = performance.now();
  askedInARow = now - askedAt > PAUSE ? 0 : askedInARow + 1;
  askedAt = now;
  const [fonts, text] = splitFonts(drawing.text);
  const plain = {...drawing, text};
  // Texts in one of the browser's own fonts are rare, and stay alone.
  const isOwnText = !fonts && text.includes('<text');
  if (!askedInARow || isOwnText || !canShare(plain)) return decodeSvg(drawing);
  return new Promise(resolve => {
    const others = waiting.get(fonts) ?? [];
    waiting.set(fonts, others);
    others.push({drawing, plain, resolve});
    if (others.length === MOST_DRAWINGS) decodeWaiting(fonts);
    else timer ??= setTimeout(decodeAllWaiting, Math.min(askedInARow, LONGEST_WAIT));
  });
}

function decodeAllWaiting(): void {
  timer = undefined;
  for (const fonts of waiting.keys()) decodeWaiting(fonts);
}

function decodeWaiting(fonts: string): void {
  const together = waiting.get(fonts)!;
  waiting.delete(fonts);
  void decodeTogether(together, fonts);
}

let trial: Promise<boolean> | undefined;

/** Firefox answers another part of a drawing than the one that it is asked for. */
async function cutsRightly(): Promise<boolean> {
  try {
    const svg = '<svg xmlns="http://www.w3.org/2000/svg" width="32" height="32"><path d="M16 16h8v8h-8z"/></svg>';
    const part = await createImageBitmap(await decodeImage(svg, 32, 32), 16, 16, 8, 8, {
      resizeWidth: 4,
      resizeHeight: 4
    });
    const context = new OffscreenCanvas(4, 4).getContext('2d', {willReadFrequently: true})!;
    context.drawImage(part, 0, 0);
    const {data} = context.getImageData(0, 0, 4, 4);
    return data.every((value, i) => value === (i % 4 === 3 ? 255 : 0));
  } catch {
    return false;
  }
}

async function decodeTogether(together: WaitingDrawing[], fonts: string): Promise<void> {
  const decodeEach = (): void => together.forEach(({drawing, resolve}) => resolve(decodeSvg(drawing)));
  if (together.length === 1) return decodeEach();
  const side = CELL * 2 ** (COLUMNS - 1);
  const cells = together.map(({plain}, i) => cellOf(plain, i, !fonts));
  const sheet = `<svg xmlns="http://www.w3.org/2000/svg" width="${side}" height="${side}">${fonts}${cells.join('')}</svg>`;
  const [image, canCut] = await Promise.all([
    decodeImage(sheet, side, side).catch(() => null),
    !fonts && (trial ??= cutsRightly())
  ]);
  // One of them is damaged, and it must be known which.
  if (!image) return decodeEach();
  together.forEach(({drawing: {width, height}, resolve}, i) => {
    const [x, y] = placeOf(i);
    // As `placement` has left it.
    const [across, down] = fonts ? [cutSize(width), cutSize(height)] : [Math.round(width), Math.round(height)];
    resolve({
      width,
      height,
      grain: 0,
      paint: (context, pixelWidth, pixelHeight) =>
        context.drawImage(image, x, y, across, down, 0, 0, pixelWidth, pixelHeight),
      // The browser does this only for whole parts of an image.
      ...(canCut && {
        rasterise: (resizeWidth, resizeHeight) =>
          createImageBitmap(image, x, y, across, down, {resizeWidth, resizeHeight})
      })
    });
  });
}

/** What the renderer has put at the beginning of a drawing with texts. */
const FONTS =
  /^([^<]*(?:<\?xml[^>]*>\s*)?<svg\b(?:"[^"]*"|'[^']*'|[^>"'])*>)(<defs><style[^>]*>(?:\s*@font-face\s*\{[^{}]*\})+\s*<\/style><\/defs>)/;

function splitFonts(text: string): [fonts: string, rest: string] {
  const [whole = '', root = '', fonts = ''] = FONTS.exec(text) ?? [];
  return [fonts, root + text.slice(whole.length)];
}

/** Powers of two keep every digit of the shapes' positions when the browser takes them off again. */
function placeOf(index: number): [x: number, y: number] {
  const offset = (step: number): number => (step ? CELL * 2 ** (step - 1) : 0);
  return [offset(index % COLUMNS), offset(Math.floor(index / COLUMNS))];
}

function cellOf({text, x, y, width, height}: SvgDrawing, index: number, isStretched: boolean): string {
  const [left, top] = placeOf(index);
  const own = text
    .slice(text.indexOf('<svg'))
    .replace(/ width="[^"]*" height="[^"]*" viewBox="[^"]*"/, ` width="${width}" height="${height}" overflow="visible"`)
    .replace(/(\sid\s*=\s*["']|url\((?:["']|&quot;)?#|href\s*=\s*["']#)/g, `$1${index}-`);
  return (
    `<svg x="${left}" y="${top}" width="${CELL}" height="${CELL}">` +
    `<g style="transform:matrix(${placement(x, y, width, height, isStretched).join(',')})">${own}</g></svg>`
  );
}

/**
 * How the browser fits a lone drawing into whole pixels: it cuts the size to 64ths, fits the drawing into that, and
 * stretches both to whole numbers. Letters would stand at other places when they are stretched here: that is done when
 * they are painted.
 */
function placement(x: number, y: number, width: number, height: number, isStretched: boolean): number[] {
  const cutWidth = cutSize(width);
  const cutHeight = cutSize(height);
  const across = isStretched ? Math.fround(Math.round(width) / cutWidth) : 1;
  const down = isStretched ? Math.fround(Math.round(height) / cutHeight) : 1;
  [x, y, width, height] = [x, y, width, height].map(readAsViewBox);
  const isTall = width / height < cutWidth / cutHeight;
  const scale = isTall ? cutHeight / height : cutWidth / width;
  const left = -x - (isTall ? (width - (cutWidth * height) / cutHeight) / 2 : 0);
  const top = -y - (isTall ? 0 : (height - (cutHeight * width) / cutWidth) / 2);
  return [across * scale, 0, 0, down * scale, across * scale * left, down * scale * top];
}

const cutSize = (size: number): number => Math.floor(Math.fround(size) * 64) / 64;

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
  /^(?:svg|g|path|rect|circle|ellipse|line|polyline|polygon|defs|linearGradient|radialGradient|stop|title|desc|text|tspan)$/;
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
