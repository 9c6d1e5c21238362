import {svgLength} from '../common/svg-length';
import {fixUpSvg} from './fix-up-svg';
import {sanitizeSvgText} from './sanitize-svg';
import {fitViewBox, fixScratch2Svg} from './scratch2-svg';

/**
 * The root element of an SVG text, without whatever could run or reach outside, and always with a view box. Drawings of
 * Scratch 2 are brought up to date on request.
 */
export function loadSvgString(text: string, fromScratch2 = false): SVGSVGElement {
  const parsed = new DOMParser().parseFromString(fixUpSvg(sanitizeSvgText(text)), 'image/svg+xml');
  const svg = parsed.documentElement as unknown as SVGSVGElement;
  if (svg.localName !== 'svg' || svg.querySelector('parsererror')) {
    throw new Error('Document does not appear to be SVG.');
  }
  if (fromScratch2) fixScratch2Svg(svg);
  else if (!svg.hasAttribute('viewBox')) addViewBox(svg);
  return svg;
}

function addViewBox(svg: SVGSVGElement): void {
  const [width, height] = ['width', 'height'].map(name => svgLength(svg.getAttribute(name)));
  if (width >= 0 && height >= 0) svg.setAttribute('viewBox', `0 0 ${width} ${height}`);
  else fitViewBox(svg);
}
