/*
 * Brings a block into view, flashes it and remembers the views before and after. A wanted block is
 * looked up in the current workspace; if it is drawn, the view moves only when the block is not
 * fully visible, and if its script is still deferred, the view goes to the script first and the
 * block is awaited. Both ways go through `#jump`, which picks a place that no open window covers
 * and stores history on either side of the scroll.
 */
import type {CodeBlock, CodeWorkspace, ScratchBlocks} from '../../../platform/block-editor';
import type {DrawableTarget} from '../../../project/drawable-target';
import type {VM} from '../../../vm/virtual-machine';
import {openWindows} from '../../../ui/windows/window-stack';
import {BlockFlasher} from './block-flasher';
import {findFreePlace, isFree} from './free-place';
import {NavigationHistory, scrollTo} from './navigation-history';

/** A block of any target. */
export interface BlockReference {
  targetId: string;
  id: string;
}

/** Frames in which a script that comes into view must have been drawn. */
const PATIENCE = 91;
/**
 * Pixels by which a block may miss the left or top offset and still count as visible, so that a
 * tiny difference causes no new jump.
 */
const TOLERANCE = 4;
/** Of a script's first block before it is drawn. */
const LIKELY_SIZE = {width: 120, height: 50};

/** Leads the user to blocks. */
export class WorkspaceNavigator {
  /** Between a block that was scrolled to and the edges of the view. */
  offsetX = 32;
  offsetY = 32;
  /**
   * Asks for the workspace at each use, because another one can take its place.
   */
  readonly navigationHistory = new NavigationHistory(() => this.getWorkspace());
  #workspace: CodeWorkspace | null = null;

  constructor(
    readonly vm: VM,
    readonly ScratchBlocks: ScratchBlocks
  ) {}

  getEditingTarget(): DrawableTarget | null {
    return this.vm.runtime.getEditingTarget();
  }

  setEditingTarget(id: string): void {
    if (this.getEditingTarget()?.id !== id) this.vm.setEditingTarget(id);
  }

  getWorkspace(): CodeWorkspace | null {
    const workspace = this.ScratchBlocks.getMainWorkspace();
    // A main workspace without a toolbox does not replace the one remembered before.
    if (workspace?.getToolbox()) this.#workspace = workspace;
    return this.#workspace?.rendered ? this.#workspace : null;
  }

  scrollBlockIntoView(wanted: BlockReference | CodeBlock | string): void {
    // The target has to change first: the workspace and the block are looked up after it.
    if (typeof wanted === 'object' && 'targetId' in wanted) this.setEditingTarget(wanted.targetId);
    const workspace = this.getWorkspace();
    if (!workspace) return;
    const id = typeof wanted === 'string' ? wanted : wanted.id;
    workspace.openFrameOf(id);
    const block =
      typeof wanted === 'object' && 'getRootBlock' in wanted
        ? wanted
        : (workspace.getBlockById(id) as CodeBlock | null);
    if (!block) return this.scrollUnrenderedBlockIntoView(workspace, id);

    const {scale} = workspace;
    // Horizontally the start of the whole script counts, vertically the stacked block that holds
    // the wanted one. The scale turns workspace units into the pixels of the metrics: 3000 at a
    // scale of 0.675 is 2025.
    const left = block.getRootBlock().getRelativeToSurfaceXY().x * scale;
    const top = this.getTopOfStackFor(block).getRelativeToSurfaceXY().y * scale;
    const {viewLeft, viewTop, viewWidth, viewHeight} = workspace.getMetrics();
    const size = {width: block.width * scale, height: block.height * scale};
    const view = viewOnPage(workspace);
    // The offsets apply at the left and top only. Windows are measured on the page, so the block's
    // place is converted before `isFree` compares them.
    const isVisible =
      left >= viewLeft + this.offsetX - TOLERANCE &&
      left + size.width <= viewLeft + viewWidth &&
      top >= viewTop + this.offsetY - TOLERANCE &&
      top + size.height <= viewTop + viewHeight &&
      isFree({x: view.x + left - viewLeft, y: view.y + top - viewTop, ...size}, shownWindows());
    if (!isVisible) this.#jump(workspace, left, top, size);
    this.ScratchBlocks.hideChaff();
    this.#show(workspace, block);
  }

  /** Scripts far from the view are drawn when it reaches them. */
  scrollUnrenderedBlockIntoView(workspace: CodeWorkspace, id: string): void {
    const script = workspace.findDeferredScriptByBlockId(id);
    if (!script) return;
    // The block's own place is not known yet, so this aims at the start of its script, with the
    // likely size.
    this.#jump(workspace, script.x * workspace.scale, script.y * workspace.scale);
    this.ScratchBlocks.hideChaff();
    // Looks once in each frame and gives up quietly after 91 looks, as the block may never appear.
    let frames = 0;
    const look = (): void => {
      const block = workspace.getBlockById(id) as CodeBlock | null;
      if (block) this.#show(workspace, block);
      else if (++frames < PATIENCE) requestAnimationFrame(look);
    };
    requestAnimationFrame(look);
  }

  /** The stacked block that holds a reporter; any other block itself. */
  getTopOfStackFor(block: CodeBlock): CodeBlock {
    let top = block;
    // Climbs while the block has an output, so a reporter inside a reporter ends at the stacked
    // block around both. A reporter that lies loose has no parent and is returned itself.
    while (top.outputConnection && top.getSurroundParent()) top = top.getSurroundParent()!;
    return top;
  }

  #show(workspace: CodeWorkspace, block: CodeBlock): void {
    BlockFlasher.flash(block);
    workspace.outline?.continueAt(block);
  }

  #jump(workspace: CodeWorkspace, left: number, top: number, size = LIKELY_SIZE): void {
    // Stored before and after the scroll, so that going back from the new view finds the old one.
    // Storing also drops the views kept for going forward.
    this.navigationHistory.storeView();
    const view = viewOnPage(workspace);
    const place = findFreePlace(view, size, {x: this.offsetX, y: this.offsetY}, shownWindows());
    // The block should land at `place`, not in the corner, so the corner is moved by the
    // difference: with the block at 2025 and a place 32 pixels into the view, the view begins at
    // 1993.
    scrollTo(workspace, left - (place.x - view.x), top - (place.y - view.y));
    this.navigationHistory.storeView();
  }
}

/** The part of the code area that the palette leaves. */
function viewOnPage(workspace: CodeWorkspace): DOMRect {
  const {x, y} = workspace.getParentSvg().getBoundingClientRect();
  const {absoluteLeft, absoluteTop, viewWidth, viewHeight} = workspace.getMetrics();
  return new DOMRect(x + absoluteLeft, y + absoluteTop, viewWidth, viewHeight);
}

/**
 * Windows moved to another document are left out, since their coordinates belong to a different
 * page.
 */
const shownWindows = (): DOMRect[] =>
  [...openWindows.values()]
    .filter(({isVisible, element}) => isVisible && element.ownerDocument === document)
    .map(({element}) => element.getBoundingClientRect());
