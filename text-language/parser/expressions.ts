/*
 * Reads one value at the cursor of a SourceParser and answers it as a syntax tree. Control runs
 * from an input's value down through binary operators, `!` and `.letter(...)` to a primary value,
 * and brackets, indexes and arguments lead back to the top. The cursor is the state that all
 * functions share: whoever looks ahead takes a `snapshot()` and has to `restore()` it before
 * another reading is tried. A word is tried first as a form of its own, then as a function, then
 * as a variable or block.
 */
import {binaryOperators, fieldKeys, functionWords, spriteProperties, type BinaryOperator, type WordRow} from '../words';
import {call, callValue, field, input, menuValue, menuValueOf, reporter, stringValue, variadicCall} from './records';
import {parseNumberLiteral, parseStringLiteral, readJSONValue} from './literals';
import {ParseError} from './parse-error';
import {isDigit, type SourceParser} from './source-parser';
import {didYouMean} from './suggest-name';
import type {Argument, CallValue, KeyedArgument, ReferenceValue, Value} from './syntax';

/** What an input holds: an expression, and what it hides if that is written, too. */
export function parseInputValue(source: SourceParser): Value {
  const active = parseExpr(source);
  source.skipWS();
  if (!source.isAt('??')) return active;
  // `restore` also moves forward, here behind the two characters of `??`. The word after it may be
  // left out, so `x ?? "hi"` and `x ?? shadow "hi"` give the same tree. Round brackets call
  // parseExpr, which does not read `??`, so `(x ?? "hi")` fails at the `?`.
  source.restore(source.snapshot() + 2);
  source.tryWord('shadow');
  return {type: 'obscured', active, shadow: parseExpr(source)};
}

export function parseExpr(source: SourceParser): Value {
  return parseBinaryFrom(source, parseUnary(source), 1);
}

/** Goes on behind a value that was read already, with the operators that bind at least as tightly. */
function parseBinaryFrom(source: SourceParser, left: Value, minPrecedence: number): Value {
  // In `1 + 2 * 3`, this loop takes `+` and asks the inner call for what binds tighter. That call
  // reads 2, sees `*`, folds `2 * 3` and hands it back as the right side.
  for (;;) {
    source.skipWS();
    const sign = operatorHere(source);
    const operator = sign && binaryOperators.get(sign)!;
    if (!operator || operator.precedence < minPrecedence) return left;
    source.restore(source.snapshot() + sign.length);
    // One above its own precedence makes equal operators group from the left. In `10 - 4 - 3` the
    // inner call refuses the second `-` and answers 4, so the loop folds `10 - 4` first and the
    // result is 3. Without the `+ 1` it would be `10 - (4 - 3)`, which is 9.
    const right = parseBinaryFrom(source, parseUnary(source), operator.precedence + 1);
    left = combine(operator, left, right);
  }
}

const OPERATOR_START = new Set([...binaryOperators.keys()].map(sign => sign[0]));

/**
 * Only looks: the caller moves the cursor, and only once the precedence fits. An operator that
 * binds too loosely thus stays for an outer call.
 */
function operatorHere(source: SourceParser): string | null {
  const first = source.peek();
  if (!OPERATOR_START.has(first)) return null;
  // The longer sign has to be tried first, or `<=` could be cut after its `<`. A character that
  // merely begins a longer sign gives null.
  const both = first + source.peek(1);
  if (binaryOperators.has(both)) return both;
  return binaryOperators.has(first) ? first : null;
}

/**
 * Some signs have no block of their own and are built from the opposite one: `a != b` becomes
 * not(a = b), and `a <= b` becomes not(a > b).
 */
function combine({opcode, inputs, negated}: BinaryOperator, left: Value, right: Value): CallValue {
  const value = reporter(opcode, [input(inputs[0], left), input(inputs[1], right)]);
  return negated ? not(value) : value;
}

function not(value: Value): CallValue {
  return reporter('operator_not', [input('OPERAND', value)]);
}

function parseUnary(source: SourceParser): Value {
  source.skipWS();
  if (source.peek() === '!' && source.peek(1) !== '=') {
    source.next();
    // Calling itself rather than parseExpr keeps `!` tighter than the binary operators: `!a && b`
    // is (not a) and b. A `.letter(...)` behind the value is read inside, so it is the letter that
    // gets negated.
    return not(parseUnary(source));
  }
  return parsePostfixMethods(source, parsePrimary(source));
}

/** `value.letter(n)` */
function parsePostfixMethods(source: SourceParser, value: Value): Value {
  // Each round wraps the value so far as STRING of a new block, so that calls can be chained. Any
  // other word behind the dot puts the cursor back before the dot and ends the loop.
  for (;;) {
    source.skipWS();
    const saved = source.snapshot();
    if (!source.tryDot()) return value;
    if (source.tryIdentifier() !== 'letter' || !source.tryChar('(')) {
      source.restore(saved);
      return value;
    }
    const letter = parseExpr(source);
    source.expectChar(')');
    value = reporter('operator_letter_of', [input('LETTER', letter), input('STRING', value)]);
  }
}

export function parsePrimary(source: SourceParser): Value {
  source.skipWS();
  if (source.eof()) {
    source.fail('expected a value but reached the end of the file', 'a block above is probably missing its closing }');
  }
  const c = source.peek();
  if (c === '(') return parseParenExpr(source);
  if (c === '"') return stringValue(parseStringLiteral(source));
  if (c === '@') return parseProcCallExpr(source);
  if (c === '[' || c === '{') return {type: 'json', value: readJSONValue(source)};
  // A minus sign here belongs to a number, never to an expression: `3 - -2` works, but `-x` fails
  // with "expected a number". A dot needs a digit behind it to count as the start of a number, as
  // in `.5`.
  if (c === '-' || isDigit(c.charCodeAt(0)) || (c === '.' && isDigit(source.peek(1).charCodeAt(0)))) {
    return parseNumberLiteral(source);
  }
  const start = source.snapshot();
  const word = source.tryIdentifier();
  if (word === null) {
    return source.fail(
      `expected a value but found ${source.describeHere()}`,
      'values are numbers, "strings", variable names, vars["..."], lists["..."], or block calls like sensing.timer()'
    );
  }
  return parseWordValue(source, word, start);
}

function parseParenExpr(source: SourceParser): Value {
  source.next();
  const value = parseExpr(source);
  source.expectChar(')');
  return value;
}

/** `@jump(10)` */
function parseProcCallExpr(source: SourceParser): CallValue {
  const line = source.lineAt(source.snapshot());
  source.next();
  const name = source.expectIdentifier();
  return callValue({type: 'call', callee: {type: 'procedureCall', name, line}, args: parseArguments(source)});
}

/** A value that begins with a word; the cursor stands directly behind it. */
function parseWordValue(source: SourceParser, word: string, start: number): Value {
  // A reader that answers null must have put the cursor back, because the code below goes on
  // directly behind the word. `var`, `list`, `broadcast` and `arg` never answer null: they insist
  // on their bracket.
  const special = wordReaders.get(word)?.(source, start);
  if (special) return special;
  source.skipWS();
  // Function words are not reserved. `round(2.5)` is a function, while `round` without a bracket
  // goes on as the name of a variable.
  if (source.peek() === '(') {
    const row = functions.get(word);
    if (row) return parseFunction(source, row);
    if (word === 'min' || word === 'max') {
      return callValue(variadicCall(`operator_${word}`, parseArgumentValues(source), 'NUM'));
    }
  }
  return parseNamedBlock(source, word, start);
}

const functions = new Map(functionWords.map(row => [row.word, row]));

/** Words with a form of their own. One that answers null is an ordinary name here, and nothing was taken. */
const wordReaders = new Map<string, (source: SourceParser, start: number) => Value | null>([
  ['true', () => ({type: 'boolean', value: true})],
  ['false', () => ({type: 'boolean', value: false})],
  ['null', () => ({type: 'null'})],
  ['shadow', parseShadow],
  ['raw', parseRaw],
  ['var', source => parseNamedRefCall(source, 'var')],
  ['list', source => parseNamedRefCall(source, 'list')],
  ['broadcast', source => parseNamedRefCall(source, 'broadcast')],
  ['arg', parseArg],
  ['js', parseJs],
  ['sprites', source => (source.peek() === '[' ? parseSpriteProperty(source) : null)],
  ['lists', source => (source.peek() === '[' ? parseListPostfix(source, parseNameInBrackets(source)) : null)],
  ['vars', source => (source.peek() === '[' ? {type: 'var', name: parseNameInBrackets(source), id: null} : null)]
]);

/**
 * Counts as a prefix only before something that begins like a word or an `@` call. Otherwise
 * `shadow` is an ordinary name, as in `shadow + 1`. Only the next primary value is read, so in
 * `shadow pen.menu() + 1` the mark is on the call and not on the sum; values that are no calls
 * come back unmarked.
 */
function parseShadow(source: SourceParser): Value | null {
  const saved = source.snapshot();
  source.skipWS();
  if (!/[@A-Za-z_]/.test(source.peek())) {
    source.restore(saved);
    return null;
  }
  const value = parsePrimary(source);
  if (value.type === 'call') value.shadow = true;
  return value;
}

/** `raw("any opcode", …)` */
function parseRaw(source: SourceParser): Value | null {
  const saved = source.snapshot();
  if (source.peek() !== '(') return null;
  source.next();
  source.skipWS();
  // Without a quoted opcode this is a call of a block that happens to be named `raw`, so the
  // bracket is given back, too.
  if (source.peek() !== '"') {
    source.restore(saved);
    return null;
  }
  const opcode = parseStringLiteral(source);
  // The bracket is open already, hence parseKeyedArgs and not parseArguments. The comma behind the
  // opcode may be missing.
  source.tryChar(',');
  const args = parseKeyedArgs(source);
  source.expectChar(')');
  return callValue(call(opcode, args));
}

/** `var("name")`, `list("name", "id")` */
function parseNamedRefCall(source: SourceParser, type: ReferenceValue['type']): ReferenceValue {
  return {type, ...parseNameAndId(source)};
}

function parseNameAndId(source: SourceParser): {name: string; id: string | null} {
  source.expectChar('(');
  const name = parseStringLiteral(source);
  const id = source.tryChar(',') ? parseStringLiteral(source) : null;
  source.expectChar(')');
  return {name, id};
}

function parseArg(source: SourceParser): Value {
  const {name, id} = parseNameAndId(source);
  // The second text is either a type or an id: `arg("flag", "boolean")` gives a boolean argument
  // without an id, and any other text is kept as the id.
  return id === 'boolean' ? {type: 'arg', name, id: null, bool: true} : {type: 'arg', name, id};
}

/** `js("code")`, `js.bool("code")` */
function parseJs(source: SourceParser): Value | null {
  const saved = source.snapshot();
  if (source.peek() === '(') return callValue(variadicCall('patching_jsreporter', parseArgumentValues(source), 'ARG'));
  if (source.tryDot() && source.tryIdentifier() === 'bool' && source.peek() === '(') {
    return callValue(variadicCall('patching_jsboolean', parseArgumentValues(source), 'ARG'));
  }
  // The dot and a word may have been taken by now. They go back, so that `js.other()` is read as a
  // named block.
  source.restore(saved);
  return null;
}

/** `sprites["Cat"].x` */
function parseSpriteProperty(source: SourceParser): Value {
  const sprite = stringValue(parseNameInBrackets(source));
  source.expectChar('.');
  const word = source.expectIdentifier();
  let property = spriteProperties.get(word);
  // Behind `.vars` the name in brackets is itself the property and is not checked against the
  // known ones. `sprites["Cat"].vars["hp"]` asks for "hp", `sprites["Cat"].costume_name` for
  // "costume name".
  if (word === 'vars') property = parseNameInBrackets(source);
  if (property === undefined) {
    return source.fail(
      `sprites have no '.${word}' property${didYouMean(word, spriteProperties.keys(), name => `.${name}`)}`,
      'properties: .x .y .direction .size .volume .costume_number .costume_name .backdrop_number .backdrop_name, ' +
        'or .vars["name"] for that sprite\'s variables'
    );
  }
  return reporter('sensing_of', [
    input('OBJECT', menuValue('sensing_of_object_menu', sprite)),
    field('PROPERTY', property)
  ]);
}

/** `["name"]` */
export function parseNameInBrackets(source: SourceParser): string {
  source.expectChar('[');
  const name = parseStringLiteral(source);
  source.expectChar(']');
  return name;
}

const listReporters = new Map([
  ['contains', {opcode: 'data_listcontainsitem', key: 'ITEM'}],
  ['indexof', {opcode: 'data_itemnumoflist', key: 'ITEM'}],
  ['item', {opcode: 'data_itemoflist', key: 'INDEX'}]
]);

/** What follows `lists["name"]`. */
function parseListPostfix(source: SourceParser, name: string): Value {
  const list: ReferenceValue = {type: 'list', name, id: null};
  if (source.tryChar('[')) {
    const index = parseExpr(source);
    source.expectChar(']');
    return reporter('data_itemoflist', [input('INDEX', index), field('LIST', list)]);
  }
  if (!source.tryDot()) return list;
  const word = source.expectIdentifier();
  if (word === 'length') {
    // Brackets behind `length` may be left out, but if they are there they must be empty.
    if (source.tryChar('(')) source.expectChar(')');
    return reporter('data_lengthoflist', [field('LIST', list)]);
  }
  source.expectChar('(');
  // The argument is read before the word is looked up. A mistake inside the brackets is therefore
  // reported ahead of an unknown reporter name.
  const value = parseExpr(source);
  source.expectChar(')');
  const row = listReporters.get(word);
  if (!row) {
    return source.fail(
      `lists have no '.${word}(...)' reporter${didYouMean(word, ['length', ...listReporters.keys()], found => `.${found}`)}`,
      'use function calls instead: get(list, i), item(list, i), hasItem(list, v), indexOf(list, v); ' +
        'lists["x"][i] also reads an item'
    );
  }
  return reporter(row.opcode, [input(row.key, value), field('LIST', list)]);
}

/** A word with its values in brackets. */
function parseFunction(source: SourceParser, {word, opcode, parts}: WordRow): Value {
  source.expectChar('(');
  const args: Argument[] = [];
  let list: Value | null = null;
  // The parts of the row steer the reading in their order. `chosen` and `fixed` parts take nothing
  // from the text: `touchingMouse()` fills its menu from the row alone. More arguments than the
  // row asks for fail at the closing bracket.
  for (const part of parts) {
    switch (part.kind) {
      case 'list':
        list = parseListName(source, word);
        break;
      case 'value':
      case 'menu': {
        // Behind a list the comma is required, since the list is read as a whole expression.
        // Between plain values it may be missing: `random(1 10)` equals `random(1, 10)`.
        if (list) source.expectChar(',');
        const value = parseExpr(source);
        args.push(input(part.input, part.kind === 'menu' ? menuValueOf(part.menu, value) : value));
        if (!list) source.tryChar(',');
        break;
      }
      case 'chosen':
        args.push(input(part.input, menuValue(part.menu, stringValue(part.value))));
        break;
      case 'fixed':
        args.push(field(part.field, part.value));
        break;
    }
  }
  // The list is written first in the text but stands last among the arguments: `item(items, 1)`
  // gives INDEX, then LIST.
  if (list) args.push(field('LIST', list));
  source.expectChar(')');
  return reporter(opcode, args);
}

function parseListName(source: SourceParser, word: string): Value {
  const value = parseExpr(source);
  if (value.type === 'list') return value;
  // In this position a bare name can only mean a list, so `items` becomes a list reference. A
  // `vars["..."]` value is refused.
  if (value.type === 'ident') return {type: 'list', name: value.name, id: null};
  return source.fail(`${word}(...) needs a list as its first argument (a name or lists["..."])`);
}

/** A variable, or a block by its name: `items`, `items.length`, `pen.clear()`, `looks_say(MESSAGE: "hi")`. */
function parseNamedBlock(source: SourceParser, word: string, start: number): Value {
  let name = word;
  for (let first = true; ; first = false) {
    const dot = source.snapshot();
    if (!source.tryDot()) break;
    const segment = source.expectIdentifier();
    source.skipWS();
    const isCall = source.peek() === '(';
    // Only a first `.length` without a bracket reads a list's length. `items.length()` goes on as
    // a method call below.
    if (first && segment === 'length' && !isCall) {
      return reporter('data_lengthoflist', [field('LIST', {type: 'list', name: word, id: null})]);
    }
    // One dot with a bracket is ambiguous: `motion.movesteps(10)` may be a block or a method of a
    // variable, so both words are kept apart for later. A single `key: value` among the arguments
    // settles it as the opcode `motion_movesteps`.
    if (first && isCall) {
      const args = parseArguments(source);
      if (args.some(argument => argument.kind === 'keyed')) {
        return callValue(call(`${word}_${segment}`, args, source.lineAt(start)));
      }
      const callee = {type: 'identOrMethod', ident: word, method: segment, line: source.lineAt(dot)} as const;
      return callValue({type: 'call', callee, args});
    }
    // Further words join into one opcode: `sensing.of.x()` becomes `sensing_of_x`. The cursor then
    // stands at the bracket, the next dot is missing, and the loop ends.
    name += `_${segment}`;
  }
  if (source.peek() === '(') return callValue(call(name, parseArguments(source), source.lineAt(start)));
  if (name === word) return {type: 'ident', name};
  const shown = name.replaceAll('_', '.');
  return source.fail(
    `'${shown}' looks like a block but has no (arguments)`,
    `write ${shown}(...) - use () even when there are no arguments`
  );
}

/** The arguments with their brackets. */
function parseArguments(source: SourceParser): Argument[] {
  source.expectChar('(');
  const args = parseKeyedArgs(source);
  source.expectChar(')');
  return args;
}

/** For blocks with any number of inputs, which have no names for them. */
function parseArgumentValues(source: SourceParser): Value[] {
  // Keys are dropped here and only the order counts. A branch keeps its place as null, so that the
  // values behind it do not move up.
  return parseArguments(source).map(argument => (argument.kind === 'branch' ? {type: 'null'} : argument.value!));
}

/** Up to the closing bracket. */
function parseKeyedArgs(source: SourceParser): Argument[] {
  const args: Argument[] = [];
  source.skipWS();
  if (source.peek() === ')') return args;
  for (;;) {
    args.push(tryKeyedArg(source) ?? {kind: 'positional', value: parseInputValue(source)});
    // Behind a comma another argument must follow, so `f(1,)` fails. Empty brackets are settled
    // above, before the loop.
    if (source.tryChar(',')) continue;
    if (source.peek() === ')') return args;
    source.fail(
      `expected ',' or ')' after an argument but found ${source.describeHere()}`,
      "arguments look like name: value, separated by commas - did you forget the ':' or a comma?"
    );
  }
}

/** `key: value`, `key = value`, `field key: value` or `["key"]: value`; null, and nothing taken, if it is none. */
function tryKeyedArg(source: SourceParser): KeyedArgument | null {
  source.skipWS();
  const start = source.snapshot();
  const word = source.takeWordCharacters();
  source.skipWS();
  const c = source.peek();
  // `==` is a comparison, not an assignment: `f(a == 1)` has one positional argument, `f(a = 1)` a
  // keyed one.
  const isKey = word !== '' && (c === ':' || (c === '=' && source.peek(1) !== '='));
  // "[" may also begin an array, and "field" may be a variable or a block.
  const isPerhapsKey = word === '' ? c === '[' : word === 'field' && c !== ',' && c !== ')';
  source.restore(start);
  // Once it is surely a key, errors in its value are passed on. Rewinding would replace them by a
  // vaguer message about the key.
  if (isKey) return parseKeyedArg(source);
  if (!isPerhapsKey) return null;
  try {
    // This is a trial. `[1, 2]` fails at the missing quote and `["a"]` at the missing colon; both
    // are then read again as arrays. Errors other than ParseError say nothing about the text and
    // are thrown on.
    return parseKeyedArg(source);
  } catch (error) {
    if (!(error instanceof ParseError)) throw error;
    source.restore(start);
    return null;
  }
}

function parseKeyedArg(source: SourceParser): KeyedArgument {
  const isField = tryFieldPrefix(source);
  const key = parseArgKey(source);
  // The sign matters: `=` forces an input, while `:` lets key and value decide. So `VALUE: [1]` is
  // a field and `VALUE = [1]` an input. Behind the `field` prefix only `:` is accepted.
  const isInput = !isField && source.tryAssign();
  if (!isInput && !source.tryChar(':')) {
    source.fail(
      `expected ':' after the argument name '${key}' but found ${source.describeHere()}`,
      `arguments look like ${key}: value`
    );
  }
  const value = parseInputValue(source);
  const sep = isField || (!isInput && fillsField(key, value)) ? 'field' : 'input';
  return {kind: 'keyed', sep, key, value};
}

function tryFieldPrefix(source: SourceParser): boolean {
  const start = source.snapshot();
  if (source.tryWord('field')) {
    source.skipWS();
    // One of these signs behind `field` means that the word is itself the key or a value, as in
    // `f(field: 1)`, so it is given back.
    if (!':=,)'.includes(source.peek())) return true;
  }
  source.restore(start);
  return false;
}

function parseArgKey(source: SourceParser): string {
  source.skipWS();
  if (source.peek() === '[') return parseNameInBrackets(source);
  return source.takeWordCharacters() || source.failExpecting('an argument name');
}

/**
 * Without the prefix, texts and numbers are inputs whatever their key. References make a field
 * only under the one key that belongs to their type.
 */
function fillsField(key: string, value: Value): boolean {
  switch (value.type) {
    case 'json':
      return fieldKeys.has(key);
    case 'var':
      return key === 'VARIABLE';
    case 'list':
      return key === 'LIST';
    case 'broadcast':
      return key === 'BROADCAST_OPTION';
    default:
      return false;
  }
}
