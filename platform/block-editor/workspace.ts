/*
 * Extends the prototypes of Blockly's workspaces and blocks with further methods and replaces some
 * existing ones. Two tables hold the methods, and extendWorkspaces copies them onto the
 * prototypes, which has to happen before they are called. Scripts may still wait in a loader
 * without being drawn, so many methods first have the loader draw what they need and then call the
 * base method or a helper from another module. Once a workspace is watched, changes of its view
 * and of its custom blocks keep drawing and palette current.
 */
import * as Blockly from 'blockly/core';
import {NamedPoint} from '../../common/named-point';
import {pasting} from './clipboard';
import {addComment} from './comments';
import {showBlockMenu, showCommentMenu, showFrameMenu, showWorkspaceMenu} from './context-menus';
import {deleteArea, startDragWithFakeEvent} from './drag';
import {addFrame, type Frame} from './frames';
import {showWhole} from './drawing';
import {loaderOf, waitingBounds} from './loading';
import {boxesOf, mirrored} from './place';
import {glow, reportValue} from './report';
import {resolveTexts} from './messages';
import {meetNeighbours} from './neighbours';
import {deliverEvents} from './pending-events';
import {switchSounds} from './sounds';
import {forgetVisits} from './undo-steps';
import {forgetUsed} from './used-since';
import {deleteVariable, inGroup, mapOf, usesOf, type Variable} from './variables';
import {hideFarScripts, showAllScripts, watchView} from './view';
import {textToDom} from './xml-text';

type Workspace = Blockly.WorkspaceSvg;
type Block = Blockly.BlockSvg;
const workspaceClass = Blockly.WorkspaceSvg.prototype;
const blockClass = Blockly.BlockSvg.prototype;
/**
 * The base methods are taken while the module loads, before the tables overwrite them. Read later,
 * they would be the replacements, which would then call themselves without end. They have lost
 * their object, so they need call with the workspace.
 */
const {
  updateToolbox,
  refreshToolboxSelection,
  getBlocksBoundingBox,
  clear,
  centerOnBlock,
  scrollCenter,
  setVisible,
  undo
} = workspaceClass;
const {getRelativeToSurfaceXY} = blockClass;

/** The palette's XML before it is shown, with the texts of the language in use. */
export const paletteXml = new NamedPoint((xml: string | Element): Element =>
  typeof xml === 'string' ? textToDom(resolveTexts(xml)) : xml
);

/** Moves the view to a block, also to one whose script is not drawn yet. */
export const jump = new NamedPoint((workspace: Workspace, blockId: string, blockOnly: boolean): void => {
  // The loader knows which script a waiting block is in. Drawing comes first and unfolding next,
  // because centring needs a block that exists and has its final place.
  if (!workspace.getBlockById(blockId)?.initialized) {
    workspace.materializeScript(loaderOf(workspace)?.find(blockId) ?? blockId);
  }
  workspace.openFrameOf(blockId);
  centerOnBlock.call(workspace, blockId, blockOnly);
  const block = workspace.getBlockById(blockId);
  if (block) workspace.outline?.continueAt(block);
});

type Bounds = Blockly.utils.Rect;
/**
 * The smallest rectangle around both.
 */
const union = (a: Bounds, b: Bounds): Bounds =>
  new Blockly.utils.Rect(
    Math.min(a.top, b.top),
    Math.max(a.bottom, b.bottom),
    Math.min(a.left, b.left),
    Math.max(a.right, b.right)
  );

/** Between scripts that stand far apart there is nothing to see: then the view goes to the nearest one. */
function showNearest(workspace: Workspace): void {
  const {scale} = workspace;
  const {left, top, width, height} = workspace.getMetricsManager().getViewMetrics(true);
  const view = new Blockly.utils.Rect(top, top + height, left, left + width);
  const scripts = workspace.getTopBlocks(false).filter(script => !script.hiddenByFrame);
  const frames = [...workspace.frames_.values()];
  const isInView = (bounds: Bounds): boolean => view.intersects(bounds);
  // One visible frame is enough to leave the view alone.
  if (frames.some(frame => isInView(frame.getBoundingRectangle()))) return;
  // A script's bounding box can reach into the view where the script itself has a gap, so its
  // single boxes are tested too. The cheap test on the whole goes first.
  if (scripts.some(script => isInView(script.getBoundingRectangle()) && boxesOf(script).some(isInView))) return;
  // Candidates are the starting points of scripts, frames and waiting scripts; what a frame hides
  // is left out, as there would be nothing to see.
  const starts = [
    ...[...scripts, ...frames].map(item => item.getRelativeToSurfaceXY()),
    ...[...workspace.getDeferredScripts()].flatMap(([id, script]) =>
      frames.some(frame => frame.hides(id)) ? [] : mirrored(workspace, script)
    )
  ];
  const distance = ({x, y}: Blockly.utils.Coordinate): number => Math.hypot(x - left - width / 2, y - top - height / 2);
  const [nearest] = starts.sort((a, b) => distance(a) - distance(b));
  // Puts the starting point in the middle of the view. With a view 400 by 300 units, a scale of
  // 0.5 and the nearest point at (1000, 150), this scrolls to ((200 - 1000) * 0.5, (150 - 150) *
  // 0.5) = (-400, 0). An empty workspace stays where it is.
  if (nearest) workspace.scroll((width / 2 - nearest.x) * scale, (height / 2 - nearest.y) * scale);
}

/** What workspaces and blocks can do beyond the base library. */
const workspaceMembers: Record<string, (this: Workspace, ...args: any[]) => unknown> = {
  getFrameById(id: string) {
    return this.frames_.get(id) ?? null;
  },
  /** Unfolds the frame that hides the block. */
  openFrameOf(blockId: string) {
    // A drawn block names its script by its root; for a waiting one the loader is asked. An id
    // known to neither leaves the frames as they are.
    const script = this.getBlockById(blockId)?.getRootBlock().id ?? loaderOf(this)?.find(blockId);
    for (const frame of this.frames_.values()) if (script && frame.hides(script)) frame.setCollapsed(false);
  },
  addFrame(id, title, place, width, height, collapsed, blockIds) {
    return addFrame(this, id, title, place, width, height, collapsed, blockIds);
  },
  addComment(id, blockId: string | null, text, place, width, height, minimized) {
    const block = blockId ? this.getBlockById(blockId) : null;
    // A comment meant for a block that cannot be found is not made, rather than ending up loose in
    // the workspace.
    return blockId && !block ? null : addComment(this, id, block, text, place, width, height, minimized);
  },

  showContextMenu(event) {
    showWorkspaceMenu(this, event);
  },
  showCommentMenu(comment, event) {
    showCommentMenu(comment, event);
  },
  showFrameMenu(frame, event) {
    showFrameMenu(frame, event);
  },

  updateToolbox(toolbox) {
    updateToolbox.call(this, paletteXml.run(toolbox));
  },
  centerOnBlock(id: string | null, blockOnly = false) {
    if (id) jump.run(this, id, blockOnly);
  },
  scrollCenter() {
    // The base method moves the view, the loader draws what has come into it, and then it can be
    // judged whether there is something to see.
    scrollCenter.call(this);
    loaderOf(this)?.drawView();
    showNearest(this);
  },
  setToolboxRefreshEnabled(enabled: boolean) {
    this.toolboxRefreshEnabled_ = enabled;
  },
  refreshToolboxSelection() {
    // While refreshing is switched off, requests are dropped and not made up for; whoever switches
    // it on again must ask for a refresh.
    if (this.toolboxRefreshEnabled_) refreshToolboxSelection.call(this);
  },
  enableProcedureReturns() {
    this.refreshToolboxSelection();
  },

  createVariable(name, type, id, isLocal, isCloud) {
    return inGroup(() => mapOf(this).createVariable(name, type, id, isLocal, isCloud));
  },
  getVariableById(id) {
    return mapOf(this).getVariableById(id);
  },
  renameVariableById(id, name) {
    const variable = mapOf(this).getVariableById(id);
    if (variable) inGroup(() => mapOf(this).renameVariable(variable, name));
  },
  changeVariableScope(id, scope) {
    const variable = mapOf(this).getVariableById(id) as Variable | null;
    if (!variable) return;
    inGroup(() => mapOf(this).changeScope(variable, scope));
    this.refreshToolboxSelection();
  },
  deleteVariableById(id) {
    const variable = mapOf(this).getVariableById(id);
    // May ask the user first, so the variable can still exist when this returns. The internal
    // variant below deletes at once.
    if (variable) deleteVariable(this, variable as Variable);
  },
  getVariableUsesById(id) {
    return usesOf(this, id);
  },
  deleteVariableInternal_(variable) {
    inGroup(() => mapOf(this).deleteVariable(variable));
  },
  forgetVariable(id) {
    mapOf(this).forget(id);
  },

  glowStack(id, on) {
    glow(this, id, on, 'script');
  },
  glowBlock(id, on) {
    glow(this, id, on, 'block');
  },
  reportValue(id, value) {
    reportValue(this, id, value);
  },
  startDragWithFakeEvent(event, block) {
    startDragWithFakeEvent(this, event, block);
  },
  isDeleteArea(event) {
    return deleteArea.run(this, event);
  },
  paste(element) {
    pasting.run(this, element);
  },
  switchSounds(on) {
    switchSounds(this, on);
  },
  /** Takes back the last edit as a whole, also one that is not drawn yet: its neighbours' making room belongs to it. */
  undo(redo = false) {
    // Queued renders and pending events go first, so that what they still record is on the stack
    // before the last step is looked at.
    Blockly.renderManagement.triggerQueuedRenders(this);
    deliverEvents();
    // Looks at the undo stack alone, so it is skipped for redo. It may remove steps from the end,
    // so the check for used variables and blocks has to come after it, to judge the step that is
    // really next.
    if (!redo) forgetVisits(this);
    forgetUsed(this, redo);
    meetNeighbours(this, redo);
    undo.call(this, redo);
  },
  hasUndoStack() {
    return this.getUndoStack().length > 0;
  },
  hasRedoStack() {
    return this.getRedoStack().length > 0;
  },

  getDeferredScripts() {
    // Without a loader this is a fresh empty map each time, so entries put into it would be lost.
    return loaderOf(this)?.waiting ?? new Map();
  },
  findDeferredScriptByBlockId(id) {
    return this.getDeferredScripts().get(loaderOf(this)?.find(id) ?? '') ?? null;
  },
  materializeScript(...ids) {
    loaderOf(this)?.drawWhole(ids);
  },
  materializeAllScripts() {
    loaderOf(this)?.drawAll();
  },
  showAllScripts() {
    // Waiting scripts have to become blocks first, as showing works on the blocks at the top of
    // the workspace.
    this.materializeAllScripts();
    showAllScripts(this);
  },
  setVisible(isVisible: boolean) {
    setVisible.call(this, isVisible);
    if (!isVisible) return;
    // What is in view is drawn at once, before the loader goes on with the rest.
    loaderOf(this)?.drawView();
    loaderOf(this)?.continue();
  },
  cancelDeferredRender() {
    loaderOf(this)?.cancel();
  },

  /** Scripts that are not drawn yet, and frames, can be scrolled to as well. */
  getBlocksBoundingBox() {
    // For an empty workspace the base method gives a box at the origin. Joined with a lone frame
    // that spans 500 to 700, it would stretch the result to 0 to 700, so it is left out here.
    const own = this.getTopBoundedElements().length ? getBlocksBoundingBox.call(this) : null;
    const frames = [...this.frames_.values()].map(frame => frame.getBoundingRectangle());
    const [first, ...others] = [own, waitingBounds(this), ...frames].filter(bounds => bounds !== null);
    // Nothing at all to measure: the base method's answer for an empty workspace will do.
    if (!first) return getBlocksBoundingBox.call(this);
    return others.reduce(union, first);
  },
  clear() {
    // Loading stops first, so that no waiting script is drawn into the workspace while it is being
    // emptied.
    loaderOf(this)?.cancel();
    for (const frame of this.frames_.values()) frame.dispose();
    clear.call(this);
  }
};

const blockMembers: Record<string, (this: Block, ...args: any[]) => unknown> = {
  // Mutations that a definition does not know stay as they are.
  mutationToDom() {
    // Copied on the way out and on the way in, so that a caller who edits the element does not
    // change the block.
    return this.mutation?.cloneNode(true) ?? null;
  },
  domToMutation(mutation: Element) {
    this.mutation = mutation.cloneNode(true) as Element;
  },

  /** The place of a block is known once those above it have been drawn. */
  getRelativeToSurfaceXY() {
    // A block at the top knows its own place; one inside a script gets it from the blocks above,
    // so the loader must finish those.
    if (!this.initialized && this.getParent()) loaderOf(this.workspace)?.drawRest();
    return getRelativeToSurfaceXY.call(this);
  },
  showWhole() {
    loaderOf(this.workspace)?.drawRest();
    showWhole(this.getRootBlock());
  },
  showContextMenu(event) {
    showBlockMenu(this, event);
  },
  updateColour() {
    this.applyColour();
  },
  getCategory() {
    return this.category_;
  },
  getVars() {
    // Gives the ids as strings; an id named by two fields appears twice.
    return [...this.getFields()].flatMap(field => (field.referencesVariables() ? String(field.getValue()) : []));
  },
  setCommentText(text: string | null, id, x, y, minimized) {
    // Null removes the comment. If there is one already, just its text changes and the id, place
    // and state passed along are ignored. Otherwise a new one is made and announced by an event.
    if (text === null) return this.comment?.dispose();
    if (this.comment) return this.comment.setText(text);
    addComment(
      this.workspace,
      id ?? null,
      this,
      text,
      Number.isFinite(x) && Number.isFinite(y) ? {x, y} : null,
      undefined,
      undefined,
      minimized
    ).fireCreated();
  }
};

export function extendWorkspaces(): void {
  // The flag and the empty comment are defaults on the prototype, read until an object sets its
  // own.
  Object.assign(workspaceClass, workspaceMembers, {toolboxRefreshEnabled_: true});
  Object.assign(blockClass, blockMembers, {comment: null});
  Object.defineProperties(workspaceClass, {
    frames_: {
      // Makes the map at the first access and stores it on the workspace itself, where it hides
      // this getter from then on. A map placed directly on the prototype would be shared between
      // workspaces. The stored property is read-only, so empty the map instead of replacing it.
      get(this: Workspace) {
        const frames = new Map<string, Frame>();
        Object.defineProperty(this, 'frames_', {value: frames});
        return frames;
      }
    }
  });
}

/**
 * Anchored at both ends, so that longer event names which merely contain one of these words do not
 * match.
 */
const signatureEvents = /^(create|delete|change)$/;

/** Keeps a code area's drawing and palette up to date. */
export function watchWorkspace(workspace: Workspace): void {
  // Draws before hiding, so that scripts drawn just now are sorted into near and far as well; the
  // remaining loading goes on last.
  watchView(workspace, () => {
    loaderOf(workspace)?.drawView();
    hideFarScripts(workspace);
    loaderOf(workspace)?.continue();
  });
  workspace.addChangeListener((event: any) => {
    if (!signatureEvents.test(event.type) || (event.type === 'change' && event.element !== 'mutation')) return;
    // After a deletion the block is gone, so its type is read from the XML that the event kept.
    const block = workspace.getBlockById(event.blockId)?.type ?? event.oldXml?.getAttribute('type') ?? '';
    // Such an edit can change which custom blocks the palette should offer, or how they look.
    if (/^procedures_(definition|prototype)$/.test(block)) workspace.refreshToolboxSelection();
  });
}
