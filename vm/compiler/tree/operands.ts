import type {BlockRecord as Block} from '../../../project/records';
import {InputType as T} from '../input-type';
import type {IntermediateInput as Value} from '../intermediate';
import {InputOpcode as I} from '../opcodes';
import type {ScriptTreeGenerator as Tree} from './script-tree-generator';

/** Finds one operand of a block's node. Where a node has several, their order is that in which they are computed. */
export type Operand = (tree: Tree, block: Block) => unknown;
export type Operands = Record<string, Operand>;

export function descendOperands(tree: Tree, block: Block, operands: Operands): Record<string, any> {
  return Object.fromEntries(Object.entries(operands).map(([name, find]) => [name, find(tree, block)]));
}

// The value in an input, as it comes or converted

export const plain =
  (input: string): Operand =>
  (tree, block) =>
    tree.descendInputOfBlock(block, input);
const as =
  (type: number) =>
  (input: string): Operand =>
  (tree, block) =>
    tree.descendInputOfBlock(block, input).toType(type);
export const number = as(T.NUMBER);
export const text = as(T.STRING);
export const boolean = as(T.BOOLEAN);
export const color = as(T.COLOR);

/** Names of costumes and sounds stay texts. */
export const kept =
  (input: string): Operand =>
  (tree, block) =>
    tree.descendInputOfBlock(block, input, true);

/** Whatever was typed stays the text that it is. The interpreter's functions get it so. */
export const typed =
  (input: string) =>
  (tree: Tree, block: Block): Value => {
    const value = tree.descendInputOfBlock(block, input, true);
    const source = tree.getBlockById(block.inputs[input]?.block)?.opcode;
    const isTyped = value.opcode === I.CONSTANT && source !== undefined && !tree.runtime.getOpcodeFunction(source);
    return isTyped ? value.toType(T.STRING) : value;
  };

export function descendTyped(tree: Tree, block: Block, inputs: readonly string[]): Record<string, Value> {
  return Object.fromEntries(inputs.map(name => [name, typed(name)(tree, block)]));
}

/** The author of a raw value decides on its type. */
export const switchValue: Operand = (tree, block) => {
  const value = tree.descendInputOfBlock(block, 'VALUE');
  return value.opcode === I.RAW_SOURCE ? value : value.toType(T.STRING);
};

// Fields and branches

export const variable: Operand = (tree, block) => tree.descendVariable(block, 'VARIABLE', '');
export const list: Operand = (tree, block) => tree.descendVariable(block, 'LIST', 'list');
export const branch =
  (input = 'SUBSTACK'): Operand =>
  (tree, block) =>
    tree.descendSubstack(block, input);
