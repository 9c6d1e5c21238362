import {paper} from '../graphics';
import {paintLog} from '../log';
import type {CustomFont} from '../state/types';
import {base64ToUint8Array} from '../../common/base64';
import {getFonts, loadFonts} from '../../costume-image/fonts';

/** The letters of a text as one path that covers it, or null when the font has no file that can be read. */
export async function outlineText(
  text: paper.PointText,
  customFonts: readonly CustomFont[]
): Promise<paper.CompoundPath | null> {
  try {
    await loadFonts();
    const file = findFontFile(String(text.fontFamily), customFonts);
    if (!file) throw new Error(`no file for ${text.fontFamily}`);
    const {parse} = await import('opentype.js');
    const font = parse(file);
    const size = Number(text.fontSize) || 16;
    const shift = {left: 0, center: 0.5, right: 1}[String(text.justification)] ?? 0;
    const lines = text.content
      .split('\n')
      .map((line, i) =>
        font.getPath(line, -shift * font.getAdvanceWidth(line, size), i * Number(text.leading), size).toPathData(3)
      );
    const path = new paper.CompoundPath({pathData: lines.join(''), insert: false});
    path.transform(text.matrix);
    return path;
  } catch (error) {
    paintLog.warn('Font merge load error:', error);
    return null;
  }
}

/** Of the first family in the list that has one: the project's own fonts come before the built-in ones. */
function findFontFile(families: string, customFonts: readonly CustomFont[]): ArrayBuffer | undefined {
  for (const family of families.split(',').map(name => name.trim().replace(/^(["'])(.*)\1$/, '$2'))) {
    const own = customFonts.find(font => font.name === family && !font.system);
    const data = own?.data ?? readRule(getFonts().get(family));
    if (data) return data.slice().buffer;
  }
  return undefined;
}

function readRule(rule: string | undefined): Uint8Array | undefined {
  const data = rule?.match(/base64,([^"]+)/)?.[1];
  return data ? base64ToUint8Array(data) : undefined;
}
