const files: Record<string, string> = import.meta.glob('../static/default-assets/fonts/*.ttf',
  {query: '?inline', import: 'default', eager: true});

/** The families that costumes can name without bringing a font. */
export const BUILTIN_FAMILIES = ['Sans Serif', 'Serif', 'Handwriting', 'Marker', 'Curly', 'Pixel', 'Scratch',
  'Technological', 'Bubbly', 'Bits and Bytes', 'Playful', 'Arcade', 'Archivo', 'Archivo Black'] as const;

const STYLE_ID = 'scratch-font-styles';
let rules: Map<string, string> | undefined;

/** Family to its @font-face rule. */
export function fontRules(): Map<string, string> {
  return rules ??= new Map(BUILTIN_FAMILIES.map(family => {
    const uri = files[`../static/default-assets/fonts/${family.toLowerCase().replaceAll(' ', '-')}.ttf`];
    const data = uri.slice(uri.indexOf(',') + 1);
    const source = `data:application/x-font-ttf;charset=utf-8;base64,${data}`;
    return [family, `@font-face {font-family: "${family}";src: url("${source}");}`];
  }));
}

let isKnownToPage = false;

/** As `fontRules`; the first call also makes the families known to the page. */
export function getFonts(): Map<string, string> {
  const all = fontRules();
  if (!isKnownToPage && !document.getElementById(STYLE_ID)) {
    const style = document.createElement('style');
    style.id = STYLE_ID;
    style.textContent = [...all.values()].join('\n');
    document.body.insertBefore(style, document.body.firstChild);
  }
  isKnownToPage = true;
  return all;
}
