import {insertIntoSlot, type AddonSlotName} from '../../../ui/controls/addon-slot';

const slots = {
  stageHeader: 'stage-header',
  afterStopButton: 'after-stop-button',
  paintEditorZoomControls: 'paint-zoom-controls'
} satisfies Record<string, AddonSlotName>;

export interface SharedSpace {
  space: keyof typeof slots;
  element: HTMLElement;
  order: number;
}

/** Puts an element into an area of the editor, among those of other addons. Wait until the area is there. */
export function appendToSharedSpace({space, element, order}: SharedSpace): void {
  const slot = document.querySelector(`[data-addon-slot="${slots[space]}"]`);
  if (slot) insertIntoSlot(slot, element, order);
}
