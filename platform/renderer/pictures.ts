import {createLogger} from '../../common/logger';
import {svgLength} from '../../common/svg-length';
import type {BitmapSource, FontRules, PenStyle, Point} from './types';

export const renderLog = createLogger('scratch-render');

/** What a skin shows, ready to be drawn at any size. */
export interface Picture {
  /** In units, as costumes are measured. */
  readonly width: number;
  readonly height: number;
  /** Pixels per unit of a picture that is made of pixels, 0 for drawings. */
  readonly grain: number;
  /** The pixels themselves, for use without painting. */
  readonly source?: BitmapSource;
  paint(context: CanvasRenderingContext2D, width: number, height: number): void;
  /** The same pixels, made beside the page, where the browser can do that. */
  rasterise?(width: number, height: number): Promise<ImageBitmap>;
}

/** The SVG text as an image needs it, with its place in its own coordinates. */
export interface SvgDrawing {
  text: string;
  x: number;
  y: number;
  width: number;
  height: number;
}

const BEFORE_ROOT = /^(?:\s|<\?[^]*?\?>|<!--[^]*?-->|<!DOCTYPE(?:[^>[]|\[[^\]]*\])*>)*/i;
const ROOT = /<((?:[\w.-]+:)?svg)(?=[\s/>])((?:[^>"']|"[^"]*"|'[^']*')*?)(\/?)>/y;

/** Reads size and origin without waiting for a decoder. */
export function readSvg(svg: string): SvgDrawing {
  const text = svg.trimStart();
  ROOT.lastIndex = BEFORE_ROOT.exec(text)![0].length;
  const root = ROOT.exec(text);
  if (!root) throw new Error('The picture holds no SVG drawing.');
  const [whole, tag, attributes, end] = root;
  const box =
    attribute(attributes, 'viewBox')
      ?.trim()
      .split(/[\s,]+/)
      .map(Number) ?? [];
  const [x, y, width, height] =
    box.length === 4 && box.every(Number.isFinite)
      ? box
      : [0, 0, lengthOf(attribute(attributes, 'width'), 480), lengthOf(attribute(attributes, 'height'), 360)];
  const kept = attributes.replace(/\s(?:width|height|viewBox)\s*=\s*(?:"[^"]*"|'[^']*')/g, '');
  // Images are strict where pages are not: an undeclared prefix makes them unreadable.
  const spaces = [
    !tag.includes(':') && !/\sxmlns\s*=/.test(kept) ? ' xmlns="http://www.w3.org/2000/svg"' : '',
    text.includes('xlink:') && !kept.includes('xmlns:xlink') ? ' xmlns:xlink="http://www.w3.org/1999/xlink"' : ''
  ].join('');
  const size = ` width="${width}" height="${height}" viewBox="${x} ${y} ${width} ${height}"`;
  return {
    text: `${text.slice(0, root.index)}<${tag}${spaces}${kept}${size}${end}>${text.slice(root.index + whole.length)}`,
    x,
    y,
    width: Math.max(0, width),
    height: Math.max(0, height)
  };
}

export async function decodeSvg({text, width, height}: SvgDrawing): Promise<Picture> {
  if (!width || !height) return {width, height, grain: 0, paint() {}};
  const image = await decodeImage(text, width, height);
  return {
    width,
    height,
    grain: 0,
    paint: (context, pixelWidth, pixelHeight) => context.drawImage(image, 0, 0, pixelWidth, pixelHeight)
  };
}

export async function decodeImage(svg: string, width: number, height: number): Promise<HTMLImageElement> {
  const image = new Image(width, height);
  try {
    // Not an object address: drawings that hold page elements would make the canvas unreadable.
    // The fewer characters change, the shorter the address, which the browser copies again and again.
    image.src = `data:image/svg+xml;charset=utf-8,${svg.replace(/[%#\t\n\r]/g, encodeURIComponent)}`;
    await image.decode();
  } catch {
    throw new Error('The vector picture could not be read.');
  }
  return image;
}

export function bitmapPicture(given: BitmapSource, resolution: number): Picture {
  const source = isCanvas(given) ? copyOf(given) : given;
  const [width, height] = sizeOf(source);
  let canvas: CanvasImageSource | undefined;
  return {
    width: width / resolution,
    height: height / resolution,
    grain: resolution,
    source,
    paint(context, pixelWidth, pixelHeight) {
      canvas ??= source instanceof ImageData ? copyOf(source) : source;
      context.imageSmoothingQuality = 'high';
      context.drawImage(canvas, 0, 0, pixelWidth, pixelHeight);
    }
  };
}

let ruler: CanvasRenderingContext2D | undefined;

export function measureText(text: string, font: string): TextMetrics {
  ruler ??= document.createElement('canvas').getContext('2d')!;
  ruler.font = font;
  return ruler.measureText(text);
}

/** Words as the pen writes them, with the point where the first letter stands. */
export function textPicture(
  text: string,
  font: string,
  [r, g, b, a]: PenStyle['color']
): {picture: Picture; centre: Point} {
  const size = measureText(text, font);
  // Letters may reach beyond the room that their font asks for.
  const left = Math.ceil(Math.max(0, size.actualBoundingBoxLeft)) + 1,
    ascent = Math.ceil(size.fontBoundingBoxAscent) + 1;
  const width = left + Math.ceil(Math.max(size.width, size.actualBoundingBoxRight)) + 1;
  const height = ascent + Math.ceil(size.fontBoundingBoxDescent) + 1;
  return {
    centre: [left, ascent],
    picture: {
      width,
      height,
      grain: 0,
      paint(context, pixelWidth, pixelHeight) {
        context.scale(pixelWidth / width, pixelHeight / height);
        context.font = font;
        context.fillStyle = `rgb(${r * 255} ${g * 255} ${b * 255} / ${a})`;
        context.fillText(text, left, ascent);
      }
    }
  };
}

/** Embeds the project's own fonts; the built-in ones are the costume preparation's, which may take this one's place. */
export function inlineCustomFonts(svg: string, customFonts: FontRules | null): string {
  const rules = Object.entries(customFonts ?? {}).filter(([family]) => svg.includes(firstFamily(family)));
  if (!rules.length) return svg;
  const style = `<style>${rules.map(([, rule]) => rule).join('')}</style>`;
  return svg.replace(/<(?:[\w.-]+:)?svg(?=[\s/>])(?:[^>"']|"[^"]*"|'[^']*')*>/, root => root + style);
}

export function firstFamily(families: string): string {
  return /^\s*"([^"]+)"/.exec(families)?.[1] ?? families.split(',')[0].trim();
}

function sizeOf(source: BitmapSource): [number, number] {
  return source instanceof HTMLImageElement
    ? [source.naturalWidth, source.naturalHeight]
    : [source.width, source.height];
}

/** Callers draw on their canvases again, and pixels reach the graphics card only when they are first shown. */
function copyOf(source: ImageData | HTMLCanvasElement | OffscreenCanvas): HTMLCanvasElement {
  const canvas = document.createElement('canvas');
  canvas.width = source.width;
  canvas.height = source.height;
  const context = canvas.getContext('2d')!;
  if (source instanceof ImageData) context.putImageData(source, 0, 0);
  else if (source.width && source.height) context.drawImage(source, 0, 0);
  return canvas;
}

function isCanvas(source: BitmapSource): source is HTMLCanvasElement | OffscreenCanvas {
  return (
    source instanceof HTMLCanvasElement || (typeof OffscreenCanvas !== 'undefined' && source instanceof OffscreenCanvas)
  );
}

function attribute(attributes: string, name: string): string | undefined {
  const found = new RegExp(`\\s${name}\\s*=\\s*(?:"([^"]*)"|'([^']*)')`).exec(attributes);
  return found?.[1] ?? found?.[2];
}

function lengthOf(text: string | undefined, missing: number): number {
  const value = svgLength(text);
  return Number.isFinite(value) ? value : missing;
}
