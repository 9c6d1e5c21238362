const parts = new Intl.Segmenter();

/** The line that is being typed, and the lines before it. */
export class InputLine {
  text = '';
  /** Counted as the text's own characters. */
  cursor = 0;
  #history: string[] = [];
  #place = 0;

  insert(typed: string): void {
    this.text = this.text.slice(0, this.cursor) + typed + this.text.slice(this.cursor);
    this.cursor += typed.length;
  }

  /** Whole letters, also those that are made of several characters. */
  moveBack(): void {
    this.cursor -= [...parts.segment(this.text.slice(0, this.cursor))].at(-1)?.segment.length ?? 0;
  }
  moveOn(): void {
    this.cursor += [...parts.segment(this.text.slice(this.cursor))][0]?.segment.length ?? 0;
  }
  deleteBack(): void {
    const end = this.cursor;
    this.moveBack();
    this.text = this.text.slice(0, this.cursor) + this.text.slice(end);
  }

  /** So many lines on in the history, or back. */
  recall(step: number): void {
    this.#place = Math.min(this.#history.length, Math.max(0, this.#place + step));
    this.set(this.#history[this.#place] ?? '');
  }
  set(text: string): void {
    this.text = text;
    this.cursor = text.length;
  }

  /** Empties it, and answers what it held. */
  submit(): string {
    const line = this.text.trim();
    if (line) this.#history.push(line);
    this.#place = this.#history.length;
    this.set('');
    return line;
  }
}

export interface Cell {
  row: number;
  column: number;
}

/** Where the cursor stands after the text, if that begins a line. A wide letter does not fit into a single last cell. */
export function cellAfter(text: string, columns: number, widthOf: (codePoint: number) => number): Cell {
  let row = 0;
  let column = 0;
  for (const character of text) {
    const width = widthOf(character.codePointAt(0)!);
    if (character === '\n' || column + width > columns) {
      row++;
      column = 0;
    }
    if (character !== '\n') column += width;
  }
  return column < columns ? {row, column} : {row: row + 1, column: 0};
}
