let isPicking = false;

/** Nobody should find a second file picker over the one that he is answering: the later one counts as cancelled. */
export async function pickAlone<T>(pick: () => Promise<T>): Promise<T> {
  if (isPicking) throw new DOMException('Another file picker is open', 'AbortError');
  isPicking = true;
  try {
    return await pick();
  } finally {
    isPicking = false;
  }
}
