/*
 * Slides the menu bar in and out by toggling classes on the existing element, and adds a lock
 * button to it. A hook listens to pointer and focus and answers whether the bar is to be seen; the
 * component turns that answer and the lock into classes for the style sheet. The lock is plain
 * component state, so it starts off each time the component is mounted.
 */
import {ChevronDown} from 'lucide-react';
import {useEffect, useLayoutEffect, useRef, useState} from 'react';
import {createPortal} from 'react-dom';
import type {Userscript} from '../../api';
import style from './style.css?inline';

const BAR = '[class*="gui_menu-bar-position"]';
const OPEN_MENU = '[aria-haspopup="menu"][aria-expanded="true"], :focus-visible';

const isTouch = navigator.maxTouchPoints > 0 || matchMedia('(pointer: coarse)').matches;
/** From the upper edge, in pixels. */
const [SHOW, HIDE] = isTouch ? [24, 100] : [5, 50];
const DELAY = isTouch ? 1400 : 1000;

/** The menu bar comes when the pointer is at the upper edge, or the focus in it, and goes when both have left. */
function useHiding(bar: HTMLElement, isLocked: boolean): boolean {
  const [isShown, setIsShown] = useState(false);
  const height = useRef(Infinity);
  useEffect(() => {
    if (isLocked) return undefined;
    let timer = 0;
    const isUsed = (): boolean => bar.querySelector(OPEN_MENU) !== null;
    const hide = (): void => {
      // When the time is up, an open menu, a visible focus or a mouse still within 50 pixels of
      // the edge starts the wait again. On touch devices the last height is ignored, since a
      // finger that has lifted leaves it unchanged.
      if (isUsed() || (!isTouch && height.current <= HIDE)) hideSoon();
      else setIsShown(false);
    };
    const hideSoon = (): void => {
      clearTimeout(timer);
      timer = window.setTimeout(hide, DELAY);
    };
    const follow = (y: number): void => {
      height.current = y;
      if (y <= SHOW) setIsShown(true);
      // With a mouse, y = 3 shows the bar, y = 30 leaves it as it is and restarts the wait, and y
      // = 60 hides it at once unless it is in use.
      if (y > HIDE && !isUsed()) setIsShown(false);
      else hideSoon();
    };
    const move = (event: PointerEvent): void => follow(event.clientY);
    const leave = (event: MouseEvent): void => {
      // Without a relatedTarget the pointer has left the page; Infinity counts as far from the
      // edge.
      if (!event.relatedTarget) follow(Infinity);
    };
    const focus = (): void => {
      setIsShown(true);
      hideSoon();
    };
    // A bar that was showing when it got locked is still marked as shown after unlocking, so the
    // wait has to start here without any pointer event.
    hideSoon();
    document.addEventListener('pointermove', move, {passive: true});
    document.addEventListener('pointerdown', move, {passive: true});
    document.addEventListener('mouseout', leave);
    bar.addEventListener('focusin', focus);
    return () => {
      clearTimeout(timer);
      document.removeEventListener('pointermove', move);
      document.removeEventListener('pointerdown', move);
      document.removeEventListener('mouseout', leave);
      bar.removeEventListener('focusin', focus);
    };
  }, [bar, isLocked]);
  return isShown || isLocked;
}

const run: Userscript = async ({addon, msg}) => {
  const bar = (await addon.tab.waitForElement(BAR)) as HTMLElement;
  addon.tab.show(function HiddenBar() {
    const [isLocked, setIsLocked] = useState(false);
    const isShown = useHiding(bar, isLocked);
    useLayoutEffect(() => {
      bar.classList.add('kq-hiding');
      bar.classList.toggle('kq-is-shown', isShown);
      bar.classList.toggle('kq-is-locked', isLocked);
      return () => bar.classList.remove('kq-hiding', 'kq-is-shown', 'kq-is-locked');
    }, [isShown, isLocked]);
    // Only a locked bar takes room from the panes.
    useLayoutEffect(() => {
      // Makes whatever listens for a window resize measure again. The effect that sets the classes
      // must stand before this one, so that the new layout is in place. As the cleanup it also
      // runs on unmounting, after the classes are gone.
      const fit = (): void => void window.dispatchEvent(new Event('resize'));
      fit();
      return fit;
    }, [isLocked]);
    const title = msg(isLocked ? 'unlock' : 'lock');
    // The portal puts the button inside the bar, so focusing it by keyboard brings the bar into
    // view.
    return createPortal(
      <button
        type="button"
        className="hide-switch"
        title={title}
        aria-label={title}
        aria-pressed={isLocked}
        onClick={() => setIsLocked(!isLocked)}
      >
        <ChevronDown size={14} className="hide-text" />
      </button>,
      bar
    );
  });
};

export const resources = {'userscript.js': run, 'style.css': style};
