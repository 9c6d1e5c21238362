import {log} from './log';

/** The families that costumes can name without bringing a font. */
export const BUILTIN_FAMILIES = [
  'Sans Serif',
  'Serif',
  'Handwriting',
  'Marker',
  'Curly',
  'Pixel',
  'Scratch',
  'Technological',
  'Bubbly',
  'Bits and Bytes',
  'Playful',
  'Arcade',
  'Archivo',
  'Archivo Black'
] as const;

export const fontFileName = (family: string): string => family.toLowerCase().replaceAll(' ', '-');

const STYLE_ID = 'scratch-font-styles';
let rules = new Map<string, string>();
let loading: Promise<void> | undefined;

/** Makes the families known to costumes and to the page. What draws or measures text waits for this; never rejects. */
export function loadFonts(): Promise<void> {
  return (loading ??= load().catch(error => {
    log.warn('Cannot load the fonts:', error);
    loading = undefined;
  }));
}

async function load(): Promise<void> {
  const {fontFile} = await import('./font-files');
  rules = new Map(
    BUILTIN_FAMILIES.flatMap((family): Array<[string, string]> => {
      const uri = fontFile(fontFileName(family));
      // Players have only the fonts that their project uses.
      if (!uri) return [];
      const source = `data:application/x-font-ttf;charset=utf-8;base64,${uri.slice(uri.indexOf(',') + 1)}`;
      return [[family, `@font-face {font-family: "${family}";src: url("${source}");}`]];
    })
  );
  showToPage();
  await Promise.all(Array.from(rules.keys(), family => document.fonts?.load(`12px "${family}"`)));
}

/** Family to its @font-face rule; empty until the fonts have loaded. */
export const getFonts = (): Map<string, string> => rules;

function showToPage(): void {
  if (document.getElementById(STYLE_ID)) return;
  const style = document.createElement('style');
  style.id = STYLE_ID;
  style.textContent = [...rules.values()].join('\n');
  document.body.insertBefore(style, document.body.firstChild);
}
