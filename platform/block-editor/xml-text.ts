import {dropUnwritable, xmlEscape} from '../../common/xml-escape';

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

/** The root element of XML text. Text that is no XML throws; single characters that are none are left out. */
export function textToDom(text: string): Element {
  const pieces = cutStacks(dropUnwritable(text)).map(parse);
  for (const piece of pieces.toReversed()) {
    for (const gap of piece.querySelectorAll('next[piece]')) gap.replaceWith(pieces[Number(gap.getAttribute('piece'))]);
  }
  return pieces[0];
}

function parse(text: string): Element {
  const parsed = new DOMParser().parseFromString(text, 'text/xml');
  const error = parsed.querySelector('parsererror');
  if (!parsed.documentElement || error)
    throw new Error(`Unreadable block XML: ${error?.textContent ?? text.slice(0, 80)}`);
  return parsed.documentElement;
}

const LONGEST = 1000;

/**
 * Browsers read no XML that is nested more than 5,000 deep, and each block of a stack adds two. What stands below the
 * last block of a piece becomes a piece of its own; an empty "next" with its number keeps the place.
 */
function cutStacks(text: string): string[] {
  const pieces = [''];
  /** The pieces in which the open "next" elements stand. */
  const open: number[] = [];
  let piece = 0;
  let end = 0;
  const goTo = (next: number, position: number): void => {
    pieces[piece] += text.slice(end, position);
    piece = next;
    end = position;
  };
  for (const {0: tag, index} of text.matchAll(/<\/?next>/g)) {
    if (tag === '<next>') {
      open.push(piece);
      if (open.length % LONGEST) continue;
      goTo(piece, index);
      pieces[piece] += `<next piece="${pieces.length}"/>`;
      piece = pieces.push('') - 1;
    } else {
      const outer = open.pop() ?? piece;
      if (outer !== piece) goTo(outer, index + tag.length);
    }
  }
  goTo(piece, text.length);
  return pieces;
}

/** A copy with all that it holds. The browser's own takes time that grows with the square of a stack's length. */
export function copyXml(first: Element): Element {
  const stack: Element[] = [];
  for (let element: Element | null = first; element;) {
    const copy = element.cloneNode() as Element;
    let below: Element | null = null;
    for (const child of element.childNodes) {
      if (!(child instanceof Element)) copy.append(child.cloneNode());
      else if (child.tagName.toLowerCase() === 'next') below = child.firstElementChild;
      else copy.append(copyXml(child));
    }
    stack.push(copy);
    element = below;
  }
  return joinStack(stack);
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
