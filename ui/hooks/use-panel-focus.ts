import {useEffect, type RefObject} from 'react';

/**
 * For a panel at the end of the page, far from its button, or over what it waits for: it takes the focus, keeps it while
 * keys move it, and gives it back. Without a `first` element the panel itself takes it, which needs a `tabIndex` of -1.
 */
export function usePanelFocus(panel: RefObject<HTMLElement | null>, first = panel): void {
  useEffect(() => {
    const before = document.activeElement as HTMLElement | null;
    const element = panel.current!;
    first.current!.focus({preventScroll: true});
    element.addEventListener('keydown', keepInside);
    return () => {
      element.removeEventListener('keydown', keepInside);
      if (document.activeElement === document.body || element.contains(document.activeElement)) before?.focus();
    };
  }, [panel, first]);
}

function keepInside(event: KeyboardEvent): void {
  if (event.key !== 'Tab') return;
  const panel = event.currentTarget as HTMLElement;
  const [first, last] = findEnds(panel);
  const from = event.shiftKey ? first : last;
  if (event.target !== from && !(event.shiftKey && event.target === panel)) return;
  event.preventDefault();
  (event.shiftKey ? last : first)?.focus();
}

/** The first and the last element that keys reach. */
export function findEnds(panel: Element): [first?: HTMLElement, last?: HTMLElement] {
  const controls = panel.querySelectorAll<HTMLElement>(':is(button, input):enabled, [tabindex="0"]');
  return [controls[0], controls[controls.length - 1]];
}
