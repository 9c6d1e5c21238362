/** No deflated bytes hold more than so many times their own number. */
export const MOST_GROWTH = 1032;

/**
 * Large projects have thousands of files, for each of which the archive library sets up a chain of streams. Null for
 * whatever is not as it should be: the library knows what is wrong.
 */
export async function inflate(
  packed: Uint8Array,
  size: number,
  onProgress?: (unpacked: number) => void
): Promise<Uint8Array<ArrayBuffer> | null> {
  if (typeof DecompressionStream === 'undefined' || size > packed.length * MOST_GROWTH) return null;
  const stream = new DecompressionStream('deflate-raw');
  const writer = stream.writable.getWriter();
  const reader = stream.readable.getReader();
  const bytes = new Uint8Array(size);
  let length = 0;
  try {
    const isWritten = Promise.all([writer.write(packed as Uint8Array<ArrayBuffer>), writer.close()]);
    isWritten.catch(() => {});
    for (let piece = await reader.read(); !piece.done; piece = await reader.read()) {
      bytes.set(piece.value, length);
      length += piece.value.length;
      onProgress?.(length);
    }
    await isWritten;
    return length === size ? bytes : null;
  } catch {
    reader.cancel().catch(() => {});
    return null;
  }
}
