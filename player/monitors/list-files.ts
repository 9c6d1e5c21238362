import {safeDownloadFileName} from '../../common/file-names';
import {saveBlobAs} from '../../ui/desktop/save-blob-as';
import type {VM} from '../../vm/virtual-machine';
import {readCsv} from './csv';
import {itemText} from './monitor-value';
import {getMonitorVariable, getMonitorVariableValue} from './monitor-variable';

export function exportList(vm: VM, targetId: string | null, id: string): void {
  const list = getMonitorVariable(vm, targetId, id);
  if (!list) return;
  const items: unknown[] = getMonitorVariableValue(vm, targetId, id);
  const text = items.map(itemText).join('\r\n');
  saveBlobAs(safeDownloadFileName(list.name, 'variable', 'txt'), new Blob([text], {type: 'text/plain;charset=utf-8'}));
}

/** Spreadsheets and older programs on Windows still write its former encoding, which has no mark of its own. */
export async function readText(file: Blob): Promise<string> {
  const bytes = await file.arrayBuffer();
  const decode = (encoding: string, fatal = false): string => new TextDecoder(encoding, {fatal}).decode(bytes);
  let text: string;
  try {
    text = decode('utf-8', true);
  } catch {
    text = decode('windows-1252');
  }
  // A sound must not take the place of a list's items.
  if (text.includes('\0')) throw new Error('This is no text');
  return text;
}

/** One item a line, or the column of a table that the user names. Null when there is no answer. */
export async function readListItems(
  file: Blob,
  askForColumn: (numberOfColumns: number) => string | null | Promise<string | null>
): Promise<string[] | null> {
  const text = await readText(file);
  const first = readCsv(text).next().value;
  if (!first) throw new Error('The file is empty');
  const numberOfColumns = first.length;
  if (numberOfColumns === 1) return text.replaceAll('\r', '').split('\n');
  const answer = await askForColumn(numberOfColumns);
  if (answer === null) return null;
  const column = Number(answer);
  if (!Number.isInteger(column) || column < 1 || column > numberOfColumns) throw new Error(`No column ${answer}`);
  const items: string[] = [];
  for (const row of readCsv(text)) if (column <= row.length) items.push(row[column - 1]);
  return items;
}
