import * as Blockly from 'blockly/core';
import type {PaletteFlyout} from '../flyout';
import type {CategoryToolbox} from '../toolbox';
import {localeChange} from '../messages';
import {CodeOutline} from './code';
import {PaletteOutline} from './palette';

/** Names for screen readers that stay when scripts and palette are drawn anew. */
const zoomButtons = {blocklyZoomIn: 'ZOOM_IN', blocklyZoomOut: 'ZOOM_OUT', blocklyZoomReset: 'RESET_ZOOM'};

/** Makes a code area usable without a mouse. Tab leads from the categories to the palette and on to the scripts. */
export function addOutlines(workspace: Blockly.WorkspaceSvg): void {
  const flyout = workspace.getFlyout() as unknown as PaletteFlyout;
  const palette = new PaletteOutline(flyout, block => code.add(block));
  const choose = (): void => palette.root.focus();
  const code = new CodeOutline(workspace, choose);
  const toolbox = workspace.getToolbox() as unknown as CategoryToolbox;
  toolbox.listenToKeys(choose, () => palette.forget());
  workspace.getParentSvg().before(palette.root, code.root);
  workspace.outline = code;

  const name = (): void => {
    palette.name();
    code.name();
    for (const [part, text] of Object.entries(zoomButtons)) {
      workspace.getParentSvg().querySelector(`.${part}`)?.setAttribute('aria-label', Blockly.Msg[text]);
    }
  };
  name();
  const end = localeChange.after(() => (code.root.isConnected ? name() : end()));
}
