import DOMPurify, {type DOMPurify as Purifier} from 'dompurify';
import {dropUnwritable} from '../common/xml-escape';
import {fixUpSvg} from './fix-up-svg';
import {demandDrawable, MAX_COPIES} from './unfolded-size';

/** The centre that a drawing carries at its very end. Numbers next to zero were written with an exponent. */
export const TRAILING_CENTRE = /<!--rotationCenter:(-?[\d.]+(?:e[-+]?\d+)?):(-?[\d.]+(?:e[-+]?\d+)?)-->$/;
const PLAIN_TAGS = new Set([
  'svg',
  'g',
  'path',
  'rect',
  'circle',
  'ellipse',
  'line',
  'polyline',
  'polygon',
  'text',
  'tspan',
  'defs',
  'linearGradient',
  'radialGradient',
  'stop',
  'clipPath',
  'mask',
  'pattern',
  'symbol',
  'title',
  'desc'
]);
/** Their content is drawn for each shape that names them. */
const SHARED_TAGS = new Set(['clipPath', 'mask', 'pattern']);
const PLAIN_TEXT = /(?:[^<&]+|&(?:amp|lt|gt|quot|apos|#\d{1,7}|#x[\da-f]{1,6});)+/iy;
const PLAIN_START = /^\s*(?:<\?xml[^<>]*\?>\s*)?(?=<svg\b)/;
const TAG = /<(\/?)([\w.:-]+)((?:\s+[\w.:-]+\s*=\s*(?:"[^"<]*"|'[^'<]*'))*)\s*\/?>/y;
const RISKY_ATTRIBUTE = new RegExp(
  [
    /\son|href|\bsrc\b|base\s*=|@import|script|expression|filter|\\/,
    /url\((?!\s*(?:['"]|&quot;)?#)/,
    // Entities can spell anything; those for quotes and line breaks are everyday.
    /&(?!quot;|apos;|amp;|#(?:x[9AD]|9|10|13);)/
  ]
    .map(part => part.source)
    .join('|'),
  'i'
);

/**
 * SVG text without whatever could run, or reach for something outside the drawing. Plain drawings come back unchanged.
 */
export function sanitizeSvgText(stored: string): string {
  const text = dropUnwritable(stored);
  if (isPlainDrawing(text)) return text;
  const centre = TRAILING_CENTRE.exec(text)?.[0] ?? '';
  const parsed = new DOMParser().parseFromString(fixUpSvg(text), 'image/svg+xml');
  const root = parsed.documentElement;
  if (root.localName !== 'svg' || root.querySelector('parsererror')) {
    throw new Error('Document does not appear to be SVG.');
  }
  getPurifier().sanitize(root, {
    IN_PLACE: true,
    USE_PROFILES: {svg: true, svgFilters: true},
    ADD_TAGS: ['use'],
    ADD_ATTR: ['xlink:href', 'href', 'xml:space']
  });
  demandDrawable(root, text);
  return new XMLSerializer().serializeToString(root) + centre;
}

export function sanitizeByteStream(bytes: Uint8Array): Uint8Array {
  return new TextEncoder().encode(sanitizeSvgText(new TextDecoder().decode(bytes)));
}

export const sanitizeSvg = {sanitizeSvgText, sanitizeByteStream};

/**
 * Most costumes are a few shapes with plain attributes: one pass over the text proves them harmless, without a
 * document. Those whose masks name others, or that could draw one very often, need a closer look.
 */
export function isPlainDrawing(text: string): boolean {
  let openShared = 0;
  let shared = 0;
  let references = 0;
  let at = PLAIN_START.exec(text)?.[0].length ?? -1;
  if (at < 0 || dropUnwritable(text) !== text) return false;
  while (at < text.length) {
    if (text.startsWith('<!--', at)) {
      const end = text.indexOf('--', at + 4);
      if (text[end + 2] !== '>') return false;
      at = end + 3;
      continue;
    }
    const pattern = text[at] === '<' ? TAG : PLAIN_TEXT;
    pattern.lastIndex = at;
    const token = pattern.exec(text);
    if (!token) return false;
    at = pattern.lastIndex;
    if (pattern !== TAG) continue;
    const [, end, name, attributes] = token;
    if (!PLAIN_TAGS.has(name) || (attributes && RISKY_ATTRIBUTE.test(attributes))) return false;
    if (attributes.includes(':') && !isDeclared(attributes, text)) return false;
    if (SHARED_TAGS.has(name) && text[at - 2] !== '/') openShared += end ? -1 : 1;
    if (openShared) shared++;
    if (!attributes || !/url\(/i.test(attributes)) continue;
    if (openShared) return false;
    references++;
  }
  return shared * references <= MAX_COPIES;
}

/** Drawing programs leave attributes of their own behind, such as "sketch:type", without the namespace. */
function isDeclared(attributes: string, text: string): boolean {
  const prefixes = [...attributes.replace(/"[^"]*"|'[^']*'/g, '').matchAll(/([\w.-]+):/g)].map(match => match[1]);
  return prefixes.every(prefix => prefix === 'xml' || prefix === 'xmlns' || text.includes(`xmlns:${prefix}=`));
}

let purifier: Purifier | undefined;

/** An instance of our own: hooks on the shared one would change it for everybody. */
function getPurifier(): Purifier {
  if (purifier) return purifier;
  purifier = DOMPurify(window);
  purifier.addHook('uponSanitizeAttribute', (_node, attribute) => {
    const {attrName, attrValue} = attribute;
    const isReference = attrName === 'href' || attrName === 'xlink:href';
    if (isReference ? !/^\s*(#|data:image\/)/i.test(attrValue) : hasOutsideUrl(attrValue)) attribute.keepAttr = false;
  });
  purifier.addHook('uponSanitizeElement', node => {
    if (node.nodeName.toLowerCase() !== 'style' || !node.textContent) return;
    const css = node.textContent;
    if (/\\|@import/i.test(css) || hasOutsideUrl(css)) {
      node.textContent = css
        .replace(/@import[^;]*;?/gi, '')
        .replaceAll('\\', '')
        .replace(OUTSIDE_URLS, 'none');
    }
  });
  return purifier;
}

const OUTSIDE_URLS = /url\((?!\s*(?:['"]\s*)?(?:#|data:))[^)]*\)?/gi;
function hasOutsideUrl(value: string): boolean {
  return value.search(OUTSIDE_URLS) >= 0;
}
