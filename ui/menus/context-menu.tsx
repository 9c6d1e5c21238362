import {useEffect, useLayoutEffect, useRef, useState, type MouseEvent, type ReactNode} from 'react';
import {createPortal} from 'react-dom';
import {classes} from '../styles/classes';
import {useArrowKeys} from '../hooks/use-arrow-keys';
import {endDoubleClick} from '../../common/double-clicks';
import {onCloseContextMenus} from './context-menus';
import styles from './context-menu.module.css';

interface Place {
  x: number;
  y: number;
  /** Where the menu ends that has no room below; `y` when absent. */
  above?: number;
}

/** Beside an element, which stays uncovered. */
const placeAt = (element: Element): Place => {
  const {left, top, bottom} = element.getBoundingClientRect();
  return {x: left, y: bottom, above: top};
};

/**
 * A context menu: spread `trigger` on the element that opens it, and render `menu`. Its entries are
 * `ContextMenuItem`s. `open` shows it without a right click, at a place or beside an element; null closes it.
 */
export function useContextMenu(entries: () => ReactNode) {
  const [place, setPlace] = useState<Place | null>(null);
  useEffect(() => (place ? onCloseContextMenus(() => setPlace(null)) : undefined), [place]);
  const onContextMenu = (event: MouseEvent): void => {
    event.preventDefault();
    event.stopPropagation();
    const {clientX: x, clientY: y, currentTarget} = event;
    // The menu key gives no place of the pointer.
    setPlace(x || y ? {x, y} : placeAt(currentTarget));
  };
  const close = (): void => setPlace(null);
  const menu = place && (
    <OpenMenu place={place} onClose={close}>
      {entries()}
    </OpenMenu>
  );
  const open = (at: Place | Element | null): void => setPlace(at instanceof Element ? placeAt(at) : at);
  return {open, trigger: {onContextMenu}, menu};
}

function OpenMenu({place, onClose, children}: {place: Place; onClose: () => void; children: ReactNode}) {
  const element = useRef<HTMLDivElement>(null);
  const onKeyDown = useArrowKeys(element);
  useLayoutEffect(() => {
    endDoubleClick();
    const menu = element.current!;
    const {offsetWidth, offsetHeight} = menu;
    menu.style.left = `${Math.max(0, place.x + offsetWidth > innerWidth ? place.x - offsetWidth : place.x)}px`;
    const {y, above = y} = place;
    menu.style.top = `${Math.max(0, y + offsetHeight > innerHeight ? above - offsetHeight : y)}px`;
    const before = document.activeElement as HTMLElement | null;
    menu.focus({preventScroll: true});
    return () => {
      endDoubleClick();
      before?.focus({preventScroll: true});
    };
  }, [place]);
  return createPortal(
    <div
      ref={element}
      className={`context-menu is-visible ${styles.menu}`}
      role="menu"
      tabIndex={-1}
      onKeyDown={onKeyDown}
      onClick={onClose}
      onContextMenu={event => event.preventDefault()}
    >
      {children}
    </div>,
    document.body
  );
}

interface ContextMenuItemProps {
  /** The menu closes then, unless the event is kept from it. */
  onClick: (event: MouseEvent) => void;
  icon?: ReactNode;
  /** Stands behind a line. */
  divided?: boolean;
  /** Deletes something; such entries stand last, behind a line. */
  dangerous?: boolean;
  disabled?: boolean;
  children: ReactNode;
}

export const ContextMenuItem = ({onClick, icon, divided, dangerous, disabled, children}: ContextMenuItemProps) => (
  <button
    type="button"
    role="menuitem"
    className={classes(styles.item, (divided || dangerous) && styles.divided, dangerous && styles.dangerous)}
    disabled={disabled}
    onClick={onClick}
  >
    {icon}
    {children}
  </button>
);
