import {loadSvgString} from './load-svg';
import {serializeSvgToString} from './serialize-svg';

/**
 * Other Scratch programs expect a view box and a width and height in plain numbers; what drawing programs write, such
 * as "100%" or "20mm", they show at a wrong size. Files that have all that come back unchanged.
 */
export function fixForVanilla(bytes: Uint8Array): Uint8Array {
  const text = new TextDecoder().decode(bytes);
  const svg = loadSvgString(text);
  const [, , width, height] = svg
    .getAttribute('viewBox')!
    .trim()
    .split(/[\s,]+/);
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
