import type {BlockMutation} from '../../project/records';
import type {BlockEntry} from '../../serialization/sb3/format';
import {BOOLEAN, TEXT} from '../slots';
import {binaryOperators, spriteProperties} from '../words';
import {activeOf, choiceOf, fieldCount, isPlainField} from './block-shapes';
import type {BlockWriter} from './block-text';
import {quote} from './names';

/** An expression, and how tightly it holds together: operators have their own strength, all else that of a name. */
export interface Expression {
  text: string;
  precedence: number;
}
export const WHOLE = 100;
const NOT = 7;
export const whole = (text: string): Expression => ({text, precedence: WHOLE});

interface Sign {
  sign: string;
  inputs: readonly [string, string];
  precedence: number;
}
const signs = new Map<string, Sign>();
/** Those that stand for a comparison inside a "not" block. */
const negatedSigns = new Map<string, Sign>();
for (const [sign, {opcode, inputs, precedence, negated}] of binaryOperators) {
  const map = negated ? negatedSigns : signs;
  if (!map.has(opcode)) map.set(opcode, {sign, inputs, precedence});
}
const propertyWords = new Map([...spriteProperties].map(([word, property]) => [property, word]));

/** A reporter with a sign or a form of its own; null for all others. */
export function operatorText(writer: BlockWriter, block: BlockEntry, isStatement: boolean): Expression | null {
  const sign = signs.get(block.opcode);
  if (sign) return binary(writer, sign, block, isStatement);
  switch (block.opcode) {
    case 'operator_not':
      return negation(writer, block);
    case 'operator_letter_of': {
      if (!writer.has(block, ['LETTER', 'STRING'])) return null;
      const text = writer.operand(block, 'STRING', WHOLE);
      // Lists have methods of their own.
      const string = /^lists?[[(]/.test(text) ? `(${text})` : text;
      return whole(`${string}.letter(${writer.value(block, 'LETTER')})`);
    }
    case 'data_lengthoflist': {
      const list = writer.has(block, [], 1) ? writer.scope.list(block) : null;
      return list === null ? null : whole(`${list}.length`);
    }
    case 'sensing_of':
      return spriteProperty(writer, block);
    default:
      return null;
  }
}

function binary(
  writer: BlockWriter,
  {sign, inputs, precedence}: Sign,
  block: BlockEntry,
  isStatement: boolean
): Expression | null {
  const [left, right] = inputs;
  // Conditions may be empty, and are written as null then.
  const isComplete =
    writer.slot(block, left) === BOOLEAN
      ? !fieldCount(block) && writer.inputsOf(block).every(name => inputs.includes(name))
      : writer.has(block, inputs);
  if (!isComplete) return null;
  const truth = sign === '==' && !isStatement ? truthOf(block) : null;
  if (truth) return whole(truth);
  const text = `${writer.operand(block, left, precedence)} ${sign} ${writer.operand(block, right, precedence + 1)}`;
  return {text, precedence};
}

/** There are no blocks for true and false. Comparisons of two constants stand for them. */
function truthOf({inputs}: BlockEntry): string | null {
  const [left, right] = [inputs!.OPERAND1[1], inputs!.OPERAND2[1]].map(value =>
    Array.isArray(value) && value[0] === TEXT ? value[1] : null
  );
  if (left !== '0') return null;
  return right === '0' ? 'true' : right === '1' ? 'false' : null;
}

function negation(writer: BlockWriter, block: BlockEntry): Expression | null {
  if (fieldCount(block) || !writer.inputsOf(block).every(name => name === 'OPERAND')) return null;
  const active = activeOf(block.inputs?.OPERAND);
  const inner = writer.find(active);
  if (!inner && !Array.isArray(active)) return whole('not(null)');
  const sign = inner && !inner.shadow && !inner.mutation ? negatedSigns.get(inner.opcode) : undefined;
  if (sign && writer.has(inner!, sign.inputs) && writer.claim(active as string)) {
    return binary(writer, sign, inner!, true);
  }
  return {text: `!${writer.operand(block, 'OPERAND', NOT)}`, precedence: NOT};
}

function spriteProperty(writer: BlockWriter, block: BlockEntry): Expression | null {
  const property = block.fields?.PROPERTY;
  const menu = writer.find(activeOf(block.inputs?.OBJECT));
  const object = menu?.opcode === 'sensing_of_object_menu' && menu.shadow ? choiceOf(menu, 'OBJECT') : null;
  if (object === null || !writer.has(block, ['OBJECT'], 1) || !isPlainField(property)) return null;
  const word = propertyWords.get(property[0]) ?? `vars[${quote(property[0])}]`;
  return whole(`sprites[${quote(object)}].${word}`);
}

/** Blocks whose inputs are counted, with the names of these inputs before the number. */
const COUNTED = new Map([
  ['operator_min', {prefix: 'NUM', word: 'min'}],
  ['operator_max', {prefix: 'NUM', word: 'max'}],
  ['patching_jscommand', {prefix: 'ARG', word: 'js'}],
  ['patching_jsreporter', {prefix: 'ARG', word: 'js'}],
  ['patching_jsboolean', {prefix: 'ARG', word: 'js.bool'}]
]);
export const isCounted = (opcode: string): boolean => COUNTED.has(opcode);
const noMutation: BlockMutation = {tagName: 'mutation', children: []};

/** Blocks with any number of values: `max(a, b, c)`, `js("code")`. */
export function countedText(writer: BlockWriter, block: BlockEntry): string | null {
  const {prefix, word} = COUNTED.get(block.opcode)!;
  const names = writer.inputsOf(block).map((_, i) => `${prefix}${i + 1}`);
  const {itemcount = '2', ...more} = block.mutation ?? noMutation;
  const isPlain = Object.keys(more).every(key => key === 'tagName' || key === 'children');
  if (!names.length || !writer.has(block, names) || Number(itemcount) !== names.length || !isPlain) return null;
  const values = names.map(name => writer.value(block, name));
  if (block.opcode !== 'patching_jscommand') return `${word}(${values.join(', ')})`;
  // The statement ends with its line, so that only the last value may have several.
  if (values.slice(0, -1).some(value => value.includes('\n'))) {
    const keyed = names.map((name, i) => `${name}: ${values[i]}`);
    return `patching.jscommand(${keyed.join(', ')}, mutation: ${JSON.stringify(block.mutation)})`;
  }
  // Values stand side by side, and what could join with its neighbour is in brackets.
  const isAlone = (value: string): boolean => values.length === 1 || /^"([^"\\]|\\.)*"$/.test(value);
  return `${word} ${values.map(value => (isAlone(value) ? value : `(${value})`)).join(' ')}`;
}
