/*
 * Applies the edits that a block workspace reports to a project. An event enters through
 * applyScriptEdit, which picks a handler by the event's type and passes it the block container,
 * the event, the container's runtime and the owning target. Block edits end in the container,
 * variable edits in the owner or the stage, comment and frame edits in the owner, and drag or
 * click events in the runtime. Handlers for variables, comments and frames finish with
 * emitProjectChanged, and their early returns skip that report. changeBlock can also be called
 * directly and covers fields, mutations and monitor check boxes.
 */
import {vmLog} from '../common/logger';
import type {EditMembers, ScriptEdit, ScriptEditType} from '../platform/block-editor/script-edits';
import type {BlockChange, BlockContainer} from './block-container';
import {eventToBlocks, xmlToMutation, xmlToScripts} from './block-xml';
import type {DrawableTarget} from './drawable-target';
import {MonitorRecord} from './monitor-record';
import type {BlockRecord} from './records';
import type {RuntimeInterface} from './runtime-interface';
import {Variable} from './variable';

/** Fields whose value is the id of a variable, a list or a message. */
const variableFields = new Set(['VARIABLE', 'LIST', 'BROADCAST_OPTION']);

/** Changes a field, the mutation or the monitor check box of a block. */
export function changeBlock(
  blocks: BlockContainer,
  {id, element, name = '', value}: BlockChange,
  runtime: RuntimeInterface,
  owner: DrawableTarget | null
): void {
  // True just when a check box is being ticked, the one case in which a missing block may be made.
  const isShown = element === 'checkbox' && Boolean(value);
  // In the monitor container an unknown id is tried as the id of a variable. Unticking an unknown
  // block, or changing its field, ends at the next line.
  const block = blocks.getBlock(id) ?? (isShown && blocks === runtime.monitorBlocks ? addVariable(blocks, id) : null);
  if (!block) return;
  switch (element) {
    case 'field': {
      // A field the block does not have is ignored before the report at the end, so such an event
      // does not count as a project change.
      if (!Object.hasOwn(block.fields, name)) return;
      if (variableFields.has(name)) {
        // For these fields the new value is an id, while the record keeps both: the id to find the
        // variable and its current name to show. Without an owner, or with an id it cannot find,
        // the field stays as it was.
        const variable = owner?.lookupVariableById(value);
        if (variable) Object.assign(block.fields[name], {value: variable.name, id: value});
      } else {
        block.fields[name].value = value;
        if (block.opcode === 'sensing_of_object_menu') followSensedObject(blocks, block);
        // A shadow is an argument of the block that holds it, so a monitor that depends on its
        // value belongs to the parent. The parameters are then collected again from that parent.
        const monitored = block.shadow && block.parent ? blocks.getBlock(block.parent) : block;
        if (monitored?.isMonitored) {
          runtime.requestUpdateMonitor({id: monitored.id, params: blocks._getBlockParams(monitored)});
        }
      }
      break;
    }
    case 'mutation': {
      const mutation = xmlToMutation(value);
      // Sets aside the two keys that toMutation puts in every record, so what is left are real
      // attributes. '<mutation itemcount="3"/>' leaves one and is stored; '<mutation/>' leaves
      // none and has no children, so the block loses its mutation.
      const {tagName: _, children, ...attributes} = mutation;
      // Undo says with an empty one that there was none.
      if (children.length || Object.keys(attributes).length) block.mutation = mutation;
      else delete block.mutation;
      break;
    }
    case 'checkbox': {
      // Leaves before the report below, so without a stage neither the block nor a monitor
      // changes.
      if (!runtime.getTargetForStage()) return;
      setMonitored(block, Boolean(value), blocks, runtime, owner);
      break;
    }
    default:
      return;
  }
  // Reached by the three handled elements alone, since the default case returns. The cache has to
  // go because what it holds was worked out from the block before the change.
  blocks.emitProjectChanged();
  blocks.resetCache();
}

/** The stage, or the sprite of which the variable is. */
const findHolder = (runtime: RuntimeInterface, variableId: string): DrawableTarget | undefined =>
  runtime.targets.find(target => target.isOriginal && Object.hasOwn(target.variables, variableId));

/**
 * Scripts may show a variable that had no monitor before. Without a palette, as in a packaged project, nobody else makes
 * the block for it.
 */
function addVariable(monitorBlocks: BlockContainer, id: string): BlockRecord | null {
  // The id of the check box is taken as a variable id. Messages sit in the same table as variables
  // but get no monitor block.
  const variable = findHolder(monitorBlocks.runtime, id)?.variables[id];
  if (!variable || variable.type === Variable.BROADCAST_MESSAGE_TYPE) return null;
  const {name: value, type: variableType} = variable;
  // Opcode and field name must match: setMonitored reads the LIST field for 'data_listcontents'
  // and the VARIABLE field for 'data_variable'.
  const [opcode, name] =
    variableType === Variable.LIST_TYPE ? ['data_listcontents', 'LIST'] : ['data_variable', 'VARIABLE'];
  // The block takes the variable's own id, so the next event for this variable finds it with
  // getBlock and makes no second one. The field carries the id too, because setMonitored looks up
  // the holder by it.
  monitorBlocks.createBlock({
    id,
    opcode,
    inputs: {},
    fields: {[name]: {name, id, value, variableType}},
    next: null,
    parent: null,
    shadow: false,
    topLevel: true,
    x: 0,
    y: 0
  });
  return monitorBlocks.getBlock(id);
}

/** The properties on offer differ between the stage and sprites. The code area does the same with the blocks it shows. */
function followSensedObject(blocks: BlockContainer, menu: BlockRecord): void {
  // The PROPERTY field sits on the block that holds the menu, not on the menu itself. It is reset
  // at each choice of an object, even from one sprite to another: '_stage_' gives 'backdrop #',
  // anything else 'x position'.
  const property = blocks.getBlock(menu.parent)?.fields.PROPERTY;
  if (property) property.value = menu.fields.OBJECT?.value === '_stage_' ? 'backdrop #' : 'x position';
}

/**
 * Finds the block that stands for the monitor, settles which target it belongs to, and then hides,
 * shows or adds the monitor. Variables, lists and blocks without fields stand for themselves;
 * other blocks are represented by a copy in runtime.monitorBlocks.
 */
function setMonitored(
  clicked: BlockRecord,
  on: boolean,
  blocks: BlockContainer,
  runtime: RuntimeInterface,
  owner: DrawableTarget | null
): void {
  const isVariable = clicked.opcode === 'data_variable';
  const isList = clicked.opcode === 'data_listcontents';
  let block = clicked;
  if (!isVariable && !isList && Object.keys(clicked.fields).length > 0) {
    // Each choice of the block's menus has a monitor of its own.
    const id = runtime.monitorIdForBlock(clicked.id, clicked.fields);
    // The copy is made once for each id that monitorIdForBlock answers. It is a deep clone, so a
    // later choice in the clicked block's menus does not alter a monitor that already exists.
    if (!runtime.monitorBlocks.getBlock(id)) {
      runtime.monitorBlocks.createBlock({...structuredClone(clicked), id});
    }
    block = runtime.monitorBlocks.getBlock(id)!;
  }
  block.isMonitored = on;
  const variableId = (isVariable ? block.fields.VARIABLE : block.fields.LIST)?.id;
  // Scripts show variables of their own sprite, whichever is edited at that time.
  const holder = isVariable || isList ? findHolder(runtime, String(variableId)) : owner;
  // A variable counts as local unless the stage holds it. For other blocks the runtime's
  // monitorBlockInfo decides, and an opcode without an entry there is global.
  const isLocal =
    isVariable || isList ? !holder?.isStage : Boolean(runtime.monitorBlockInfo[block.opcode]?.isSpriteSpecific);
  // A target set earlier wins over the present holder, so ticking a local block again while
  // another sprite is the owner does not move its monitor. Global monitors have null here.
  block.targetId = isLocal ? block.targetId || holder?.id || null : null;
  // changeBlock resets the cache of the container it was given, whereas the copy lives in the
  // monitor container, which needs a reset of its own.
  if (block !== clicked) runtime.monitorBlocks.resetCache();
  if (!on) {
    // Hiding goes by id and needs no record. When turned on, a monitor is first asked to show
    // itself, and a new record is built just if that request is not met, so an existing one is not
    // replaced.
    runtime.requestHideMonitor(block.id);
  } else if (!runtime.requestShowMonitor(block.id)) {
    runtime.requestAddMonitor(
      new MonitorRecord({
        id: block.id,
        targetId: block.targetId,
        spriteName: runtime.getTargetById(block.targetId)?.getName() ?? null,
        opcode: block.opcode,
        params: blocks._getBlockParams(block),
        value: '',
        mode: isList ? 'list' : 'default'
      })
    );
  }
}

/**
 * The shape of a handler for one type of event. The type parameter lets each entry below take
 * apart the members of its own event with type checks.
 */
type Apply<Type extends ScriptEditType> = (
  blocks: BlockContainer,
  edit: EditMembers<Type>,
  runtime: RuntimeInterface,
  owner: DrawableTarget | null
) => void;

/**
 * The mapped type asks for one handler per ScriptEditType, so a new event type does not compile
 * until it has an entry here. The keys are the type names as they arrive in the events.
 */
const handlers: {readonly [Type in ScriptEditType]: Apply<Type>} = {
  create: (blocks, event) => blocks.createBlocks(eventToBlocks(event)),
  change: (blocks, {blockId, element, name, newValue}, runtime, owner) =>
    changeBlock(blocks, {id: blockId, element, name, value: newValue}, runtime, owner),
  // Without a new parent the block becomes a script of its own at newCoordinate; with one it goes
  // into newInput.
  move: (blocks, event) =>
    blocks.moveBlock({
      id: event.blockId,
      oldParent: event.oldParentId,
      oldInput: event.oldInputName,
      newParent: event.newParentId,
      newInput: event.newInputName,
      newCoordinate: event.newCoordinate
    }),
  // The target key is left out, not set to null, when there is no owner.
  ui: (_, {blockId}, runtime, owner) =>
    runtime.toggleScript(blockId, {stackClick: true, ...(owner && {target: owner})}),
  dragOutside: (_, {isOutside}, runtime) => runtime.emitBlockDragUpdate(isOutside),
  // The drag update is sent for each end of a drag, inside or outside, before anything else. Only
  // a drop outside goes on to read the XML.
  endDrag(_, event, runtime) {
    runtime.emitBlockDragUpdate(false);
    if (!event.isOutside) return;
    const {blocks, comments} = xmlToScripts(event.xml);
    // Without a frame the id of the dragged block identifies the drop. Listeners get a bare array
    // of blocks when there is neither a frame nor a comment, and otherwise an object with blocks,
    // frames and comments.
    const {frame, frameId = event.blockId} = event;
    const hasMore = frame || comments.length;
    runtime.emitBlockEndDrag(hasMore ? {blocks, frames: frame && [frame], comments} : blocks, frameId);
  },
  delete(blocks, {blockId}, runtime, owner) {
    const block = blocks.getBlock(blockId);
    // A shadow belongs to the input it fills, so a delete event for it is ignored. For other
    // blocks the order counts: the glow ends while the block still exists, and comments are
    // checked once it is gone.
    if (!block || block.shadow) return;
    if (block.topLevel) runtime.quietGlow(blockId);
    blocks.deleteBlock(blockId);
    owner?.dropLostComments();
  },
  var_create(blocks, {varId, varName, varType, isLocal, isCloud}, runtime, owner) {
    blocks.resetCache();
    const stage = runtime.getTargetForStage();
    // Name and type must both match, so a list and a plain variable may share a name. Clones are
    // not asked.
    const isTaken = (target: DrawableTarget): boolean =>
      target.isOriginal && Object.values(target.variables).some(v => v.name === varName && v.type === varType);
    // A cloud variable goes to the stage even if the event also calls it local.
    if (isLocal && !isCloud) {
      if (!owner || owner.isStage || Object.hasOwn(owner.variables, varId)) return;
      // A local name has to be free in its own sprite only, while a global one below must be free
      // in all original targets. An id that the owner remembers as deleted skips the test, which
      // lets undo bring the variable back.
      if (!owner.hasDeletedVariable(varId) && isTaken(owner)) return;
      owner.createVariable(varId, varName, varType, false);
    } else {
      if (!stage || Object.hasOwn(stage.variables, varId)) return;
      // One that was there before comes back, whatever others are called: scripts of the backpack may bring such names.
      if (!stage.hasDeletedVariable(varId) && runtime.targets.some(isTaken)) return;
      stage.createVariable(varId, varName, varType, isCloud);
    }
    blocks.emitProjectChanged();
  },
  var_rename(blocks, {varId, newName}, runtime, owner) {
    // A local variable can be used by its owner's blocks alone. Any other belongs to the stage and
    // may appear in the blocks of every original target, so all of those are updated.
    if (owner && !owner.isStage && Object.hasOwn(owner.variables, varId)) {
      owner.renameVariable(varId, newName);
      owner.blocks.updateBlocksAfterVarRename(varId, newName);
    } else {
      runtime.getTargetForStage()?.renameVariable(varId, newName);
      for (const target of runtime.targets)
        if (target.isOriginal) target.blocks.updateBlocksAfterVarRename(varId, newName);
    }
    blocks.emitProjectChanged();
  },
  var_scope(blocks, {varId, newScope: {name, isLocal, isCloud}}, runtime, owner) {
    const stage = runtime.getTargetForStage();
    // The variable comes from the owner if it is there, otherwise from the stage, and goes where
    // the new scope says. Making a stage variable local gives from = stage and to = owner; a mere
    // rename gives the same target twice.
    const [from, to] = [owner && Object.hasOwn(owner.variables, varId) ? owner : stage, isLocal ? owner : stage];
    if (!from || !to || !Object.hasOwn(from.variables, varId)) return;
    const variable = from.variables[varId];
    // Must come before the rename, because the cloud knows the variable by its old name.
    if (variable.isCloud && !isCloud) {
      runtime.ioDevices.cloud?.requestDeleteVariable(variable.name);
      runtime.removeCloudVariable();
      variable.isCloud = false;
    }
    if (from !== to) {
      // A clone has its own copy of what belongs to its sprite.
      for (const {isOriginal, variables} of owner!.sprite.clones) {
        if (isOriginal) continue;
        // Each clone first loses its old copy. If the variable becomes local it gets a new one,
        // already under the new name, with a deep copy of the value, so that clones do not share
        // one list.
        delete variables[varId];
        if (!isLocal) continue;
        variables[varId] = new Variable(varId, name, variable.type);
        variables[varId].value = structuredClone(variable.value);
      }
      from.moveVariable(varId, to);
    }
    // Runs after the move, since var_rename decides by the present holder whether to update one
    // target's blocks or all of them.
    if (variable.name !== name) handlers.var_rename(blocks, {varId, newName: name}, runtime, owner);
    if (isCloud && !variable.isCloud) to.addToCloud(variable);
    // Compiled scripts know where their variables are.
    for (const target of runtime.targets) target.blocks.resetCache();
    blocks.emitProjectChanged();
  },
  var_delete(blocks, {varId}, runtime, owner) {
    blocks.resetCache();
    // The owner's own variable comes first; any other id is passed to the stage.
    const holder = owner && Object.hasOwn(owner.variables, varId) ? owner : runtime.getTargetForStage();
    holder?.deleteVariable(varId);
    blocks.emitProjectChanged();
  },
  comment_create(blocks, {commentId, blockId, text, xy, width, height, minimized}, _, owner) {
    blocks.resetCache();
    // A comment may arrive without a place. Null then stands for each coordinate, while a real 0
    // is kept.
    owner?.createComment(commentId, blockId, text, xy?.x ?? null, xy?.y ?? null, width, height, minimized);
    blocks.emitProjectChanged();
  },
  comment_change(blocks, {commentId, newContents_: change}, _, owner) {
    blocks.resetCache();
    if (!owner) return;
    const comment = findComment(owner, commentId);
    if (!comment) return;
    // An event carries just what changed. The tests are against undefined because false and an
    // empty text are proper new values. Width and height are taken as a pair or not at all.
    if (change.minimized !== undefined) comment.minimized = change.minimized;
    if (change.width !== undefined && change.height !== undefined)
      Object.assign(comment, {width: change.width, height: change.height});
    if (change.text !== undefined) comment.text = change.text;
    blocks.emitProjectChanged();
  },
  comment_move(blocks, {commentId, newCoordinate_: place}, _, owner) {
    const comment = owner && findComment(owner, commentId);
    if (!comment) return;
    Object.assign(comment, {x: place.x, y: place.y});
    blocks.emitProjectChanged();
  },
  comment_delete(blocks, {commentId}, _, owner) {
    blocks.resetCache();
    if (!owner || !Object.hasOwn(owner.comments, commentId)) return;
    const block = blocks.getBlock(owner.comments[commentId].blockId);
    // Block and comment point to each other. The block's link is removed only if it still names
    // this comment, as the block may carry another one by now.
    if (block?.comment === commentId) delete block.comment;
    delete owner.comments[commentId];
    blocks.emitProjectChanged();
  },
  frame_create(blocks, {frameId, title, xy, width, height, collapsed, blockIds}, _, owner) {
    if (!owner) return;
    owner.createFrame(frameId, title, xy.x, xy.y, width, height, collapsed, blockIds);
    blocks.emitProjectChanged();
  },
  frame_change(blocks, {frameId, newContents_: change}, _, owner) {
    if (!owner) return;
    const frame = owner.frames[frameId];
    if (!frame) {
      vmLog.warn(`Cannot change frame with id ${frameId} because it does not exist.`);
      return;
    }
    if (change.title !== undefined) frame.title = change.title;
    if (change.collapsed !== undefined) frame.collapsed = change.collapsed;
    // The list of members is replaced as a whole, not merged.
    if (change.blockIds !== undefined) frame.blocks = change.blockIds;
    if (change.width !== undefined && change.height !== undefined)
      Object.assign(frame, {width: change.width, height: change.height});
    blocks.emitProjectChanged();
  },
  frame_move(blocks, {frameId, newCoordinate_: place}, _, owner) {
    if (!owner) return;
    const frame = owner.frames[frameId];
    if (!frame) {
      vmLog.warn(`Cannot move frame with id ${frameId} because it does not exist.`);
      return;
    }
    Object.assign(frame, {x: place.x, y: place.y});
    blocks.emitProjectChanged();
  },
  frame_delete(blocks, {frameId}, _, owner) {
    if (!owner || !Object.hasOwn(owner.frames, frameId)) return;
    delete owner.frames[frameId];
    blocks.emitProjectChanged();
  }
};

/**
 * Looks among the target's own keys, so an id such as 'constructor' finds nothing. A miss is
 * logged and answered with undefined, on which the callers stop without reporting a change.
 */
function findComment(target: DrawableTarget, id: string): DrawableTarget['comments'][string] | undefined {
  if (Object.hasOwn(target.comments, id)) return target.comments[id];
  vmLog.warn(`Cannot change comment with id ${id} because it does not exist.`);
  return undefined;
}

/** Applies what the block editor reports. Comments, frames and local variables go to the owner. */
export function applyScriptEdit(blocks: BlockContainer, edit: ScriptEdit, owner: DrawableTarget | null): void {
  // Plugins hand on whatever a workspace reports.
  if (!Object.hasOwn(handlers, edit.type)) return;
  // The cast is needed because TypeScript cannot tie the handler found by edit.type to the
  // matching member of the union.
  (handlers[edit.type] as Apply<any>)(blocks, edit, blocks.runtime, owner);
}
