import type * as Blockly from 'blockly/core';
import type {PaletteFlyout} from '../flyout';
import type {CategoryToolbox} from '../toolbox';
import {CodeOutline} from './code';
import {PaletteOutline} from './palette';
import {placeCopy} from './placing';

/** Makes a code area usable without a mouse. Tab leads from the categories to the palette and on to the scripts. */
export function addOutlines(workspace: Blockly.WorkspaceSvg): void {
  const flyout = workspace.getFlyout() as unknown as PaletteFlyout;
  const palette = new PaletteOutline(flyout, block => code.focusBlock(placeCopy(block, workspace, code.place)));
  const choose = (): void => palette.root.focus();
  const code = new CodeOutline(workspace, choose);
  const toolbox = workspace.getToolbox() as unknown as CategoryToolbox;
  toolbox.listenToKeys(choose, () => palette.forget());
  workspace.getParentSvg().before(palette.root, code.root);
}
