/*
 * Writes an SVG element as text, with its fonts inlined on request.
 */
import {inlineSvgFonts} from './inline-fonts';

export function serializeSvgToString(svg: Element, withFonts = false): string {
  const text = new XMLSerializer().serializeToString(svg);
  return withFonts ? inlineSvgFonts(text) : text;
}
