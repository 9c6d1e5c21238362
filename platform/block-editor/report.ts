import * as Blockly from 'blockly/core';
import {element} from './fields/panel';

const LONGEST = 1000;
const CLASSES = {script: 'blocklyGlowingStack', block: 'blocklyGlowingBlock'};

/** Shows a value in a small box below its block. */
export function reportValue(workspace: Blockly.WorkspaceSvg, id: string, value: unknown): void {
  const block = [workspace, workspace.getFlyout()?.getWorkspace()].flatMap(one => one?.getBlockById(id) ?? [])[0];
  if (!block) return;
  const text = String(value);
  Blockly.DropDownDiv.hideWithoutAnimation();
  Blockly.DropDownDiv.clearContent();
  Blockly.DropDownDiv.getContentDiv().append(element('div', {className: 'valueReportBox',
    textContent: text.length > LONGEST ? `${text.slice(0, LONGEST)}…` : text}));
  Blockly.DropDownDiv.setColour('var(--blocks-valueReportBackground)', 'var(--blocks-valueReportBorder)');
  Blockly.DropDownDiv.setBoundsElement(workspace.getInjectionDiv());
  const box = block.pathObject.svgPath.getBoundingClientRect();
  const x = (box.left + box.right) / 2 + window.scrollX;
  // Shown by a script, not by the user: the focus stays where it is.
  Blockly.DropDownDiv.show(block as any, block.RTL, x, box.bottom + window.scrollY, x, box.top + window.scrollY, false);
}

/** Marks a running script, or a block in it. */
export function glow(workspace: Blockly.WorkspaceSvg, id: string, on: boolean, part: keyof typeof CLASSES): void {
  for (const one of [workspace, workspace.getFlyout()?.getWorkspace()]) {
    const block = one?.getBlockById(id);
    (part === 'script' ? block?.getRootBlock() : block)?.getSvgRoot().classList.toggle(CLASSES[part], on);
  }
}
