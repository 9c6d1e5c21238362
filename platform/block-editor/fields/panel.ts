import * as Blockly from 'blockly/core';
import {NamedPoint} from '../../../common/named-point';

/** Opens what a field is edited with: a text box in `WidgetDiv`, a panel or a menu in `DropDownDiv`. */
export const fieldEditor = new NamedPoint((field: Blockly.Field, event?: Event): void => field['showEditor_'](event));

/**
 * Shows an editor in the floating box beside a field. `typed` keeps the focus in the text editor that is open already.
 */
export function openPanel(field: Blockly.Field, content: Node, onClose?: () => void, typed = false): void {
  const block = field.getSourceBlock() as Blockly.BlockSvg;
  const parent = block.getParent() ?? block;
  Blockly.DropDownDiv.clearContent();
  Blockly.DropDownDiv.getContentDiv().appendChild(content);
  Blockly.DropDownDiv.setColour(parent.getColour(), parent.getColourTertiary());
  Blockly.DropDownDiv.showPositionedByBlock(field, block, onClose, undefined, !typed);
}

/** Makes an element; members that are no properties of it become attributes. */
export function element<K extends keyof HTMLElementTagNameMap>(
  tag: K,
  members: Record<string, any> = {},
  ...children: Array<Node | string>
): HTMLElementTagNameMap[K] {
  const made = document.createElement(tag);
  for (const [name, value] of Object.entries(members)) {
    if (name in made) (made as any)[name] = value;
    else made.setAttribute(name, value);
  }
  made.append(...children);
  return made;
}

export function svg(tag: string, attributes: Record<string, string | number> = {}, ...children: Node[]): SVGElement {
  const made = document.createElementNS('http://www.w3.org/2000/svg', tag);
  for (const [name, value] of Object.entries(attributes)) made.setAttribute(name, String(value));
  made.append(...children);
  return made;
}

/** Follows a pressed pointer until it is released. */
export function followPointer(start: PointerEvent, move: (event: PointerEvent) => void, end?: () => void): void {
  const until = new AbortController();
  const {signal} = until;
  const stop = (): void => {
    until.abort();
    end?.();
  };
  window.addEventListener('pointermove', move, {signal});
  for (const release of ['pointerup', 'pointercancel']) window.addEventListener(release, stop, {signal});
  // Chromium takes a quick drag for a scroll that glides on, and the next tap then only ends that, without a click.
  window.addEventListener('touchmove', event => event.preventDefault(), {signal, passive: false});
  move(start);
}
