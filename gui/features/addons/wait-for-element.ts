import type {Stop} from '../../../common/event-emitter';
import {AddonHooks} from '../../base/addon-hooks';

export interface WaitOptions {
  /** Each caller gets an element once, so that a loop of calls meets all that come. */
  markAsSeen?: boolean;
  condition?: () => boolean;
  reduxCondition?: (state: any) => boolean;
  /** Types of actions after which it is worth looking again; the page's elements are watched anyway. */
  reduxEvents?: readonly string[];
}

const searches = new Set<() => void>();
let end: Stop | null = null;

/** One observer serves all who wait; it runs only while somebody does. */
function watch(): Stop {
  const look = (): void => {
    for (const search of searches) search();
  };
  const observer = new MutationObserver(look);
  observer.observe(document.documentElement, {childList: true, subtree: true});
  const unsubscribe = AddonHooks.appStateStore?.subscribe(() => queueMicrotask(look));
  return () => {
    observer.disconnect();
    unsubscribe?.();
  };
}

/** The first element that there is, or will be, for which the conditions hold. `seen` belongs to the caller. */
export function waitForElement(selector: string, seen: WeakSet<Element>, options: WaitOptions = {}): Promise<Element> {
  const {markAsSeen = false, condition, reduxCondition} = options;
  const find = (): Element | undefined => {
    if (condition && !condition()) return undefined;
    if (reduxCondition && !reduxCondition(AddonHooks.appStateStore?.getState())) return undefined;
    if (!markAsSeen) return document.querySelector(selector) ?? undefined;
    const element = [...document.querySelectorAll(selector)].find(one => !seen.has(one));
    if (element) seen.add(element);
    return element;
  };
  return new Promise((resolve, reject) => {
    const search = (): void => {
      try {
        const element = find();
        if (!element) return;
        resolve(element);
      } catch (error) {
        // A condition that fails ends its own search alone.
        reject(error);
      }
      searches.delete(search);
      if (searches.size) return;
      end?.();
      end = null;
    };
    searches.add(search);
    search();
    if (searches.size) end ??= watch();
  });
}
