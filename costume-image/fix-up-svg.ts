import {xmlEscape} from '../common/xml-escape';
import {SVG_NAMESPACE} from './svg-element';

const KNOWN_NAMESPACES: Record<string, string> = {
  xlink: 'http://www.w3.org/1999/xlink',
  xml: 'http://www.w3.org/XML/1998/namespace'
};

/**
 * Mends what drawing programs get wrong and XML parsers refuse: missing namespaces, HTML entities, text before the
 * start. Brings style sheets and element names to the form that sanitisers know: no CDATA, no prefix.
 */
export function fixUpSvg(text: string): string {
  const prefix = /<([\w-]+):svg[\s>]/.exec(text)?.[1];
  const svg = (prefix ? text.replaceAll(new RegExp(`(</?)${prefix}:`, 'g'), '$1') : text)
    .replace(/^[^<]+/, '')
    .replaceAll('&nbsp;', '&#160;')
    .replaceAll('data:img/png', 'data:image/png')
    .replace(/<!\[CDATA\[([^]*?)\]\]>/g, (_section, content: string) => xmlEscape(content));
  return svg.replace(
    /<svg\b((?:"[^"]*"|'[^']*'|[^>"'])*)>/,
    (_root, attributes: string) => `<svg${missingNamespaces(svg, attributes)}${attributes}>`
  );
}

function missingNamespaces(svg: string, attributes: string): string {
  let missing = '';
  if (!/\sxmlns\s*=/.test(attributes)) missing += ` xmlns="${SVG_NAMESPACE}"`;
  const declared = new Set([...svg.matchAll(/\sxmlns:([\w.-]+)\s*=/g)].map(match => match[1]));
  const used = new Set(
    [...svg.matchAll(/[<\s/]([A-Za-z_][\w.-]*):[A-Za-z_][\w.-]*(?=[\s=/>])/g)].map(match => match[1])
  );
  for (const prefix of used) {
    if (declared.has(prefix) || prefix === 'xmlns' || prefix === 'xml') continue;
    missing += ` xmlns:${prefix}="${KNOWN_NAMESPACES[prefix] ?? `urn:unknown:${prefix}`}"`;
  }
  return missing;
}
