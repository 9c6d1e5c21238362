import * as Blockly from 'blockly/core';
import {readOwnLooks} from './blocks/define';
import {injectStyles} from './css';
import {editorOptions} from './media';
import type {Constants} from './renderer';
import {overrideColours} from './styles';

type Workspace = Blockly.WorkspaceSvg;

/**
 * Gives a workspace and its palette other colours and pictures while they are shown. Whoever defines blocks with colours
 * of their own does so again before.
 */
export function changeLooks(workspace: Workspace, colours: Record<string, any>, media: string): void {
  overrideColours(colours);
  const before = editorOptions.media;
  if (media !== before) {
    editorOptions.media = media;
    injectStyles(true, media);
  }
  const palette = workspace.getFlyout()?.getWorkspace();
  for (const one of palette ? [workspace, palette] : [workspace]) {
    const constants = one.getRenderer().getConstants() as Constants;
    constants.readLooks();
    for (const block of one.getAllBlocks(false)) {
      readOwnLooks(block);
      if (media !== before) {
        for (const field of block.getFields()) movePictures(field, before, constants.FIELD_DROPDOWN_SVG_ARROW_DATAURI);
      }
      if (block.initialized) block.applyColour();
    }
  }
}

/** Takes a field's pictures from the folder in use. */
function movePictures(field: any, before: string, arrow: string): void {
  field.svgArrow?.setAttributeNS(Blockly.utils.dom.XLINK_NS, 'xlink:href', arrow);
  if (field instanceof Blockly.FieldImage) {
    const source = String(field.getValue());
    // Without an event: the user has changed nothing in the block.
    if (source.startsWith(before)) (field as any).doValueUpdate_(editorOptions.media + source.slice(before.length));
  }
}
