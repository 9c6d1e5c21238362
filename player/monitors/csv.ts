/**
 * The rows of a text whose fields are parted by commas. A quoted field may hold commas, line breaks and, doubled,
 * quotes.
 */
export function* readCsv(text: string): Generator<string[]> {
  const field = /"((?:[^"]|"")*)"?([^,\r\n]*)|([^,\r\n]*)/y;
  let row: string[] = [];
  let at = 0;
  while (at < text.length) {
    field.lastIndex = at;
    const [all, quoted, after, plain] = field.exec(text)!;
    row.push(quoted === undefined ? plain : quoted.replaceAll('""', '"') + after);
    at += all.length;
    if (text[at] === ',') {
      at++;
      // A comma at the very end has an empty field behind it.
      if (at < text.length) continue;
      row.push('');
    }
    at += text.startsWith('\r\n', at) ? 2 : 1;
    yield row;
    row = [];
  }
}
