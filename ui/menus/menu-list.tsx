import type {LucideIcon} from 'lucide-react';
import {Children, createContext, isValidElement, useContext, useEffect, useRef, useState, type ReactNode} from 'react';
import {formatShortcutLabel} from '../commands/key-strings';
import {classes} from '../styles/classes';
import {endDoubleClick} from '../../common/double-clicks';
import {isAnimated} from '../windows/window-animations';
import entryStyles from './menu-item.module.css';
import listStyles from './menu.module.css';

/** Closes what an entry stands in, once the entry has been chosen. */
export const CloseMenu = createContext<() => void>(() => {});

interface MenuListProps {
  open: boolean;
  place?: 'left' | 'right';
  children: ReactNode;
}

/** As long as the closing animation and a little more. */
const CLOSING = 130;

/** Keeps the list until its closing animation has ended. */
export function AnimatedMenuList({open, place, children}: MenuListProps) {
  const [isClosing, setIsClosing] = useState(false);
  const [wasOpen, setWasOpen] = useState(open);
  if (open !== wasOpen) {
    setWasOpen(open);
    setIsClosing(!open && isAnimated());
  }
  useEffect(() => {
    if (!isClosing) return undefined;
    const timer = setTimeout(() => setIsClosing(false), CLOSING);
    return () => clearTimeout(timer);
  }, [isClosing]);
  return (
    (open || isClosing) && (
      <MenuList open={open} place={place}>
        {children}
      </MenuList>
    )
  );
}

function MenuList({open, place = 'right', children}: MenuListProps) {
  const list = useRef<HTMLUListElement>(null);
  useEffect(() => {
    list.current!.focus({preventScroll: true});
  }, []);
  useEffect(endDoubleClick, [open]);
  return (
    <ul
      ref={list}
      className={classes(listStyles.menu, listStyles[place])}
      role="menu"
      tabIndex={-1}
      data-vn-dropdown=""
      data-closing={!open}
      inert={!open}
    >
      {children}
    </ul>
  );
}

interface MenuEntryProps {
  icon?: LucideIcon;
  onClick?: () => void;
  /** The key string shown at the end. */
  shortcut?: string;
  disabled?: boolean;
  /** Leaves the menu open. */
  keepsOpen?: boolean;
  /** Of entries that are one of several choices. */
  checked?: boolean;
  /** Deletes something; such entries stand last, in a group of their own. */
  dangerous?: boolean;
  /** Its text may take several lines. */
  wraps?: boolean;
  className?: string;
  children: ReactNode;
}

export function MenuEntry(props: MenuEntryProps) {
  const {icon: Icon, onClick, shortcut, disabled, keepsOpen, checked, dangerous, wraps, className, children} = props;
  const close = useContext(CloseMenu);
  const run = (): void => {
    if (disabled) return;
    if (keepsOpen) return onClick?.();
    close();
    // A question of the system stops the page, which should not stand still with its menu open.
    requestAnimationFrame(() => setTimeout(() => onClick?.()));
  };
  return (
    <li
      className={classes(
        entryStyles['menu-item'],
        disabled && entryStyles.disabled,
        dangerous && entryStyles.dangerous,
        wraps && entryStyles.text,
        className
      )}
      role={checked === undefined ? 'menuitem' : 'menuitemradio'}
      aria-checked={checked}
      aria-disabled={disabled || undefined}
      tabIndex={-1}
      onClick={run}
      onKeyDown={event => {
        if (event.key !== 'Enter' && event.key !== ' ') return;
        event.preventDefault();
        event.stopPropagation();
        run();
      }}
      // Not on entering: a menu may open below a mouse that rests.
      onPointerMove={event => event.currentTarget.focus({preventScroll: true})}
    >
      {Icon && <Icon size={16} />}
      <span>{children}</span>
      {shortcut && <kbd>{formatShortcutLabel(shortcut)}</kbd>}
    </li>
  );
}

/** Entries that belong together; a line parts them from those before. Renders nothing when none of them is there. */
export function MenuGroup({children}: {children: ReactNode}) {
  const hasEntries = Children.toArray(children).some(isValidElement);
  return (
    hasEntries && (
      <li role="none" className={listStyles.group}>
        <ul role="group">{children}</ul>
      </li>
    )
  );
}

export const MenuLinkEntry = ({href, children}: {href: string; children: ReactNode}) => (
  <MenuEntry onClick={() => window.open(href, '_blank', 'noopener,noreferrer')}>{children}</MenuEntry>
);
