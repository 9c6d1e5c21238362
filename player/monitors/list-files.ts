import {safeDownloadFileName} from '../../common/file-names';
import {withUsualSigns} from '../../common/full-width';
import {saveBlobAs} from '../../ui/desktop/save-blob-as';
import type {VM} from '../../vm/virtual-machine';
import {readCsv, separatorOf, type Separator} from './csv';
import {itemText} from './monitor-value';
import {getMonitorVariable, getMonitorVariableValue} from './monitor-variable';

export function exportList(vm: VM, targetId: string | null, id: string): void {
  const list = getMonitorVariable(vm, targetId, id);
  if (!list) return;
  const items: unknown[] = getMonitorVariableValue(vm, targetId, id);
  const text = items.map(itemText).join('\r\n');
  saveBlobAs(safeDownloadFileName(list.name, 'variable', 'txt'), new Blob([text], {type: 'text/plain;charset=utf-8'}));
}

/**
 * Spreadsheets and older programs on Windows still write its former encodings, which have no mark of their own. Each
 * country has its own, so the language of the page tells which one is likely.
 */
function encodingsOf(bytes: Uint8Array, locale: string): string[] {
  const [first, second] = bytes;
  if (first === 0xff && second === 0xfe) return ['utf-16le'];
  if (first === 0xfe && second === 0xff) return ['utf-16be'];
  const isChinese = /^l?zh/i.test(locale) && !hasSingleAccents(bytes.subarray(0, 10_000));
  return isChinese ? ['utf-8', 'gb18030', 'windows-1252'] : ['utf-8', 'windows-1252'];
}

/** Chinese characters are pairs of bytes above ASCII, but for rare ones. Accented letters mostly stand before plain ones. */
function hasSingleAccents(bytes: Uint8Array): boolean {
  const pairs = new TextDecoder('windows-1252').decode(bytes).match(/[À-ÿ][a-z]|[^\0-\x7f]{2}/g) ?? [];
  return pairs.filter(pair => /[a-z]/.test(pair)).length > pairs.length / 2;
}

export async function readText(file: Blob, locale: string): Promise<string> {
  const bytes = new Uint8Array(await file.arrayBuffer());
  for (const encoding of encodingsOf(bytes, locale)) {
    try {
      const text = new TextDecoder(encoding, {fatal: true}).decode(bytes);
      // A sound must not take the place of a list's items.
      if (!text.includes('\0')) return text;
    } catch {
      // It has another one.
    }
  }
  throw new Error('This is no text');
}

const DECIMAL_COMMA = /^([-+]?\d+),(\d+)$/;

/** Between tabs, a comma with three digits behind it may as well part thousands. */
const hasDecimalCommas = (items: readonly string[], separator: Separator): boolean =>
  separator === ';' || (separator === '\t' && items.some(item => DECIMAL_COMMA.test(item) && item.at(-4) !== ','));

/** One item a line, or the column of a table that the user names. Null when there is no answer. */
export async function readListItems(
  file: Blob & {name?: string},
  locale: string,
  askForColumn: (numberOfColumns: number) => string | null | Promise<string | null>
): Promise<string[] | null> {
  const text = await readText(file, locale);
  const separator = /\.[ct]sv$/i.test(file.name ?? '') ? separatorOf(text) : ',';
  const first = readCsv(text, separator).next().value;
  if (!first) throw new Error('The file is empty');
  const numberOfColumns = first.length;
  if (numberOfColumns === 1) return text.replaceAll('\r', '').split('\n');
  const answer = await askForColumn(numberOfColumns);
  if (answer === null) return null;
  const column = Number(withUsualSigns(answer));
  if (!Number.isInteger(column) || column < 1 || column > numberOfColumns) throw new Error(`No column ${answer}`);
  const items: string[] = [];
  for (const row of readCsv(text, separator)) {
    if (column <= row.length) items.push(row[column - 1]);
  }
  return hasDecimalCommas(items, separator) ? items.map(item => item.replace(DECIMAL_COMMA, '$1.$2')) : items;
}
