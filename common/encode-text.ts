import {takeTurns} from './turns';

/** In characters: as much as is encoded before the page may do other things. */
const SLICE = 2 ** 18;

/** The UTF-8 of a text of megabytes, in pieces and in turns. */
export async function* encodeText(text: string): AsyncGenerator<Uint8Array<ArrayBuffer>> {
  const turn = takeTurns();
  const encoder = new TextEncoder();
  for (let at = 0, end: number; at < text.length; at = end) {
    end = at + SLICE;
    // The halves of a character stay together.
    if (/[\ud800-\udbff]/.test(text.charAt(end - 1))) end--;
    yield encoder.encode(text.slice(at, end));
    await turn();
  }
}
