import {getFonts} from './fonts';

export type FontRules = Readonly<Record<string, string>> | ReadonlyMap<string, string>;

/**
 * Embeds the fonts that an SVG text names, since a picture sees none of its page's fonts. Custom fonts are keyed by
 * their style family list, such as `"Roboto", sans-serif`.
 */
export function inlineSvgFonts(svg: string, customFonts?: FontRules | null): string {
  if (!/\bfont(-family)?\s*[:=]/.test(svg)) return svg;
  const custom = customFonts instanceof Map ? [...customFonts] : Object.entries(customFonts ?? {});
  const named = namedFamilies(svg);
  const used = [...getFonts(), ...custom]
    .filter(([family]) => named.has(/^"([^"]+)"/.exec(family)?.[1] ?? family))
    .map(([, rule]) => rule);
  if (!used.length) return svg;
  const style = `<defs><style type="text/css">${used.join('\n')}</style></defs>`;
  return svg.replace(/<svg\b(?:"[^"]*"|'[^']*'|[^>"'])*>/, root => (root.endsWith('/>') ? root : root + style));
}

/**
 * The lists of attributes and of styles, where they may stand behind the size, as in "font: bold 30px Marker". In a style
 * sheet names may stand in double quotes, which end an attribute.
 */
const FAMILIES =
  /\bfont(?:-family\s*=\s*"([^"]*)"|-family\s*=\s*'([^']*)'|(?:-family\s*:|\s*:[^;"'}<]*\d[\w.%]*\s)\s*((?:"[^"<]*"|[^;,"}<]*)(?:\s*,\s*(?:"[^"<]*"|[^;,"}<]*))*))/g;

function namedFamilies(svg: string): Set<string> {
  const lists = svg.replaceAll('&quot;', "'").matchAll(FAMILIES);
  return new Set(
    [...lists]
      .flatMap(match => (match[1] ?? match[2] ?? match[3]).split(','))
      .map(family => family.replaceAll(/["']/g, '').trim())
  );
}
