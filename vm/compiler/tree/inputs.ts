/*
 * Turns one reporter block into a node of the intermediate tree: an opcode, a value type and its
 * operands. `descendInput` picks the path by opcode, and the first match wins. Most entries of the
 * `reporters` table come from small factories such as `node` and `variadic`; their operands go
 * through the tree generator, which comes back to `descendInput` for a nested reporter. Facts that
 * outlive one block, such as use of the timer, are kept on the generator and its script.
 * `hasItsTimeInterpreted` stands apart: it walks the raw blocks and builds no nodes.
 */
import {Cast} from '../../../common/cast';
import {vmLog} from '../../../common/logger';
import type {BlockContainer} from '../../../project/block-container';
import type {BlockRecord as Block} from '../../../project/records';
import {variadicItemCount} from '../../../project/variadic-items';
import type {Runtime} from '../../engine/runtime';
import {isPure, type CompiledBlock} from '../extension-blocks';
import {getNumberInputType, InputType as T} from '../input-type';
import {IntermediateInput as Value} from '../intermediate';
import {InputOpcode as I} from '../opcodes';
import {
  boolean,
  color,
  descendOperands,
  descendTyped,
  list,
  number,
  plain,
  text,
  typed,
  variable,
  type Operands
} from './operands';
import {getProcedureInfo} from './procedures';
import type {ScriptTreeGenerator as Tree} from './script-tree-generator';

/**
 * The slot that holds the reporter sets `preserveStrings`. It matters where a field's text becomes
 * a constant, so reporters that build other nodes leave the parameter out.
 */
type Reporter = (tree: Tree, block: Block, preserveStrings: boolean) => Value;
/** Reporters whose author writes what they compute. */
export const rawReporters: Readonly<Record<string, number>> = {
  patching_jsreporter: T.ANY,
  patching_jsreporter2: T.ANY,
  patching_jsreporter3: T.ANY,
  patching_jsboolean: T.BOOLEAN,
  pelmorautils_patchreporter: T.ANY,
  pelmorautils_patchreporter2: T.ANY,
  pelmorautils_patchreporter3: T.ANY,
  pelmorautils_patchboolean: T.BOOLEAN
};

/** Those that promise a number may still answer NaN. */
const extensionTypes: Record<string, number> = {
  any: T.ANY,
  number: T.NUMBER_OR_NAN,
  numberOrNaN: T.NUMBER_OR_NAN,
  string: T.STRING,
  boolean: T.BOOLEAN
};

/**
 * Operands are found when a block is descended, not when the table is built, so one entry serves
 * all blocks of its opcode. They are descended in the order of the keys, so reordering keys
 * reorders the work.
 */
const node =
  (opcode: I, type: number, operands: Operands = {}): Reporter =>
  (tree, block) =>
    new Value(opcode, type, descendOperands(tree, block, operands));
/**
 * `preserving` overrules a slot that did not ask for preserved strings. The sound menu needs it
 * for a sound whose name looks like a number.
 */
const ofField =
  (name: string, preserving = false): Reporter =>
  (tree, block, preserveStrings) =>
    tree.createConstantInput(block.fields[name].value, preserving || preserveStrings);
/**
 * For inputs numbered from 1: the prefix 'NUM' reads NUM1, NUM2, NUM3 and so on.
 */
const variadic =
  (prefix: string, opcode: I, type: number, operandType: number): Reporter =>
  (tree, block) =>
    descendVariadicOperator(tree, block, prefix, opcode, type, operandType);
/** One of several nodes, by the value of a field in lower case. */
const byField =
  (name: string, choices: Record<string, Reporter>): Reporter =>
  (tree, block, preserveStrings) => {
    // A missing field becomes the text 'undefined', which matches no choice and so ends as the
    // constant 0. A field 'E ^' finds the key 'e ^'.
    const choice = String(block.fields[name]?.value).toLowerCase();
    // `Object.hasOwn` keeps a value like 'constructor' from finding an inherited member of the
    // table object.
    return Object.hasOwn(choices, choice) ? choices[choice](tree, block, preserveStrings) : tree.createConstantInput(0);
  };

const math = (opcode: I, type: number): Reporter => node(opcode, type, {value: number('NUM')});
/**
 * The result type is wider than the operand type, because numbers can combine to NaN: 0 / 0, or
 * Infinity - Infinity.
 */
const arithmetic = (opcode: I): Reporter => variadic('NUM', opcode, T.NUMBER_OR_NAN, T.NUMBER);
/**
 * Operands stay unconverted, because the values themselves decide whether they are compared as
 * numbers or as text.
 */
const comparison = (opcode: I): Reporter =>
  node(opcode, T.BOOLEAN, {left: plain('OPERAND1'), right: plain('OPERAND2')});
/**
 * Rounding leaves an infinity infinite, so the integer type alone would promise too much.
 */
const WHOLE_OR_INF = T.NUMBER_INT | T.NUMBER_INF;

/**
 * An entry here has two effects: `descendInput` compiles the opcode ahead of any interpreter
 * function, and `hasItsTimeInterpreted` stops counting the block as interpreted.
 */
const reporters: Record<string, Reporter> = {
  colour_picker: ofField('COLOUR', true),
  math_angle: ofField('NUM'),
  math_integer: ofField('NUM'),
  math_number: ofField('NUM'),
  math_positive_number: ofField('NUM'),
  math_whole_number: ofField('NUM'),
  text: ofField('TEXT'),
  sound_sounds_menu: ofField('SOUND_MENU', true),
  event_broadcast_menu(
    tree,
    {
      fields: {
        BROADCAST_OPTION: {id, value}
      }
    }
  ) {
    // The node takes id and name from the message that was found, not from the field. An unknown
    // message gives an empty text and does not stop the compilation.
    const message = tree.target.lookupBroadcastMsg(id, value);
    return message
      ? new Value(I.MESSAGE_NAME, T.STRING, {id: message.id, name: message.name})
      : tree.createConstantInput('');
  },

  argument_reporter_string_number(
    tree,
    {
      fields: {
        VALUE: {value: name}
      }
    }
  ) {
    // A parameter of the custom block comes first, so one that is itself named 'last key pressed'
    // still reads its argument. A name that fits neither case reads as 0.
    return (
      descendArgument(tree, name) ??
      (String(name).toLowerCase() === 'last key pressed'
        ? new Value(I.ZP_KEY_LAST_PRESSED, T.STRING)
        : tree.createConstantInput(0))
    );
  },
  argument_reporter_boolean(
    tree,
    {
      fields: {
        VALUE: {value: name}
      }
    }
  ) {
    // Evens out spelling before the comparison: ' Is  Compiled ?' becomes 'is compiled'. Just one
    // question mark is cut from the end.
    const question = String(name)
      .toLowerCase()
      .trim()
      .replace(/\s+/g, ' ')
      .replace(/\s*\?$/, '');
    // The parameter is looked up by the name as written, not by the evened-out one. A script that
    // reaches this code is being compiled, so the answer is already known to be true.
    return (
      descendArgument(tree, name) ??
      (question === 'is compiled' || question === 'is ovelt'
        ? tree.createConstantInput(true).toType(T.BOOLEAN)
        : tree.createConstantInput(0))
    );
  },
  procedures_call(tree, block) {
    // `yields` has to reach the node, since `descendInputOfBlock` reads it there to mark the
    // script. A call that finds no procedure arrives as a NOP without inputs.
    const {opcode, inputs, yields} = getProcedureInfo(tree, block);
    return new Value(opcode, T.ANY, inputs, yields);
  },

  data_variable: node(I.VAR_GET, T.ANY, {variable}),
  data_itemoflist: node(I.LIST_GET, T.ANY, {index: plain('INDEX'), list}),
  data_lengthoflist: node(I.LIST_LENGTH, T.NUMBER_WHOLE, {list}),
  data_listcontainsitem: node(I.LIST_CONTAINS, T.BOOLEAN, {item: plain('ITEM'), list}),
  data_itemnumoflist: node(I.LIST_INDEX_OF, T.NUMBER_WHOLE, {item: plain('ITEM'), list}),
  data_listcontents: node(I.LIST_CONTENTS, T.STRING, {list}),
  data_get_list_as: node(I.LIST_AS, T.STRING, {
    list,
    // FORMAT wins where a block has both fields.
    format: (tree, {fields: {FORMAT, TYPE}}) => (FORMAT ?? TYPE)?.value ?? 'JSON'
  }),

  // Any value other than 'number', a missing field included, asks for the name.
  looks_backdropnumbername: (tree, block) =>
    block.fields.NUMBER_NAME?.value === 'number'
      ? new Value(I.LOOKS_BACKDROP_NUMBER, T.NUMBER_POS_INT)
      : new Value(I.LOOKS_BACKDROP_NAME, T.STRING),
  looks_costumenumbername: (tree, block) =>
    block.fields.NUMBER_NAME?.value === 'number'
      ? new Value(I.LOOKS_COSTUME_NUMBER, T.NUMBER_POS_INT)
      : new Value(I.LOOKS_COSTUME_NAME, T.STRING),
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
  operator_not: node(I.OP_NOT, T.BOOLEAN, {operand: boolean('OPERAND')}),
  operator_equals: comparison(I.OP_EQUALS),
  operator_gt: comparison(I.OP_GREATER),
  operator_lt: comparison(I.OP_LESS),
  operator_contains: node(I.OP_CONTAINS, T.BOOLEAN, {string: text('STRING1'), contains: text('STRING2')}),
  operator_length: node(I.OP_LENGTH, T.NUMBER_WHOLE, {string: text('STRING')}),
  operator_letter_of: node(I.OP_LETTER_OF, T.STRING, {letter: number('LETTER'), string: text('STRING')}),
  operator_letters_of: node(I.OP_LETTERS_OF, T.STRING, {
    start: number('LETTER1'),
    end: number('LETTER2'),
    string: text('STRING')
  }),
  operator_index_of: node(I.OP_INDEX_OF, T.NUMBER_WHOLE, {substring: text('SUBSTRING'), string: text('STRING')}),
  operator_change_case: node(I.OP_CHANGE_CASE, T.STRING, {
    string: text('STRING'),
    // A plain boolean and not a node: the case is settled while compiling, and anything but
    // 'uppercase' counts as false.
    upper: (tree, {fields}) => fields.CASE?.value === 'uppercase'
  }),
  operator_repeat: node(I.OP_REPEAT, T.STRING, {string: text('STRING'), count: number('REPEAT')}),
  operator_replace: node(I.OP_REPLACE, T.STRING, {
    substring: text('SUBSTRING'),
    string: text('STRING'),
    replacement: text('REPLACE')
  }),
  operator_trim: node(I.OP_TRIM, T.STRING, {string: text('STRING')}),
  operator_round: math(I.OP_ROUND, WHOLE_OR_INF),
  operator_random: descendRandom,
  operator_mathop: byField('OPERATOR', {
    abs: math(I.OP_ABS, T.NUMBER_POS | T.NUMBER_ZERO),
    floor: math(I.OP_FLOOR, WHOLE_OR_INF),
    ceiling: math(I.OP_CEILING, WHOLE_OR_INF),
    sqrt: math(I.OP_SQRT, T.NUMBER_OR_NAN),
    sin: math(I.OP_SIN, T.NUMBER_OR_NAN),
    cos: math(I.OP_COS, T.NUMBER_OR_NAN),
    tan: math(I.OP_TAN, T.NUMBER_OR_NAN),
    asin: math(I.OP_ASIN, T.NUMBER_OR_NAN),
    acos: math(I.OP_ACOS, T.NUMBER_OR_NAN),
    atan: math(I.OP_ATAN, T.NUMBER),
    ln: math(I.OP_LOG_E, T.NUMBER_OR_NAN),
    log: math(I.OP_LOG_10, T.NUMBER_OR_NAN),
    'e ^': math(I.OP_POW_E, T.NUMBER),
    '10 ^': math(I.OP_POW_10, T.NUMBER)
  }),

  sensing_answer: node(I.SENSING_ANSWER, T.STRING),
  sensing_coloristouchingcolor: node(I.SENSING_COLOR_TOUCHING_COLOR, T.BOOLEAN, {
    mask: color('COLOR'),
    target: color('COLOR2')
  }),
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
  sensing_distanceto: node(I.SENSING_DISTANCE, T.NUMBER_OR_NAN, {target: text('DISTANCETOMENU')}),
  // A number would mean a key code.
  sensing_keypressed: node(I.SENSING_KEY_DOWN, T.BOOLEAN, {key: typed('KEY_OPTION')}),
  sensing_mousedown: node(I.SENSING_MOUSE_DOWN, T.BOOLEAN),
  sensing_mousex: node(I.SENSING_MOUSE_X, T.NUMBER),
  sensing_mousey: node(I.SENSING_MOUSE_Y, T.NUMBER),
  sensing_of: descendAttribute,
  sensing_timer(tree) {
    // Nothing here lowers the flag again, so it is final only after the whole script has been
    // descended.
    tree.usesTimer = true;
    return new Value(I.SENSING_TIMER_GET, T.NUMBER);
  },
  sensing_touchingcolor: node(I.SENSING_TOUCHING_COLOR, T.BOOLEAN, {color: color('COLOR')}),
  sensing_touchingobject: node(I.SENSING_TOUCHING_OBJECT, T.BOOLEAN, {object: plain('TOUCHINGOBJECTMENU')}),
  sensing_username: node(I.SENSING_USERNAME, T.STRING),
  control_get_counter: node(I.CONTROL_COUNTER, T.NUMBER_WHOLE),
  zp_getLastKeyPressed: node(I.ZP_KEY_LAST_PRESSED, T.STRING)
};

/**
 * The order of these tests is a rule. An extension's compiled block overrides a table entry with
 * the same opcode, and a table entry overrides the interpreter's function.
 */
export function descendInput(tree: Tree, block: Block, preserveStrings: boolean): Value {
  const {opcode} = block;
  if (Object.hasOwn(rawReporters, opcode)) return descendRawSourceInput(tree, block, rawReporters[opcode]);
  const extension = tree.runtime.compilerExtensions.get(opcode) as CompiledBlock | undefined;
  // An extension's command has no value to give, so it falls through to the later paths.
  if (extension && extension.type !== 'command') return descendCompilerExtensionInput(tree, block, extension);
  // The stub may decline a block by returning nothing, and then the search goes on.
  const older = tree.oldCompilerStub?.descendInputFromNewCompiler(block);
  if (older) return older;
  if (Object.hasOwn(reporters, opcode)) return reporters[opcode](tree, block, preserveStrings);
  if (tree.runtime.getOpcodeFunction(opcode)) return descendInterpreted(tree, block);
  const fields = Object.values(block.fields);
  // A block with exactly one field and no inputs is taken for a menu, whose value is the chosen
  // entry. With two fields, or with an input, it is an unknown block.
  const isMenu = fields.length === 1 && Object.keys(block.inputs).length === 0;
  if (isMenu) return tree.createConstantInput(fields[0].value, preserveStrings);
  const message = `IR: Unknown input: ${opcode}`;
  vmLog.warn(message, block);
  // Stops the descent, because a constant put in its place would silently give wrong values.
  throw new Error(message);
}

/** The answer of `hasItsTime` for a reporter that is interpreted. */
export function hasItsTimeInterpreted(runtime: Runtime, blocks: BlockContainer, id: string | null): boolean {
  // An empty slot has nothing to compute and does not count.
  const block = blocks.getBlock(id);
  if (!block) return false;
  const {opcode, inputs} = block;
  const index = opcode === 'data_itemoflist' && blocks.getBlock(inputs.INDEX?.block);
  // These count although both are compiled.
  if (['procedures_call', 'operator_random'].includes(opcode)) return true;
  // An item picked by 'random' or 'any' depends on chance, as `operator_random` does. Just the
  // fields of the block directly in INDEX are looked at here.
  if (index && Object.values(index.fields).some(({value}) => value === 'random' || value === 'any')) return true;
  const extension = runtime.compilerExtensions.get(opcode) as CompiledBlock | undefined;
  // Where an extension exists, its purity decides, even if the table lists the opcode too. An
  // impure one counts only when the interpreter has a function for it.
  const isKnown = extension ? isPure(extension) : Object.hasOwn(reporters, opcode);
  if (!isKnown && runtime.getOpcodeFunction(opcode)) return true;
  // One such block at any depth is enough: for 1 + (random 1 to 10) the addition passes the tests
  // above, and its second input answers true.
  return Object.values(inputs).some(input => hasItsTimeInterpreted(runtime, blocks, input.block));
}

function descendArgument({script}: Tree, name: string): Value | null {
  // With duplicate names the last parameter wins: for ['a', 'b', 'a'] the name 'a' gives index 2.
  // Null means that it is no parameter, which lets callers fall back with `??`.
  const index = script.arguments.lastIndexOf(name);
  return index < 0 ? null : new Value(I.PROCEDURE_ARGUMENT, T.ANY, {index});
}

/** From the left: four operands give ((1 op 2) op 3) op 4. */
function descendVariadicOperator(
  tree: Tree,
  block: Block,
  prefix: string,
  opcode: I,
  type: number,
  operandType: number
): Value {
  const operand = (number: number): Value => tree.descendInputOfBlock(block, prefix + number).toType(operandType);
  // The first two operands are built whatever the item count says; an empty slot among them
  // becomes 0, converted to the operand type.
  let result = new Value(opcode, type, {left: operand(1), right: operand(2)});
  for (let i = 3; i <= variadicItemCount(block); i++) {
    // The partial result is converted like any other operand. In (0 / 0) / 5 the inner NaN must
    // become a number before the outer division uses it.
    result = new Value(opcode, type, {left: result.toType(operandType), right: operand(i)});
  }
  return result;
}

/** Between two constants it is known now whether whole numbers are wanted. */
function descendRandom(tree: Tree, block: Block): Value {
  // `typed` keeps what was typed as text, which the test for whole numbers below needs to see.
  const from = typed('FROM')(tree, block);
  const to = typed('TO')(tree, block);
  const make = (low: Value, high: Value, useInts: boolean, useFloats: boolean): Value =>
    new Value(I.OP_RANDOM, T.NUMBER_OR_NAN, {low, high, useInts, useFloats});
  // While an end is unknown neither flag is set, which leaves the choice between whole and
  // fractional numbers open, and the ends keep the order in which they were given.
  if (from.opcode !== I.CONSTANT || to.opcode !== I.CONSTANT) return make(from, to, false, false);
  const ends = [from, to].map(end => Cast.toNumber(end.inputs.value));
  const constant = (value: number): Value => new Value(I.CONSTANT, getNumberInputType(value), {value});
  // Puts the ends in order: 10 to 1 gives low 1 and high 10.
  const low = constant(Math.min(...ends));
  // Equal ends leave nothing to choose: 5 to 5 becomes the constant 5.
  if (ends[0] === ends[1]) return low;
  // Tests the values as written, not the converted `ends`. From 1 to 10 asks for whole numbers,
  // from 1 to 2.5 for fractions; exactly one flag is set from here on.
  const useInts = Cast.isInt(from.inputs.value) && Cast.isInt(to.inputs.value);
  return make(low, constant(Math.max(...ends)), useInts, !useInts);
}

/**
 * These types are wider than those for the sprite's own costume: the number may be 0, and the name
 * may be a 0 in place of a text.
 */
const spriteAttributes: Record<string, [opcode: I, type: number]> = {
  'x position': [I.SENSING_OF_POS_X, T.NUMBER_OR_NAN],
  'y position': [I.SENSING_OF_POS_Y, T.NUMBER_OR_NAN],
  direction: [I.SENSING_OF_DIRECTION, T.NUMBER_REAL],
  'costume #': [I.SENSING_OF_COSTUME_NUMBER, T.NUMBER_WHOLE],
  'costume name': [I.SENSING_OF_COSTUME_NAME, T.STRING | T.NUMBER_ZERO],
  size: [I.SENSING_OF_SIZE, T.NUMBER_OR_NAN]
};
/**
 * Two spellings of the backdrop number share one opcode.
 */
const stageAttributes: Record<string, [opcode: I, type: number]> = {
  'background #': [I.SENSING_OF_BACKDROP_NUMBER, T.NUMBER_POS_INT],
  'backdrop #': [I.SENSING_OF_BACKDROP_NUMBER, T.NUMBER_POS_INT],
  'backdrop name': [I.SENSING_OF_BACKDROP_NAME, T.STRING]
};

function descendAttribute(tree: Tree, block: Block): Value {
  const property = block.fields.PROPERTY?.value;
  const object = tree.descendInputOfBlock(block, 'OBJECT').toType(T.STRING);
  // Only a constant name tells now whether the stage or a sprite is meant. Otherwise the property
  // goes along and is resolved while running.
  if (object.opcode !== I.CONSTANT) return new Value(I.SENSING_OF, T.ANY, {object, property});
  // Comes before the choice of a table, since the stage and the sprites both have a volume.
  if (property === 'volume') return new Value(I.SENSING_OF_VOLUME, T.NUMBER_OR_NAN, {object, property});
  const attributes = object.isConstant('_stage_') ? stageAttributes : spriteAttributes;
  // A property outside the table is taken for a variable's name. 'x position' of the stage lands
  // here too, because the stage's table lacks it.
  if (!Object.hasOwn(attributes, property)) return new Value(I.SENSING_OF_VAR, T.ANY, {object, property});
  const [opcode, type] = attributes[property];
  return new Value(opcode, type, {object});
}

/** A reporter that the interpreter's function computes. */
export function descendInterpreted(tree: Tree, block: Block): Value {
  const {opcode, id, mutation} = block;
  const inputs = descendTyped(tree, block, Object.keys(block.inputs));
  // The final `true` marks the node as yielding, because an interpreted function may make the
  // script wait.
  return new Value(I.COMPATIBILITY_LAYER, T.ANY, {opcode, id, inputs, fields: fieldValues(block), mutation}, true);
}

/**
 * Keeps values alone, so the field of a variable passes on its name and loses its id.
 */
export function fieldValues(block: Block): Record<string, string> {
  return Object.fromEntries(Object.entries(block.fields).map(([name, field]) => [name, field.value]));
}

export function descendCompilerExtensionInput(tree: Tree, block: Block, compiler: CompiledBlock): Value {
  const names = Object.keys(block.inputs);
  const inputs = Object.fromEntries(names.map(name => [name, tree.descendInputOfBlock(block, name, true)]));
  // A type that the table does not list becomes ANY, so nothing is assumed about the answer.
  return new Value(I.EXTENSION, extensionTypes[compiler.type] ?? T.ANY, {
    compiler,
    inputs,
    fields: fieldValues(block),
    mutation: block.mutation ?? {}
  });
}

/** The author's text, in pieces that reporters can fill. It needs the user's leave, for which its extension asks. */
export function descendRawSourceFragments(tree: Tree, block: Block): Value[] {
  // Without that extension the list is empty: the raw node is still made, but carries none of the
  // author's text.
  if (!tree.runtime.extensionManager?.isExtensionLoaded('patching')) return [];
  // Sorted by number, since as text ARG10 would come before ARG2 and the pieces would be joined in
  // the wrong order.
  const numbered = Object.keys(block.inputs)
    .filter(name => /^ARG\d+$/.test(name))
    .sort((a, b) => Number(a.slice(3)) - Number(b.slice(3)));
  // A, B and C count only when there is no numbered input at all; those that are absent are
  // skipped.
  const names = numbered.length ? numbered : ['A', 'B', 'C'].filter(name => block.inputs[name]);
  return names.map(name => tree.descendInputOfBlock(block, name, true));
}

export function descendRawSourceInput(tree: Tree, block: Block, type: number): Value {
  return new Value(I.RAW_SOURCE, type, {fragments: descendRawSourceFragments(tree, block)});
}
