/** An element of block XML. Text and attribute values have their character references resolved. */
export interface XmlNode {
  name: string;
  attributes: Record<string, string>;
  children: XmlNode[];
  text: string;
}

/** Reads block XML without the page's parser: the same result everywhere, and no document is built. */
export function readXml(source: string | Element): XmlNode {
  return typeof source === 'string' ? parse(source) : fromElement(source);
}

/** Element and attribute names that may be written. */
export function isXmlName(name: string): boolean {
  return /^[\p{L}_][\p{L}\p{N}_.:-]*$/u.test(name);
}

/**
 * Comments and CDATA must stand before the general "<!" branch, which would otherwise swallow
 * CDATA and lose its text. The sticky flag makes a match start exactly at lastIndex, so unreadable
 * input gives null instead of being skipped over.
 */
const token =
  /<!--[^]*?-->|<!\[CDATA\[([^]*?)\]\]>|<[?!][^>]*>|<\/([^\s>]+)\s*>|<([^\s/>]+)((?:\s+[^\s=/>]+\s*=\s*(?:"[^"]*"|'[^']*'))*)\s*(\/?)>|([^<]+)/y;
const attribute = /([^\s=]+)\s*=\s*(?:"([^"]*)"|'([^']*)')/g;

/**
 * Keeps a stack of open elements above a nameless root. Text outside the elements lands on that
 * root and is dropped, and of several outermost elements the first is returned.
 */
function parse(text: string): XmlNode {
  const root: XmlNode = element('');
  const open = [root];
  // The pattern is shared between calls, and a parse that threw may have left it in mid-text.
  token.lastIndex = 0;
  while (token.lastIndex < text.length) {
    // A failed exec sets lastIndex back to 0, so the place is kept for the error message.
    const at = token.lastIndex;
    const found = token.exec(text);
    if (!found) throw new Error(`Unreadable XML at ${at}: ${text.slice(at, at + 40)}`);
    const [, verbatim, closed, opened, attributes, empty, plain] = found;
    const parent = open[open.length - 1];
    if (opened) {
      const node = element(opened);
      // An attribute in double quotes may be empty, hence ?? and not ||.
      for (const [, name, double, single] of attributes.matchAll(attribute))
        node.attributes[name] = decode(double ?? single);
      parent.children.push(node);
      if (!empty) open.push(node);
    } else if (closed) {
      if (parent.name !== closed || open.length === 1) throw new Error(`Unreadable XML: </${closed}> closes nothing`);
      open.pop();
    } else {
      // CDATA goes in undecoded; comments and declarations add nothing.
      parent.text += verbatim ?? (plain ? decode(plain) : '');
    }
  }
  if (open.length > 1) throw new Error(`Unreadable XML: <${open[1].name}> is not closed`);
  if (!root.children.length) throw new Error('Unreadable XML: no element');
  return root.children[0];
}

function fromElement(source: Element): XmlNode {
  const root = element(source.tagName);
  // Scripts are nested as deeply as they are long, so no calls within calls.
  const waiting: Array<[node: XmlNode, source: Element]> = [[root, source]];
  // Elements are taken last first, yet the order of children holds, since each was pushed to its
  // parent before it began to wait.
  for (let next = waiting.pop(); next; next = waiting.pop()) {
    const [node, from] = next;
    for (const {name, value} of from.attributes) node.attributes[name] = value;
    for (let child = from.firstChild; child; child = child.nextSibling) {
      if (child.nodeType === 1) {
        const inside = element((child as Element).tagName);
        node.children.push(inside);
        waiting.push([inside, child as Element]);
      } else if (child.nodeType === 3 || child.nodeType === 4) {
        node.text += child.nodeValue;
      }
    }
  }
  return root;
}

function element(name: string): XmlNode {
  // Without a prototype, an attribute called "__proto__" is a plain key like the others.
  return {name, attributes: Object.create(null) as Record<string, string>, children: [], text: ''};
}

const named: Record<string, string> = {lt: '<', gt: '>', amp: '&', apos: "'", quot: '"', nbsp: '\u00a0'};

function decode(text: string): string {
  return text.includes('&')
    ? text.replace(/&(?:#x([\da-f]+)|#(\d+)|(\w+));/gi, (whole, hex, decimal, name) => {
        // One pass, so "&amp;lt;" becomes "&lt;" and not "<". Unknown names stay as written.
        if (name) return named[name] ?? whole;
        const code = hex ? parseInt(hex, 16) : Number(decimal);
        // String.fromCodePoint throws above this limit. "&#x41;" gives 65 and so "A".
        return code <= 0x10ffff ? String.fromCodePoint(code) : whole;
      })
    : text;
}
