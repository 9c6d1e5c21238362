import {costOfFilter, measureShares, wholeDrawing, type Share} from './filter-cost';

/** Shapes that are drawn by reference, however many: what drawing programs write stays far below. */
export const MAX_COPIES = 100_000;

const MAY_COPY = /<(?:[\w.-]+:)?(?:use|pattern|mask|clipPath|marker|feImage)\b|image\/svg\+xml/i;
const HAS_FILTER = /<(?:[\w.-]+:)?filter\b|\b(?:blur|drop-shadow)\(/i;
/** Also the filters that need no element. */
const REFERENCES = /url\(\s*(?:['"]\s*)?(#[^'")\s]+|data:image\/svg\+xml[^'")]*)|\b(blur|drop-shadow)\(/gi;
const SVG_DATA = /^\s*data:image\/svg\+xml([^,]*),([^]*)$/i;

/**
 * A few lines of SVG can draw billions of shapes: groups that use groups ten times each, or masks in masks. Fifty large
 * filters take as long. The browser would try. Throws for such a drawing.
 */
export function demandDrawable(root: Element, text: string): void {
  const hasFilter = HAS_FILTER.test(text);
  if (!hasFilter && !MAY_COPY.test(text)) return;
  const isTooMuch = (share: Share): boolean => {
    const all = new Unfolding(share);
    return all.sizeOfDrawing(root) - all.elements > MAX_COPIES + 4 * all.elements;
  };
  // Most filters work on small shapes, which only needs to be known of many.
  if (isTooMuch(wholeDrawing) && (!hasFilter || isTooMuch(measureShares(root))))
    throw new Error('The drawing unfolds into too many shapes.');
}

class Unfolding {
  elements = 0;
  #sizes = new Map<Element, number>();
  /** Drawings inside of the drawing, by their address. */
  #inner = new Map<string, number>();

  constructor(private readonly share: Share) {}

  sizeOfDrawing(root: Element): number {
    const byId = new Map<string, Element>();
    for (const element of root.querySelectorAll('[id]')) if (!byId.has(element.id)) byId.set(element.id, element);
    const styled = referencesInStyles(root);

    const sizeOf = (element: Element): number => {
      const known = this.#sizes.get(element);
      if (known !== undefined) return known;
      // The browser draws nothing that holds itself.
      this.#sizes.set(element, 0);
      this.elements++;
      let size = 1;
      for (const child of element.children) size += sizeOf(child);
      for (const reference of [...referencesOf(element), ...(styled.get(element) ?? [])]) {
        const target = byId.get(reference.slice(1));
        if (/^(blur|drop-shadow)$/i.test(reference)) size += costOfFilter(null, element, this.share);
        else if (!reference.startsWith('#')) size += this.#sizeOfData(reference);
        else if (target?.localName === 'filter') size += costOfFilter(target, element, this.share);
        else if (target && !target.localName.endsWith('Gradient')) size += sizeOf(target) * timesDrawn(target, element);
      }
      this.#sizes.set(element, size);
      return size;
    };
    return sizeOf(root);
  }

  #sizeOfData(address: string): number {
    let size = this.#inner.get(address);
    if (size === undefined) {
      this.#inner.set(address, 0);
      size = this.sizeOfDrawing(new DOMParser().parseFromString(decode(address), 'image/svg+xml').documentElement);
      this.#inner.set(address, size);
    }
    return size;
  }
}

function* referencesOf(element: Element): Iterable<string> {
  for (const {localName, value} of element.attributes) {
    if (localName === 'href' && /^\s*(#|data:image\/svg)/i.test(value)) yield value.trim();
    else if (value.includes('(')) yield* referencesIn(value);
  }
}

const referencesIn = (value: string): string[] => [...value.matchAll(REFERENCES)].map(match => match[1] ?? match[2]);

/** Markers stand on every corner of a line. */
function timesDrawn(target: Element, element: Element): number {
  if (target.localName !== 'marker') return 1;
  const corners = element.getAttribute('d') ?? element.getAttribute('points') ?? '';
  return 1 + corners.length / 4;
}

function referencesInStyles(root: Element): Map<Element, string[]> {
  const found = new Map<Element, string[]>();
  const read = (rules: CSSRuleList): void => {
    for (const rule of rules) {
      const css = rule instanceof CSSStyleRule ? rule.style.cssText : '';
      const references = referencesIn(css);
      if (references.length) {
        for (const element of root.querySelectorAll((rule as CSSStyleRule).selectorText)) {
          found.set(element, [...(found.get(element) ?? []), ...references]);
        }
      }
      if ('cssRules' in rule) read(rule.cssRules as CSSRuleList);
    }
  };
  for (const {textContent} of root.querySelectorAll('style')) {
    if (!/url\(|blur\(|shadow\(/i.test(textContent)) continue;
    const sheet = new CSSStyleSheet();
    sheet.replaceSync(textContent);
    read(sheet.cssRules);
  }
  return found;
}

function decode(address: string): string {
  const [, parameters = '', data = ''] = SVG_DATA.exec(address) ?? [];
  try {
    return /;\s*base64/i.test(parameters) ? atob(data) : decodeURIComponent(data);
  } catch {
    return '';
  }
}
