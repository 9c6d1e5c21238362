import * as Blockly from 'blockly/core';
import {defaultBlockColours, type CategoryColours} from '../../common/block-colours';

export interface BlockStyle extends Blockly.Theme.BlockStyle {
  colourQuaternary: string;
}

/** The colours in use. Category records keep their identity, so that blocks see new colours at their next drawing. */
export const colours: Record<string, any> = structuredClone(defaultBlockColours);

const styles = new Map<string, BlockStyle>();
const styledByCategory: Record<string, string> = {events: 'event', 'data-lists': 'data_lists', text_field: ''};

/** The style of a category ("motion"), of an extension's own colours (`ownStyle`) or of input fields ("text_field"). */
export function blockStyle(name: string | null): BlockStyle {
  const key = name ?? '';
  let style = styles.get(key);
  if (!style) {
    const record = categoryColours(key);
    style = record ? fromCategory(record) : plain(/^#[0-9a-f]{6}$/i.test(key) ? key : '#808080');
    styles.set(key, style);
  }
  return style;
}

/** Registers the colours that an extension's block names itself. */
export function ownStyle(primary: string, secondary: string, tertiary: string, quaternary = tertiary): string {
  const name = `own_${[primary, secondary, tertiary, quaternary].join('_').replace(/[^\w]/g, '')}`;
  if (!styles.has(name)) styles.set(name, fromCategory({primary, secondary, tertiary, quaternary}));
  return name;
}

export function overrideColours(changes: Record<string, any>): void {
  for (const [key, value] of Object.entries(changes ?? {})) {
    if (value && typeof value === 'object') colours[key] = Object.assign(colours[key] ?? {}, value);
    else if (value !== undefined) colours[key] = value;
  }
  for (const [name, style] of styles) {
    const record = categoryColours(name);
    if (record) Object.assign(style, fromCategory(record));
  }
  writeVariables();
}

function categoryColours(name: string): CategoryColours | null {
  if (name === 'text_field') {
    return {
      primary: colours.textField,
      secondary: colours.textField,
      tertiary: colours.textField,
      quaternary: colours.textField
    };
  }
  const record = colours[styledByCategory[name] ?? name];
  return record && typeof record === 'object' ? record : null;
}

function fromCategory({primary, secondary, tertiary, quaternary}: CategoryColours): BlockStyle {
  return {
    colourPrimary: primary,
    colourSecondary: secondary,
    colourTertiary: tertiary,
    colourQuaternary: quaternary,
    hat: ''
  };
}

function plain(colour: string): BlockStyle {
  const mix = (share: number): string => Blockly.utils.colour.blend('#000000', colour, share) ?? colour;
  return fromCategory({primary: colour, secondary: mix(0.15), tertiary: mix(0.25), quaternary: mix(0.25)});
}

/** Colours that style sheets use: floating layers lie outside the workspace, so the variables stand on the page. */
function writeVariables(): void {
  const sheet =
    document.getElementById('block-editor-colours') ??
    document.head.appendChild(Object.assign(document.createElement('style'), {id: 'block-editor-colours'}));
  const variables = Object.entries(colours)
    .filter(([, value]) => typeof value !== 'object')
    .map(([key, value]) => `--blocks-${key}:${value}`);
  // Pictures of extensions are drawn for white texts. Where texts are dark, they turn dark and keep their colours.
  const [red, green, blue] = Blockly.utils.colour.hexToRgb(Blockly.utils.colour.parse(colours.text) ?? '#ffffff');
  const isDark = red * 0.3 + green * 0.6 + blue * 0.1 < 128;
  variables.push(`--blocks-iconFilter:${isDark ? 'invert(1) hue-rotate(180deg)' : 'none'}`);
  const text = `:root{${variables.join(';')}}`;
  if (sheet.textContent !== text) sheet.textContent = text;
}
writeVariables();
