import * as Blockly from 'blockly/core';
import {hasDefinition, makePlaceholder} from './blocks/placeholder';
import {loadComment, writeComment, type BlockComment} from './comments';
import {LEAST_HEIGHT} from './drawing';
import {hideByFrame, loadFrame, writeFrame} from './frames';
import {behindPreview} from './joining';
import {mirrored} from './place';
import type {ScriptEdit} from './script-edits';
import {mapOf, type Variable} from './variables';
import {copyXml, joinStack} from './xml-text';

type Block = Blockly.BlockSvg;
const {createElement} = Blockly.utils.xml;

/** A comment that waits until its block has been drawn. */
type LateComment = [element: Element, block: Block];

// --- writing

export function workspaceToDom(workspace: Blockly.WorkspaceSvg, noIds = false): Element {
  const root = createElement('xml');
  const variables = createElement('variables');
  for (const variable of mapOf(workspace).getAllVariables() as Variable[]) variables.append(variableToDom(variable));
  if (variables.firstChild) root.append(variables);
  for (const frame of workspace.frames_.values()) root.append(writeFrame(frame));
  for (const comment of workspace.getTopComments() as unknown as BlockComment[]) {
    if (!comment.blockId) root.append(writeComment(comment, noIds));
  }
  for (const block of workspace.getTopBlocks(true))
    if (!block.isInsertionMarker()) root.append(blockToDomWithXY(block, noIds));
  for (const {element} of workspace.getDeferredScripts().values()) if (element) root.append(copyXml(element));
  return root;
}

function variableToDom(variable: Variable): Element {
  const element = createElement('variable');
  element.setAttribute('type', variable.type);
  element.id = variable.getId();
  element.setAttribute('islocal', String(variable.isLocal));
  element.setAttribute('iscloud', String(variable.isCloud));
  element.textContent = variable.name;
  return element;
}

export function blockToDomWithXY(block: Block, noIds = false): Element {
  const element = blockToDom(block, noIds);
  const {x, y} = block.getRelativeToSurfaceXY();
  element.setAttribute('x', String(Math.round(block.RTL ? block.workspace.getWidth() - x : x)));
  element.setAttribute('y', String(Math.round(y)));
  return element;
}

export function blockToDom(first: Block, noIds = false): Element {
  const stack: Element[] = [];
  // Down the stack by a loop, into inputs by calls: stacks can be longer than the call stack is deep.
  for (let block: Block | null = first; block; block = behindPreview(block.getNextBlock())) {
    stack.push(oneBlockToDom(block, noIds));
  }
  return joinStack(stack);
}

function oneBlockToDom(block: Block, noIds: boolean): Element {
  const element = createElement(block.isShadow() ? 'shadow' : 'block');
  element.setAttribute('type', block.type);
  if (!noIds) element.id = block.id;
  if (block.booleanToggle) element.setAttribute('boolean-toggle', 'true');
  if (block.comment) element.append(writeComment(block.comment, noIds));
  const mutation = block.mutationToDom?.();
  if (mutation && (mutation.hasChildNodes() || mutation.hasAttributes())) element.append(mutation);
  for (const input of block.inputList) {
    if (!input.connection) continue;
    const inside = behindPreview(input.connection.targetBlock() as Block | null);
    const covered = inside?.isShadow() ? null : input.connection.getShadowDom();
    if (!inside && !covered) continue;
    const value = createElement(
      input.connection.type === Blockly.ConnectionType.NEXT_STATEMENT ? 'statement' : 'value'
    );
    value.setAttribute('name', input.name);
    if (covered) value.append(copyShadow(covered, noIds));
    if (inside) value.append(blockToDom(inside, noIds));
    element.append(value);
  }
  for (const field of block.getFields()) {
    if (!field.isSerializable()) continue;
    const container = createElement('field');
    container.setAttribute('name', field.name!);
    element.append(field.toXml(container));
  }
  return element;
}

function copyShadow(shadow: Element, noIds: boolean): Element {
  const copy = shadow.cloneNode(true) as Element;
  if (noIds) for (const element of [copy, ...copy.querySelectorAll('shadow')]) element.removeAttribute('id');
  return copy;
}

// --- reading

/** Builds a script, draws it and reports it as created. */
export function domToBlock(element: Element, workspace: Blockly.WorkspaceSvg): Block {
  return buildAll([element], workspace)[0];
}

function buildAll(scripts: readonly Element[], workspace: Blockly.WorkspaceSvg): Block[] {
  const known = new Set(mapOf(workspace).getAllVariables());
  const tops = scripts.map(script => buildStack(script, workspace));
  const {get, fire} = Blockly.Events;
  const added = mapOf(workspace)
    .getAllVariables()
    .filter(variable => !known.has(variable));
  for (const variable of added) fire(new (get('var_create'))(variable));
  // Drawing may already push blocks apart, which only makes sense to those who know the block.
  for (const top of tops) fire(new (get('create'))(top));
  flush(workspace, tops);
  for (const comment of tops.flatMap(commentsIn)) comment.fireCreated();
  return tops;
}

export function commentsIn(block: Block): BlockComment[] {
  return block.getDescendants(false).flatMap(({comment}) => (comment ? [comment] : []));
}

/** Adds what an "xml" element holds. Gives the ids of the new scripts' first blocks. */
export function domToWorkspace(root: Element, workspace: Blockly.WorkspaceSvg): string[] {
  const {scripts, others} = sortContents(root);
  workspace.setResizesEnabled(false);
  try {
    loadVariables(root, workspace);
    const tops = buildAll(scripts, workspace);
    loadOthers(others, workspace);
    return tops.map(({id}) => id);
  } finally {
    workspace.setResizesEnabled(true);
  }
}

export function sortContents(root: Element): {scripts: Element[]; others: Element[]} {
  const children = [...root.children];
  const isScript = (child: Element): boolean => child.tagName.toLowerCase() === 'block' && !!child.getAttribute('type');
  return {scripts: children.filter(isScript), others: children.filter(child => !isScript(child))};
}

export function loadVariables(root: Element, workspace: Blockly.WorkspaceSvg): void {
  const variables = mapOf(workspace);
  for (const element of root.querySelectorAll(':scope > variables > variable')) {
    variables.createVariable(
      element.textContent ?? '',
      element.getAttribute('type') ?? '',
      element.id || null,
      element.getAttribute('islocal') === 'true',
      element.getAttribute('iscloud') === 'true'
    );
  }
}

export function loadOthers(elements: readonly Element[], workspace: Blockly.WorkspaceSvg): void {
  for (const element of elements) {
    const name = element.tagName.toLowerCase();
    if (name === 'comment') loadComment(element, workspace, null)!.fireCreated();
    else if (name === 'frame') loadFrame(element, workspace).fireCreated();
  }
}

/**
 * Builds a script at its place, without events and without drawing it: `flush` draws many scripts at once. Blocks of a
 * long one that lie lower than `reach` below its start get no elements yet; the loader makes them later.
 */
export function buildStack(element: Element, workspace: Blockly.WorkspaceSvg, reach = Infinity): Block {
  Blockly.Events.disable();
  try {
    const comments: LateComment[] = [];
    const made: Block[] = [];
    const top = make(element, workspace, made, comments);
    initBlocks(made, comments, reach);
    top.setConnectionTracking(false);
    const x = parseFloat(element.getAttribute('x') ?? '') || 0;
    const y = parseFloat(element.getAttribute('y') ?? '') || 0;
    top.moveDuringDrag(new Blockly.utils.Coordinate(workspace.RTL ? workspace.getWidth() - x : x, y));
    if (comments.length) top.lateComments = comments;
    return top;
  } finally {
    Blockly.Events.enable();
  }
}

/** Scripts with fewer blocks are drawn in one go. */
const LONG = 300;

function initBlocks(made: readonly Block[], comments: readonly LateComment[], reach: number): void {
  // A comment hangs on its block's place.
  const last = Math.max(0, made.lastIndexOf(comments.at(-1)?.[1] as Block));
  const isLong = made.length > LONG;
  let height = 0;
  for (const [i, block] of made.entries()) {
    if (block.disposed) continue;
    if (isLong && block.previousConnection) {
      height += LEAST_HEIGHT;
      if (i > last && height > reach) return;
    }
    block.initSvg();
  }
}

/** Builds a block with what is inside it, wherever it will stand. */
export function buildInside(element: Element, workspace: Blockly.WorkspaceSvg, draws: boolean): Block {
  const made: Block[] = [];
  const top = make(element, workspace, made, []);
  if (draws) initBlocks(made, [], Infinity);
  return top;
}

/** Draws the scripts that `buildStack` made. One call for many scripts: each call sorts the workspace's connections. */
export function flush(workspace: Blockly.WorkspaceSvg, tops: readonly Block[]): void {
  Blockly.renderManagement.triggerQueuedRenders(workspace);
  for (const top of tops) {
    if (top.isDeadOrDying()) continue;
    top.setConnectionTracking(true);
    Blockly.Events.disable();
    try {
      for (const [element, block] of top.lateComments ?? []) loadComment(element, workspace, block);
    } finally {
      Blockly.Events.enable();
    }
    top.lateComments = undefined;
    if ([...workspace.frames_.values()].some(frame => frame.hides(top.id))) hideByFrame(top, true);
  }
}

/**
 * Blocks that do not fit where the project has them, as when a new version of an extension gives its blocks other shapes.
 * They are shown beside, and come back to their places if a later version lets them.
 */
export const looseBlocks = new WeakMap<Blockly.Workspace, Map<string, ScriptEdit<'move'>>>();

function noteLoose(child: Block, parent: Block, input?: string): void {
  const {id, workspace} = child;
  const known = looseBlocks.get(workspace) ?? new Map<string, ScriptEdit<'move'>>();
  looseBlocks.set(workspace, known);
  if (!child.isShadow()) known.set(id, {type: 'move', blockId: id, oldParentId: parent.id, oldInputName: input});
}

/**
 * What makes the project agree with what is shown where the edit reaches, before it does. All others still run where the
 * project has them.
 */
export function takeLooseBlocks(workspace: Blockly.WorkspaceSvg, edit: ScriptEdit): Array<ScriptEdit<'move'>> {
  const known = looseBlocks.get(workspace);
  if (!known?.size || (edit.type !== 'move' && edit.type !== 'delete')) return [];
  const reached = edit.type === 'move' ? [edit.blockId, edit.newParentId] : (edit.ids ?? [edit.blockId]);
  const moves = [...known.values()].filter(
    ({blockId, oldParentId}) => reached.includes(blockId) || reached.includes(oldParentId!)
  );
  return moves.map(move => {
    known.delete(move.blockId);
    const place = workspace.getBlockById(move.blockId)?.getRelativeToSurfaceXY();
    return place ? {...move, newCoordinate: mirrored(workspace, place)} : move;
  });
}

type Parts = Record<'mutation' | 'comment' | 'field' | 'value' | 'next', Element[]>;

function partsOf(element: Element): Parts {
  const parts: Parts = {mutation: [], comment: [], field: [], value: [], next: []};
  for (let child = element.firstElementChild; child; child = child.nextElementSibling) {
    const name = child.localName.toLowerCase();
    const kind = name === 'statement' ? 'value' : name;
    if (kind in parts) parts[kind as keyof Parts].push(child);
  }
  return parts;
}

function make(first: Element, workspace: Blockly.WorkspaceSvg, made: Block[], comments: LateComment[]): Block {
  const stack: Block[] = [];
  for (let element: Element | null = first; element;) {
    const parts = partsOf(element);
    stack.push(makeOne(element, parts, workspace, made, comments));
    element = childBlock(parts.next[0]);
  }
  // Pairs first, then pairs of pairs: each connection walks through all that hangs together on both sides.
  for (let size = 1; size < stack.length; size *= 2) {
    for (let i = size; i < stack.length; i += size * 2) connectBelow(stack[i - 1], stack[i]);
  }
  return stack[0];
}

function makeOne(
  element: Element,
  parts: Parts,
  workspace: Blockly.WorkspaceSvg,
  made: Block[],
  comments: LateComment[]
): Block {
  const type = element.getAttribute('type') ?? '';
  const id = element.getAttribute('id') ?? undefined;
  const block = (hasDefinition(type) && makeDefined(type, workspace, id)) || makePlaceholder(element, workspace, id);
  made.push(block);
  looseBlocks.get(workspace)?.delete(block.id);
  block.queueRender();
  if (element.tagName.toLowerCase() === 'shadow') block.setShadow(true);
  if (element.getAttribute('boolean-toggle') === 'true') block.booleanToggle = true;
  for (const mutation of parts.mutation) block.domToMutation?.(mutation);
  made.push(...block.getChildren(false));
  for (const field of parts.field) block.getField(field.getAttribute('name') ?? '')?.fromXml(field);
  for (const comment of parts.comment) comments.push([comment, block]);
  for (const value of parts.value) fillInput(block, value, workspace, made, comments);
  return block;
}

/** Null when the definition is wrong, as an extension's can be: the other blocks are shown all the same. */
function makeDefined(type: string, workspace: Blockly.WorkspaceSvg, id?: string): Block | null {
  try {
    return workspace.newBlock(type, id);
  } catch (error) {
    console.error(`A block of the type "${type}" cannot be made:`, error);
    const unfinished = id ? workspace.getBlockById(id) : workspace.getTopBlocks(false).at(-1);
    if (unfinished?.type === type) unfinished.dispose(false);
    return null;
  }
}

function fillInput(
  block: Block,
  value: Element,
  workspace: Blockly.WorkspaceSvg,
  made: Block[],
  comments: LateComment[]
): void {
  const connection = block.getInput(value.getAttribute('name') ?? '')?.connection as
    | Blockly.RenderedConnection
    | undefined;
  if (!connection) return;
  const shadow = childBlock(value, 'shadow');
  const cover = childBlock(value, 'block');
  const inside = cover ?? shadow;
  if (inside) {
    const child = make(inside, workspace, made, comments);
    const end =
      connection.type === Blockly.ConnectionType.INPUT_VALUE ? child.outputConnection : child.previousConnection;
    if (!end || !connection.connect(end)) {
      // A value that does not fit (another editor's work) stays beside the block instead of being lost.
      child.moveDuringDrag(new Blockly.utils.Coordinate(0, 0));
      noteLoose(child, block, connection.getParentInput()?.name);
    }
  }
  if (shadow && cover) (connection as unknown as {shadowDom: Element}).shadowDom = withIds(shadow);
}

/** A covered shadow is not drawn, but known to everybody by its id. */
function withIds(shadow: Element): Element {
  const copy = shadow.cloneNode(true) as Element;
  for (const one of [copy, ...copy.querySelectorAll('shadow')]) one.id ||= Blockly.utils.idGenerator.genUid();
  return copy;
}

/** A stored script may go on below a block that ends one, and above one that begins one. */
function connectBelow(above: Block, block: Block): void {
  if (!above.nextConnection && !above.outputConnection) above.setNextStatement(true);
  if (!block.previousConnection && !block.outputConnection) block.setPreviousStatement(true);
  const isJoined = block.previousConnection && above.nextConnection?.connect(block.previousConnection);
  if (!isJoined) noteLoose(block, above);
}

function childBlock(holder: Element | undefined, wanted?: 'block' | 'shadow'): Element | null {
  for (let child = holder?.firstElementChild; child; child = child.nextElementSibling) {
    const name = child.localName.toLowerCase();
    if (wanted ? name === wanted : name === 'block' || name === 'shadow') return child;
  }
  return null;
}
