import {joinBytes} from '../../common/join-bytes';

/** A page in the order of its parts. Large ones come as the bytes that they are in the file. */
export type PagePart = string | Uint8Array<ArrayBuffer>;

/** One text of a whole page could be longer than texts may be. */
export function encodeBigString(parts: readonly PagePart[]): Uint8Array<ArrayBuffer> {
  const encoder = new TextEncoder();
  return joinBytes(parts.map(part => (typeof part === 'string' ? encoder.encode(part) : part)));
}
