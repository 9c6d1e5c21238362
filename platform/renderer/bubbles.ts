import {measureText, type Picture} from './pictures';

export type BubbleType = 'say' | 'think';

const PADDING = 10;
const WIDEST_TEXT = 170;
const NARROWEST_TEXT = 50;
const LINE_HEIGHT = 16;
const FONT = '14px Helvetica, Arial, sans-serif';
/** From a line's top to the foot of its letters. */
const ASCENT = 12.6;
const TEXT_COLOR = '#575E75';
const CORNER = 16;
const BORDER = 4;
const BORDER_COLOR = 'rgba(0, 0, 0, 0.15)';
/** Height of what leads from the bubble to the sprite. */
const TAIL = 12;
/** The rings of a thought: centre from the bubble's lower left corner, half width, half height. */
const THOUGHTS: ReadonlyArray<readonly [x: number, y: number, width: number, height: number]> = [
  [7, 10, 2.4, 1.9],
  [17, 7.5, 3.6, 2.8],
  [32, 3, 7, 4.5]
];

/**
 * A speech or thought bubble whose tail points down to the sprite: at the bubble's left when it stands right of the
 * sprite, else at its right.
 */
export function bubblePicture(type: BubbleType, text: string, isOnRight: boolean): Picture {
  const lines = wrapText(text);
  const textWidth = Math.max(NARROWEST_TEXT, ...lines.map(widthOf));
  const bodyWidth = Math.ceil(textWidth) + 2 * PADDING,
    bodyHeight = lines.length * LINE_HEIGHT + 2 * PADDING;
  const width = bodyWidth + BORDER,
    height = bodyHeight + TAIL + BORDER;
  return {
    width,
    height,
    grain: 0,
    paint(context, pixelWidth, pixelHeight) {
      context.scale(pixelWidth / width, pixelHeight / height);
      context.translate(BORDER / 2, BORDER / 2);
      context.save();
      if (!isOnRight) {
        context.translate(bodyWidth, 0);
        context.scale(-1, 1);
      }
      context.fillStyle = 'white';
      context.strokeStyle = BORDER_COLOR;
      context.lineWidth = BORDER;
      for (const outline of outlinesOf(type, bodyWidth, bodyHeight)) {
        context.stroke(outline);
        context.fill(outline);
      }
      context.restore();
      context.font = FONT;
      context.fillStyle = TEXT_COLOR;
      lines.forEach((line, row) => context.fillText(line, PADDING, PADDING + row * LINE_HEIGHT + ASCENT));
    }
  };
}

/** From back to front. The parts of one outline run the same way round, so that filling makes one shape of them. */
function outlinesOf(type: BubbleType, width: number, height: number): Path2D[] {
  const body = new Path2D();
  body.moveTo(CORNER, 0);
  body.arcTo(width, 0, width, height, CORNER);
  body.arcTo(width, height, 0, height, CORNER);
  body.arcTo(0, height, 0, 0, CORNER);
  body.arcTo(0, 0, width, 0, CORNER);
  body.closePath();
  if (type === 'think') return [...THOUGHTS.map(thought => ring(thought, height)), body];
  body.moveTo(16, height - BORDER);
  body.lineTo(34, height - BORDER);
  body.bezierCurveTo(31, height + 3, 18, height + TAIL, 10, height + TAIL);
  body.bezierCurveTo(6, height + TAIL, 16, height + 6, 16, height - BORDER);
  body.closePath();
  return [body];
}

function ring([x, y, halfWidth, halfHeight]: (typeof THOUGHTS)[number], height: number): Path2D {
  const path = new Path2D();
  path.ellipse(x, height + y, halfWidth, halfHeight, 0, 0, 2 * Math.PI);
  return path;
}

/** Lines no wider than a bubble may be, broken between words and, where one word is wider, between its characters. */
export function wrapText(text: string, measure: (text: string) => number = widthOf): string[] {
  const lines: string[] = [];
  for (const paragraph of text.split(/\r\n|[\r\n]/)) {
    let line = '';
    for (const word of joinMarks(segments(paragraph, 'word'))) {
      if (measure((line + word).trimEnd()) <= WIDEST_TEXT) {
        line += word;
        continue;
      }
      if (line.trim()) lines.push(line.trimEnd());
      line = '';
      if (measure(word.trimEnd()) <= WIDEST_TEXT) {
        line = word.trimStart();
        continue;
      }
      for (const character of segments(word, 'grapheme')) {
        if (line && measure(line + character) > WIDEST_TEXT) {
          lines.push(line);
          line = '';
        }
        line += character;
      }
    }
    lines.push(line.trimEnd());
  }
  return lines;
}

const segmenters = new Map<string, Intl.Segmenter>();

function segments(text: string, granularity: 'word' | 'grapheme'): string[] {
  // Not in every browser that shows packaged projects.
  if (!('Segmenter' in Intl)) return granularity === 'word' ? text.split(/(?<=\s)/) : [...text];
  let segmenter = segmenters.get(granularity);
  if (!segmenter) segmenters.set(granularity, (segmenter = new Intl.Segmenter(undefined, {granularity})));
  return Array.from(segmenter.segment(text), ({segment}) => segment);
}

/** No line begins with the mark that closes a word or a sentence. */
function joinMarks(words: string[]): string[] {
  const joined: string[] = [];
  for (const word of words) {
    if (joined.length && /^[\p{Pe}\p{Pf}\p{Po}]+$/u.test(word) && !/\s$/.test(joined[joined.length - 1])) {
      joined[joined.length - 1] += word;
    } else joined.push(word);
  }
  return joined;
}

const widths = new Map<string, number>();

function widthOf(text: string): number {
  let width = widths.get(text);
  if (width !== undefined) return width;
  width = measureText(text, FONT).width;
  if (widths.size > 2000) widths.clear();
  widths.set(text, width);
  return width;
}
