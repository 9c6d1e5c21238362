/** A text that is made in its place: large ones would take long to copy. */
export interface LargePart {
  /** In bytes. */
  length: number;
  writeTo(page: Uint8Array, at: number): void;
}

/** A page in the order of its parts. */
export type PagePart = string | LargePart;

/** One text of a whole page could be longer than texts may be. */
export function encodeBigString(parts: readonly PagePart[]): Uint8Array<ArrayBuffer> {
  const encoder = new TextEncoder();
  const encoded = parts.map(part => (typeof part === 'string' ? encoder.encode(part) : part));
  const page = new Uint8Array(encoded.reduce((sum, {length}) => sum + length, 0));
  let at = 0;
  for (const part of encoded) {
    if (part instanceof Uint8Array) page.set(part, at);
    else part.writeTo(page, at);
    at += part.length;
  }
  return page;
}
