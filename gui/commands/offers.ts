const listeners = new Set<() => void>();

/** To be called when other commands apply than before, and the store does not know why. */
export function announceOffers(): void {
  for (const listener of listeners) listener();
}

export function onOffersChange(listener: () => void): () => void {
  listeners.add(listener);
  return () => void listeners.delete(listener);
}
