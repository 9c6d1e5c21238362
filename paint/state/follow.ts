/**
 * Calls back after every change, in order and with what was before. Changes that the callback itself makes come after
 * it.
 */
export function follow<S>(
  read: () => S,
  store: {subscribe(listener: () => void): () => void},
  react: (state: S, before: S) => void
): () => void {
  let last = read();
  let isReacting = false;
  return store.subscribe(() => {
    if (isReacting) return;
    isReacting = true;
    try {
      for (let next = read(); next !== last; next = read()) {
        const before = last;
        last = next;
        react(next, before);
      }
    } finally {
      isReacting = false;
    }
  });
}
