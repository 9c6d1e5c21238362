/** Digits 0 to 84 are the characters from "*" on, without those that mean something in a page. */
const characterOf = (digit: number): number => (digit === 18 ? 0x28 : digit === 20 ? 0x29 : digit + 0x2a);

/** Both characters of every number below 85², the lower digit first. */
const pairs = Uint16Array.from(
  {length: 85 * 85},
  (_, value) => characterOf(value % 85) | (characterOf(Math.floor(value / 85)) << 8)
);

export const encodedLength = (length: number): number => Math.ceil(length / 4) * 5;

/** Writes five characters for every four bytes; a short last group is filled up with zeros. */
export function encodeBase85(bytes: Uint8Array, target: Uint8Array, at: number): void {
  for (let i = 0; i < bytes.length; i += 4) {
    // Beyond the end there is nothing, which counts as zero.
    const group = (bytes[i] | (bytes[i + 1] << 8) | (bytes[i + 2] << 16) | (bytes[i + 3] << 24)) >>> 0;
    const upper = (group / 7225) >>> 0;
    const top = (upper / 7225) >>> 0;
    const low = pairs[group - upper * 7225];
    const middle = pairs[upper - top * 7225];
    target[at] = low;
    target[at + 1] = low >> 8;
    target[at + 2] = middle;
    target[at + 3] = middle >> 8;
    target[at + 4] = pairs[top];
    at += 5;
  }
}
