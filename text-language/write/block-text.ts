import type {BlockEntry, InputValue, Primitive} from '../../serialization/sb3/format';
import type {Slot} from '../project-rest';
import {LIST, MESSAGE, slotOf, VARIABLE, type BOOLEAN} from '../slots';
import {keywords} from '../words';
import {activeOf, blockAt, choiceOf, fieldCount, isBranch, toPrimitive} from './block-shapes';
import {genericCall, procedureCall} from './calls';
import {stepText} from './comments';
import type {ScriptContext} from './context';
import {isFreeName, quote} from './names';
import {countedText, isCounted, operatorText, whole, type Expression} from './operators';
import {functionRow, statementRow} from './rows';
import {Scope} from './scope';
import {structures} from './structures';
import {boxText} from './values';

type AnySlot = Slot | typeof BOOLEAN | undefined;

/**
 * The text of a script's blocks. Every form that is written here reads back as the same block; what has no form of its
 * own is written as a call that names all its inputs and fields.
 */
export class BlockWriter {
  readonly scope: Scope;

  constructor(readonly context: ScriptContext) {
    this.scope = new Scope(context);
  }

  /** The statements from a block on, each on lines of its own. */
  chain(first: InputValue, indent: string): string {
    let text = '';
    let id = first;
    while (typeof id === 'string') {
      const block = this.claim(id);
      if (!block) break;
      text += stepText(this.context.comments.get(id), this.statement(block, indent), indent);
      id = block.next ?? null;
    }
    return text;
  }

  /** The block, unless it is missing or has its text already. */
  claim(id: string): BlockEntry | null {
    const block = this.find(id);
    if (!block || this.context.written.has(id)) return null;
    this.context.written.add(id);
    return block;
  }

  find(id: unknown): BlockEntry | null {
    return blockAt(this.context.blocks, id);
  }

  /** `{ … }` behind a statement. */
  body(block: BlockEntry, input: string, indent: string): string {
    const inner = this.chain(activeOf(block.inputs?.[input]), `${indent}  `);
    return ` {\n${inner || '\n'}${indent}}`;
  }

  /** The one block of a branch, if it has no comment and `fits`. It counts as written. */
  single(block: BlockEntry, input: string, fits: (inner: BlockEntry) => boolean): BlockEntry | null {
    const id = activeOf(block.inputs?.[input]);
    const inner = this.find(id);
    if (!inner || inner.next || this.context.comments.has(id as string) || !fits(inner)) return null;
    return this.claim(id as string);
  }

  /** Without line break and indentation in front. */
  statement(block: BlockEntry, indent: string): string {
    const text = structures.get(block.opcode)?.(this, block, indent) ?? statementRow(this, block, indent);
    if (text !== null) return text;
    // Only a value may be written as `list.length`.
    const expression = block.opcode === 'data_lengthoflist' ? null : this.words(block, true)?.text;
    if (!expression) return genericCall(this, block, indent, true);
    // Some words begin statements of their own.
    const [word] = /^\w*/.exec(expression)!;
    return keywords.has(word) && block.opcode !== 'patching_jscommand' ? `(${expression});` : `${expression};`;
  }

  /** The names of the block's inputs that hold something, without branches. */
  inputsOf(block: BlockEntry): string[] {
    return Object.keys(block.inputs ?? {}).filter(name => !isBranch(name) && this.holds(block, name));
  }

  holds(block: BlockEntry, input: string): boolean {
    const active = activeOf(block.inputs?.[input]);
    return Array.isArray(active) || this.find(active) !== null;
  }

  /** Whether the block has these inputs and so many fields, and no others. */
  has(block: BlockEntry, inputs: readonly string[], fields = 0): boolean {
    const filled = this.inputsOf(block);
    return (
      filled.length === inputs.length && inputs.every(name => filled.includes(name)) && fieldCount(block) === fields
    );
  }

  /** What the reader expects in an input. */
  slot(block: BlockEntry, input: string): AnySlot {
    return slotOf(block.opcode, input, this.context.slots);
  }

  /** The value of an input as an argument. */
  value(block: BlockEntry, input: string, slot = this.slot(block, input)): string {
    return this.expression(block, input, slot).text;
  }

  /** The value as an operand, in brackets if it holds together less than `least`. */
  operand(block: BlockEntry, input: string, least: number): string {
    const {text, precedence} = this.expression(block, input);
    return precedence < least ? `(${text})` : text;
  }

  expression(block: BlockEntry, input: string, slot: AnySlot = this.slot(block, input)): Expression {
    const active = activeOf(block.inputs?.[input]);
    if (Array.isArray(active)) return whole(this.primitive(active, slot));
    const inner = this.find(active);
    if (inner?.shadow) return whole(this.shadow(inner, input, slot));
    if (!inner || !this.claim(active as string)) return whole('null');
    return this.words(inner, false) ?? whole(genericCall(this, inner, '', false));
  }

  private primitive(value: Primitive, slot?: AnySlot): string {
    const [code, name, id] = value;
    switch (code) {
      case MESSAGE:
        return `broadcast(${quote(String(name))})`;
      case VARIABLE:
        return this.scope.variable(String(name), id);
      case LIST:
        if (this.scope.isKnown('lists', name, id)) return `lists[${quote(name)}]`;
        return `list(${quote(String(name))}, ${quote(String(id))})`;
      default:
        return boxText(value, slot);
    }
  }

  private shadow(block: BlockEntry, input: string, slot: AnySlot): string {
    const box = toPrimitive(block);
    if (box) return this.primitive(box, slot);
    if (block.opcode.startsWith('argument_reporter')) return this.argument(block);
    const choice = choiceOf(block, input);
    const callee = this.scope.callee(block.opcode);
    return choice !== null && callee ? `${callee}(${quote(choice)})` : `shadow ${genericCall(this, block, '', false)}`;
  }

  /** An argument of the custom block around it; `isNamed` where a bare name would mean something else. */
  argument(block: BlockEntry, isNamed = false): string {
    const name = String(block.fields?.VALUE?.[0] ?? '');
    const isCondition = block.opcode === 'argument_reporter_boolean';
    const parameter = this.context.parameters.find(other => other.name === name);
    const isSame = !parameter || (parameter.kind === 'b') === isCondition;
    // The name alone would get the shape that the parameter has now.
    if (!isSame && !isCondition) return genericCall(this, block, '', false);
    if (parameter && isSame && !isNamed && isFreeName(parameter.ident)) return parameter.ident;
    return `arg(${quote(name)}${isCondition ? ', "boolean"' : ''})`;
  }

  /** Blocks with signs and words of their own; null for all others. */
  private words(block: BlockEntry, isStatement: boolean): Expression | null {
    const {opcode} = block;
    const asWhole = (text: string | null): Expression | null => (text === null ? null : whole(text));
    if (opcode === 'procedures_call') return asWhole(procedureCall(this, block, isStatement));
    // As a value, the code of a statement would take what follows for code, too.
    if (opcode === 'patching_jscommand' && !isStatement) return null;
    if (isCounted(opcode)) return asWhole(countedText(this, block));
    if (opcode === 'argument_reporter_string_number' || (opcode === 'argument_reporter_boolean' && !isStatement)) {
      return whole(this.argument(block, isStatement));
    }
    const value = isStatement ? null : toPrimitive(block);
    if (value && value[0] >= VARIABLE) return whole(this.primitive(value));
    if (block.mutation) return null;
    return operatorText(this, block, isStatement) ?? asWhole(functionRow(this, block));
  }
}
