import {Cast} from '../../../common/cast';
import {vmLog} from '../../../common/logger';
import type {BlockRecord} from '../../../project/records';
import {variadicItemCount} from '../../../project/variadic-items';
import type {CompiledBlock} from '../extension-blocks';
import {InputType as T} from '../input-type';
import {IntermediateInput} from '../intermediate';
import {InputOpcode as I} from '../opcodes';
import {getProcedureInfo} from './procedures';
import type {ScriptTreeGenerator} from './script-tree-generator';

type Reporter = (tree: ScriptTreeGenerator, block: BlockRecord, preserveStrings: boolean) => IntermediateInput;
/** Operand names to the block's inputs, read as a type where one is given. Their order is that of the computation. */
export type Operands = Record<string, readonly [input: string, as?: number]>;

/** Reporters whose author writes what they compute. */
export const rawReporters: Readonly<Record<string, number>> = {
  patching_jsreporter: T.ANY, patching_jsreporter2: T.ANY, patching_jsreporter3: T.ANY, patching_jsboolean: T.BOOLEAN,
  pelmorautils_patchreporter: T.ANY, pelmorautils_patchreporter2: T.ANY, pelmorautils_patchreporter3: T.ANY,
  pelmorautils_patchboolean: T.BOOLEAN
};

/** Those that promise a number may still answer NaN. */
const extensionTypes: Record<string, number> =
  {any: T.ANY, number: T.NUMBER_OR_NAN, numberOrNaN: T.NUMBER_OR_NAN, string: T.STRING, boolean: T.BOOLEAN};

const node = (opcode: I, type: number, operands: Operands = {}): Reporter => (tree, block) =>
  new IntermediateInput(opcode, type, descendOperands(tree, block, operands));
const ofList = (opcode: I, type: number, operands: Operands = {}): Reporter => (tree, block) =>
  new IntermediateInput(opcode, type, {list: tree.descendVariable(block, 'LIST', 'list'), ...descendOperands(tree, block, operands)});
const constant = (field: string, preserving = false): Reporter => (tree, block, preserveStrings) =>
  tree.createConstantInput(block.fields[field].value, preserving || preserveStrings);
const variadic = (prefix: string, opcode: I, type: number, operandType: number): Reporter => (tree, block) =>
  descendVariadicOperator(tree, block, prefix, opcode, type, operandType);
/** One of several nodes, by the value of a field in lower case. */
const byField = (field: string, choices: Record<string, Reporter>): Reporter => (tree, block, preserveStrings) => {
  const choice = String(block.fields[field]?.value).toLowerCase();
  return Object.hasOwn(choices, choice) ? choices[choice](tree, block, preserveStrings) : tree.createConstantInput(0);
};

const math = (opcode: I, type: number): Reporter => node(opcode, type, {value: ['NUM', T.NUMBER]});
const arithmetic = (opcode: I): Reporter => variadic('NUM', opcode, T.NUMBER_OR_NAN, T.NUMBER);
const comparison = (opcode: I): Reporter => node(opcode, T.BOOLEAN, {left: ['OPERAND1'], right: ['OPERAND2']});
const WHOLE_OR_INF = T.NUMBER_INT | T.NUMBER_INF;

const reporters: Record<string, Reporter> = {
  colour_picker: constant('COLOUR', true),
  math_angle: constant('NUM'),
  math_integer: constant('NUM'),
  math_number: constant('NUM'),
  math_positive_number: constant('NUM'),
  math_whole_number: constant('NUM'),
  text: constant('TEXT'),
  sound_sounds_menu: constant('SOUND_MENU', true),
  event_broadcast_menu(tree, {fields: {BROADCAST_OPTION: {id, value}}}) {
    return tree.createConstantInput(tree.target.lookupBroadcastMsg(id, value)?.name ?? '');
  },

  argument_reporter_string_number(tree, {fields: {VALUE: {value: name}}}) {
    return descendArgument(tree, name) ?? (String(name).toLowerCase() === 'last key pressed' ?
      new IntermediateInput(I.ZP_KEY_LAST_PRESSED, T.STRING) : tree.createConstantInput(0));
  },
  argument_reporter_boolean(tree, {fields: {VALUE: {value: name}}}) {
    const question = String(name).toLowerCase().trim().replace(/\s+/g, ' ').replace(/\s*\?$/, '');
    return descendArgument(tree, name) ?? (question === 'is compiled' || question === 'is ovelt' ?
      tree.createConstantInput(true).toType(T.BOOLEAN) : tree.createConstantInput(0));
  },
  procedures_call(tree, block) {
    const {opcode, inputs, yields} = getProcedureInfo(tree, block);
    return new IntermediateInput(opcode, T.ANY, inputs, yields);
  },

  data_variable(tree, block) {
    return new IntermediateInput(I.VAR_GET, T.ANY, {variable: tree.descendVariable(block, 'VARIABLE', '')});
  },
  data_itemoflist: ofList(I.LIST_GET, T.ANY, {index: ['INDEX']}),
  data_lengthoflist: ofList(I.LIST_LENGTH, T.NUMBER_WHOLE),
  data_listcontainsitem: ofList(I.LIST_CONTAINS, T.BOOLEAN, {item: ['ITEM']}),
  data_itemnumoflist: ofList(I.LIST_INDEX_OF, T.NUMBER_WHOLE, {item: ['ITEM']}),
  data_listcontents: ofList(I.LIST_CONTENTS, T.STRING),
  data_get_list_as(tree, block) {
    const {FORMAT, TYPE} = block.fields;
    return new IntermediateInput(I.LIST_AS, T.STRING,
      {list: tree.descendVariable(block, 'LIST', 'list'), format: (FORMAT ?? TYPE)?.value ?? 'JSON'});
  },

  looks_backdropnumbername: (tree, block) => block.fields.NUMBER_NAME?.value === 'number' ?
    new IntermediateInput(I.LOOKS_BACKDROP_NUMBER, T.NUMBER_POS_INT) : new IntermediateInput(I.LOOKS_BACKDROP_NAME, T.STRING),
  looks_costumenumbername: (tree, block) => block.fields.NUMBER_NAME?.value === 'number' ?
    new IntermediateInput(I.LOOKS_COSTUME_NUMBER, T.NUMBER_POS_INT) : new IntermediateInput(I.LOOKS_COSTUME_NAME, T.STRING),
  // Infinite moves and sizes can end in NaN.
  looks_size: node(I.LOOKS_SIZE_GET, T.NUMBER_OR_NAN),
  looks_costumes: node(I.LOOKS_COSTUMES, T.STRING),
  motion_direction: node(I.MOTION_DIRECTION_GET, T.NUMBER_REAL),
  motion_xposition: node(I.MOTION_X_GET, T.NUMBER_OR_NAN),
  motion_yposition: node(I.MOTION_Y_GET, T.NUMBER_OR_NAN),

  operator_pi: tree => tree.createConstantInput(Math.PI),
  operator_newline: tree => tree.createConstantInput('\n'),
  operator_add: arithmetic(I.OP_ADD),
  operator_subtract: arithmetic(I.OP_SUBTRACT),
  operator_multiply: arithmetic(I.OP_MULTIPLY),
  operator_divide: arithmetic(I.OP_DIVIDE),
  operator_mod: arithmetic(I.OP_MOD),
  operator_join: variadic('STRING', I.OP_JOIN, T.STRING, T.STRING),
  operator_and: variadic('OPERAND', I.OP_AND, T.BOOLEAN, T.BOOLEAN),
  operator_or: variadic('OPERAND', I.OP_OR, T.BOOLEAN, T.BOOLEAN),
  operator_not: node(I.OP_NOT, T.BOOLEAN, {operand: ['OPERAND', T.BOOLEAN]}),
  operator_equals: comparison(I.OP_EQUALS),
  operator_gt: comparison(I.OP_GREATER),
  operator_lt: comparison(I.OP_LESS),
  operator_contains: node(I.OP_CONTAINS, T.BOOLEAN, {string: ['STRING1', T.STRING], contains: ['STRING2', T.STRING]}),
  operator_length: node(I.OP_LENGTH, T.NUMBER_WHOLE, {string: ['STRING', T.STRING]}),
  operator_letter_of: node(I.OP_LETTER_OF, T.STRING, {letter: ['LETTER', T.NUMBER], string: ['STRING', T.STRING]}),
  operator_letters_of: node(I.OP_LETTERS_OF, T.STRING,
    {start: ['LETTER1', T.NUMBER], end: ['LETTER2', T.NUMBER], string: ['STRING', T.STRING]}),
  operator_index_of: node(I.OP_INDEX_OF, T.NUMBER_WHOLE, {substring: ['SUBSTRING', T.STRING], string: ['STRING', T.STRING]}),
  operator_change_case: (tree, block) => new IntermediateInput(I.OP_CHANGE_CASE, T.STRING,
    {...descendOperands(tree, block, {string: ['STRING', T.STRING]}), upper: block.fields.CASE?.value === 'uppercase'}),
  operator_repeat: node(I.OP_REPEAT, T.STRING, {string: ['STRING', T.STRING], count: ['REPEAT', T.NUMBER]}),
  operator_replace: node(I.OP_REPLACE, T.STRING,
    {substring: ['SUBSTRING', T.STRING], string: ['STRING', T.STRING], replacement: ['REPLACE', T.STRING]}),
  operator_trim: node(I.OP_TRIM, T.STRING, {string: ['STRING', T.STRING]}),
  operator_round: math(I.OP_ROUND, WHOLE_OR_INF),
  operator_random: descendRandom,
  operator_mathop: byField('OPERATOR', {
    'abs': math(I.OP_ABS, T.NUMBER_POS | T.NUMBER_ZERO),
    'floor': math(I.OP_FLOOR, WHOLE_OR_INF),
    'ceiling': math(I.OP_CEILING, WHOLE_OR_INF),
    'sqrt': math(I.OP_SQRT, T.NUMBER_OR_NAN),
    'sin': math(I.OP_SIN, T.NUMBER_OR_NAN),
    'cos': math(I.OP_COS, T.NUMBER_OR_NAN),
    'tan': math(I.OP_TAN, T.NUMBER_OR_NAN),
    'asin': math(I.OP_ASIN, T.NUMBER_OR_NAN),
    'acos': math(I.OP_ACOS, T.NUMBER_OR_NAN),
    'atan': math(I.OP_ATAN, T.NUMBER),
    'ln': math(I.OP_LOG_E, T.NUMBER_OR_NAN),
    'log': math(I.OP_LOG_10, T.NUMBER_OR_NAN),
    'e ^': math(I.OP_POW_E, T.NUMBER),
    '10 ^': math(I.OP_POW_10, T.NUMBER)
  }),

  sensing_answer: node(I.SENSING_ANSWER, T.STRING),
  sensing_coloristouchingcolor: node(I.SENSING_COLOR_TOUCHING_COLOR, T.BOOLEAN, {mask: ['COLOR', T.COLOR], target: ['COLOR2', T.COLOR]}),
  sensing_current: byField('CURRENTMENU', {
    year: node(I.SENSING_TIME_YEAR, T.NUMBER_INT),
    month: node(I.SENSING_TIME_MONTH, T.NUMBER_POS_INT),
    date: node(I.SENSING_TIME_DATE, T.NUMBER_POS_INT),
    dayofweek: node(I.SENSING_TIME_WEEKDAY, T.NUMBER_POS_INT),
    hour: node(I.SENSING_TIME_HOUR, T.NUMBER_WHOLE),
    minute: node(I.SENSING_TIME_MINUTE, T.NUMBER_WHOLE),
    second: node(I.SENSING_TIME_SECOND, T.NUMBER_WHOLE),
    refreshtime: descendInterpreted
  }),
  sensing_dayssince2000: node(I.SENSING_TIME_DAYS_SINCE_2000, T.NUMBER),
  sensing_distanceto: node(I.SENSING_DISTANCE, T.NUMBER_OR_NAN, {target: ['DISTANCETOMENU', T.STRING]}),
  // A number would mean a key code.
  sensing_keypressed: (tree, block) => new IntermediateInput(I.SENSING_KEY_DOWN, T.BOOLEAN, {key: literalAsText(tree.descendInputOfBlock(block, 'KEY_OPTION'))}),
  sensing_mousedown: node(I.SENSING_MOUSE_DOWN, T.BOOLEAN),
  sensing_mousex: node(I.SENSING_MOUSE_X, T.NUMBER),
  sensing_mousey: node(I.SENSING_MOUSE_Y, T.NUMBER),
  sensing_of: descendAttribute,
  sensing_timer(tree) {
    tree.usesTimer = true;
    return new IntermediateInput(I.SENSING_TIMER_GET, T.NUMBER);
  },
  sensing_touchingcolor: node(I.SENSING_TOUCHING_COLOR, T.BOOLEAN, {color: ['COLOR', T.COLOR]}),
  sensing_touchingobject: node(I.SENSING_TOUCHING_OBJECT, T.BOOLEAN, {object: ['TOUCHINGOBJECTMENU']}),
  sensing_username: node(I.SENSING_USERNAME, T.STRING),
  control_get_counter: node(I.CONTROL_COUNTER, T.NUMBER_WHOLE),
  zp_getLastKeyPressed: node(I.ZP_KEY_LAST_PRESSED, T.STRING)
};

export function descendInput(tree: ScriptTreeGenerator, block: BlockRecord, preserveStrings: boolean): IntermediateInput {
  const {opcode} = block;
  if (Object.hasOwn(rawReporters, opcode)) return descendRawSourceInput(tree, block, rawReporters[opcode]);
  const extension = tree.runtime.compilerExtensions.get(opcode);
  if (extension && extension.type !== 'command') return descendCompilerExtensionInput(tree, block, extension as CompiledBlock);
  const older = tree.oldCompilerStub?.descendInputFromNewCompiler(block);
  if (older) return older;
  if (Object.hasOwn(reporters, opcode)) return reporters[opcode](tree, block, preserveStrings);
  if (tree.runtime.getOpcodeFunction(opcode)) return descendInterpreted(tree, block);
  const fields = Object.values(block.fields);
  if (fields.length === 1 && Object.keys(block.inputs).length === 0) return tree.createConstantInput(fields[0].value, preserveStrings);
  const message = `IR: Unknown input: ${opcode}`;
  vmLog.warn(message, block);
  throw new Error(message);
}

export function descendOperands(tree: ScriptTreeGenerator, block: BlockRecord, operands: Operands, preserving = false): Record<string, IntermediateInput> {
  return Object.fromEntries(Object.entries(operands).map(([name, [input, as]]) => {
    const value = tree.descendInputOfBlock(block, input, preserving);
    return [name, as === undefined ? value : value.toType(as)];
  }));
}

function descendArgument({script}: ScriptTreeGenerator, name: string): IntermediateInput | null {
  const index = script.arguments.lastIndexOf(name);
  return index < 0 ? null : new IntermediateInput(I.PROCEDURE_ARGUMENT, T.ANY, {index});
}

/** From the left: four operands give ((1 op 2) op 3) op 4. */
function descendVariadicOperator(tree: ScriptTreeGenerator, block: BlockRecord, prefix: string, opcode: I, type: number, operandType: number): IntermediateInput {
  const operand = (number: number): IntermediateInput => tree.descendInputOfBlock(block, prefix + number).toType(operandType);
  let result = new IntermediateInput(opcode, type, {left: operand(1), right: operand(2)});
  for (let i = 3; i <= variadicItemCount(block); i++) {
    result = new IntermediateInput(opcode, type, {left: result.toType(operandType), right: operand(i)});
  }
  return result;
}

/** Between two constants it is known now whether whole numbers are wanted. */
function descendRandom(tree: ScriptTreeGenerator, block: BlockRecord): IntermediateInput {
  const from = tree.descendInputOfBlock(block, 'FROM');
  const to = tree.descendInputOfBlock(block, 'TO');
  const make = (low: IntermediateInput, high: IntermediateInput, useInts: boolean, useFloats: boolean): IntermediateInput =>
    new IntermediateInput(I.OP_RANDOM, T.NUMBER_OR_NAN, {low, high, useInts, useFloats});
  const ends = [from, to].filter(end => end.opcode === I.CONSTANT);
  if (ends.length < 2) return make(from, to, false, false);
  const [low, high] = ends.toSorted((a, b) => Cast.toNumber(a.inputs.value) - Cast.toNumber(b.inputs.value));
  if (Cast.toNumber(low.inputs.value) === Cast.toNumber(high.inputs.value)) return tree.createConstantInput(Cast.toNumber(low.inputs.value));
  const useInts = ends.every(end => Cast.isInt(end.inputs.value));
  return make(low.toType(T.NUMBER), high.toType(T.NUMBER), useInts, !useInts);
}

const spriteAttributes: Record<string, [opcode: I, type: number]> = {
  'x position': [I.SENSING_OF_POS_X, T.NUMBER_OR_NAN],
  'y position': [I.SENSING_OF_POS_Y, T.NUMBER_OR_NAN],
  'direction': [I.SENSING_OF_DIRECTION, T.NUMBER_REAL],
  'costume #': [I.SENSING_OF_COSTUME_NUMBER, T.NUMBER_WHOLE],
  'costume name': [I.SENSING_OF_COSTUME_NAME, T.STRING | T.NUMBER_ZERO],
  'size': [I.SENSING_OF_SIZE, T.NUMBER_OR_NAN]
};
const stageAttributes: Record<string, [opcode: I, type: number]> = {
  'background #': [I.SENSING_OF_BACKDROP_NUMBER, T.NUMBER_POS_INT],
  'backdrop #': [I.SENSING_OF_BACKDROP_NUMBER, T.NUMBER_POS_INT],
  'backdrop name': [I.SENSING_OF_BACKDROP_NAME, T.STRING]
};

function descendAttribute(tree: ScriptTreeGenerator, block: BlockRecord): IntermediateInput {
  const property = block.fields.PROPERTY?.value;
  const object = tree.descendInputOfBlock(block, 'OBJECT').toType(T.STRING);
  if (object.opcode !== I.CONSTANT) return new IntermediateInput(I.SENSING_OF, T.ANY, {object, property});
  if (property === 'volume') return new IntermediateInput(I.SENSING_OF_VOLUME, T.NUMBER_OR_NAN, {object, property});
  const attributes = object.isConstant('_stage_') ? stageAttributes : spriteAttributes;
  if (!Object.hasOwn(attributes, property)) return new IntermediateInput(I.SENSING_OF_VAR, T.ANY, {object, property});
  const [opcode, type] = attributes[property];
  return new IntermediateInput(opcode, type, {object});
}

/** Block functions get typed values as the texts that they are, as when they are interpreted. */
export function literalAsText(value: IntermediateInput): IntermediateInput {
  return value.opcode === I.CONSTANT ? value.toType(T.STRING) : value;
}

/** A reporter that the interpreter's function computes. */
export function descendInterpreted(tree: ScriptTreeGenerator, block: BlockRecord): IntermediateInput {
  const {opcode, id, mutation} = block;
  return new IntermediateInput(I.COMPATIBILITY_LAYER, T.ANY,
    {opcode, id, inputs: descendAllInputs(tree, block, Object.keys(block.inputs), literalAsText), fields: fieldValues(block), mutation}, true);
}

export function descendAllInputs(tree: ScriptTreeGenerator, block: BlockRecord, names: readonly string[],
  convert = (value: IntermediateInput): IntermediateInput => value): Record<string, IntermediateInput> {
  return Object.fromEntries(names.map(name => [name, convert(tree.descendInputOfBlock(block, name, true))]));
}

export function fieldValues(block: BlockRecord): Record<string, string> {
  return Object.fromEntries(Object.entries(block.fields).map(([name, field]) => [name, field.value]));
}

export function descendCompilerExtensionInput(tree: ScriptTreeGenerator, block: BlockRecord, compiler: CompiledBlock): IntermediateInput {
  return new IntermediateInput(I.EXTENSION, extensionTypes[compiler.type] ?? T.ANY,
    {compiler, inputs: descendAllInputs(tree, block, Object.keys(block.inputs)), fields: fieldValues(block), mutation: block.mutation ?? {}});
}

/** The author's text, in pieces that reporters can fill. It needs the user's leave, which loading its extension asks for. */
export function descendRawSourceFragments(tree: ScriptTreeGenerator, block: BlockRecord): IntermediateInput[] {
  if (!tree.runtime.extensionManager?.isExtensionLoaded('patching')) return [];
  const numbered = Object.keys(block.inputs).filter(name => /^ARG\d+$/.test(name))
    .sort((a, b) => Number(a.slice(3)) - Number(b.slice(3)));
  const names = numbered.length ? numbered : ['A', 'B', 'C'].filter(name => block.inputs[name]);
  return names.map(name => tree.descendInputOfBlock(block, name, true));
}

export function descendRawSourceInput(tree: ScriptTreeGenerator, block: BlockRecord, type: number): IntermediateInput {
  return new IntermediateInput(I.RAW_SOURCE, type, {fragments: descendRawSourceFragments(tree, block)});
}

export function descendSwitchValue(tree: ScriptTreeGenerator, block: BlockRecord): IntermediateInput {
  const value = tree.descendInputOfBlock(block, 'VALUE');
  return value.opcode === I.RAW_SOURCE ? value : value.toType(T.STRING);
}
