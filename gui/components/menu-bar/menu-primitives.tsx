/*
 * Builds the bar's dropdown menus from an opener button, a list that outlives its closing
 * animation, and entries that act on a click, Enter or Space. The caller owns the open state: it
 * passes `open` and is told through `onOpen` and `onClose`. Closing travels through a React
 * context: an entry calls the nearest `CloseMenu`, and an opener provides one that also calls the
 * one around itself, so nested menus close together. Keys bubble from the entries to the opener's
 * root element, which handles those that concern the whole menu and passes others to the arrow-key
 * hook while it is open.
 */
import {ChevronDown, type LucideIcon} from 'lucide-react';
import {
  Children, createContext, isValidElement, useContext, useEffect, useRef, useState,
  type KeyboardEvent, type ReactNode
} from 'react';
import {classes} from '../../../ui/styles/classes';
import {formatShortcutLabel} from '../../../ui/commands/key-strings';
import {useArrowKeys} from '../../../ui/hooks/use-arrow-keys';
import {getAnimationsEnabled} from '../../../ui/windows/window-animations';
import barStyles from './menu-bar.module.css';
import menuStyles from './menu-bar-menu.module.css';
import listStyles from './menu.module.css';
import entryStyles from './menu-item.module.css';

interface MenuOpenerProps {
  /** The item's id for the order and visibility that the user chose. */
  dataItem: string;
  icon?: LucideIcon;
  /** Without a label the menu shows its icon alone, named by `title`. */
  label?: ReactNode;
  title?: string;
  open: boolean;
  onOpen: () => void;
  onClose: () => void;
  /** Stays open whatever the user presses elsewhere. */
  disableClose?: boolean;
  place?: 'left' | 'right';
  children: ReactNode;
}

/** Closes what an entry stands in, once the entry has been chosen. */
export const CloseMenu = createContext<() => void>(() => {});

/** A menu of the bar: the item that opens it, and its entries. */
export function MenuOpener(props: MenuOpenerProps) {
  const {dataItem, icon: Icon, label, title, open, onOpen, onClose, disableClose = false, place, children} = props;
  const item = useRef<HTMLDivElement>(null);
  const moveWithin = useArrowKeys(item);
  const closeOuter = useContext(CloseMenu);

  // The capture phase lets this see a press even when the pressed element stops the event from
  // bubbling. Presses inside the item are left alone, the opener button included: closing on
  // pointerdown would make the click that follows find the menu closed and open it again.
  useEffect(() => {
    if (!open || disableClose) return undefined;
    const press = (event: Event): void => {
      if (!item.current!.contains(event.target as Node)) onClose();
    };
    document.addEventListener('pointerdown', press, true);
    return () => document.removeEventListener('pointerdown', press, true);
  }, [open, disableClose, onClose]);

  // The focus goes back to the opener because the closing list turns inert and is then removed,
  // which would leave keyboard users without a place in the bar.
  const close = (): void => {
    onClose();
    item.current!.querySelector('button')!.focus();
  };
  // The own menu closes first, so in nested menus the outermost opener is the last to take the
  // focus. Outside any other menu the context's default function does nothing.
  const closeAll = (): void => {
    close();
    closeOuter();
  };
  // A handled key stops here, so that an opener around this one does not act on it as well. Escape
  // in a closed menu falls through to the last branch and bubbles on, which lets an outer open
  // menu close. Tab closes the menu but keeps its default action, so the focus still moves on.
  const onKeyDown = (event: KeyboardEvent): void => {
    if (event.key === 'Escape' && open) close();
    else if (event.key === 'ArrowDown' && !open) onOpen();
    else if (event.key === 'Tab' && open) onClose();
    else if (event.key === 'ArrowRight' || event.key === 'ArrowLeft') openNeighbour(item.current!, event.key, open);
    else {
      if (open) moveWithin(event);
      return;
    }
    if (event.key !== 'Tab') event.preventDefault();
    event.stopPropagation();
  };
  return (
    <div
      ref={item}
      className={classes(barStyles['menu-bar-item'], open && barStyles.active)}
      data-vn-item={dataItem}
      onKeyDown={onKeyDown}
    >
      <button
        type="button"
        className={barStyles.opener}
        aria-haspopup="menu"
        aria-expanded={open}
        title={title}
        aria-label={title}
        onClick={() => open ? onClose() : onOpen()}
      >
        {Icon && <Icon size={16} />}
        {label && <span className={barStyles.label}>{label}</span>}
        {label && <ChevronDown size={12} className={barStyles.caret} />}
      </button>
      <CloseMenu value={closeAll}><MenuDropdown open={open} place={place}>{children}</MenuDropdown></CloseMenu>
    </div>
  );
}

/** Left and right go through the bar, and take an open menu along. */
function openNeighbour(item: HTMLElement, key: string, isOpen: boolean): void {
  // Items that are not displayed have no width and must be skipped, since they cannot take the
  // focus.
  const buttons = [...item.closest('header')!.querySelectorAll<HTMLElement>('[data-vn-item] > button')]
    .filter(button => button.offsetWidth > 0);
  const at = buttons.indexOf(item.querySelector('button')!);
  // Wraps at both ends. With five buttons, right from index 4 gives 5 % 5 = 0, and left from index
  // 0 gives -1 % 5 = -1, which `at` reads as the last one.
  const next = buttons.at((at + (key === 'ArrowRight' ? 1 : -1)) % buttons.length)!;
  next.focus();
  // The click runs the neighbour's own handler, which opens its menu. A button without a menu only
  // gets the focus, because a click would carry out its action.
  if (isOpen && next.ariaHasPopup === 'menu') next.click();
}

interface ListProps { open: boolean; place?: 'left' | 'right'; children: ReactNode }

export function MenuDropdown({className, ...list}: ListProps & {className?: string}) {
  return <div className={classes(menuStyles['menu-bar-menu'], className)}><AnimatedMenuList {...list} /></div>;
}

/** As long as the closing animation and a little more. */
const CLOSING = 130;

/** Keeps the list until its closing animation has ended. */
export function AnimatedMenuList({open, place, children}: ListProps) {
  const [isClosing, setIsClosing] = useState(false);
  const [wasOpen, setWasOpen] = useState(open);
  // Setting state during the render makes React render again before it paints, so the list is not
  // missing for a frame between being open and closing. Opening again within the closing time
  // resets `isClosing`, and the effect's cleanup then drops the timer.
  if (open !== wasOpen) {
    setWasOpen(open);
    setIsClosing(!open && getAnimationsEnabled());
  }
  useEffect(() => {
    if (!isClosing) return undefined;
    const timer = setTimeout(() => setIsClosing(false), CLOSING);
    return () => clearTimeout(timer);
  }, [isClosing]);
  return (open || isClosing) && <MenuList open={open} place={place}>{children}</MenuList>;
}

function MenuList({open, place = 'right', children}: ListProps) {
  const list = useRef<HTMLUListElement>(null);
  // The list is mounted when the menu opens, so this moves the focus into it; from there key
  // presses bubble up to the opener's handler.
  useEffect(() => list.current!.focus({preventScroll: true}), []);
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
  className?: string;
  children: ReactNode;
}

export function MenuEntry(props: MenuEntryProps) {
  const {icon: Icon, onClick, shortcut, disabled, keepsOpen, checked, className, children} = props;
  const close = useContext(CloseMenu);
  // Closing comes before the action because it puts the focus on the opener. In the other order it
  // would take the focus away from whatever `onClick` had just focused.
  const run = (): void => {
    if (disabled) return;
    if (!keepsOpen) close();
    onClick?.();
  };
  return (
    <li
      className={classes(entryStyles['menu-item'], disabled && entryStyles.disabled, className)}
      role={checked === undefined ? 'menuitem' : 'menuitemradio'}
      aria-checked={checked}
      aria-disabled={disabled || undefined}
      tabIndex={-1}
      onClick={run}
      onKeyDown={event => {
        // Other keys bubble on to the opener, which needs them for Escape, Tab and the arrows.
        // Space would otherwise scroll as well.
        if (event.key !== 'Enter' && event.key !== ' ') return;
        event.preventDefault();
        event.stopPropagation();
        run();
      }}
      onPointerEnter={event => event.currentTarget.focus({preventScroll: true})}
    >
      {Icon && <Icon size={16} />}
      <span>{children}</span>
      {shortcut && <kbd>{formatShortcutLabel(shortcut)}</kbd>}
    </li>
  );
}

/** Entries that belong together; a line parts them from those before. Renders nothing when none of them is there. */
export function MenuGroup({children}: {children: ReactNode}) {
  // `toArray` drops null, undefined and booleans, so entries left out by a condition do not count.
  // An element that itself renders nothing still does.
  const hasEntries = Children.toArray(children).some(isValidElement);
  return hasEntries && <li role="none" className={listStyles.group}><ul role="group">{children}</ul></li>;
}

export const MenuLinkEntry = ({href, children}: {href: string; children: ReactNode}) =>
  <MenuEntry onClick={() => window.open(href, '_blank', 'noopener,noreferrer')}>{children}</MenuEntry>;
