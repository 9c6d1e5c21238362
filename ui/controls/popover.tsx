import {useEffect, useLayoutEffect, useRef, type ReactNode, type RefObject} from 'react';
import {createPortal} from 'react-dom';
import {clamp} from '../../common/numbers';
import {handOverTyped} from '../commands/hand-over-typed';
import {findEnds} from '../hooks/use-panel-focus';
import styles from './popover.module.css';

/**
 * Hangs below its anchor, or above it where there is more room, until the user presses elsewhere or leaves by key. To
 * the Tab key its controls come right after the anchor, though they stand at the end of the page.
 */
export function Popover({
  anchor,
  onClose,
  children
}: {
  anchor: RefObject<HTMLElement | null>;
  onClose: () => void;
  children: ReactNode;
}) {
  const element = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    const popover = element.current!;
    const place = (): void => {
      const {left, width, top, bottom} = anchor.current!.getBoundingClientRect();
      const {offsetWidth, offsetHeight, style} = popover;
      const [above, below, lowest] = [top - 8 - offsetHeight, bottom + 8, innerHeight - 8 - offsetHeight];
      style.left = `${clamp(left + (width - offsetWidth) / 2, 8, innerWidth - offsetWidth - 8)}px`;
      style.top = `${below <= lowest ? below : above >= 8 ? above : Math.max(8, lowest)}px`;
    };
    place();
    const sizes = new ResizeObserver(place);
    sizes.observe(popover);
    return () => sizes.disconnect();
  }, [anchor]);
  useEffect(() => {
    const close = (): void => {
      // A field that goes with the popover is never left.
      handOverTyped();
      onClose();
    };
    const press = (event: Event): void => {
      const target = event.target as Node;
      if (!element.current!.contains(target) && !anchor.current!.contains(target)) close();
    };
    const focusAnchor = (): void => (findEnds(anchor.current!)[0] ?? anchor.current!).focus();
    const key = (event: KeyboardEvent): void => {
      const isInside = element.current!.contains(event.target as Node);
      if (event.key === 'Escape') {
        // One press ends one thing: the window below stays.
        event.stopPropagation();
        if (isInside) focusAnchor();
        return onClose();
      }
      // Controls inside have their own use for the others.
      if (isInside) return;
      const [first] = findEnds(element.current!);
      if (event.key === 'Tab' && !event.shiftKey && first) {
        first.focus();
        event.preventDefault();
      } else if (event.key === 'Enter' || event.key === 'Tab') {
        onClose();
      }
    };
    /** Not for panels that keep the focus. */
    const leave = (event: KeyboardEvent): void => {
      const [first, last] = findEnds(element.current!);
      if (event.key !== 'Tab' || event.defaultPrevented || event.target !== (event.shiftKey ? first : last)) return;
      focusAnchor();
      // From there the browser goes on to what follows.
      if (event.shiftKey) event.preventDefault();
      else onClose();
    };
    const events = new AbortController();
    // Of a press on code, nothing else is heard.
    window.addEventListener('pointerdown', press, {capture: true, signal: events.signal});
    window.addEventListener('keydown', key, {capture: true, signal: events.signal});
    element.current!.addEventListener('keydown', leave, {signal: events.signal});
    window.addEventListener('resize', close, {signal: events.signal});
    return () => events.abort();
  }, [anchor, onClose]);
  return createPortal(
    <div ref={element} className={`Popover-body ${styles.popover}`}>
      {children}
    </div>,
    document.body
  );
}
