import {useEffect, useState, type RefObject} from 'react';
import {useLatest} from '../../../../ui/hooks/use-latest';

/** In milliseconds: whoever plays a game presses again sooner. */
const PAUSE = 500;

/**
 * Keeps everything but the question's window from clicks, keys and the focus. True once the user has pressed nothing
 * for a moment: what was meant for the project behind it answers no question. `onEscape` comes only then, too.
 */
export function useHeldPage(question: RefObject<HTMLElement | null>, onEscape: () => void): boolean {
  const [isQuiet, setQuiet] = useState(false);
  const escape = useLatest(onEscape);

  useEffect(() => {
    const end = new AbortController();
    const listen = <K extends keyof WindowEventMap>(type: K, f: (event: WindowEventMap[K]) => void): void =>
      window.addEventListener(type, f, {capture: true, signal: end.signal});

    let timer: ReturnType<typeof setTimeout> | undefined;
    let last = Infinity;
    let isAwake = false;
    const wait = (since: number): void => {
      last = since;
      clearTimeout(timer);
      timer = setTimeout(setQuiet, PAUSE, true);
      setQuiet(false);
    };
    // By the time of the press: a busy page hears of it later, perhaps after the pause has ended.
    const press = ({timeStamp}: Event): void => {
      isAwake ||= timeStamp - last >= PAUSE;
      if (!isAwake) wait(timeStamp);
    };
    // From when it can be seen.
    const frame = requestAnimationFrame(() => wait(performance.now()));
    listen('pointerdown', press);
    listen('keydown', event => {
      press(event);
      if (isAwake && event.key === 'Escape') escape.current();
    });
    listen('click', event => {
      if (isAwake) return;
      event.preventDefault();
      event.stopImmediatePropagation();
    });
    // The browser's own part of a key still works: the focus moves, a button is pressed, text is copied.
    for (const type of ['keydown', 'keypress', 'paste', 'cut', 'copy'] as const) {
      listen(type, event => event.stopImmediatePropagation());
    }
    const release = holdAllBut(question.current!.closest<HTMLElement>('body > *')!);
    return () => {
      cancelAnimationFrame(frame);
      clearTimeout(timer);
      end.abort();
      release();
    };
  }, [question, escape]);

  return isQuiet;
}

/** Also what comes or is shown later. */
function holdAllBut(kept: HTMLElement): () => void {
  const held = new Set<HTMLElement>();
  const hold = (): void => {
    for (const part of document.body.children) {
      if (part === kept || !(part instanceof HTMLElement) || part.inert) continue;
      part.inert = true;
      held.add(part);
    }
  };
  hold();
  const observers = [new MutationObserver(hold), new MutationObserver(hold)];
  observers[0].observe(document.body, {childList: true});
  observers[1].observe(document.body, {attributeFilter: ['inert'], subtree: true});
  return () => {
    for (const observer of observers) observer.disconnect();
    for (const part of held) part.inert = false;
  };
}
