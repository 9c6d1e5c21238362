import * as Blockly from 'blockly/core';
import {initFromJson} from './blocks/define';
import {chooseDragged, clickBlock, isArgumentOfPrototype} from './drag';
import {mirrored} from './place';
import {itemOf} from './surface-item';
import {domToText} from './xml-text';
import {commentsIn} from './xml';

type Block = Blockly.BlockSvg;
type Method = (this: any, ...args: any[]) => any;
const {BlockSvg, Connection, FocusManager, Gesture, WorkspaceSvg} = Blockly;
const {Field, FieldDropdown, FieldImage, FieldLabel, FieldTextInput} = Blockly;
const {Coordinate} = Blockly.utils;
const DragStrategy = Blockly.dragging.BlockDragStrategy;

type Patch = [owner: {prototype: any}, method: string, change: (original: Method) => Method];

/**
 * Every change to the library's own classes. Some of these methods are private ones: a new version of the library needs
 * the tests of this folder, and one that lacks a method fails at its start instead of in a user's hands.
 */
const patches: Patch[] = [
  [BlockSvg, 'jsonInit', original => function (this: Block, json) { initFromJson(this, json, original as any); }],

  // The library moves every other script behind the pressed one, and each move costs a layout.
  [BlockSvg, 'moveSvgRootToFront', () => function (this: Block) {
    if (this.isDragging()) return;
    for (let block: Block | null = this; block && !block.isDeadOrDying(); block = block.getParent()) {
      const root = block.getSvgRoot();
      if (root.parentNode && root.nextSibling) moveLast(root);
    }
  }],
  [BlockSvg, 'bringToFront', () => function (this: any) { this.moveSvgRootToFront(); }],

  // Labels for screen readers take a seventh of the loading time. The text of blocks stays readable as text.
  [BlockSvg, 'recomputeAriaContext', () => () => {}],
  ...[Field, FieldDropdown, Object.getPrototypeOf(FieldTextInput), FieldLabel, FieldImage]
    .filter(owner => Object.hasOwn(owner.prototype, 'recomputeAriaContext'))
    .map((owner): Patch => [owner, 'recomputeAriaContext', () => () => false]),

  // Undo and loading put every block exactly where it was.
  [BlockSvg, 'bumpNeighbours', original => function (this: Block) {
    if (Blockly.Events.isEnabled() && Blockly.Events.getRecordUndo()) original.call(this);
  }],

  // Comments go with their block. Without calls within calls, since stacks can be longer than the call stack is deep.
  [BlockSvg, 'updateComponentLocations', () => function (this: any, start: Blockly.utils.Coordinate) {
    const waiting: Array<[block: any, origin: Blockly.utils.Coordinate]> = [[this, start]];
    for (let next = waiting.pop(); next; next = waiting.pop()) {
      const [block, origin] = next;
      Object.assign(block.xy, {x: origin.x, y: origin.y});
      if (!block.dragging) block.updateConnectionLocations(origin);
      block.updateFieldLocations(origin);
      block.comment?.followBlock(origin);
      for (const child of block.getChildren(false)) waiting.push([child, Coordinate.sum(origin, child.relativeCoords)]);
    }
  }],

  // A block's comment goes before it, so that undo finds the block when it brings the comment back.
  [BlockSvg, 'dispose', original => function (this: Block, heal?: boolean, animate?: boolean) {
    if (!this.isDeadOrDying() && this.workspace.hasBlockComments_) {
      const staying = new Set(heal ? this.getNextBlock()?.getDescendants(false) : []);
      for (const comment of commentsIn(this)) if (!staying.has(comment.block!)) comment.dispose();
    }
    original.call(this, heal, animate);
  }],

  // Projects of other editors have ids that the library keeps for its own parts.
  [BlockSvg, 'makeConnection_', original => function (this: Block, type) {
    const {id} = this;
    this.id = id.replaceAll('_connection', '-connection');
    try { return original.call(this, type); } finally { this.id = id; }
  }],
  [Field, 'setSourceBlock', original => function (this: Blockly.Field, block) {
    const {id} = block;
    block.id = id.replaceAll('_field', '-field');
    try { original.call(this, block); } finally { block.id = id; }
  }],

  // The reader leaves a covered shadow as XML; undo stores it as a record.
  [Connection, 'getShadowState', original => function (this: any, current?: boolean) {
    this.shadowState ??= this.shadowDom ? shadowRecord(this.shadowDom) : null;
    return original.call(this, current);
  }],

  [Gesture, 'setTargetBlock', original => function (this: any, block: Block) {
    if (!isArgumentOfPrototype(block)) return original.call(this, block);
    this.targetBlock = block;
    Blockly.common.setSelected(block);
  }],
  [Gesture, 'doBlockClick', () => function (this: any) { this.doBlockClick_(); }],
  [Gesture, 'doWorkspaceClick', original => {
    Gesture.prototype.doWorkspaceClick_ = function (event) { original.call(this, event); };
    return function (this: any, event) { this.doWorkspaceClick_(event); };
  }],

  [DragStrategy, 'startDrag', original => function (this: any, event) {
    this.startEvent_ = event;
    return original.call(this, event);
  }],
  [DragStrategy, 'getTargetBlock', () => function (this: any) { return chooseDragged(this.block, this.startEvent_); }],
  [DragStrategy, 'isMovable', original => function (this: any) {
    return isArgumentOfPrototype(this.block) || original.call(this);
  }],
  // Pairs of connections serve moves by keyboard only, and there are very many.
  [DragStrategy, 'cacheAllConnectionPairs', () => () => {}],
  [DragStrategy, 'fireMoveEvent', () => function (this: any) {
    const {block} = this;
    // A drag that was taken back has left no trace.
    if (block.isDeadOrDying() || block.getParent()) return;
    const event = new (Blockly.Events.get('move'))(block) as Blockly.Events.BlockMove;
    event.setReason(['drag']);
    event.oldCoordinate = mirrored(block.workspace, this.startLoc);
    event.recordNew();
    Blockly.Events.fire(event);
  }],

  // An open menu would hand the focus back to a workspace that is gone.
  [WorkspaceSvg, 'dispose', original => function (this: Blockly.WorkspaceSvg) {
    Blockly.WidgetDiv.hide();
    Blockly.DropDownDiv.hideWithoutAnimation();
    original.call(this);
  }],

  // What is pressed gets the focus, and must not move away under the pointer because of it.
  [WorkspaceSvg, 'scrollBoundsIntoView', () => () => {}],

  // Every press asks several times what has the focus, and the base library looks through all elements for it.
  [FocusManager, 'setNodeToVisualActiveFocus', mark],
  [FocusManager, 'setNodeToVisualPassiveFocus', mark],
  [FocusManager, 'removeHighlight', original => function (this: any, node: Blockly.IFocusableNode) {
    if (marked.get(node.getFocusableTree()) === node) marked.delete(node.getFocusableTree());
    original.call(this, node);
  }],

  // Every press looks its block up, the base library by asking each block for its id.
  [WorkspaceSvg, 'lookUpFocusableNode', original => function (this: Blockly.WorkspaceSvg, id: string) {
    const root = document.getElementById(id)?.closest('[data-id]');
    const block = root && this.getBlockById(root.getAttribute('data-id')!);
    return block?.getFocusableElement().id === id ? block : itemOf(this, id) ?? original.call(this, id);
  }],

  // Right-to-left positions are counted from here. The width must not follow the zoom or the window.
  [WorkspaceSvg, 'getWidth', original => function (this: any) {
    if (!this.RTL) return original.call(this);
    return (this.options.parentWorkspace ?? this).mirrorWidth_ ||= original.call(this);
  }]
];

function moveLast(root: Element): void {
  const focused = root.contains(document.activeElement) ? document.activeElement as HTMLElement : null;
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
  Blockly.FocusableTreeTraverser.findFocusedNode = tree => {
    const node = marked.get(tree);
    return node?.getFocusableElement().isConnected ? node : null;
  };
  for (const [owner, method, change] of patches) {
    const original = owner.prototype[method];
    if (typeof original !== 'function') throw new Error(`The block library has no ${method} to change`);
    owner.prototype[method] = change(original);
  }
  Gesture.prototype.doBlockClick_ = function () { clickBlock(this); };
}
