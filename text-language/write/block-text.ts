import type {BlockMutation} from '../../project/records';
import type {BlockEntry, FieldArray, InputArray, InputValue, Primitive} from '../../serialization/sb3/format';
import {primitiveKind} from '../../serialization/sb3/primitives';
import type {Slot} from '../project-rest';
import {BOOLEAN, LIST, MESSAGE, procedureSlots, slotOf, TEXT, VARIABLE} from '../slots';
import {stdlibPackageInfo, stdlibProcedureIndex} from '../stdlib/packages';
import {
  binaryOperators,
  fieldKeys,
  functionWords,
  keywords,
  listMethods,
  spriteProperties,
  statementWords,
  type WordPart,
  type WordRow
} from '../words';
import {activeOf} from './active-of';
import {stepText} from './comments';
import type {ScriptContext} from './context';
import {bareOrQuoted, isFreeName, isIdentifier, isReserved, keyText, quote} from './names';
import {readTextList, type Procedure} from './procedures';
import {boxText} from './values';

/** An expression, and how tightly it holds together: operators have their own strength, all else that of a name. */
interface Expression {
  text: string;
  precedence: number;
}
const WHOLE = 100;
const NOT = 7;
const whole = (text: string): Expression => ({text, precedence: WHOLE});
const wrap = ({text, precedence}: Expression, least: number): string => (precedence < least ? `(${text})` : text);

const noMutation: BlockMutation = {tagName: 'mutation', children: []};
type AnySlot = Slot | typeof BOOLEAN | undefined;

const isBranch = (name: string): boolean => name.startsWith('SUBSTACK');

function byOpcode(rows: readonly WordRow[]): Map<string, WordRow[]> {
  const map = new Map<string, WordRow[]>();
  for (const row of rows) if (!row.onlyRead) map.set(row.opcode, [...(map.get(row.opcode) ?? []), row]);
  return map;
}
const statementRows = byOpcode(statementWords);
const functionRows = byOpcode(functionWords);
const functionNames = new Set([...functionWords.map(({word}) => word), 'min', 'max']);

interface Sign {
  sign: string;
  inputs: readonly [string, string];
  precedence: number;
}
const signs = new Map<string, Sign>();
const negatedSigns = new Map<string, Sign>();
for (const [sign, {opcode, inputs, precedence, negated}] of binaryOperators) {
  const map = negated ? negatedSigns : signs;
  if (!map.has(opcode)) map.set(opcode, {sign, inputs, precedence});
}
const propertyWords = new Map([...spriteProperties].map(([word, property]) => [property, word]));

/** Blocks whose inputs are counted, with the names of these inputs before the number. */
const COUNTED: Record<string, string> = {
  operator_min: 'NUM',
  operator_max: 'NUM',
  patching_jscommand: 'ARG',
  patching_jsreporter: 'ARG',
  patching_jsboolean: 'ARG'
};

/**
 * The text of a script's blocks. Every form that is written here reads back as the same block; what has no form of its
 * own is written as a call that names all its inputs and fields.
 */
export class BlockWriter {
  constructor(readonly context: ScriptContext) {}

  /** The statements from a block on, each on lines of its own. */
  chain(first: InputValue, indent: string): string {
    let text = '';
    for (let id = first; typeof id === 'string';) {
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

  private find(id: unknown): BlockEntry | null {
    const {blocks} = this.context;
    if (typeof id !== 'string' || !Object.hasOwn(blocks, id)) return null;
    const block = blocks[id];
    return Array.isArray(block) || typeof block?.opcode !== 'string' ? null : block;
  }

  /** `{ … }` behind a statement. */
  body(block: BlockEntry, input: string, indent: string): string {
    const value = block.inputs?.[input];
    const inner = value ? this.chain(activeOf(value), `${indent}  `) : '';
    return ` {\n${inner || '\n'}${indent}}`;
  }

  /** The one block of a branch, if it has no comment and `fits`. It counts as written. */
  single(block: BlockEntry, input: string, fits: (inner: BlockEntry) => boolean): BlockEntry | null {
    const id = activeOf(block.inputs?.[input] ?? [1, null]);
    const inner = this.find(id);
    if (!inner || inner.next || this.context.comments.has(id as string) || !fits(inner)) return null;
    return this.claim(id as string);
  }

  /** Without line break and indentation in front. */
  statement(block: BlockEntry, indent: string): string {
    const structure = structures[block.opcode]?.(this, block, indent);
    if (structure) return structure;
    for (const row of statementRows.get(block.opcode) ?? []) {
      const text = this.row(row, block, indent);
      if (text !== null) return text;
    }
    // Only a value may be written as `list.length`.
    if (block.opcode === 'data_lengthoflist') return this.generic(block, indent, true);
    const expression = this.words(block, true);
    if (!expression) return this.generic(block, indent, true);
    // Some words begin statements of their own.
    const [word] = /^\w*/.exec(expression.text)!;
    const isOther = keywords.has(word) && block.opcode !== 'patching_jscommand';
    return `${isOther ? `(${expression.text})` : expression.text};`;
  }

  // ---- inputs ----

  /** The block's inputs that hold something, without branches. */
  inputsOf(block: BlockEntry): string[] {
    return Object.keys(block.inputs ?? {}).filter(name => !isBranch(name) && this.holds(block.inputs![name]));
  }

  private holds(input: InputArray): boolean {
    const active = Array.isArray(input) ? activeOf(input) : null;
    return Array.isArray(active) || this.find(active) !== null;
  }

  slot(block: BlockEntry, input: string): AnySlot {
    return slotOf(block.opcode, input, this.context.slots);
  }

  /** The value of an input as an argument. */
  value(block: BlockEntry, input: string, slot = this.slot(block, input)): string {
    return this.expression(block, input, slot).text;
  }

  /** As an operand, in brackets if it holds together less than `least`. */
  operand(block: BlockEntry, input: string, least: number): string {
    return wrap(this.expression(block, input), least);
  }

  expression(block: BlockEntry, input: string, slot: AnySlot = this.slot(block, input), multiline = true): Expression {
    const held = block.inputs?.[input];
    const active = held && Array.isArray(held) ? activeOf(held) : null;
    if (Array.isArray(active)) return whole(this.primitive(active, slot, multiline));
    const inner = this.find(active);
    if (!inner) return whole('null');
    if (inner.shadow) return this.shadow(inner, input, slot);
    if (!this.claim(active as string)) return whole('null');
    return this.reporter(inner);
  }

  private primitive(value: Primitive, slot: AnySlot, multiline: boolean): string {
    const [code, name, id] = value;
    switch (code) {
      case MESSAGE:
        return `broadcast(${quote(String(name))})`;
      case VARIABLE:
        return this.variable(String(name), id);
      case LIST:
        return this.isList(name, id) ? `lists[${quote(name)}]` : `list(${quote(String(name))}, ${quote(String(id))})`;
      default:
        return boxText(value, slot, multiline);
    }
  }

  private shadow(inner: BlockEntry, input: string, slot: AnySlot): Expression {
    const box = toBox(inner);
    if (box) return whole(this.primitive(box, slot, true));
    if (inner.opcode.startsWith('argument_reporter')) return this.argument(inner);
    const choice = choiceOf(inner, input);
    const callee = this.callee(inner.opcode);
    if (choice !== null && callee) return whole(`${callee}(${quote(choice)})`);
    return whole(`shadow ${this.generic(inner, '', false)}`);
  }

  reporter(block: BlockEntry): Expression {
    return this.words(block, false) ?? whole(this.generic(block, '', false));
  }

  // ---- names ----

  /** Whether a bare name would mean this variable and nothing else. */
  private isBare(name: string, asValue: boolean): boolean {
    const {taken, ownNames, parameters, lists} = this.context;
    if (!isFreeName(name) || taken.has(name) || ownNames.has(name)) return false;
    return !asValue || !(lists.has(name) || parameters.some(({ident}) => ident === name));
  }

  /** Whether the name alone leads to this variable. Ids that lead nowhere go by the name, too. */
  private isKnown(name: unknown, id: unknown, ids: ReadonlyMap<string, string>): name is string {
    return typeof name === 'string' && (!this.context.ids.has(id as string) || ids.get(name) === id);
  }

  private isList(name: unknown, id: unknown): name is string {
    return this.isKnown(name, id, this.context.lists);
  }

  variable(name: string, id: unknown): string {
    const local = this.context.locals.get(name);
    if (local !== undefined && this.context.ownNames.has(local)) return local;
    if (!this.isKnown(name, id, this.context.variables)) return `var(${quote(name)}, ${quote(String(id))})`;
    return this.isBare(name, true) ? name : `vars[${quote(name)}]`;
  }

  /** A variable that gets a value; null when its name would lead to another one. */
  assigned(block: BlockEntry): {text: string; local?: string} | null {
    const [name, id] = block.fields?.VARIABLE ?? [];
    const local = this.context.locals.get(name);
    if (local !== undefined && this.context.ownNames.has(local)) return {text: local, local};
    if (!this.isKnown(name, id, this.context.variables)) return null;
    return {text: this.isBare(name, false) ? name : `vars[${quote(name)}]`};
  }

  private argument(block: BlockEntry, isNamed = false): Expression {
    const name = String(block.fields?.VALUE?.[0] ?? '');
    const isCondition = block.opcode === 'argument_reporter_boolean';
    const parameter = this.context.parameters.find(other => other.name === name);
    if (parameter && (parameter.kind === 'b') !== isCondition) {
      // The name alone would get the shape that the parameter has now.
      return isCondition ? whole(`arg(${quote(name)}, "boolean")`) : whole(this.generic(block, '', false));
    }
    if (parameter && !isNamed && isFreeName(parameter.ident)) return whole(parameter.ident);
    return whole(`arg(${quote(name)}${isCondition ? ', "boolean"' : ''})`);
  }

  /** A block's name in front of its arguments; null when the name would be read as something else. */
  private callee(opcode: string): string | null {
    const [, prefix, rest] = /^([A-Za-z][A-Za-z0-9]*)_(\w+)$/.exec(opcode) ?? [];
    if (prefix === undefined || !isIdentifier(rest)) {
      return isIdentifier(opcode) && !keywords.has(opcode) && !isReserved(opcode) && !functionNames.has(opcode)
        ? opcode
        : null;
    }
    const {lists, variables, ownNames, taken, parameters} = this.context;
    // As in `items.add(…)` and `text.letter(…)`.
    const isMethod =
      taken.has(prefix) ||
      (lists.has(prefix) && listMethods.has(rest)) ||
      (rest === 'letter' &&
        (variables.has(prefix) || ownNames.has(prefix) || parameters.some(({ident}) => ident === prefix)));
    return isMethod || isReserved(prefix) || (keywords.has(prefix) && prefix !== 'sound') ? null : `${prefix}.${rest}`;
  }

  // ---- blocks with words of their own ----

  private words(block: BlockEntry, isStatement: boolean): Expression | null {
    const {opcode} = block;
    if (opcode === 'procedures_call') {
      const call = this.procedureCall(block, isStatement);
      return call === null ? null : whole(call);
    }
    if (Object.hasOwn(COUNTED, opcode)) return this.counted(block, COUNTED[opcode]);
    if (opcode === 'data_variable' && !isStatement) {
      const [name, id] = block.fields?.VARIABLE ?? [];
      return typeof name === 'string' ? whole(this.variable(name, id)) : null;
    }
    if (opcode === 'data_listcontents' && !isStatement) {
      const [name, id] = block.fields?.LIST ?? [];
      return typeof name === 'string' ? whole(this.primitive([LIST, name, id], undefined, true)) : null;
    }
    if (opcode.startsWith('argument_reporter') && !(isStatement && opcode.endsWith('boolean'))) {
      return this.argument(block, isStatement);
    }
    if (block.mutation) return null;
    const operator = this.operator(block, isStatement);
    if (operator) return operator;
    for (const row of functionRows.get(opcode) ?? []) {
      const text = this.row(row, block, '', true);
      if (text !== null) return whole(text);
    }
    return null;
  }

  /** Whether the block has these inputs and these fields, and no others. */
  has(block: BlockEntry, inputs: readonly string[], fieldCount = 0): boolean {
    const filled = this.inputsOf(block);
    return (
      filled.length === inputs.length &&
      inputs.every(name => filled.includes(name)) &&
      Object.keys(block.fields ?? {}).length === fieldCount
    );
  }

  private operator(block: BlockEntry, isStatement: boolean): Expression | null {
    const {opcode} = block;
    const sign = signs.get(opcode);
    if (sign) return this.binary(sign, block, isStatement);
    switch (opcode) {
      case 'operator_not':
        return this.negation(block);
      case 'operator_letter_of': {
        if (!this.has(block, ['LETTER', 'STRING'])) return null;
        const letter = this.value(block, 'LETTER');
        const string = this.operand(block, 'STRING', WHOLE);
        // Lists have methods of their own.
        return whole(`${/^lists?[[(]/.test(string) ? `(${string})` : string}.letter(${letter})`);
      }
      case 'data_lengthoflist': {
        const list = this.has(block, [], 1) ? this.list(block) : null;
        return list === null ? null : whole(`${list}.length`);
      }
      case 'sensing_of': {
        const property = block.fields?.PROPERTY;
        const menu = this.find(activeOf(block.inputs?.OBJECT ?? [1, null]));
        const object = menu?.opcode === 'sensing_of_object_menu' && menu.shadow ? choiceOf(menu, 'OBJECT') : null;
        if (object === null || !this.has(block, ['OBJECT'], 1) || !isPlainField(property)) return null;
        const word = propertyWords.get(property[0]);
        return whole(`sprites[${quote(object)}].${word ?? `vars[${quote(property[0])}]`}`);
      }
      default:
        return null;
    }
  }

  private binary({sign, inputs, precedence}: Sign, block: BlockEntry, isStatement: boolean): Expression | null {
    const [left, right] = inputs;
    const mayBeEmpty = this.slot(block, left) === BOOLEAN;
    if (!(mayBeEmpty ? this.inputsOf(block).every(name => inputs.includes(name)) : this.has(block, inputs)))
      return null;
    if (Object.keys(block.fields ?? {}).length) return null;
    if (sign === '==' && !isStatement) {
      const truth = truthOf(block);
      if (truth) return whole(truth);
    }
    const text = `${this.operand(block, left, precedence)} ${sign} ${this.operand(block, right, precedence + 1)}`;
    return {text, precedence};
  }

  private negation(block: BlockEntry): Expression | null {
    if (Object.keys(block.fields ?? {}).length || !this.inputsOf(block).every(name => name === 'OPERAND')) return null;
    const active = activeOf(block.inputs?.OPERAND ?? [1, null]);
    const inner = this.find(active);
    if (!inner && !Array.isArray(active)) return whole('not(null)');
    const sign = inner && !inner.shadow && !inner.mutation ? negatedSigns.get(inner.opcode) : undefined;
    if (sign && this.has(inner!, sign.inputs) && this.claim(active as string)) return this.binary(sign, inner!, true);
    return {text: `!${this.operand(block, 'OPERAND', NOT)}`, precedence: NOT};
  }

  /** Blocks with any number of values: `max(a, b, c)`, `js("code")`. */
  private counted(block: BlockEntry, prefix: string): Expression | null {
    const names = this.inputsOf(block).map((_, i) => `${prefix}${i + 1}`);
    const {itemcount = '2', ...more} = block.mutation ?? noMutation;
    const isPlain = Object.keys(more).every(key => key === 'tagName' || key === 'children');
    if (!names.length || !this.has(block, names) || Number(itemcount) !== names.length || !isPlain) return null;
    const {opcode} = block;
    if (opcode === 'patching_jscommand') {
      // Values stand side by side: what could join with its neighbour is in brackets, and only the last may have lines.
      const values = names.map((name, i) => {
        const {text} = this.expression(block, name, undefined, i === names.length - 1);
        return names.length === 1 || /^"([^"\\]|\\.)*"$/.test(text) ? text : `(${text})`;
      });
      return whole(`js ${values.join(' ')}`);
    }
    const word = {patching_jsreporter: 'js', patching_jsboolean: 'js.bool'}[opcode] ?? opcode.slice('operator_'.length);
    return whole(`${word}(${names.map(name => this.value(block, name)).join(', ')})`);
  }

  private procedureCall(block: BlockEntry, isStatement: boolean): string | null {
    const {proccode, return: kind} = block.mutation ?? noMutation;
    const procedure = this.context.procedures.get(proccode);
    const isReporter = Boolean(kind) && kind !== '0' && kind !== 'false';
    if (!procedure || isReporter === isStatement) return null;
    if (isReporter && (String(kind) === '2') !== (procedure.returns === '2')) return null;
    if (Object.keys(block.fields ?? {}).length) return null;
    const slots = procedureSlots(proccode);
    const keys = argumentKeys(block, procedure);
    const values = keys.map((key, i) => this.value(block, key, slots[i]));
    return `${this.procedureName(procedure)}(${values.join(', ')})`;
  }

  private procedureName({ident}: Procedure): string {
    const ofPackage = stdlibProcedureIndex.get(ident);
    const isImported = ofPackage && [...this.context.packages].some(id => stdlibPackageInfo.get(id)!.defs.has(ident));
    return isImported ? `${ofPackage.namespace}.${ofPackage.method}` : `@${ident}`;
  }

  /** The list of the block's one list field; null when the name would lead to another list. */
  list(block: BlockEntry): string | null {
    const [name, id] = block.fields?.LIST ?? [];
    if (!this.isList(name, id)) return null;
    return isFreeName(name) ? name : `lists[${quote(name)}]`;
  }

  /** The block by the words of a row; null when the row cannot say all of it. */
  private row({word, parts}: WordRow, block: BlockEntry, indent: string, isFunction = false): string | null {
    if (block.mutation || !this.fits(parts, block)) return null;
    let text = '';
    let separator = isFunction ? '' : ' ';
    for (const part of parts) {
      if (part.kind === 'fixed' || part.kind === 'chosen') continue;
      if (part.kind === 'between') {
        separator = part.text === ',' ? ', ' : ` ${part.text} `;
        continue;
      }
      if (part.kind === 'branch') return `${word}${text}${this.body(block, part.input, indent)}`;
      text += separator + this.part(part, block);
      separator = isFunction ? ', ' : ' ';
    }
    return isFunction ? `${word}(${text})` : `${word}${text};`;
  }

  /** Whether a row's parts are all that the block has. */
  private fits(parts: readonly WordPart[], block: BlockEntry): boolean {
    const inputs: string[] = [];
    const fields: string[] = [];
    for (const part of parts) {
      if (part.kind === 'between') continue;
      if ('input' in part) {
        if (part.kind !== 'branch' && !(part.kind === 'condition' && !this.holdsInput(block, part.input))) {
          inputs.push(part.input);
        }
      } else {
        fields.push(part.field);
      }
      if (!this.fitsPart(part, block)) return false;
    }
    const hasBranches = parts.some(part => part.kind === 'branch');
    const branches = Object.keys(block.inputs ?? {}).filter(isBranch);
    return this.has(block, inputs, fields.length) && branches.every(name => hasBranches && name === 'SUBSTACK');
  }

  private holdsInput(block: BlockEntry, input: string): boolean {
    return block.inputs?.[input] !== undefined && this.holds(block.inputs[input]);
  }

  private fitsPart(part: Exclude<WordPart, {kind: 'between'}>, block: BlockEntry): boolean {
    if ('field' in part) {
      const field = block.fields?.[part.field];
      if (!field) return false;
      switch (part.kind) {
        case 'fixed':
          return isPlainField(field) && field[0] === part.value;
        case 'effect':
          return isPlainField(field) && /^[^a-z_]+$/.test(field[0]) && field[0] === field[0].toUpperCase();
        case 'variable':
          return this.isKnown(field[0], field[1], this.context.variables);
        case 'list':
          return this.list(block) !== null;
        default:
          return isPlainField(field);
      }
    }
    if (part.kind !== 'menu' && part.kind !== 'chosen') return true;
    const active = activeOf(block.inputs?.[part.input] ?? [1, null]);
    if (Array.isArray(active)) return part.kind === 'menu' && active[0] !== TEXT;
    const inner = this.find(active);
    if (!inner?.shadow) return part.kind === 'menu';
    const choice = inner.opcode === part.menu ? choiceOf(inner, part.input) : null;
    return choice !== null && (part.kind === 'menu' || choice === part.value);
  }

  private part(part: Exclude<WordPart, {kind: 'between' | 'fixed' | 'chosen' | 'branch'}>, block: BlockEntry): string {
    switch (part.kind) {
      case 'value':
      case 'condition':
        return this.value(block, part.input);
      case 'menu': {
        const inner = this.find(activeOf(block.inputs![part.input]));
        const choice = inner?.shadow ? choiceOf(inner, part.input) : null;
        return choice === null ? this.value(block, part.input) : quote(choice);
      }
      case 'message':
        return this.message(block, part.input);
      case 'effect': {
        const [name] = block.fields![part.field];
        const word = name.toLowerCase().replaceAll(' ', '_');
        return isIdentifier(word) ? word : quote(name);
      }
      case 'variable': {
        const [name] = block.fields![part.field];
        return bareOrQuoted(name, isFreeName(name));
      }
      case 'list':
        return this.list(block)!;
      case 'choice':
        return quote(block.fields![part.field][0]);
    }
  }

  /** Behind `broadcast`, a bare name is the message itself. */
  private message(block: BlockEntry, input: string): string {
    const active = activeOf(block.inputs![input]);
    if (Array.isArray(active)) {
      const [code, name, id] = active;
      if (code === MESSAGE) return bareOrQuoted(String(name), isIdentifier(name) && !isReserved(name));
      if (code === VARIABLE && this.isKnown(name, id, this.context.variables)) return `vars[${quote(name)}]`;
    }
    const inner = this.find(active);
    if (inner?.opcode.startsWith('argument_reporter') && this.claim(active as string)) {
      return this.argument(inner, true).text;
    }
    return this.value(block, input);
  }

  // ---- all other blocks ----

  /** A call that names everything the block has. */
  generic(block: BlockEntry, indent: string, isStatement: boolean): string {
    const {opcode, mutation} = block;
    const renamed = opcode === 'procedures_call' ? this.withSourceNames(block) : block;
    const args = this.positional(renamed, isStatement) ?? [
      ...this.inputsOf(renamed).map(name => this.keyedInput(renamed, name)),
      ...Object.entries(renamed.fields ?? {})
        .filter(([name]) => name !== 'PLUS' && name !== 'MINUS')
        .map(([name, field]) => this.keyedField(name, field)),
      ...(mutation ? [`mutation: ${JSON.stringify(renamed.mutation)}`] : [])
    ];
    const callee = this.callee(opcode);
    const text = callee ? `${callee}(${args.join(', ')})` : `raw(${[quote(opcode), ...args].join(', ')})`;
    if (!isStatement) return text;
    const branches = this.branchesOf(block);
    return branches.length ? text + branches.map(name => this.body(block, name, indent)).join('') : `${text};`;
  }

  /** The names of all branches up to the last that has blocks: the reader counts them. */
  private branchesOf(block: BlockEntry): string[] {
    const numbers = Object.keys(block.inputs ?? {})
      .filter(isBranch)
      .map(name => Number(name.slice('SUBSTACK'.length) || 1));
    const last = Math.max(0, ...numbers.filter(Number.isInteger));
    return Array.from({length: last}, (_, i) => (i ? `SUBSTACK${i + 1}` : 'SUBSTACK'));
  }

  /** Blocks whose inputs are called A, B, C and so on, and that have nothing else, need no names. */
  private positional(block: BlockEntry, isStatement: boolean): string[] | null {
    const names = this.inputsOf(block);
    const isInOrder = names.length <= 26 && names.every((name, i) => name === String.fromCharCode(65 + i));
    if (!names.length || !isInOrder || block.mutation || Object.keys(block.fields ?? {}).length) return null;
    const inner = this.find(activeOf(block.inputs!.A));
    const values = names.map(name => this.value(block, name));
    // A block with one text is a choice of a menu.
    const isLikeMenu = !isStatement && names.length === 1 && (values[0].startsWith('"') || inner?.shadow);
    return isLikeMenu ? [`A: ${values[0]}`] : values;
  }

  private keyedInput(block: BlockEntry, name: string): string {
    const text = this.value(block, name);
    // Behind a colon, these would fill a field.
    const isLikeField =
      (fieldKeys.has(name) && /^[[{]/.test(text)) ||
      (name === 'VARIABLE' && /^vars?[[(]/.test(text)) ||
      (name === 'LIST' && /^lists?[[(]/.test(text)) ||
      (name === 'BROADCAST_OPTION' && text.startsWith('broadcast('));
    return `${keyText(name)}${isLikeField ? '= ' : ': '}${text}`;
  }

  private keyedField(name: string, field: FieldArray): string {
    const key = keyText(name);
    const [value, id] = Array.isArray(field) ? field : [field];
    if (typeof value === 'string') {
      const {variables, lists} = this.context;
      const named = (word: string, ids: ReadonlyMap<string, string>): string =>
        `${word}(${quote(value)}${this.isKnown(value, id, ids) ? '' : `, ${quote(String(id))}`})`;
      if (name === 'VARIABLE') return `${key}: ${named('var', variables)}`;
      if (name === 'LIST') return `${key}: ${named('list', lists)}`;
      if (name === 'BROADCAST_OPTION') return `${key}: broadcast(${quote(value)})`;
      if (id === undefined || id === null) return `field ${key}: ${quote(value)}`;
    }
    return `field ${key}: ${JSON.stringify(field)}`;
  }

  /** A call of a custom block whose arguments have the names that its definition gets. */
  private withSourceNames(block: BlockEntry): BlockEntry {
    const procedure = this.context.procedures.get(block.mutation?.proccode);
    if (!procedure) return block;
    const inputs: Record<string, InputArray> = {};
    argumentKeys(block, procedure).forEach((key, i) => {
      const input = block.inputs?.[key];
      if (input) inputs[procedure.parameters[i].ident] = input;
    });
    const argumentids = JSON.stringify(procedure.parameters.map(({ident}) => ident));
    return {...block, inputs, mutation: {...block.mutation!, argumentids}};
  }
}

/** The inputs that hold a call's arguments: calls may have older ids than the definition. */
function argumentKeys(block: BlockEntry, {parameters}: Procedure): string[] {
  const ids = readTextList(block.mutation?.argumentids);
  const isSame = ids.length === parameters.length;
  return parameters.map(({id}, i) => (isSame && Object.hasOwn(block.inputs ?? {}, ids[i]) ? ids[i] : id));
}

const isPlainField = (field: FieldArray | undefined): field is [string] =>
  typeof field?.[0] === 'string' && (field[1] === undefined || field[1] === null);

/** The choice of a menu whose field is called like the input that it stands in. */
function choiceOf(menu: BlockEntry, input: string): string | null {
  const names = Object.keys(menu.fields ?? {});
  const field = menu.fields?.[input];
  const isPlain = names.length === 1 && !Object.keys(menu.inputs ?? {}).length && !menu.mutation;
  return isPlain && isPlainField(field) ? field[0] : null;
}

/** Some programs write boxes as whole blocks. */
function toBox({opcode, fields}: BlockEntry): Primitive | null {
  const kind = primitiveKind(opcode);
  const field = kind && fields?.[kind.field];
  return field ? [kind.code, ...field] : null;
}

/** There are no blocks for true and false. Comparisons of two constants stand for them. */
function truthOf(block: BlockEntry): 'true' | 'false' | null {
  const [left, right] = ['OPERAND1', 'OPERAND2'].map(name => block.inputs![name][1]);
  if (!Array.isArray(left) || !Array.isArray(right) || left[0] !== TEXT || right[0] !== TEXT || left[1] !== '0')
    return null;
  return right[1] === '0' ? 'true' : right[1] === '1' ? 'false' : null;
}

type Structure = (writer: BlockWriter, block: BlockEntry, indent: string) => string | null;

const hasOnly = (writer: BlockWriter, block: BlockEntry, inputs: string[], branches: string[], fields = 0): boolean =>
  !block.mutation &&
  Object.keys(block.fields ?? {}).length === fields &&
  writer.inputsOf(block).every(name => inputs.includes(name)) &&
  Object.keys(block.inputs ?? {}).every(name => !isBranch(name) || branches.includes(name));

const branches: Record<string, string[]> = {
  control_if: ['SUBSTACK'],
  control_if_else: ['SUBSTACK', 'SUBSTACK2']
};

const branching: Structure = (writer, block, indent) => {
  if (!hasOnly(writer, block, ['CONDITION'], branches[block.opcode])) return null;
  const text = `if ${writer.value(block, 'CONDITION')}${writer.body(block, 'SUBSTACK', indent)}`;
  if (block.opcode === 'control_if') return text;
  const single = writer.single(block, 'SUBSTACK2', inner =>
    Boolean(branches[inner.opcode] && hasOnly(writer, inner, ['CONDITION'], branches[inner.opcode]))
  );
  return `${text} else${single ? ` ${branching(writer, single, indent)}` : writer.body(block, 'SUBSTACK2', indent)}`;
};

const assignment: Structure = (writer, block) => {
  if (block.mutation || !writer.has(block, ['VALUE'], 1)) return null;
  const target = writer.assigned(block);
  if (!target) return null;
  const value = writer.value(block, 'VALUE');
  if (block.opcode === 'data_changevariableby') return `${target.text} += ${value};`;
  const {declared} = writer.context;
  const isNew = target.local !== undefined && !declared.has(target.local);
  if (isNew) declared.add(target.local!);
  return `${isNew ? 'local ' : ''}${target.text} = ${value};`;
};

const answer: Structure = (writer, block) =>
  !block.mutation && writer.has(block, ['VALUE']) ? `return ${writer.value(block, 'VALUE')};` : null;

/** Blocks whose form is more than a row of values. All others are rows of the tables of words. */
const structures: Record<string, Structure> = {
  control_if: branching,
  control_if_else: branching,
  control_for_each(writer, block, indent) {
    const target = writer.assigned(block);
    if (!writer.has(block, ['VALUE'], 1) || !hasOnly(writer, block, ['VALUE'], ['SUBSTACK'], 1)) return null;
    if (!target || !isIdentifier(target.text)) return null;
    return `for ${target.text} in ${writer.value(block, 'VALUE')}${writer.body(block, 'SUBSTACK', indent)}`;
  },
  control_case: (writer, block, indent) => caseText(writer, block, indent, ''),
  control_case_fallthrough: (writer, block, indent) => caseText(writer, block, indent, ' fallthrough'),
  control_stop(writer, {fields, inputs}) {
    const option = fields?.STOP_OPTION;
    if (!isPlainField(option) || Object.keys(fields!).length > 1 || Object.keys(inputs ?? {}).length) return null;
    if (option[0] === 'this script') return 'return;';
    const isWord = ['all', 'other scripts in sprite'].includes(option[0]);
    return `stop ${isWord ? option[0].replaceAll(' ', '_') : quote(option[0])};`;
  },
  procedures_return: answer,
  data_setvariableto: assignment,
  data_changevariableby: assignment
};

function caseText(writer: BlockWriter, block: BlockEntry, indent: string, mark: string): string | null {
  if (!writer.has(block, ['VALUE']) || !hasOnly(writer, block, ['VALUE'], ['SUBSTACK'])) return null;
  return `case ${writer.value(block, 'VALUE')}${mark}${writer.body(block, 'SUBSTACK', indent)}`;
}
