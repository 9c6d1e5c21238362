import {takeTurns} from './turns';

/** In characters: as much as is copied or encoded before the page may do other things. */
const SLICE = 2 ** 18;

let last = {text: '', pieces: ['']};

/** A text of megabytes. They are not copied before somebody reads it, and `encodeText` does not have to. */
export function joinText(parts: Iterable<string>): string {
  const pieces = [''];
  for (const part of parts) {
    if (pieces.at(-1)!.length + part.length <= SLICE) pieces[pieces.length - 1] += part;
    else pieces.push(part);
  }
  let text = '';
  for (const piece of pieces) text += piece;
  last = {text, pieces};
  return text;
}

/** The UTF-8 of a text of megabytes, in pieces and in turns. */
export async function* encodeText(text: string): AsyncGenerator<Uint8Array<ArrayBuffer>> {
  const turn = takeTurns();
  const encoder = new TextEncoder();
  for (const piece of text === last.text ? last.pieces : [text]) {
    for (let at = 0, end: number; at < piece.length; at = end) {
      end = at + SLICE;
      // The halves of a character stay together.
      if (/[\ud800-\udbff]/.test(piece.charAt(end - 1))) end--;
      yield encoder.encode(piece.slice(at, end));
      await turn();
    }
  }
}
