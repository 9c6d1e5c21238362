import * as Blockly from 'blockly/core';
import {injectStyles} from './css';
import {blocksOf} from './drawing';
import {editorOptions} from './media';
import {nearView} from './near-view';
import type {Constants} from './renderer';
import {blockFont, shape, type BlockShape} from './shape';

type Workspace = Blockly.WorkspaceSvg;

/** How long scripts out of sight are drawn without a pause. */
const SLICE = 30;

/** Scripts that are still drawn in an earlier shape. */
const outdated = new WeakMap<Workspace, Set<Blockly.BlockSvg>>();

/**
 * Gives the blocks of a workspace and its palette another shape: those in view at once, the others in the next moments.
 * Workspaces that are made later take it by themselves.
 */
export function changeShape(workspace: Workspace | null, changes: Partial<BlockShape>): void {
  const before = JSON.stringify(blockFont());
  Object.assign(shape, changes);
  if (JSON.stringify(blockFont()) !== before) {
    injectStyles(true, editorOptions.media);
    // What is known are widths in the old font.
    Blockly.utils.dom.stopTextWidthCache();
    Blockly.utils.dom.startTextWidthCache();
  }
  if (!workspace) return;
  const palette = workspace.getFlyout()?.getWorkspace();
  for (const one of palette ? [palette, workspace] : [workspace]) {
    const constants = one.getRenderer().getConstants() as Constants;
    constants.readShape();
    constants.init();
  }
  if (palette) {
    draw(palette, palette.getTopBlocks(false));
    workspace.getToolbox()!.refreshSelection();
  }
  const isWaiting = outdated.has(workspace);
  outdated.set(workspace, new Set(workspace.getTopBlocks(false)));
  drawVisible(workspace);
  if (!isWaiting) continueLater(workspace);
}

function drawVisible(workspace: Workspace): void {
  const view = nearView(workspace, 0);
  const scripts = outdated.get(workspace)!;
  if (view)
    take(
      workspace,
      [...scripts].filter(script => view.intersects(script.getBoundingRectangle()))
    );
}

function take(workspace: Workspace, scripts: Blockly.BlockSvg[]): void {
  for (const script of scripts) outdated.get(workspace)!.delete(script);
  draw(
    workspace,
    scripts.filter(script => !script.isDisposed())
  );
}

function continueLater(workspace: Workspace): void {
  setTimeout(() => {
    const scripts = outdated.get(workspace)!;
    if (workspace.rendered && !workspace.isDragging()) {
      drawVisible(workspace);
      const end = performance.now() + SLICE;
      for (const script of scripts) {
        take(workspace, [script]);
        if (performance.now() > end) break;
      }
    }
    if (scripts.size && workspace.rendered) continueLater(workspace);
    else outdated.delete(workspace);
  });
}

function draw(workspace: Workspace, scripts: readonly Blockly.BlockSvg[]): void {
  const {Events} = Blockly;
  const recordsUndo = Events.getRecordUndo();
  // Scripts that grow stay where the user has put them.
  Events.setRecordUndo(false);
  for (const block of scripts.flatMap(script => blocksOf(script, false))) {
    if (!block.initialized) continue;
    for (const field of block.getFields()) field['isDirty_'] = true;
    void block.queueRender();
  }
  Blockly.renderManagement.triggerQueuedRenders(workspace);
  Events.setRecordUndo(recordsUndo);
}
