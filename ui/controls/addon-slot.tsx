import {memo, useCallback, useSyncExternalStore} from 'react';
import type {Stop} from '../../common/event-emitter';
import {Listeners} from '../../common/listeners';

export type AddonSlotName =
  | 'tab-strip'
  | 'dialog-body'
  | 'stage-header'
  | 'after-stop-button'
  | 'stage-size-toggles'
  | 'sprite-tile'
  | 'sprite-selector'
  | 'above-sprites'
  | 'paint-zoom-controls';

const shown = new Map<AddonSlotName, HTMLElement[]>();
const listeners = new Listeners();

function announce(name: AddonSlotName, element: HTMLElement): Stop | undefined {
  // There can be thousands of them, and nobody stands in all.
  if (name === 'sprite-tile') return undefined;
  shown.set(name, [...(shown.get(name) ?? []), element]);
  listeners.tell();
  return () => {
    shown.set(
      name,
      shown.get(name)!.filter(other => other !== element)
    );
    listeners.tell();
  };
}

/** A place where addons put elements of their own. No component ever renders into it. */
export const AddonSlot = memo(({name}: {name: AddonSlotName}) => (
  <div ref={useCallback((element: HTMLElement | null) => announce(name, element!), [name])} data-addon-slot={name} />
));
AddonSlot.displayName = 'AddonSlot';

/** The places of this name that are on the page now. */
export const useSlots = (name: AddonSlotName): readonly HTMLElement[] =>
  useSyncExternalStore(listeners.subscribe, () => shown.get(name) ?? none);
const none: readonly HTMLElement[] = [];

/** Among the elements of other addons. */
export function insertIntoSlot(slot: Element, element: HTMLElement, order: number): void {
  element.dataset.addonOrder = String(order);
  const next = [...slot.children].find(other => Number((other as HTMLElement).dataset.addonOrder) > order);
  slot.insertBefore(element, next ?? null);
}
