import {xmlEscape} from '../../common/xml-escape';

/** XML text without namespaces: elements from several documents are put together here. */
export function domToText(root: Node): string {
  let text = '';
  // Scripts are nested as deeply as they are long, so no calls within calls.
  const waiting: Array<Node | string> = [root];
  for (let next = waiting.pop(); next !== undefined; next = waiting.pop()) {
    if (typeof next === 'string') {
      text += next;
    } else if (next instanceof Element) {
      const attributes = [...next.attributes].filter(({name}) => !name.startsWith('xmlns'));
      text += `<${next.tagName}${attributes.map(({name, value}) => ` ${name}="${xmlEscape(value)}"`).join('')}`;
      if (next.firstChild) waiting.push(`</${next.tagName}>`, ...[...next.childNodes].toReversed());
      text += next.firstChild ? '>' : '/>';
    } else if (next.nodeType === Node.TEXT_NODE) {
      text += xmlEscape(next.nodeValue ?? '');
    }
  }
  return text;
}

/** The root element of XML text. Text that is no XML throws. */
export function textToDom(text: string): Element {
  const parsed = new DOMParser().parseFromString(text, 'text/xml');
  const error = parsed.querySelector('parsererror');
  if (!parsed.documentElement ||
    error) throw new Error(`Unreadable block XML: ${error?.textContent ?? text.slice(0, 80)}`);
  return parsed.documentElement;
}

const CHUNK = 64;

/**
 * Puts the blocks of a stack into each other, each in a "next" element of the one above it; gives the first one. A
 * deep element is slow to add to, and a large one slow to add. So short pieces are built from the top, then joined from
 * the end.
 */
export function joinStack(blocks: readonly Element[]): Element {
  const join = (above: Element, block: Element): void => {
    const next = block.ownerDocument.createElementNS(block.namespaceURI, 'next');
    next.append(block);
    above.append(next);
  };
  for (let i = 1; i < blocks.length; i++) if (i % CHUNK) join(blocks[i - 1], blocks[i]);
  for (let i = Math.floor((blocks.length - 1) / CHUNK) * CHUNK; i > 0; i -= CHUNK) join(blocks[i - 1], blocks[i]);
  return blocks[0];
}
