const listeners = new WeakMap<Element, (isNear: boolean) => void>();
let observer: IntersectionObserver | undefined;

/** Tells whether the element is in view or about to be scrolled there, now and whenever that changes. */
export function watchNearView(element: Element, listener: (isNear: boolean) => void): () => void {
  const margin = '200px';
  observer ??= new IntersectionObserver(
    entries => {
      for (const {target, isIntersecting} of entries) listeners.get(target)?.(isIntersecting);
    },
    // The second one is for lists that scroll by themselves.
    {rootMargin: margin, scrollMargin: margin} as IntersectionObserverInit
  );
  listeners.set(element, listener);
  observer.observe(element);
  return () => {
    listeners.delete(element);
    observer?.unobserve(element);
  };
}
