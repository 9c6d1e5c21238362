import * as Blockly from 'blockly/core';
import {followView, showWhole} from './drawing';
import type {CategoryToolbox, PalettePlace} from './toolbox';
import {nearView} from './near-view';

type Workspace = Blockly.WorkspaceSvg;

/** What can be scrolled to includes what is in view, so the view stays where it is whatever happens to scripts. */
class SteadyMetrics extends Blockly.MetricsManager {
  /** A palette below its categories is as wide as both. */
  override getToolboxMetrics(): Blockly.MetricsManager.ToolboxMetrics {
    const metrics = super.getToolboxMetrics();
    return this.palettePlace?.isBelow ? {...metrics, width: 0} : metrics;
  }

  /** The code goes on below a palette that lies over it. */
  override getFlyoutMetrics(own?: boolean): Blockly.MetricsManager.ToolboxMetrics {
    const metrics = super.getFlyoutMetrics(own);
    return this.palettePlace?.isOver ? {...metrics, width: 0} : metrics;
  }

  /** What categories above such a palette take from the code. */
  private get coveredHeight(): number {
    const {isBelow, isOver} = this.palettePlace ?? {};
    return isBelow && isOver ? this.workspace_.getToolbox()!.getHeight() : 0;
  }

  override getAbsoluteMetrics(): Blockly.MetricsManager.AbsoluteMetrics {
    const metrics = super.getAbsoluteMetrics();
    return {...metrics, top: metrics.top + this.coveredHeight};
  }

  override getViewMetrics(inWorkspaceUnits?: boolean): Blockly.MetricsManager.ContainerRegion {
    const metrics = super.getViewMetrics(inWorkspaceUnits);
    const scale = inWorkspaceUnits ? this.workspace_.scale : 1;
    return {...metrics, height: metrics.height - this.coveredHeight / scale};
  }

  private get palettePlace(): PalettePlace | undefined {
    return (this.workspace_.getToolbox() as CategoryToolbox | null)?.place;
  }

  override getScrollMetrics(
    inWorkspaceUnits?: boolean,
    view = this.getViewMetrics(false),
    content?: Blockly.MetricsManager.ContainerRegion
  ): Blockly.MetricsManager.ContainerRegion {
    const scale = inWorkspaceUnits ? this.workspace_.scale : 1;
    const around = super.getScrollMetrics(false, view, content);
    const left = Math.min(around.left, view.left);
    const top = Math.min(around.top, view.top);
    return {
      left: left / scale,
      top: top / scale,
      width: (Math.max(around.left + around.width, view.left + view.width) - left) / scale,
      height: (Math.max(around.top + around.height, view.top + view.height) - top) / scale
    };
  }
}
Blockly.registry.register('metricsManager', 'scratch', SteadyMetrics as any, true);

/** Takes scripts that are far from the view out of layout and painting. Their size on the screen is not needed. */
export function hideFarScripts(workspace: Workspace): void {
  const near = nearView(workspace);
  if (!near) return;
  for (const block of workspace.getTopBlocks(false)) {
    const isNear = block.isDragging() || near.intersects(block.getBoundingRectangle());
    setShown(block, isNear);
    if (isNear) followView(block, near);
  }
}

export function showAllScripts(workspace: Workspace): void {
  for (const block of workspace.getTopBlocks(false)) {
    setShown(block, true);
    showWhole(block);
  }
}

const holders = new WeakMap<Workspace, SVGSVGElement>();

/**
 * Hidden scripts stay in the page, inside an element that is not laid out. Hiding them by their own style would not do:
 * the browser still lays out the text of a hidden group at every change of size.
 */
function holderOf(workspace: Workspace): SVGSVGElement {
  let holder = holders.get(workspace);
  if (!holder) {
    holder = document.createElementNS('http://www.w3.org/2000/svg', 'svg');
    holder.style.display = 'none';
    workspace.getCanvas().prepend(holder);
    holders.set(workspace, holder);
  }
  return holder;
}

export function setShown(block: Blockly.BlockSvg, shown: boolean): void {
  putIntoLayout(block.workspace, block.getSvgRoot(), shown && !block.hiddenByFrame);
}

export function putIntoLayout(workspace: Workspace, root: SVGElement, shown: boolean): void {
  const canvas = workspace.getCanvas();
  const holder = holderOf(workspace);
  if (shown) {
    if (root.parentNode === holder) canvas.append(root);
  } else if (root.parentNode === canvas && !root.contains(document.activeElement)) {
    holder.append(root);
  }
}

const waiting = new WeakSet<Workspace>();

/** Calls back in the next frame after the view or any script has moved, or the view has another size. */
export function watchView(workspace: Workspace, update: () => void): void {
  const updateSoon = (): void => {
    if (waiting.has(workspace)) return;
    waiting.add(workspace);
    requestAnimationFrame(() => {
      waiting.delete(workspace);
      if (workspace.rendered) update();
    });
  };
  workspace.addChangeListener(event => {
    if (!event.isUiEvent || event.type === 'viewport_change') updateSoon();
  });
  new ResizeObserver(updateSoon).observe(workspace.getInjectionDiv());
}
