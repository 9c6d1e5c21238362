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
  const svg = withoutSections(
    (prefix ? text.replaceAll(new RegExp(`(</?)${prefix}:`, 'g'), '$1') : text)
      .replace(/^[^<]+/, '')
      .replaceAll('&nbsp;', '&#160;')
      .replaceAll('data:img/png', 'data:image/png')
  );
  // Tried at one place only: a text with thousands of unfinished roots would take for ever.
  const start = svg.search(/<svg\b/);
  const root = start < 0 ? null : /^<svg((?:"[^"]*"|'[^']*'|[^>"'])*)>/.exec(svg.slice(start));
  if (!root) return svg;
  const end = start + '<svg'.length;
  return svg.slice(0, end) + missingNamespaces(svg, root[1]) + svg.slice(end);
}

/** Ends at the first section that does not end. */
function withoutSections(svg: string): string {
  let plain = '';
  let at = 0;
  for (;;) {
    const start = svg.indexOf('<![CDATA[', at);
    const end = start < 0 ? -1 : svg.indexOf(']]>', start);
    if (end < 0) return plain + svg.slice(at);
    plain += svg.slice(at, start) + xmlEscape(svg.slice(start + '<![CDATA['.length, end));
    at = end + ']]>'.length;
  }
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
