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
