import {useCallback} from 'react';

/** With each step less is shown; at the last one read-outs are gone, and addons have one button. */
const LAST = 4;

/** To either side: the row may run backwards. */
function isOverflowing(row: HTMLElement): boolean {
  const {left, right} = row.getBoundingClientRect();
  return [...row.children].some(child => {
    const box = child.getBoundingClientRect();
    return box.width > 0 && (box.left < left - 1 || box.right > right + 1);
  });
}

/** Notes on the row above the stage how much it must leave away: buttons are never pushed out of it. */
export const useRoom = (isLeast = false) =>
  useCallback(
    (row: HTMLElement | null) => {
      if (!row) return undefined;
      const fit = (): void => {
        for (let step = isLeast ? LAST : 0; step <= LAST; step++) {
          row.dataset.room = String(step);
          if (!isOverflowing(row)) return;
        }
      };
      fit();
      const sizes = new ResizeObserver(fit);
      sizes.observe(row);
      const content = new MutationObserver(fit);
      content.observe(row, {childList: true, subtree: true});
      return () => {
        sizes.disconnect();
        content.disconnect();
      };
    },
    [isLeast]
  );
