import * as Blockly from 'blockly/core';
import {endOf, hangsOn} from './joining';
import {menuSource} from './menus';
import {mirrored} from './place';
import {prototypeOf} from './procedures';
import {repeatEdit} from './record-events';
import type {CommentRecord, EditMembers} from './script-edits';
import {mapOf, type Variable} from './variables';
import {blockToDomWithXY, domToBlock} from './xml';
import {domToText, textToDom} from './xml-text';

const {Events} = Blockly;

/** Fills a blank event: the library's own would also write the script as JSON, by calls within calls. */
function describe(event: Blockly.Events.BlockBase & {ids?: string[]}, block: Blockly.Block): void {
  event.isBlank = false;
  event.blockId = block.id;
  event.workspaceId = block.workspace.id;
  event.ids = block.getDescendants(false).map(({id}) => id);
  // Shadows come and go with the blocks that cover them.
  if (block.isShadow()) event.recordUndo = false;
}

/** A script with its exact place: undo would move it away from its comments by parts of a pixel. */
function toXml(block: Blockly.BlockSvg): Element {
  const element = blockToDomWithXY(block);
  const {x, y} = mirrored(block.workspace, block.getRelativeToSurfaceXY());
  element.setAttribute('x', String(x));
  element.setAttribute('y', String(y));
  return element;
}

/** A new script, with the XML from which the virtual machine makes its blocks. */
export class BlockCreate extends Events.BlockCreate implements EditMembers<'create'> {
  declare blockId: string;
  declare xml: Element;
  /** Of the stack that came. */
  lastId?: string;
  /** A definition came after calls of it, and can go before them. */
  wasCalled = false;

  constructor(block?: Blockly.BlockSvg) {
    super();
    if (!block) return;
    describe(this, block);
    this.xml = toXml(block);
    this.lastId = endOf(block).id;
    const code = prototypeOf(block)?.getProcCode?.();
    this.wasCalled = !!code && !!menuSource()?.editingTarget?.blocks.callsProcedure(code);
    if (block.isShadow() && block.getParent()) reportPlaceOf(block);
  }

  override toJson(): any {
    return {
      type: this.type,
      group: this.group,
      blockId: this.blockId,
      ids: this.ids,
      xml: domToText(this.xml),
      ...(this.recordUndo ? {} : {recordUndo: false})
    };
  }

  static override fromJson(json: any, workspace: Blockly.Workspace): any {
    const event = super.fromJson(json, workspace, new BlockCreate()) as BlockCreate;
    event.xml = typeof json.xml === 'string' ? textToDom(json.xml) : json.xml;
    return event;
  }

  override run(forward: boolean): void {
    if (forward) restore(this, this.xml);
    else remove(this);
  }
}

/** A deleted script, with the XML that brings it back as it was. */
class BlockDelete extends Events.BlockDelete implements EditMembers<'delete'> {
  declare blockId: string;
  declare oldXml: Element;

  constructor(block?: Blockly.BlockSvg) {
    super();
    if (!block) return;
    describe(this, block);
    this.wasShadow = block.isShadow();
    this.oldXml = toXml(block);
  }

  override toJson(): any {
    return {
      type: this.type,
      group: this.group,
      blockId: this.blockId,
      ids: this.ids,
      wasShadow: this.wasShadow,
      oldXml: domToText(this.oldXml),
      ...(this.recordUndo ? {} : {recordUndo: false})
    };
  }
  static override fromJson(json: any, workspace: Blockly.Workspace): any {
    const event = super.fromJson(json, workspace, new BlockDelete()) as BlockDelete;
    event.oldXml = typeof json.oldXml === 'string' ? textToDom(json.oldXml) : json.oldXml;
    return event;
  }

  override run(forward: boolean): void {
    if (forward) remove(this);
    else restore(this, this.oldXml);
  }
}

interface Removal extends Blockly.Events.BlockBase {
  ids?: string[];
  /** Those that the blocks had when they went. Others may have written them since the step was made. */
  comments?: CommentRecord[];
}

function remove(event: Removal): void {
  const workspace = event.getEventWorkspace_();
  const blocks = (event.ids ?? []).flatMap(id => (workspace.getBlockById(id) as Blockly.BlockSvg | null) ?? []);
  event.comments = blocks.flatMap(({comment}) => comment?.record() ?? []);
  // What somebody else has joined to them stays.
  for (const child of blocks.flatMap(block => block.getChildren(false)))
    if (!child.isShadow() && !event.ids!.includes(child.id)) child.unplug(false);
  // Blocks that have left the script since then go too.
  for (const block of blocks) if (!block.isDeadOrDying()) block.dispose(false);
}

function restore(event: Removal, xml: Element): void {
  const workspace = event.getEventWorkspace_() as Blockly.WorkspaceSvg;
  if (!workspace.getBlockById(event.blockId!)) domToBlock(xml, workspace);
  for (const comment of event.comments ?? [])
    if (workspace.getBlockById(comment.blockId!)) repeatEdit(workspace, {type: 'comment_create', ...comment});
}

/**
 * A shadow that comes back when its cover leaves is reported as new, but the listener knows the block already and needs
 * to hear that it is in its input again. By then the block has been connected.
 */
function reportPlaceOf(shadow: Blockly.BlockSvg): void {
  queueMicrotask(() => {
    if (shadow.isDeadOrDying() || !shadow.getParent()) return;
    const move = new BlockMove(shadow);
    move.oldParentId = move.oldInputName = undefined;
    move.recordNew();
    move.recordUndo = false;
    Events.fire(move);
  });
}

class BlockChange extends Events.BlockChange {
  override run(forward: boolean): void {
    // Somebody else may have deleted the block since.
    if (this.getEventWorkspace_().getBlockById(this.blockId!)) super.run(forward);
  }
}

/** Coordinates are stored ones. */
export class BlockMove extends Events.BlockMove implements EditMembers<'move'> {
  declare blockId: string;
  /** Of the stack that moved. */
  lastId?: string;

  constructor(block?: Blockly.Block) {
    super(block);
    this.mirror('oldCoordinate');
  }

  override recordNew(): void {
    super.recordNew();
    this.mirror('newCoordinate');
    this.lastId = endOf(this.getEventWorkspace_().getBlockById(this.blockId)!).id;
  }

  override run(forward: boolean): void {
    const workspace = this.getEventWorkspace_();
    const [block, parent] = [this.blockId, (forward ? this.newParentId : this.oldParentId) ?? ''].map(id =>
      workspace.getBlockById(id)
    );
    // Somebody else has joined them the other way round since.
    if (block && hangsOn(parent, block)) return;
    const turn = (): void => {
      this.mirror('oldCoordinate');
      this.mirror('newCoordinate');
    };
    turn();
    try {
      super.run(forward);
    } finally {
      turn();
    }
  }

  private mirror(name: 'oldCoordinate' | 'newCoordinate'): void {
    if (this[name]) this[name] = mirrored(this.getEventWorkspace_(), this[name]);
  }
}

const scopeOf = (from?: {isLocal?: boolean; isCloud?: boolean}): {isLocal: boolean; isCloud: boolean} => ({
  isLocal: !!from?.isLocal,
  isCloud: !!from?.isCloud
});

class VarCreate extends Events.VarCreate implements EditMembers<'var_create'> {
  declare varId: string;
  declare varName: string;
  declare varType: string;
  isLocal = false;
  isCloud = false;

  constructor(variable?: Variable) {
    super(variable);
    Object.assign(this, scopeOf(variable));
  }

  override toJson(): any {
    return {...super.toJson(), ...scopeOf(this)};
  }
  static override fromJson(json: any, workspace: Blockly.Workspace): any {
    return Object.assign(super.fromJson(json, workspace, new VarCreate()), scopeOf(json));
  }
  override run(forward: boolean): void {
    setExists(this, forward);
  }
}

class VarDelete extends Events.VarDelete implements EditMembers<'var_delete'> {
  declare varId: string;
  isLocal = false;
  isCloud = false;

  constructor(variable?: Variable) {
    super(variable);
    Object.assign(this, scopeOf(variable));
  }

  override toJson(): any {
    return {...super.toJson(), ...scopeOf(this)};
  }
  static override fromJson(json: any, workspace: Blockly.Workspace): any {
    return Object.assign(super.fromJson(json, workspace, new VarDelete()), scopeOf(json));
  }
  override run(forward: boolean): void {
    setExists(this, !forward);
  }
}

function setExists(event: VarCreate | VarDelete, exists: boolean): void {
  const variables = mapOf(event.getEventWorkspace_());
  if (exists) {
    variables.createVariable(event.varName!, event.varType, event.varId, event.isLocal, event.isCloud);
  } else {
    const variable = variables.getVariableById(event.varId!);
    if (variable) variables.deleteVariable(variable);
  }
}

const register = (type: string, eventClass: unknown): void =>
  Blockly.registry.register('event', type, eventClass as any, true);
register('create', BlockCreate);
register('delete', BlockDelete);
register('change', BlockChange);
register('move', BlockMove);
register('var_create', VarCreate);
register('var_delete', VarDelete);

export {VarCreate, VarDelete};
