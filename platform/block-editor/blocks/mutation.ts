import * as Blockly from 'blockly/core';
import {blockToDom, buildInside} from '../xml';
import {domToText} from '../xml-text';

type Block = Blockly.BlockSvg;

/** Changes a drawn block's mutation as the user does: one event, one step of undo. */
export function changeMutation(block: Block, mutation: Element): void {
  const text = (): string => {
    const now = block.mutationToDom?.();
    return now ? domToText(now) : '<mutation/>';
  };
  const before = text();
  block.domToMutation!(mutation);
  const after = text();
  if (before !== after) Blockly.Events.fire(new (Blockly.Events.get('change'))(block, 'mutation', null, before, after));
}

/**
 * What stood in inputs that a mutation took away, by block and input. An input that comes back, by undo or by hand,
 * holds the same shadow with the same id again, so that later steps still find it.
 */
const removed = new WeakMap<Blockly.Workspace, Map<string, Element>>();
const keyOf = (input: Blockly.Input): string => `${input.getSourceBlock().id} ${input.name}`;

/** Takes a value input's content out: blocks go free. */
export function empty(input: Blockly.Input): void {
  const {connection} = input;
  if (!connection) return;
  const inside = connection.targetBlock() as Block | null;
  const shadow = inside?.isShadow() ? blockToDom(inside) : connection.getShadowDom();
  const {workspace} = input.getSourceBlock();
  if (shadow) removed.set(workspace, (removed.get(workspace) ?? new Map()).set(keyOf(input), shadow));
  Object.assign(connection, {shadowDom: null, shadowState: null});
  if (inside?.isShadow()) inside.dispose(false);
  else inside?.unplug();
}

export interface ShadowValue {
  type: string;
  field: string;
  value: string;
}

/** Puts a shadow into a new input, the one of before if there was one. */
export function addShadow(input: Blockly.Input, {type, field, value}: ShadowValue): Block {
  Blockly.Events.disable();
  try {
    const parent = input.getSourceBlock() as Block;
    // A script that is being read brings its own shadows, perhaps this very one.
    const old = parent.initialized ? removed.get(parent.workspace)?.get(keyOf(input)) : undefined;
    const isOld = old?.getAttribute('type') === type;
    const shadow = isOld ? buildInside(old!, parent.workspace, true) : parent.workspace.newBlock(type);
    shadow.setShadow(true);
    // The name of an argument is its signature's, not its own.
    if (!isOld || field === 'VALUE') shadow.setFieldValue(value, field);
    if (parent.initialized && !shadow.initialized) {
      shadow.initSvg();
      shadow.queueRender();
    }
    shadow.outputConnection!.connect(input.connection!);
    return shadow;
  } finally {
    Blockly.Events.enable();
  }
}

/** Reports shadows that a mutation made: listeners learn of them and of the inputs that hold them. */
export function reportNew(shadows: readonly Block[]): void {
  if (!Blockly.Events.isEnabled()) return;
  unrecorded(() => {
    for (const shadow of shadows) Blockly.Events.fire(new (Blockly.Events.get('create'))(shadow));
  });
}

/** A change that undo need not know, since it follows from another one. */
export function unrecorded(change: () => void): void {
  const record = Blockly.Events.getRecordUndo();
  Blockly.Events.setRecordUndo(false);
  try {
    change();
  } finally {
    Blockly.Events.setRecordUndo(record);
  }
}
