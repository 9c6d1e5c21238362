/*
 * Turns an input node into the text of one JavaScript expression. `descendInput` picks a writer by
 * opcode, and the writers come back through `js.descendInput` for their operands, so the text
 * grows from the leaves outwards. Types decide at compile time which checks can be left out; where
 * they prove too little, the text calls a helper at run time. The writers also leave things on the
 * generator: setup expressions through `evaluateOnce`, and the names of locals in
 * `expressionTempVariables`. Operands whose timing can show are put into locals first by
 * `computeFirst`, which keeps their order.
 */
import {vmLog} from '../../../common/logger';
import {callsOthers, hasItsTime} from '../effects';
import {supportsNullishCoalescing} from '../extension-points';
import {InputType as T} from '../input-type';
import {IntermediateInput as Value} from '../intermediate';
import {InputOpcode as I} from '../opcodes';
import {sanitize, toLiteral} from '../source-text';
import {
  descendAddonCall,
  generateCompatibilityLayerCall,
  generateExtensionCompilerSource,
  generateRawSource,
  isExpression
} from './foreign-code';
import type {JSGenerator} from './js-generator';

type Inputs = Record<string, any>;
/**
 * For the opcodes in `readsAhead`, `inputs` may be a copy whose operands already stand in locals,
 * while `node` is still the original. Such a writer has to take its operands from `inputs`, or
 * they would be computed a second time.
 */
type Writer = (js: JSGenerator, inputs: Inputs, node: Value) => string;

/** The operands by name, as source text. */
const from =
  (write: (sources: Record<string, string>) => string): Writer =>
  (js, inputs) => {
    // Only operands that are nodes get in here. A plain setting such as a name or a flag is
    // missing from `sources`, so a writer that needs one has to be written out by hand.
    const sources: Record<string, string> = {};
    for (const [name, value] of Object.entries(inputs)) {
      if (value instanceof Value) sources[name] = js.descendInput(value);
    }
    return write(sources);
  };
const fixed =
  (source: string): Writer =>
  () =>
    source;
/**
 * The outer brackets keep the operator together when the text lands in a larger expression: a sum
 * inside a product becomes `((a + b) * c)`.
 */
const infix = (operator: string): Writer => from(({left, right}) => `(${left} ${operator} ${right})`);
const math = (name: string): Writer => from(({value}) => `Math.${name}(${value})`);
/**
 * Takes degrees and rounds to ten decimals, which hides the error of the conversion to radians.
 * The sine of 30 comes out as 0.49999999999999994; times 1e10, rounded and divided again it is
 * 0.5.
 */
const rounded = (name: string): Writer =>
  from(({value}) => `(Math.round(Math.${name}((Math.PI * ${value}) / 180) * 1e10) / 1e10)`);
const degrees = (name: string): Writer => from(({value}) => `(Math.${name}(${value}) * 180 / Math.PI)`);
/**
 * The brackets matter for reads that end in `+ 1`, such as the month: without them a
 * multiplication around the text would take hold of the 1 alone.
 */
const now = (read: string): Writer => fixed(`(new Date().${read})`);
/**
 * The target's text is written twice, so it should be a plain name and not something that does
 * work.
 */
const costumeOf = (target: string): string => `${target}.getCostumes()[${target}.currentCostume].name`;
/** An attribute of another sprite, 0 when there is no such sprite. */
const attribute =
  (read: (sprite: string) => string): Writer =>
  (js, {object}) => {
    // This is a name and not the lookup itself, so testing it and then reading from it costs no
    // second search.
    const sprite = descendTargetReference(js, object);
    return `(${sprite} ? ${read(sprite)} : 0)`;
  };
const list = (js: JSGenerator, inputs: Inputs): string => js.referenceVariable(inputs.list, 'List');

const writers: Record<I, Writer> = {
  [I.CAST_BOOLEAN]: from(({target}) => `toBoolean(${target})`),
  // A boolean turns into 0 or 1 and can't give NaN, so it goes without `toNotNaN`. A value that is
  // a number or NaN already goes without the plus sign.
  [I.CAST_NUMBER](js, {target}) {
    const source = js.descendInput(target);
    if (target.isAlwaysType(T.BOOLEAN)) return `(+${source})`;
    return target.isAlwaysType(T.NUMBER_OR_NAN) ? `toNotNaN(${source})` : `toNotNaN(+${source})`;
  },
  [I.CAST_NUMBER_OR_NAN]: from(({target}) => `(+${target})`),
  [I.CAST_NUMBER_INDEX]: from(({target}) => `Math.trunc(+${target})`),
  [I.CAST_STRING]: from(({target}) => `("" + ${target})`),
  [I.CAST_COLOR]: from(({target}) => `colorToList(${target})`),
  [I.CONSTANT]: (js, {value}, node) => writeConstant(value, node),

  [I.NOP]: fixed('""'),
  // `startAnew` in the generator assigns to the same names `p0`, `p1` and so on, so the two have
  // to change together.
  [I.PROCEDURE_ARGUMENT]: (js, {index}) => `p${index}`,
  [I.PROCEDURE_CALL]: writeProcedureCall,
  // The call is a `yield*` expression, which binds more loosely than the operators that may
  // surround it, hence the brackets.
  [I.COMPATIBILITY_LAYER]: (js, inputs, node) => `(${generateCompatibilityLayerCall(js, node, false)})`,
  [I.ADDON_CALL]: (js, inputs, node) => `(${descendAddonCall(js, node)})`,
  [I.EXTENSION]: (js, inputs, node) => `(${generateExtensionCompilerSource(js, node)})`,
  // Text that can't stand as a whole expression is replaced by an empty string, so that it can't
  // break the script around it. The line break before the closing bracket ends a line comment in
  // the author's text: `1 // one` would otherwise swallow the bracket.
  [I.RAW_SOURCE](js, {fragments}, node) {
    const source = generateRawSource(js, fragments);
    if (!isExpression(source, js.script.yields)) return '""';
    return node.type === T.BOOLEAN ? `toBoolean((${source}\n))` : `(${source}\n)`;
  },
  [I.OLD_COMPILER_COMPATIBILITY_LAYER]: (js, inputs, node) => js.oldCompilerStub.descendInputFromNewCompiler(node),

  [I.VAR_GET]: (js, {variable}) => js.readVariable(variable),
  [I.MESSAGE_NAME](js, {id, name}) {
    // It may be renamed while the script runs.
    const message = js.evaluateOnce(`target.lookupVariableById("${sanitize(id)}")`);
    // The object is found once per thread but its name is read anew here. The name known at
    // compile time serves when there is no such variable.
    return `(${message} ? ${message}.name : "${sanitize(name)}")`;
  },
  [I.LIST_GET]: writeListItem,
  [I.LIST_LENGTH]: (js, inputs) => `${list(js, inputs)}.value.length`,
  [I.LIST_CONTENTS]: (js, inputs) => `listContents(${list(js, inputs)})`,
  [I.LIST_CONTAINS]: (js, inputs) => `listContains(${list(js, inputs)}, ${js.descendInput(inputs.item)})`,
  [I.LIST_INDEX_OF]: (js, inputs) => `listIndexOf(${list(js, inputs)}, ${js.descendInput(inputs.item)})`,
  // The format is compared without regard to case, and whatever isn't JSON gives the joined form:
  // the items a and 1 become `["a",1]` or `a, 1`.
  [I.LIST_AS](js, inputs) {
    const items = `${list(js, inputs)}.value`;
    return String(inputs.format).toUpperCase() === 'JSON' ? `JSON.stringify(${items})` : `${items}.join(", ")`;
  },

  [I.LOOKS_SIZE_GET]: fixed('Math.round(target.size)'),
  [I.LOOKS_COSTUME_NUMBER]: fixed('(target.currentCostume + 1)'),
  [I.LOOKS_COSTUME_NAME]: fixed(costumeOf('target')),
  [I.LOOKS_BACKDROP_NUMBER]: fixed('(stage.currentCostume + 1)'),
  [I.LOOKS_BACKDROP_NAME]: fixed(costumeOf('stage')),
  [I.LOOKS_COSTUMES]: fixed('JSON.stringify(target.getCostumes().map(costume => costume.name))'),
  [I.MOTION_X_GET]: fixed('limitPrecision(target.x)'),
  [I.MOTION_Y_GET]: fixed('limitPrecision(target.y)'),
  [I.MOTION_DIRECTION_GET]: fixed('target.direction'),

  [I.OP_ADD]: infix('+'),
  [I.OP_SUBTRACT]: infix('-'),
  [I.OP_MULTIPLY]: infix('*'),
  [I.OP_DIVIDE]: infix('/'),
  [I.OP_MOD]: writeModulo,
  [I.OP_ABS]: math('abs'),
  [I.OP_FLOOR]: math('floor'),
  [I.OP_CEILING]: math('ceil'),
  [I.OP_ROUND]: math('round'),
  [I.OP_SQRT]: math('sqrt'),
  [I.OP_LOG_E]: math('log'),
  [I.OP_LOG_10]: from(({value}) => `(Math.log(${value}) / Math.LN10)`),
  [I.OP_POW_E]: math('exp'),
  [I.OP_POW_10]: from(({value}) => `(10 ** ${value})`),
  [I.OP_SIN]: rounded('sin'),
  [I.OP_COS]: rounded('cos'),
  [I.OP_TAN]: from(({value}) => `tan(${value})`),
  [I.OP_ASIN]: degrees('asin'),
  [I.OP_ACOS]: degrees('acos'),
  [I.OP_ATAN]: degrees('atan'),
  // `useInts` wins when both flags are set. With neither, the choice is left to the function of
  // the operators extension.
  [I.OP_RANDOM](js, {low, high, useInts, useFloats}) {
    const run = useInts ? 'randomInt' : useFloats ? 'randomFloat' : 'runtime.ext_scratch3_operators._random';
    return `${run}(${js.descendInput(low)}, ${js.descendInput(high)})`;
  },

  [I.OP_AND]: infix('&&'),
  [I.OP_OR]: infix('||'),
  [I.OP_NOT]: from(({operand}) => `!${operand}`),
  [I.OP_EQUALS]: writeEquals,
  [I.OP_GREATER]: (js, {left, right}) => writeOrder(js, left, right, '>', '<=', 'compareGreaterThan'),
  [I.OP_LESS]: (js, {left, right}) => writeOrder(js, left, right, '<', '>=', 'compareLessThan'),
  [I.OP_JOIN]: from(({left, right}) => `joinStrings(${left}, ${right})`),
  [I.OP_LENGTH]: from(({string}) => `${string}.length`),
  [I.OP_LETTER_OF](js, {string, letter}) {
    const [text, index] = [js.descendInput(string), js.descendInput(letter)];
    // Letters count from 1. Letter 5 of "abc" reads position 4, which is undefined, and so gives
    // the empty string; letter 0 reads position -1 with the same result.
    return letter.isAlwaysType(T.NUMBER_INDEX) ? `(${text}[${index} - 1] ?? "")` : `letterOf(${text}, ${index})`;
  },
  [I.OP_LETTERS_OF]: from(({string, start, end}) => `${string}.substring(${start} - 1, ${end})`),
  [I.OP_INDEX_OF]: from(({string, substring}) => `(${string}.toLowerCase().indexOf(${substring}.toLowerCase()) + 1)`),
  [I.OP_CONTAINS]: from(({string, contains}) => `${string}.toLowerCase().includes(${contains}.toLowerCase())`),
  [I.OP_CHANGE_CASE]: (js, {string, upper}) => `${js.descendInput(string)}.${upper ? 'toUpperCase' : 'toLowerCase'}()`,
  [I.OP_REPEAT]: from(({string, count}) => `repeatString(${string}, ${count})`),
  [I.OP_REPLACE]: from(({substring, string, replacement}) => `replaceString(${substring}, ${string}, ${replacement})`),
  [I.OP_TRIM]: from(({string}) => `${string}.trim()`),

  [I.SENSING_KEY_DOWN]: from(({key}) => `runtime.ioDevices.keyboard.getKeyIsDown(${key})`),
  [I.ZP_KEY_LAST_PRESSED]: fixed('runtime.ioDevices.keyboard.getLastKeyPressed()'),
  [I.SENSING_MOUSE_DOWN]: fixed('runtime.ioDevices.mouse.getIsDown()'),
  [I.SENSING_MOUSE_X]: fixed('runtime.ioDevices.mouse.getScratchX()'),
  [I.SENSING_MOUSE_Y]: fixed('runtime.ioDevices.mouse.getScratchY()'),
  [I.SENSING_USERNAME]: fixed('runtime.ioDevices.userData.getUsername()'),
  [I.SENSING_TIMER_GET]: fixed('runtime.ioDevices.clock.projectTimer()'),
  [I.SENSING_ANSWER]: fixed('runtime.ext_scratch3_sensing._answer'),
  [I.CONTROL_COUNTER]: fixed('runtime.ext_scratch3_control._counter'),
  [I.SENSING_TOUCHING_OBJECT]: from(({object}) => `target.isTouchingObject(${object})`),
  [I.SENSING_TOUCHING_COLOR]: from(({color}) => `target.isTouchingColor(${color})`),
  [I.SENSING_COLOR_TOUCHING_COLOR]: from(({target, mask}) => `target.colorIsTouchingColor(${target}, ${mask})`),
  [I.SENSING_DISTANCE]: from(({target}) => `distance(${target}, target)`),
  [I.SENSING_TIME_YEAR]: now('getFullYear()'),
  [I.SENSING_TIME_MONTH]: now('getMonth() + 1'),
  [I.SENSING_TIME_DATE]: now('getDate()'),
  [I.SENSING_TIME_WEEKDAY]: now('getDay() + 1'),
  [I.SENSING_TIME_HOUR]: now('getHours()'),
  [I.SENSING_TIME_MINUTE]: now('getMinutes()'),
  [I.SENSING_TIME_SECOND]: now('getSeconds()'),
  [I.SENSING_TIME_DAYS_SINCE_2000]: fixed('daysSince2000()'),
  [I.SENSING_OF](js, {object, property}) {
    const args = `{OBJECT: ${js.descendInput(object)}, PROPERTY: "${sanitize(property)}"}`;
    return `runtime.ext_scratch3_sensing.getAttributeOf(${args})`;
  },
  [I.SENSING_OF_VOLUME]: attribute(sprite => `${sprite}.volume`),
  [I.SENSING_OF_POS_X]: attribute(sprite => `${sprite}.x`),
  [I.SENSING_OF_POS_Y]: attribute(sprite => `${sprite}.y`),
  [I.SENSING_OF_DIRECTION]: attribute(sprite => `${sprite}.direction`),
  [I.SENSING_OF_COSTUME_NUMBER]: attribute(sprite => `${sprite}.currentCostume + 1`),
  [I.SENSING_OF_COSTUME_NAME]: attribute(costumeOf),
  [I.SENSING_OF_SIZE]: attribute(sprite => `${sprite}.size`),
  [I.SENSING_OF_BACKDROP_NUMBER]: fixed('(stage.currentCostume + 1)'),
  [I.SENSING_OF_BACKDROP_NAME]: fixed(costumeOf('stage')),
  // Both lookups are setup expressions, and the second contains the name of the first, so the
  // sprite has to be registered before the variable. The `&&` keeps a missing sprite from being
  // searched.
  [I.SENSING_OF_VAR](js, {object, property}) {
    const sprite = descendTargetReference(js, object);
    const find = `lookupVariableByNameAndType("${sanitize(property)}", "", true)`;
    const variable = js.evaluateOnce(`${sprite} && ${sprite}.${find}`);
    // Only the object is kept from the start of the thread. Its value is read at this point, so
    // later changes are seen.
    return `(${variable} ? ${variable}.value : 0)`;
  }
};

/** A value that stands in a local. */
class ComputedInput extends Value {
  constructor(
    type: number,
    readonly local: string
  ) {
    // The type of the original is kept, so writers that ask for it choose the same form as before.
    // The opcode is only a filler, which is why `descendInput` tests for this class before it
    // looks at opcodes.
    super(I.NOP, type);
  }
}

/** Operators that are not written in the order of their operands, or look at something beside them first. */
const readsAhead = new Set<I>([
  I.LIST_GET,
  I.OP_LETTER_OF,
  I.OP_LETTERS_OF,
  I.OP_INDEX_OF,
  I.SENSING_COLOR_TOUCHING_COLOR
]);

export function descendInput(js: JSGenerator, node: Value): string {
  if (node instanceof ComputedInput) return node.local;
  const {opcode, inputs} = node;
  if (readsAhead.has(opcode)) {
    const steps: string[] = [];
    // The assignments become parts of a comma expression. A letter whose operands need locals is
    // written like `(a1 = text, a2 = index, (a1[a2 - 1] ?? ""))`, with the value of the last part
    // as the result.
    const computed = computeFirst(js, inputs, (local, source) => {
      js.expressionTempVariables.push(local);
      steps.push(`${local} = ${source}, `);
    });
    // Without steps no operand has been written yet, so going on to the ordinary path below writes
    // nothing twice.
    if (steps.length) return `(${steps.join('')}${writers[opcode](js, computed, node)})`;
  }
  // An opcode that has no writer stops the compilation of the script with an error, instead of
  // leaving a gap in its text.
  if (Object.hasOwn(writers, opcode)) return writers[opcode](js, inputs, node);
  const message = `JS: Unknown input: ${opcode}`;
  vmLog.warn(message, inputs);
  throw new Error(message);
}

/**
 * All operands of a block are computed before the block does anything, and in their order. Where that can show, each
 * gets a local.
 */
export function computeFirst(js: JSGenerator, inputs: Inputs, assign: (local: string, source: string) => void): Inputs {
  // One operand with a time of its own is enough to move the others into locals as well: a plain
  // read of a variable could otherwise see what a call beside it has changed. With none, the same
  // object comes back and `assign` is never called.
  if (!Object.values(inputs).some(value => value instanceof Value && hasItsTime(value))) return inputs;
  return Object.fromEntries(
    Object.entries(inputs).map(([name, value]) => {
      // Constants read the same at whatever moment, and writers look for them to choose shorter
      // forms, so they stay as they are.
      if (!(value instanceof Value) || value.opcode === I.CONSTANT) return [name, value];
      const local = js.localVariables.next();
      // The caller decides what an assignment looks like. It is called in the order of the
      // operands, and that order is the order of computation.
      assign(local, js.descendInput(value));
      return [name, new ComputedInput(value.type, local)];
    })
  );
}

function writeConstant(value: unknown, {type}: Value): string {
  const fail = (problem: string): never => {
    throw new Error(`JS: '${type}' type constant ${problem}`);
  };
  // True when the type has no bit outside the wanted ones. For wanted bits 0110, a type of 0010
  // passes and 1010 does not.
  const is = (wanted: number): boolean => (type & wanted) === type;
  const expect = (kind: string): string =>
    typeof value === kind ? toLiteral(value as number) : fail(`had ${typeof value} type value. Expected ${kind}.`);
  if (is(T.NUMBER)) return expect('number');
  if (is(T.BOOLEAN)) return expect('boolean');
  if (is(T.COLOR)) {
    if (!Array.isArray(value)) return fail('was not an array.');
    if (value.length !== 3) fail(`had an array of length '${value.length}'. Expected 3.`);
    const odd = value.findIndex(part => typeof part !== 'number');
    if (odd >= 0) return fail(`element ${odd} had a value of type '${typeof value[odd]}'. Expected number.`);
    return JSON.stringify(value);
  }
  // Mixed types arrive here too, since the tests above want the whole type to fit. One possible
  // kind of text is enough to write the value as text.
  if (type & T.STRING) return toLiteral(String(value));
  throw new Error(`JS: Unknown constant input type '${type}'.`);
}

/** A named sprite is looked up once, when the thread starts. */
function descendTargetReference(js: JSGenerator, object: Value): string {
  if (!object.isAlwaysType(T.STRING)) throw new Error('JS: Object references must be strings!');
  // The stage has a name of its own in the script and needs no search.
  if (object.isConstant('_stage_')) return 'stage';
  return js.evaluateOnce(`runtime.getSpriteTargetByName(${js.descendInput(object)})`);
}

function writeProcedureCall(js: JSGenerator, inputs: Inputs): string {
  const callee = describeCallee(js, inputs);
  if (!callee) return '""';
  const {name, args, yields, isRecursive} = callee;
  // A hat's condition is computed in the middle of somebody else's turn.
  const isLater = (isRecursive && !js.isWarp) || js.isInHat;
  // `yieldThenCall` gets the function and its arguments separately, as in `yieldThenCall(f,1,2)`.
  // Written as `f(1,2)`, the call would already have run before the turn was given up.
  if (!yields) return isLater ? `(yield* yieldThenCall(${[name, ...args].join(',')}))` : `${name}(${args.join(',')})`;
  const call = isLater ? `yieldThenCallGenerator(${[name, ...args].join(',')})` : `${name}(${args.join(',')})`;
  // Loops go on at once after a last block that waited, which this one is not.
  return `withoutWait(yield* ${call})`;
}

/** Nothing when the custom block does nothing. */
export function describeCallee(
  js: JSGenerator,
  {code, variant, arguments: args}: Inputs
): {name: string; args: string[]; yields: boolean; isRecursive: boolean; isSelf: boolean} | null {
  const callee = js.ir.procedures[variant];
  // An empty custom block is dropped only if none of its arguments calls others, because dropping
  // the call also drops whatever its arguments would have done.
  if (!callee || (!callee.stack && !args.some(callsOthers))) return null;
  // This compares the very script, while `isRecursive` below compares the block's code. Another
  // variant of the same block is therefore recursive without being this script.
  const isSelf = callee === js.script;
  return {
    isSelf,
    name: isSelf ? js.scriptName : `thread.procedures["${sanitize(variant)}"]`,
    args: args.map((arg: Value) => js.descendInput(arg)),
    yields: callee.yields,
    isRecursive: code === js.script.procedureCode
  };
}

function writeListItem(js: JSGenerator, inputs: Inputs): string {
  const {index}: {index: Value} = inputs as any;
  const items = `${list(js, inputs)}.value`;
  if (supportsNullishCoalescing) {
    // `??` replaces only what is missing, so an item that is 0 or false survives, which `||` would
    // turn into an empty string. Item 5 of a list of three reads position 4 and gives the empty
    // string.
    if (index.isAlwaysType(T.NUMBER_INDEX)) return `(${items}[${js.descendInput(index)} - 1] ?? "")`;
    // For an empty list this reads position -1, which is undefined, so the result is the empty
    // string.
    if (index.isConstant('last')) return `(${items}[${items}.length - 1] ?? "")`;
  }
  return `listGet(${items}, ${js.descendInput(index)})`;
}

/** The rest of a division, with the divisor's sign. */
function writeModulo(js: JSGenerator, {left, right}: Inputs): string {
  js.descendedIntoModulo = true;
  const n = js.descendInput(left);
  if (right.opcode === I.CONSTANT) {
    const modulus = Number(right.inputs.value);
    // The rounded logarithm is only a guess that the next line confirms. For 8 it is 3, and 2 ** 3
    // is 8 again; for 10 it is also 3, but 8 is not 10. Zero gives -Infinity and a negative number
    // NaN, and both fail the test of the range.
    const power = Math.round(Math.log2(modulus));
    if (power >= 0 && power <= 52 && 2 ** power === modulus) return `modP2(${n}, ${modulus})`;
    if (Number.isFinite(modulus) && modulus !== 0) {
      // The remainder is used several times, while the dividend must be computed just once.
      const rest = js.localVariables.next();
      js.expressionTempVariables.push(rest);
      const m = modulus < 0 ? `(${modulus})` : String(modulus);
      // JavaScript's remainder has the sign of the dividend, so it is moved by one modulus when
      // the signs differ: -3 by 10 leaves -3 and becomes 7, and 3 by -10 leaves 3 and becomes -7.
      // Adding 0 turns the -0 left by -10 by 10 into 0.
      return `(${rest} = ${n} % ${m}, ${rest} / ${m} < 0 ? ${rest} + ${m} : ${rest} + 0)`;
    }
  }
  return `mod(${n}, ${js.descendInput(right)})`;
}

/**
 * Text is compared without regard to case. A constant is lowered while compiling, other values
 * when the script runs.
 */
const asText = (js: JSGenerator, node: Value): string =>
  node.opcode === I.CONSTANT
    ? toLiteral(String(node.inputs.value).toLowerCase())
    : `${js.descendInput(node.toType(T.STRING))}.toLowerCase()`;
const asNumber = (js: JSGenerator, node: Value): string => js.descendInput(node.toType(T.NUMBER));

/** Whether comparing both as numbers gives the right answer, though the other may be no number: then it counts as 0. */
function isSafeConstant(constant: Value, other: Value): boolean {
  if (constant.opcode !== I.CONSTANT) return false;
  if (!constant.isAlwaysType(T.NUMBER) && !constant.isAlwaysType(T.STRING_NUM)) return false;
  const value = Number(constant.inputs.value);
  // What is no number would count as 0 and so equal this constant, as "abc" would. With 5 there is
  // no such trouble: "abc" counts as 0, and 0 is not 5.
  if (value === 0) return !other.isSometimesType(T.NUMBER_NAN | T.STRING_NAN | T.BOOLEAN_INTERPRETABLE);
  // "infinity" is no number, but the same text.
  return Number.isFinite(value);
}

export function equalsAsNumbers(left: Value, right: Value): boolean {
  return (
    (left.isAlwaysType(T.NUMBER_INTERPRETABLE) && right.isAlwaysType(T.NUMBER_INTERPRETABLE)) ||
    isSafeConstant(left, right) ||
    isSafeConstant(right, left)
  );
}

function canBothBeNumbers(left: Value, right: Value): boolean {
  return left.isSometimesType(T.NUMBER_INTERPRETABLE) && right.isSometimesType(T.NUMBER_INTERPRETABLE);
}

function writeEquals(js: JSGenerator, {left, right}: Inputs): string {
  // If one side can never be read as a number, only the texts can decide.
  if (!canBothBeNumbers(left, right)) return `(${asText(js, left)} === ${asText(js, right)})`;
  return equalsAsNumbers(left, right)
    ? `(${asNumber(js, left)} === ${asNumber(js, right)})`
    : `compareEqual(${js.descendInput(left)}, ${js.descendInput(right)})`;
}

/** NaN counts as greater than every number. */
function writeOrder(
  js: JSGenerator,
  left: Value,
  right: Value,
  operator: string,
  opposite: string,
  general: string
): string {
  if (left.isAlwaysType(T.NUMBER_INTERPRETABLE) && right.isAlwaysType(T.NUMBER_INTERPRETABLE)) {
    return `(${asNumber(js, left)} ${operator} ${asNumber(js, right)})`;
  }
  if (left.isAlwaysType(T.NUMBER_OR_NAN) && right.isAlwaysType(T.NUMBER_OR_NAN)) {
    // `greater` is the side that has to be larger for the answer to be true, whichever way the
    // operator points.
    const [greater, lesser] = operator === '>' ? [left, right] : [right, left];
    // If the other side is NaN, JavaScript's own answer is false, which is right here because NaN
    // ranks above the number.
    if (greater.isAlwaysType(T.NUMBER)) return `(${js.descendInput(left)} ${operator} ${js.descendInput(right)})`;
    // Here the side that should be larger may be NaN, and the answer must then be true. Asking the
    // opposite and negating does it: `NaN > 5` is false, but `!(NaN <= 5)` is true. For two
    // numbers both forms agree.
    if (lesser.isAlwaysType(T.NUMBER)) return `!(${js.descendInput(left)} ${opposite} ${js.descendInput(right)})`;
  }
  // This is also where two operands end up that may both be NaN, since neither form above covers
  // that pair.
  if (canBothBeNumbers(left, right)) return `${general}(${js.descendInput(left)}, ${js.descendInput(right)})`;
  return `(${asText(js, left)} ${operator} ${asText(js, right)})`;
}
