import {getSandbox} from './sandbox';
import {SvgElement} from './svg-element';
import {applySvgTransforms} from './transform-applier';

const FAMILIES: Record<string, string> = {
  '': 'Sans Serif',
  Helvetica: 'Sans Serif',
  Donegal: 'Serif',
  Gloria: 'Handwriting',
  Mystery: 'Curly',
  Marker: 'Marker',
  Scratch: 'Scratch'
};
const LINE_HEIGHT = '1.2em';

/** Turns the font names of Scratch 2 into the families of today. */
export function convertFonts(svg: Element): void {
  for (const text of svg.querySelectorAll('text, [font-family]')) {
    const family = text.getAttribute('font-family') ?? '';
    if (Object.hasOwn(FAMILIES, family)) text.setAttribute('font-family', FAMILIES[family]);
  }
}

/**
 * Scratch 2 placed texts by their upper edge and their transform alone, broke lines at line feeds and cut nothing off at
 * the drawing's edges.
 */
export function fixScratch2Svg(svg: SVGSVGElement): void {
  convertFonts(svg);
  for (const text of svg.querySelectorAll('text')) {
    if (text.children.length) continue;
    const lines = (text.textContent ?? '').split('\n');
    text.removeAttribute('x');
    text.removeAttribute('y');
    text.setAttribute('dominant-baseline', 'text-before-edge');
    text.setAttributeNS('http://www.w3.org/XML/1998/namespace', 'xml:space', 'preserve');
    text.replaceChildren(
      ...lines.map((line, i) => {
        const span = SvgElement.create('tspan', {x: 0, dy: i ? LINE_HEIGHT : 0});
        span.textContent = line || ' ';
        return span;
      })
    );
  }
  paintByAttributes(svg);
  applySvgTransforms(svg, window);
  fitViewBox(svg);
}

/** A width in `style` would outdo the one that the transforms are worked into. */
function paintByAttributes(svg: SVGSVGElement): void {
  for (const element of svg.querySelectorAll<SVGElement>('[style]')) {
    for (const name of ['fill', 'stroke', 'stroke-width']) {
      const value = element.style.getPropertyValue(name);
      if (!value) continue;
      element.setAttribute(name, value);
      element.style.removeProperty(name);
    }
  }
}

/** The view box that holds the whole drawing, half of the widest stroke included. */
export function fitViewBox(svg: SVGSVGElement): void {
  const copy = svg.cloneNode(true) as SVGSVGElement;
  const sandbox = getSandbox();
  sandbox.append(copy);
  const {x, y, width, height} = copy.getBBox();
  copy.remove();
  const widths = [...svg.querySelectorAll('[stroke]:not([stroke="none"])')].map(
    shape => parseFloat(shape.getAttribute('stroke-width') ?? '1') || 0
  );
  const half = Math.max(0, ...widths) / 2;
  const isEmpty = !width && !height && !half;
  const box = isEmpty ? [0, 0, 0, 0] : [x - half, y - half, width + 2 * half, height + 2 * half];
  svg.setAttribute('viewBox', box.join(' '));
  svg.setAttribute('width', String(box[2]));
  svg.setAttribute('height', String(box[3]));
}
