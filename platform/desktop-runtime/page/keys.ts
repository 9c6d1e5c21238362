import type {Frame} from './frame';

/** The window's keys act before the page sees them, and the browser's own parts stay closed. */
export function watchKeys(frame: Frame): void {
  // "mod" is Control, on macOS Command.
  const browserKeys = new Set([
    'mod+n',
    'mod+shift+n',
    'mod+t',
    'mod+shift+t',
    'mod+o',
    'mod+shift+o',
    'mod+h',
    'mod+j',
    'mod+u',
    'mod+p',
    'mod+shift+p',
    'mod+s',
    'mod+r',
    'mod+shift+r',
    'mod+d',
    'mod+shift+d',
    'mod+f',
    'mod+g',
    'mod+shift+g',
    'f3',
    'shift+f3',
    'f1',
    'mod+shift+c',
    'mod+shift+j',
    'mod+shift+a',
    'mod+shift+b',
    'mod+shift+m',
    'mod+shift+delete',
    'mod+[',
    'mod+]',
    // Its own zoom, which ours does not take back.
    'mod+=',
    'mod++',
    'mod+shift++',
    'mod+-',
    'mod+shift+_',
    'mod+0',
    'mod+f5',
    'shift+f5',
    'f5',
    'f7',
    'f12',
    'alt+arrowleft',
    'alt+arrowright',
    // The task manager.
    'shift+escape'
  ]);

  /** The page still takes the key as its own: it sees an event that nobody has prevented. */
  function preventQuietly(event: Event): void {
    event.preventDefault();
    let prevented = false;
    Object.defineProperties(event, {
      defaultPrevented: {configurable: true, get: () => prevented},
      preventDefault: {
        configurable: true,
        value: () => {
          prevented = true;
        }
      }
    });
  }

  /** Shortcuts are where their letters are on an English keyboard when the user's has letters of another script. */
  function keyOf({key, code}: KeyboardEvent): string {
    const isForeign = key.length === 1 && key > '\x7f' && /^Key[A-Z]$/.test(code);
    return (isForeign ? code[3] : key).toLowerCase();
  }

  let leftToPage: {event: Event; index: number} | undefined;

  const fits = (wanted: boolean | 'any' = false, held: boolean): boolean => wanted === 'any' || wanted === held;

  addEventListener(
    'keydown',
    event => {
      // Scripts make events too, also those of a project.
      if (!event.isTrusted) return;
      const key = keyOf(event);
      const {keys, takeAllKeys} = frame.state;
      const [mod, other] = frame.facts.mac ? [event.metaKey, event.ctrlKey] : [event.ctrlKey, event.metaKey];
      const index =
        other || event.isComposing || takeAllKeys
          ? -1
          : keys.findIndex(
              k =>
                k.key.toLowerCase() === key &&
                fits(k.ctrl, mod) &&
                fits(k.alt, event.altKey) &&
                fits(k.shift, event.shiftKey)
            );
      if (keys[index]?.afterPage) {
        if (!event.repeat) leftToPage = {event, index};
        return;
      }
      if (index >= 0 && !event.repeat) {
        frame.tell({do: 'key', index});
        if (!keys[index].passOn) {
          event.preventDefault();
          event.stopImmediatePropagation();
          return;
        }
      }
      const name = `${mod ? 'mod+' : ''}${event.altKey ? 'alt+' : ''}${event.shiftKey ? 'shift+' : ''}${key}`;
      if (index >= 0 || browserKeys.has(name)) preventQuietly(event);
    },
    true
  );
  addEventListener('keydown', event => {
    if (event === leftToPage?.event && !event.defaultPrevented) frame.tell({do: 'key', index: leftToPage.index});
  });

  // With Control the wheel would zoom as well. Only then is it watched: every turn has to wait for whoever may keep it.
  let isWatched = false;
  function watchWheel(event: Event): void {
    const {ctrlKey} = event as KeyboardEvent | PointerEvent;
    if (ctrlKey === isWatched) return;
    isWatched = ctrlKey;
    if (isWatched) addEventListener('wheel', preventQuietly, {capture: true, passive: false});
    else removeEventListener('wheel', preventQuietly, true);
  }
  for (const type of ['keydown', 'keyup', 'pointermove']) addEventListener(type, watchWheel, true);
}
