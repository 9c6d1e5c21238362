import {joinBytes} from '../../../common/join-bytes';

/** A file as git keeps it, and the name by which it finds it. */
export interface PackedBlob {
  oid: string;
  packed: Uint8Array;
}
/** With `deflated`, which is the content as an archive has packed it, or null, it is not packed again. */
export interface BlobToPack {
  content: Uint8Array;
  deflated?: Uint8Array | null;
}

export async function packBlob({content, deflated}: BlobToPack): Promise<PackedBlob> {
  const head = headOf(content);
  const whole = joinBytes([head, content]);
  const oid = await digest(whole);
  if (deflated !== undefined) {
    const parts = deflated ? [...storedParts(head, false), deflated] : storedParts(whole, true);
    return {oid, packed: joinBytes([new Uint8Array([0x78, 1]), ...parts, checksum(whole)])};
  }
  const stream = new Blob([whole]).stream().pipeThrough(new CompressionStream('deflate'));
  return {oid, packed: new Uint8Array(await new Response(stream).arrayBuffer())};
}

/** By which git would find a file of this content. */
export const nameBlob = (content: Uint8Array): Promise<string> => digest(joinBytes([headOf(content), content]));

const headOf = (content: Uint8Array): Uint8Array => new TextEncoder().encode(`blob ${content.length}\0`);

async function digest(whole: Uint8Array<ArrayBuffer>): Promise<string> {
  const bytes = new Uint8Array(await crypto.subtle.digest('SHA-1', whole));
  return Array.from(bytes, byte => byte.toString(16).padStart(2, '0')).join('');
}

const LONGEST_PART = 0xffff;

/** Bytes as they are, in the form in which they stand among packed ones. */
function storedParts(bytes: Uint8Array, isEnd: boolean): Uint8Array[] {
  const parts: Uint8Array[] = [];
  for (let at = 0; at < bytes.length; at += LONGEST_PART) {
    const part = bytes.subarray(at, at + LONGEST_PART);
    const isLast = isEnd && at + LONGEST_PART >= bytes.length;
    const {length} = part;
    parts.push(new Uint8Array([isLast ? 1 : 0, length, length >> 8, ~length, ~length >> 8]), part);
  }
  return parts;
}

/** Adler-32. So many bytes can be added up before the sums have to be made small again. */
const SUMMED = 5552;

function checksum(bytes: Uint8Array): Uint8Array {
  let [sum, sums] = [1, 0];
  for (let at = 0; at < bytes.length;) {
    for (const end = Math.min(at + SUMMED, bytes.length); at < end; at++) {
      sum += bytes[at];
      sums += sum;
    }
    sum %= 65521;
    sums %= 65521;
  }
  return new Uint8Array([sums >> 8, sums, sum >> 8, sum]);
}
