export type Separator = ',' | ';' | '\t';

/**
 * The rows of a text whose fields are parted by commas, or by another sign. A quoted field may hold that sign, line
 * breaks and, doubled, quotes.
 */
export function* readCsv(text: string, separator: Separator = ','): Generator<string[]> {
  const plainText = `[^${separator}\\r\\n]*`;
  const field = new RegExp(`"((?:[^"]|"")*)"?(${plainText})|(${plainText})`, 'y');
  let row: string[] = [];
  let at = 0;
  while (at < text.length) {
    field.lastIndex = at;
    const [all, quoted, after, plain] = field.exec(text)!;
    row.push(quoted === undefined ? plain : quoted.replaceAll('""', '"') + after);
    at += all.length;
    if (text[at] === separator) {
      at++;
      // A separator at the very end has an empty field behind it.
      if (at < text.length) continue;
      row.push('');
    }
    at += text.startsWith('\r\n', at) ? 2 : 1;
    yield row;
    row = [];
  }
}

/** Spreadsheets write semicolons where people write decimal commas, and no file says which sign parts its fields. */
export const separatorOf = (text: string): Separator =>
  (['\t', ';', ','] as const).find(separator => isEven(text, separator)) ?? ',';

/** Whether all lines at the beginning have equally many fields, and more than one. */
function isEven(text: string, separator: Separator): boolean {
  let lines = 0;
  let width = 0;
  for (const row of readCsv(text, separator)) {
    const isEmptyLine = row.length === 1 && !row[0];
    if (isEmptyLine) continue;
    width ||= row.length;
    if (row.length < 2 || row.length !== width) return false;
    if (++lines === 10) break;
  }
  return lines > 0;
}
