import {getSandbox} from './sandbox';

/** A blur of the whole drawing, in shapes that the browser draws in the same time. */
const BLUR = 2400;
/** However small the shape is. */
const SMALLEST_SHARE = 0.01;

/** The part of the drawing that a filter works on for an element; no filter stands for one of the style's own. */
export type Share = (filter: Element | null, user: Element) => number;
export const wholeDrawing: Share = () => 1;

/** What a filter costs where an element uses it, in shapes. */
export function costOfFilter(filter: Element | null, user: Element, share: Share): number {
  const steps = filter ? [...filter.children].reduce((sum, step) => sum + costOfStep(step), 0) : 1;
  return BLUR * steps * share(filter, user);
}

/** Compared with a blur. */
function costOfStep(step: Element): number {
  const read = (name: string, fallback: number): number =>
    Math.max(0, ...(step.getAttribute(name) ?? '').split(/[\s,]+/).map(text => parseFloat(text) || fallback));
  switch (step.localName) {
    case 'feMorphology':
      return 1 + read('radius', 0) / 15;
    case 'feConvolveMatrix':
      return 1 + read('order', 3) ** 2 / 16;
    case 'feTurbulence':
      return Math.min(10, read('numOctaves', 1)) / 5;
    case 'feOffset':
    case 'feFlood':
    case 'feMerge':
    case 'feColorMatrix':
      return 0.3;
    default:
      return 1;
  }
}

/** Lays the drawing out, which takes some time. What is drawn by reference may be of any size there. */
export function measureShares(root: Element): Share {
  const copy = document.importNode(root, true) as Element as SVGSVGElement;
  getSandbox().append(copy);
  try {
    const [, , width, height] = (copy.getAttribute('viewBox') ?? '').split(/[\s,]+/).map(Number);
    const whole = (width || copy.width.baseVal.value) * (height || copy.height.baseVal.value);
    const copies = copy.querySelectorAll<SVGGraphicsElement>('*');
    const sizes = new Map<Element, {box: number; unit: number}>();
    for (const [i, element] of root.querySelectorAll('*').entries()) {
      const shown = copies[i];
      if (!shown.getBBox || shown.closest('defs, symbol, marker, pattern, mask, clipPath')) continue;
      const {a, b, c, d} = shown.getCTM() ?? new DOMMatrix();
      const box = shown.getBBox();
      sizes.set(element, {box: box.width * box.height, unit: Math.abs(a * d - b * c) / whole});
    }
    return (filter, user) => {
      const size = sizes.get(user);
      if (!size) return 1;
      const isAbsolute = filter?.getAttribute('filterUnits') === 'userSpaceOnUse';
      const region = sideOf(filter, 'width') * sideOf(filter, 'height');
      const share = region * size.unit * (isAbsolute ? 1 : size.box);
      return Math.min(1, Math.max(SMALLEST_SHARE, Number.isFinite(share) ? share : 1));
    };
  } finally {
    copy.remove();
  }
}

function sideOf(filter: Element | null, name: string): number {
  const text = filter?.getAttribute(name) ?? '120%';
  return parseFloat(text) / (text.trim().endsWith('%') ? 100 : 1);
}
