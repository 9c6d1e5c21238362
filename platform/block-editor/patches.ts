import * as Blockly from 'blockly/core';
import {endDoubleClick} from '../../common/double-clicks';
import {initFromJson} from './blocks/define';
import {blockClick, chooseDragged, isArgumentOfPrototype, singleDrag, workspaceClick} from './drag';
import {blocksOf, isBelow, layOutScript, pushingApart, queueBlock, sizeOf, updateLocations} from './drawing';
import {fieldEditor} from './fields/panel';
import {emptyPreview, joinDistance, notePreview, placeForPushed} from './joining';
import {mirrored} from './place';
import {leaveCalls, prototypeOf} from './procedures';
import {blockFont} from './shape';
import {itemOf} from './surface-item';
import {domToText} from './xml-text';
import {commentsIn} from './xml';

type Block = Blockly.BlockSvg;
type Method = (this: any, ...args: any[]) => any;
const {BlockSvg, Connection, FocusManager, Gesture, WorkspaceSvg} = Blockly;
const {InsertionMarkerPreviewer, MenuItem, RenderedConnection} = Blockly;
const {Field, FieldDropdown, FieldImage, FieldLabel, FieldTextInput} = Blockly;
const {Coordinate} = Blockly.utils;
const DragStrategy = Blockly.dragging.BlockDragStrategy;

/** Workspaces whose targets of drags may have moved. */
const movedTargets = new WeakSet<Blockly.WorkspaceSvg>();
let recordTargets: Method;
let scrollTo: Method;
/** Scrolls as little as needed to show a part of a workspace. */
export const scrollIntoView = (workspace: Blockly.WorkspaceSvg, part: Blockly.utils.Rect): void =>
  scrollTo.call(workspace, part);

type Patch = [owner: {prototype: any}, method: string, change: (original: Method) => Method];

/**
 * Every change to the library's own classes. Some of these methods are private ones: a new version of the library needs
 * the tests of this folder, and one that lacks a method fails at its start instead of in a user's hands.
 */
const patches: Patch[] = [
  [
    BlockSvg,
    'jsonInit',
    original =>
      function (this: Block, json) {
        initFromJson(this, json, original as any);
      }
  ],

  // The library moves every other script behind the pressed one, and each move costs a layout.
  [
    BlockSvg,
    'moveSvgRootToFront',
    () =>
      function (this: Block) {
        if (this.isDragging()) return;
        for (let block: Block | null = this; block && !block.isDeadOrDying(); block = block.getParent()) {
          const root = block.getSvgRoot();
          if (root.parentNode && root.nextSibling && !isBelow(block)) moveLast(root);
        }
      }
  ],
  [
    BlockSvg,
    'bringToFront',
    () =>
      function (this: any) {
        this.moveSvgRootToFront();
      }
  ],

  // The second click of a double click would run the script behind the menu.
  [
    MenuItem,
    'performAction',
    original =>
      function (this: any, event) {
        endDoubleClick();
        original.call(this, event);
      }
  ],

  // Labels for screen readers take a seventh of the loading time. The text of blocks stays readable as text.
  [BlockSvg, 'recomputeAriaContext', () => () => {}],
  ...[Field, FieldDropdown, Object.getPrototypeOf(FieldTextInput), FieldLabel, FieldImage]
    .filter(owner => Object.hasOwn(owner.prototype, 'recomputeAriaContext'))
    .map((owner): Patch => [owner, 'recomputeAriaContext', () => () => false]),

  // Undo and loading put every block exactly where it was.
  [
    BlockSvg,
    'bumpNeighbours',
    () =>
      function (this: Block) {
        if (Blockly.Events.isEnabled() && Blockly.Events.getRecordUndo()) pushingApart.run(this);
      }
  ],

  // Long scripts, see drawing.ts
  [
    BlockSvg,
    'queueRender',
    original =>
      function (this: Block) {
        return queueBlock(this, original);
      }
  ],
  [
    BlockSvg,
    'getDescendants',
    () =>
      function (this: Block, ordered) {
        return blocksOf(this, ordered);
      }
  ],
  [
    BlockSvg,
    'updateComponentLocations',
    () =>
      function (this: Block, start) {
        updateLocations(this, start);
      }
  ],
  [
    BlockSvg,
    'getHeightWidth',
    () =>
      function (this: Block) {
        return sizeOf(this);
      }
  ],
  [
    BlockSvg,
    'translate',
    original =>
      function (this: any, x: number, y: number) {
        if (isBelow(this)) this.relativeCoords = new Coordinate(x, y);
        else original.call(this, x, y);
      }
  ],
  [
    BlockSvg,
    'setParent',
    original =>
      function (this: Block, parent) {
        // Drawing puts it into its stack's group.
        if (parent && isBelow(this)) return Blockly.Block.prototype.setParent.call(this, parent);
        original.call(this, parent);
        if (!parent && this.initialized && !this.isDeadOrDying()) layOutScript(this);
      }
  ],
  [
    BlockSvg,
    'setConnectionTracking',
    () =>
      function (this: Block, track: boolean) {
        for (const block of blocksOf(this, false)) {
          // Without elements it has no place where others could join it.
          if (track && !block.initialized) continue;
          for (const end of block.getConnections_(true)) end.setTracking(track);
        }
      }
  ],
  [
    BlockSvg,
    'setDragging',
    () =>
      function (this: Block, drags: boolean) {
        const {draggingConnections} = Blockly.common;
        draggingConnections.length = 0;
        for (const block of blocksOf(this, false)) {
          (block as any).dragging = drags;
          if (drags) for (const end of block.getConnections_(true)) draggingConnections.push(end);
        }
        this.getSvgRoot().classList.toggle('blocklyDragging', drags);
      }
  ],
  // No block here is ever disabled, and asking all blocks around it takes long.
  [BlockSvg, 'updateDisabled', () => () => {}],
  [BlockSvg, 'getInheritedDisabled', () => () => false],
  [
    BlockSvg,
    'disposeInternal',
    original =>
      function (this: any) {
        const blocks: any[] = blocksOf(this as Block, false);
        for (const block of blocks) Object.assign(block, {disposing: true, childBlocks_: []});
        for (const block of blocks.toReversed()) {
          original.call(block);
          if (block !== this) block.getSvgRoot().remove();
        }
      }
  ],

  // A block's comment goes before it, so that undo finds the block when it brings the comment back.
  [
    BlockSvg,
    'dispose',
    original =>
      function (this: Block, heal?: boolean, animate?: boolean) {
        const prototype = this.isDeadOrDying() ? null : prototypeOf(this);
        // A workspace that is emptied reports nothing, and undo brings back what the calls were.
        if (prototype && Blockly.Events.isEnabled() && Blockly.Events.getRecordUndo()) leaveCalls(prototype);
        if (!this.isDeadOrDying() && this.workspace.hasBlockComments_) {
          const closesUp = heal && this.previousConnection;
          const staying = new Set(closesUp ? this.getNextBlock()?.getDescendants(false) : []);
          const going = commentsIn(this).filter(({block}) => !staying.has(block!));
          // Blocks that went just before may have moved this one, and undo needs the comment's place beside it.
          if (going.length) Blockly.renderManagement.triggerQueuedRenders(this.workspace);
          for (const comment of going) comment.dispose();
        }
        // The library would hand the focus on a moment later, and take it from whatever the user went to meanwhile.
        const focus = Blockly.getFocusManager();
        if (this.getSvgRoot().contains(focus.getFocusedNode()?.getFocusableElement() ?? null)) {
          focus.focusNode(this.workspace);
        }
        original.call(this, heal, animate);
      }
  ],

  // Projects of other editors have ids that the library keeps for its own parts.
  [
    BlockSvg,
    'makeConnection_',
    original =>
      function (this: Block, type) {
        const {id} = this;
        this.id = id.replaceAll('_connection', '-connection');
        try {
          return original.call(this, type);
        } finally {
          this.id = id;
        }
      }
  ],
  // The font is known. Asked for an element's style, the browser first lays out all that has been drawn.
  [
    Field,
    'updateSize_',
    original =>
      function (this: any, margin) {
        if (this.textElement_) measureText(this.textElement_);
        original.call(this, margin);
      }
  ],
  [
    FieldDropdown,
    'render_',
    original =>
      function (this: any) {
        measureText({textContent: this.getDisplayText_(), className: this.getTextElement().className});
        original.call(this);
      }
  ],
  [
    Field,
    'showEditor',
    () =>
      function (this: Blockly.Field, event) {
        if (this.isClickable()) fieldEditor.run(this, event);
      }
  ],
  // Nothing here has a tooltip, and three listeners for it on every text take as long as drawing it.
  [
    Field,
    'bindEvents_',
    () =>
      function (this: any) {
        const target = this.getClickTarget_();
        target.mouseOverWrapper_ = [[target, 'pointerover', null]];
        target.mouseOutWrapper_ = [[target, 'pointerout', null]];
        if (!this.isLabelField()) {
          this.mouseDownWrapper = Blockly.browserEvents.conditionalBind(target, 'pointerdown', this, this.onMouseDown_);
        }
      }
  ],
  [
    Field,
    'setSourceBlock',
    original =>
      function (this: Blockly.Field, block) {
        const {id} = block;
        block.id = id.replaceAll('_field', '-field');
        try {
          original.call(this, block);
        } finally {
          block.id = id;
        }
      }
  ],

  // The reader leaves a covered shadow as XML; undo stores it as a record.
  [
    Connection,
    'getShadowState',
    original =>
      function (this: any, current?: boolean) {
        this.shadowState ??= this.shadowDom ? shadowRecord(this.shadowDom) : null;
        return original.call(this, current);
      }
  ],

  // C-blocks close around what is below them, and so do their previews.
  [
    {prototype: Connection},
    'getConnectionForOrphanedConnection',
    original =>
      function (this: any, first, pushed) {
        return placeForPushed(first, pushed) ?? original.call(this, first, pushed);
      }
  ],
  [
    InsertionMarkerPreviewer,
    'createInsertionMarker',
    original =>
      function (this: any, dragged: Block) {
        return notePreview(original.call(this, dragged), dragged);
      }
  ],
  [
    InsertionMarkerPreviewer,
    'hideInsertionMarker',
    original =>
      function (this: any, end) {
        emptyPreview(end.getSourceBlock());
        original.call(this, end);
      }
  ],
  // The outline of an input is drawn once something is about to go into it.
  [
    RenderedConnection,
    'highlight',
    original =>
      function (this: any) {
        original.call(this);
        this.getSourceBlock().queueRender();
      }
  ],
  [
    RenderedConnection,
    'distanceFrom',
    () =>
      function (this: any, other) {
        return joinDistance(this, other);
      }
  ],
  // What was pushed out lies in front of the script that pushed it.
  [
    RenderedConnection,
    'bumpAwayFrom',
    original =>
      function (this: any, other, isFirst) {
        original.call(this, other, isFirst);
        this.getSourceBlock().getRootBlock().bringToFront();
      }
  ],

  [
    Gesture,
    'setTargetBlock',
    original =>
      function (this: any, block: Block) {
        if (!isArgumentOfPrototype(block)) return original.call(this, block);
        this.targetBlock = block;
        Blockly.common.setSelected(block);
      }
  ],
  // Blocks fill the palette: a finger that goes up or down on them scrolls it.
  [
    Gesture,
    'updateIsDragging',
    original =>
      function (this: any, event) {
        const {x, y} = this.currentDragDeltaXY;
        const isScrolling = event.pointerType === 'touch' && Math.abs(y) > 2 * Math.abs(x);
        if (!isScrolling || !this.flyout?.isScrollable()) return original.call(this, event);
        this.calledUpdateIsDragging = true;
        this.updateIsDraggingWorkspace();
      }
  ],
  [
    Gesture,
    'doBlockClick',
    () =>
      function (this: any) {
        this.doBlockClick_();
      }
  ],
  [
    Gesture,
    'doWorkspaceClick',
    original => {
      Gesture.prototype.doWorkspaceClick_ = function (event) {
        original.call(this, event);
        workspaceClick.run(event);
      };
      return function (this: any, event) {
        this.doWorkspaceClick_(event);
      };
    }
  ],

  [
    DragStrategy,
    'startDrag',
    original =>
      function (this: any, event) {
        this.startEvent_ = event;
        return original.call(this, event);
      }
  ],
  [
    DragStrategy,
    'getTargetBlock',
    () =>
      function (this: any) {
        return chooseDragged(this.block, this.startEvent_);
      }
  ],
  [
    DragStrategy,
    'shouldHealStack',
    original =>
      function (this: any, event) {
        return event instanceof PointerEvent ? singleDrag.run(event) : original.call(this, event);
      }
  ],
  [
    DragStrategy,
    'isMovable',
    original =>
      function (this: any) {
        return isArgumentOfPrototype(this.block) || original.call(this);
      }
  ],
  // The end of a long script may not be drawn yet, and then has no place.
  [
    DragStrategy,
    'getLocalConnections',
    original =>
      function (this: any, block) {
        return original.call(this, block).filter((end: Blockly.RenderedConnection) => end.getSourceBlock().initialized);
      }
  ],
  // Pairs of connections serve moves by keyboard only, and there are very many.
  [DragStrategy, 'cacheAllConnectionPairs', () => () => {}],
  [
    DragStrategy,
    'fireMoveEvent',
    () =>
      function (this: any) {
        const {block} = this;
        // A drag that was taken back has left no trace.
        if (block.isDeadOrDying() || block.getParent()) return;
        const event = new (Blockly.Events.get('move'))(block) as Blockly.Events.BlockMove;
        event.setReason(['drag']);
        event.oldCoordinate = mirrored(block.workspace, this.startLoc);
        event.recordNew();
        Blockly.Events.fire(event);
      }
  ],

  // An open menu would hand the focus back to a workspace that is gone.
  [
    WorkspaceSvg,
    'dispose',
    original =>
      function (this: Blockly.WorkspaceSvg) {
        Blockly.WidgetDiv.hide();
        Blockly.DropDownDiv.hideWithoutAnimation();
        original.call(this);
      }
  ],

  // What is pressed gets the focus, and must not move away under the pointer because of it.
  [
    WorkspaceSvg,
    'scrollBoundsIntoView',
    original => {
      scrollTo = original;
      return () => {};
    }
  ],

  // The places of bin and palette matter to drags only, and each look at them lays out the page.
  [
    WorkspaceSvg,
    'recordDragTargets',
    record => {
      recordTargets = record;
      return function (this: Blockly.WorkspaceSvg) {
        movedTargets.add(this);
      };
    }
  ],
  [
    WorkspaceSvg,
    'getDragTarget',
    original =>
      function (this: Blockly.WorkspaceSvg, place) {
        if (movedTargets.delete(this)) recordTargets.call(this);
        return original.call(this, place);
      }
  ],

  // The lists of texts in `outline` say what there is, and Tab leads to them instead of the drawings.
  [WorkspaceSvg, 'setInitialAriaContext', () => () => {}],
  [WorkspaceSvg, 'updateAriaLabel', () => () => {}],
  // It tells of a shortcut of the library, and those are gone.
  [WorkspaceSvg, 'maybeAnnounceScreenreaderHint', () => () => {}],
  [
    FocusManager,
    'registerTree',
    original =>
      function (this: any, tree) {
        original.call(this, tree, false);
      }
  ],

  // Every press asks several times what has the focus, and the base library looks through all elements for it.
  [FocusManager, 'setNodeToVisualActiveFocus', mark],
  [FocusManager, 'setNodeToVisualPassiveFocus', mark],
  [
    FocusManager,
    'removeHighlight',
    original =>
      function (this: any, node: Blockly.IFocusableNode) {
        if (marked.get(node.getFocusableTree()) === node) marked.delete(node.getFocusableTree());
        original.call(this, node);
      }
  ],

  // A block whose fields have no elements yet is asked as well.
  [
    BlockSvg,
    'getFocusableElement',
    original =>
      function (this: Block) {
        return this.initialized ? original.call(this) : this.pathObject.svgPath;
      }
  ],
  // Every press looks its block up, the base library by asking each block for its id. It also asks for each text field
  // and menu of the page that gets the focus, although all that a workspace has is drawn.
  [
    WorkspaceSvg,
    'lookUpFocusableNode',
    original =>
      function (this: Blockly.WorkspaceSvg, id: string) {
        const element = document.getElementById(id);
        if (element && !element.closest('svg')) return null;
        const root = element?.closest('[data-id]');
        const block = root && this.getBlockById(root.getAttribute('data-id')!);
        return block?.getFocusableElement().id === id ? block : (itemOf(this, id) ?? original.call(this, id));
      }
  ],

  // Right-to-left positions are counted from here. The width must not follow the zoom or the window.
  [
    WorkspaceSvg,
    'getWidth',
    original =>
      function (this: any) {
        if (!this.RTL) return original.call(this);
        return ((this.options.parentWorkspace ?? this).mirrorWidth_ ||= original.call(this));
      }
  ]
];

/** Keeps the width of a text where the library looks it up. */
function measureText(text: Pick<SVGTextElement, 'textContent' | 'className'>): void {
  const {size, weight, family} = blockFont();
  Blockly.utils.dom.getFastTextWidth(text as SVGTextElement, size, weight, family);
}

/**
 * The library measures with a canvas that it puts into the page. There the browser restyles all that is new before each
 * text; beside the page it need not.
 */
export function detachMeasuringCanvas(): void {
  measureText(Blockly.utils.dom.createSvgElement(Blockly.utils.Svg.TEXT, {}));
  document.querySelector('.blocklyComputeCanvas')?.remove();
}

function moveLast(root: Element): void {
  const focused = root.contains(document.activeElement) ? (document.activeElement as HTMLElement) : null;
  root.parentNode!.append(root);
  focused?.focus({preventScroll: true});
}

function shadowRecord(shadow: Element): object {
  const record: any = {type: shadow.getAttribute('type'), id: shadow.getAttribute('id') ?? undefined, fields: {}};
  for (const child of shadow.children) {
    const name = child.getAttribute('name') ?? '';
    if (child.tagName.toLowerCase() === 'field') {
      const id = child.getAttribute('id');
      record.fields[name] = id ? {id, name: child.textContent} : child.textContent;
    } else if (child.tagName.toLowerCase() === 'mutation') {
      record.extraState = domToText(child);
    }
  }
  return record;
}

/** What has the focus in each tree, or had it last. */
const marked = new WeakMap<Blockly.IFocusableTree, Blockly.IFocusableNode>();

function mark(original: Method): Method {
  return function (node: Blockly.IFocusableNode) {
    marked.set(node.getFocusableTree(), node);
    original.call(this, node);
  };
}

export function patchLibrary(): void {
  // It would show rings of its own as soon as somebody presses Tab.
  Blockly.keyboardNavigationController.setIsActive = () => {};
  Blockly.FocusableTreeTraverser.findFocusedNode = tree => {
    const node = marked.get(tree);
    return node?.getFocusableElement().isConnected ? node : null;
  };
  for (const [owner, method, change] of patches) {
    const original = owner.prototype[method];
    if (typeof original !== 'function') throw new Error(`The block library has no ${method} to change`);
    owner.prototype[method] = change(original);
  }
  Gesture.prototype.doBlockClick_ = function (this: any) {
    if (this.startBlock) blockClick.run(this.startBlock, this.mostRecentEvent);
  };
}
