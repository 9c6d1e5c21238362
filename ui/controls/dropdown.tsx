import {useEffect, useLayoutEffect, useRef, useState, type CSSProperties, type ReactNode} from 'react';
import {endDoubleClick} from '../../common/double-clicks';
import {useArrowKeys} from '../hooks/use-arrow-keys';
import {classes} from '../styles/classes';
import styles from './dropdown.module.css';

interface Trigger {
  open: boolean;
  toggle: () => void;
  close: () => void;
}

export interface DropdownProps {
  renderTrigger: (trigger: Trigger) => ReactNode;
  children: ReactNode | ((menu: {close: () => void}) => ReactNode);
  /** The edge that the menu shares with its trigger. */
  align?: 'left' | 'right';
  width?: CSSProperties['width'];
  className?: string;
  menuClassName?: string;
}

/** As long as the closing animation. */
const CLOSING = 130;
/** Between trigger and menu, and between the menu and the edge of what it may cover. */
const GAP = 7;
const MARGIN = 8;

/** A menu that hangs from its trigger: below it, or above it where there is only room there. */
export function Dropdown(props: DropdownProps) {
  const {renderTrigger, children, align = 'right', width, className, menuClassName} = props;
  const [state, setState] = useState<'closed' | 'open' | 'closing'>('closed');
  const [isFlipped, setIsFlipped] = useState(false);
  const wrapper = useRef<HTMLDivElement>(null);
  const menu = useRef<HTMLDivElement>(null);
  const hasFocus = useRef(false);
  const moveWithin = useArrowKeys(menu);
  const isOpen = state === 'open';

  const leave = (): void =>
    setState(before => {
      if (before !== 'open') return before;
      return document.documentElement.classList.contains('no-window-animation') ? 'closed' : 'closing';
    });
  const close = (): void => {
    endDoubleClick();
    leave();
  };
  const toggle = (): void => (isOpen ? close() : setState('open'));

  useEffect(() => {
    if (state !== 'closing') return undefined;
    const timer = setTimeout(() => setState('closed'), CLOSING);
    return () => clearTimeout(timer);
  }, [state]);
  // A menu that is closing leaves the keys to what comes next.
  useEffect(() => {
    if (!isOpen) return undefined;
    const press = (event: Event): void => {
      if (!wrapper.current!.contains(event.target as Node)) leave();
    };
    const key = (event: KeyboardEvent): void => {
      if (event.key !== 'Escape') return;
      event.stopPropagation();
      leave();
    };
    document.addEventListener('mousedown', press, true);
    document.addEventListener('keydown', key, true);
    return () => {
      document.removeEventListener('mousedown', press, true);
      document.removeEventListener('keydown', key, true);
    };
  }, [isOpen]);
  useLayoutEffect(() => {
    const list = menu.current;
    if (state === 'open') {
      hasFocus.current = true;
      setIsFlipped(hasRoomOnlyAbove(wrapper.current!, list!.offsetHeight));
      (list!.querySelector<HTMLElement>('[aria-checked="true"]') ?? list!).focus({preventScroll: true});
    } else if (hasFocus.current) {
      hasFocus.current = false;
      // Whoever chose from the menu goes on at its trigger; a press elsewhere has its own effect.
      const {activeElement} = document;
      if (activeElement !== document.body && !list?.contains(activeElement)) return;
      wrapper.current!.querySelector('button')?.focus({preventScroll: true});
    }
  }, [state]);

  return (
    <div ref={wrapper} className={classes(styles.wrapper, className)}>
      {renderTrigger({open: isOpen, toggle, close})}
      {state !== 'closed' && (
        <div
          ref={menu}
          className={classes(styles.menu, styles[align], isFlipped && styles.flipped, menuClassName)}
          style={{width}}
          role="menu"
          tabIndex={-1}
          data-vn-dropdown=""
          data-closing={state === 'closing' ? 'true' : undefined}
          data-flipped={isFlipped ? 'true' : undefined}
          onKeyDown={moveWithin}
        >
          {typeof children === 'function' ? children({close}) : children}
        </div>
      )}
    </div>
  );
}

function hasRoomOnlyAbove(wrapper: HTMLElement, height: number): boolean {
  const {top, bottom} = wrapper.getBoundingClientRect();
  return bottom + GAP + height > bottomOfClip(wrapper) - MARGIN && top - MARGIN > height;
}

/** Where the panel around the menu, or else the window, cuts it off. */
function bottomOfClip(wrapper: HTMLElement): number {
  for (let box = wrapper.parentElement; box && box !== document.body; box = box.parentElement) {
    const {overflowX, overflowY} = getComputedStyle(box);
    if (overflowX !== 'visible' || overflowY !== 'visible') return box.getBoundingClientRect().bottom;
  }
  return innerHeight;
}
