import * as Blockly from 'blockly/core';
import {NamedPoint} from '../../common/named-point';
import {element} from './fields/panel';

const LONGEST = 1000;
const CLASSES = {script: 'blocklyGlowingStack', block: 'blocklyGlowingBlock'};

/** The box that tells a value. */
export const reportBox = new NamedPoint((text: string): HTMLElement =>
  element('div', {
    className: 'valueReportBox',
    textContent: text.length > LONGEST ? `${text.slice(0, LONGEST)}…` : text
  })
);

/** Shows a value in a small box below its block. */
export function reportValue(workspace: Blockly.WorkspaceSvg, id: string, value: unknown): void {
  const block = [workspace, workspace.getFlyout()?.getWorkspace()].flatMap(one => one?.getBlockById(id) ?? [])[0];
  // A block that is far from the view by now has no place on the screen.
  if (!block?.pathObject.svgPath.checkVisibility()) return;
  Blockly.DropDownDiv.hideWithoutAnimation();
  Blockly.DropDownDiv.clearContent();
  Blockly.DropDownDiv.getContentDiv().append(reportBox.run(String(value)));
  Blockly.DropDownDiv.setColour('var(--blocks-valueReportBackground)', 'var(--blocks-valueReportBorder)');
  Blockly.DropDownDiv.setBoundsElement(workspace.getInjectionDiv());
  const place = (): Blockly.utils.Rect => {
    const {top, bottom, left, right} = block.pathObject.svgPath.getBoundingClientRect();
    const {scrollX: x, scrollY: y} = window;
    return new Blockly.utils.Rect(top + y, bottom + y, left + x, right + x);
  };
  const {top, bottom, left, right} = place();
  const x = (left + right) / 2;
  // The library expects a field here, and asks it for its place when the window changes its size.
  const owner = {getSourceBlock: () => block, getScaledBBox: place} as unknown as Blockly.Field;
  // Shown by a script, not by the user: the focus stays where it is.
  Blockly.DropDownDiv.show(owner, block.RTL, x, bottom, x, top, false);
}

/** Marks a running script, or a block in it. */
export function glow(workspace: Blockly.WorkspaceSvg, id: string, on: boolean, part: keyof typeof CLASSES): void {
  for (const one of [workspace, workspace.getFlyout()?.getWorkspace()]) {
    const block = one?.getBlockById(id);
    (part === 'script' ? block?.getRootBlock() : block)?.getSvgRoot().classList.toggle(CLASSES[part], on);
  }
}
