import {SvgElement} from '../../costume-image/svg-element';

const {create} = SvgElement;
const XML = 'http://www.w3.org/XML/1998/namespace';

const PAINT = [
  'fill',
  'fill-opacity',
  'stroke',
  'stroke-opacity',
  'stroke-width',
  'stroke-dasharray',
  'stroke-linejoin',
  'paint-order'
];
const LETTERS = [
  'font-family',
  'font-size',
  'font-weight',
  'font-style',
  'text-anchor',
  'dominant-baseline',
  'alignment-baseline'
];
/** What texts of the editor can look like. */
const LOOKS = [...PAINT, ...LETTERS];
/** What else moves letters. Some programs set it for each of them, which makes no other text of it. */
const PLACING = ['letter-spacing', 'word-spacing', 'baseline-shift', 'direction'];

/** Texts with parts that may look different. */
export const MIXED_TEXT = `text:has(:is([class], [style], ${LOOKS.map(name => `[${name}]`).join()}))`;

/** Words without a tag between them. */
interface Part {
  readonly words: string;
  readonly look: string;
  readonly placing: string;
  readonly size: number;
  readonly span: SVGTextContentElement;
}

/**
 * A text of the editor looks the same from end to end. One that another program has made of several looks becomes a group
 * of texts, each where its words stood. It has to be in a page, where its styles are known.
 */
export function separateParts(text: Element): void {
  if (text.querySelector('textPath')) return;
  const parts: Part[] = [];
  const copy = copyText(text, 'text', parts);
  const looks = [...new Set(parts.map(({look}) => look))];
  if (looks.length < 2) {
    text.setAttribute('style', [text.getAttribute('style'), ...looks].join(';'));
    return;
  }
  const root = create('svg');
  root.style.cssText = 'position: fixed; visibility: hidden';
  // Browsers round the widths of small letters, and draw none larger than 10,000 pixels.
  const large = create('g', {transform: `scale(${1000 / Math.max(...parts.map(({size}) => size))})`});
  large.append(copy);
  root.append(large);
  // This page has the fonts, too. It would also fetch what colours refer to, so these are left out.
  document.body.append(root);
  const group = create('g');
  for (const attribute of text.attributes) group.setAttributeNode(attribute.cloneNode() as Attr);
  for (const {words, look, placing, span} of parts) {
    const {x, y} = span.getStartPositionOfChar(0);
    const own = create('text', {x, y, style: look + placing});
    own.style.textAnchor = 'start';
    own.setAttributeNS(XML, 'xml:space', 'preserve');
    own.textContent = words;
    group.append(own);
  }
  root.remove();
  text.replaceWith(group);
}

/** The element with its looks and places, and a span around all words. */
function copyText(element: Element, name: 'text' | 'tspan', parts: Part[]): SVGElement {
  const style = getComputedStyle(element);
  const write = (names: string[]): string =>
    // The user may have chosen a font for the page.
    names.map(property => `${property}:${style.getPropertyValue(property)}!important;`).join('');
  const [look, placing, size] = [write(LOOKS), write(PLACING), parseFloat(style.fontSize)];
  const copy = create(name, {style: write(LETTERS) + placing});
  for (const place of ['x', 'y', 'dx', 'dy', 'rotate']) {
    if (element.hasAttribute(place)) copy.setAttribute(place, element.getAttribute(place)!);
  }
  const keepsSpaces = style.whiteSpace.startsWith('pre');
  copy.setAttributeNS(XML, 'xml:space', keepsSpaces ? 'preserve' : 'default');
  if (style.display === 'none') return copy;
  for (const child of element.childNodes) {
    if (child.nodeType === Node.ELEMENT_NODE) {
      copy.append(copyText(child as Element, 'tspan', parts));
    } else if (child.nodeType === Node.TEXT_NODE) {
      const [, before, words, after] = /^(\s*)(.*?)(\s*)$/s.exec(child.textContent!)!;
      const span = create('tspan') as SVGTextContentElement;
      span.textContent = words;
      copy.append(before, span, after);
      if (words) parts.push({words: keepsSpaces ? words : words.replace(/\s+/g, ' '), look, placing, size, span});
    }
  }
  return copy;
}
