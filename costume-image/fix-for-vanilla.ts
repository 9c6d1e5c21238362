import {svgLength} from '../common/svg-length';
import {loadSvgString} from './load-svg';
import {serializeSvgToString} from './serialize-svg';
import {SvgElement} from './svg-element';

/**
 * Other Scratch programs expect a view box and a width and height in plain numbers; what drawing programs write, such
 * as "100%" or "20mm", they show at a wrong size. Files that have all that come back unchanged.
 */
export function fixForVanilla(bytes: Uint8Array): Uint8Array {
  const text = new TextDecoder().decode(bytes);
  const svg = loadSvgString(text);
  shrinkToPaper(svg);
  const [, , width, height] = readViewBox(svg);
  // A drawing without one has just been measured.
  let isChanged = !/<(?:[\w-]+:)?svg\b[^>]*\sviewBox\s*=/.test(text);
  for (const [name, value] of [
    ['width', width],
    ['height', height]
  ]) {
    const present = svg.getAttribute(name);
    if (present !== null && /^\s*[\d.]+(px)?\s*$/.test(present)) continue;
    svg.setAttribute(name, value);
    isChanged = true;
  }
  return isChanged ? new TextEncoder().encode(serializeSvgToString(svg)) : bytes;
}

const readViewBox = (svg: SVGSVGElement): string[] =>
  svg
    .getAttribute('viewBox')!
    .trim()
    .split(/[\s,]+/);

/**
 * Office programs count in hundredths of a millimetre. As costumes are as large as their view box, a drawing of 12 cm would
 * be 12000 steps wide, with nothing of it in sight. It gets the size that it has on paper.
 */
function shrinkToPaper(svg: SVGSVGElement): void {
  const size = svg.getAttribute('width') ?? '';
  const [x, y, width, height] = readViewBox(svg).map(Number);
  const scale = svgLength(size) / width;
  if (!/(mm|cm|in|pt|pc)\s*$/i.test(size) || !(scale > 0 && scale < 0.5)) return;
  const drawing = SvgElement.create('g', {transform: `scale(${scale}) translate(${-x} ${-y})`});
  drawing.append(...svg.childNodes);
  svg.append(drawing);
  svg.setAttribute('viewBox', `0 0 ${[width, height].map(side => (side * scale).toFixed(2)).join(' ')}`);
}
