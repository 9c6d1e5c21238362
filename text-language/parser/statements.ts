/*
 * Turns the text at the cursor of a `SourceParser` into one statement record. The first word picks
 * a reader: a declaration that fits here, a form from `structure`, or rows of the word table that
 * `parseWords` narrows down; any other text is tried as an assignment and then as an expression.
 * The readers share no state but the cursor, and a form starts with it directly behind its word.
 * Braces lead back into the statement list of `SourceParser`, so bodies nest by recursion. The
 * lookup maps are filled once when the module loads, and `forms` needs `structure` and
 * `rowsByWord` to be ready before it.
 */
import {hatWords, listMethods, keywords, snakeCase, statementWords, type WordPart, type WordRow} from '../words';
import {
  bareValueStatement,
  branch,
  call,
  field,
  input,
  menuValue,
  menuValueOf,
  reporter,
  stringValue,
  textOf,
  variadicCall
} from './records';
import {declarations} from './declarations';
import {parseExpr, parseInputValue, parseNameInBrackets, parsePrimary} from './expressions';
import {parseStringLiteral} from './literals';
import {parseOptions} from './options';
import type {SourceParser} from './source-parser';
import {didYouMean} from './suggest-name';
import type {
  Argument,
  BranchArgument,
  Call,
  KeyedArgument,
  Parameter,
  ProcDef,
  ReferenceValue,
  Statement,
  Value
} from './syntax';

/** Reads what follows a keyword, given in its snake form. Null if there is nothing to do. */
type Form = (source: SourceParser, word: string) => Statement | null;

/** The statement at the cursor; null at the end of the text, and for a `js` without code. */
export function parseStatement(source: SourceParser): Statement | null {
  source.skipWS();
  if (source.eof()) return null;
  // Taken after the whitespace, so that the line number is that of the first word and not of a
  // blank line above it.
  const start = source.snapshot();
  const word = source.tryIdentifier();
  const form = word === null ? null : formOf(source, word);
  let statement: Statement | null;
  if (form) {
    statement = form(source, snakeCase(word!));
  } else {
    statement = word === null ? null : parseAssignment(source, word);
    if (!statement) {
      // The word, and perhaps whitespace behind it, has been taken by now. An expression needs its
      // first word again.
      source.restore(start);
      statement = parseExprStatementHead(source);
    }
  }
  // A line that a reader has already set is kept.
  if (statement) statement.line ??= source.lineAt(start);
  source.tryChar(';');
  return statement;
}

/** Null for words that begin no keyword statement here: some may also name a variable. The cursor stays. */
function formOf(source: SourceParser, word: string): Form | null {
  const declaration = declarations.get(word);
  if (declaration) {
    // `isHere` may read ahead to decide. The cursor goes back behind the word either way, because
    // the declaration's parser and the forms both begin there.
    const saved = source.snapshot();
    const isHere = declaration.isHere(source);
    source.restore(saved);
    if (isHere) return declaration.parse;
  }
  return forms.get(word) ?? null;
}

/** `name = value`, `name += value`, `name -= value` */
function parseAssignment(source: SourceParser, name: string): Call | null {
  const variable = field('VARIABLE', {type: 'ident', name});
  // `tryAssign` refuses "==", so `x == 1` falls through to null and is read as an expression. It
  // has also skipped the whitespace that the `isAt` checks below do not skip themselves.
  if (source.tryAssign()) return call('data_setvariableto', [variable, input('VALUE', parseInputValue(source))]);
  const sign = source.isAt('+=') || source.isAt('-=') ? source.next() : null;
  if (!sign) return null;
  // The sign was taken above; this takes the "=" behind it.
  source.next();
  const value = parseInputValue(source);
  return call('data_changevariableby', [variable, input('VALUE', sign === '-' ? negated(value) : value)]);
}

/**
 * There is only a block that adds, so `x -= 3` changes x by -3, and `x -= y` changes it by the
 * reporter `0 - y`.
 */
function negated(value: Value): Value {
  if (value.type !== 'number') {
    return reporter('operator_subtract', [input('NUM1', {type: 'number', value: 0, raw: '0'}), input('NUM2', value)]);
  }
  // Plain negation would turn 0 into -0. `raw` is built anew to agree with the number: 5 becomes
  // -5 with the raw text "-5".
  const number = value.value === 0 ? 0 : -value.value;
  return {type: 'number', value: number, raw: String(number)};
}

/** An expression that stands alone: a block, with its branches if it has some, or a value. */
function parseExprStatementHead(source: SourceParser): Statement {
  const value = parseExpr(source);
  if (value.type === 'arg') {
    // A parameter that stands alone is kept as its reporter block, not wrapped as a bare value.
    return call(value.bool ? 'argument_reporter_boolean' : 'argument_reporter_string_number', [
      field('VALUE', value.name)
    ]);
  }
  if (value.type !== 'call') return bareValueStatement(value);
  const statement = value.value;
  // Calls of procedures take no branches, so a "{" behind one is left unread.
  if (statement.callee.type === 'procedureCall') return statement;
  // Each brace body that follows becomes one more branch, with the keys SUBSTACK, SUBSTACK2,
  // SUBSTACK3. Whitespace is skipped first, so a "{" on a later line still belongs to the block.
  for (let n = 1; ; n++) {
    source.skipWS();
    if (source.peek() !== '{') return statement;
    statement.args.push(branch('substack', n === 1 ? 'SUBSTACK' : `SUBSTACK${n}`, source.parseBraceBody()));
  }
}

/** Words whose form is more than a row of values. All others are rows of the table of words. */
const structure: Record<string, Form> = {
  when: parseWhen,
  // The properties are evaluated from left to right, which is what makes the position be read
  // before the body.
  script: source => ({type: 'chainScript', ...source.tryAt(), body: source.parseBraceBody()}),
  def: parseDef,
  dangling_next(source) {
    source.expectChar('(');
    const id = parseStringLiteral(source);
    source.expectChar(')');
    return {type: 'danglingNext', id};
  },
  if: parseIf,
  for(source) {
    const name = source.expectIdentifier("after 'for'");
    source.tryWord('in');
    const value = parseInputValue(source);
    // The value has to be read before this list is built, since `substack` moves the cursor on
    // through the braces.
    return call('control_for_each', [
      input('VALUE', value),
      field('VARIABLE', {type: 'ident', name}),
      substack(source)
    ]);
  },
  case(source) {
    const value = parseInputValue(source);
    const opcode = source.tryWord('fallthrough') ? 'control_case_fallthrough' : 'control_case';
    return call(opcode, [input('VALUE', value), substack(source)]);
  },
  stop: source => call('control_stop', [field('STOP_OPTION', stopOption(parseExpr(source)))]),
  return(source) {
    // Without a value on the same line, `return` only stops the script. The line below is then a
    // statement of its own.
    if (!valueFollows(source)) return call('control_stop', [field('STOP_OPTION', 'this script')]);
    return call('procedures_return', [input('VALUE', parseInputValue(source))]);
  },
  js: parseJs,
  local(source) {
    const name = source.expectIdentifier();
    source.expectChar('=');
    return {type: 'localDecl', name, value: parseInputValue(source)};
  },
  vars: parseVars,
  lists: parseLists,
  change_xy(source) {
    const dx = parseInputValue(source);
    source.tryChar(',');
    const dy = parseInputValue(source);
    // The change is written as a move to the present position plus the distance: `change_xy 10, 5`
    // goes to x position + 10 and y position + 5.
    const moved = (opcode: string, by: Value) =>
      reporter('operator_add', [input('NUM1', reporter(opcode, [])), input('NUM2', by)]);
    return call('motion_gotoxy', [
      input('X', moved('motion_xposition', dx)),
      input('Y', moved('motion_yposition', dy))
    ]);
  }
};

/**
 * One word may have several rows. They stay in the order of the table, and `parseWords` lets the
 * first one speak for the others.
 */
const rowsByWord = new Map<string, WordRow[]>();
for (const row of statementWords) {
  const word = snakeCase(row.word);
  rowsByWord.set(word, [...(rowsByWord.get(word) ?? []), row]);
}

const forms = new Map<string, Form>();
for (const word of keywords) {
  const snake = snakeCase(word);
  const rows = rowsByWord.get(snake);
  // A form in `structure` wins over the rows of the same word. A keyword with neither gets no
  // entry, and is read like any other name.
  const form = structure[snake] ?? (rows && ((source: SourceParser) => parseWords(source, snake, rows)));
  if (form) forms.set(word, form);
}

/** Reads the values of a word, and makes the block of the one row that they fit. */
function parseWords(source: SourceParser, word: string, rows: readonly WordRow[]): Call {
  // Indexed like the parts of the row, with holes where a part has no written value, so that
  // `values[i]` belongs to `parts[i]` at the end.
  const values: Value[] = [];
  let body: BranchArgument | null = null;
  let fitting = rows;
  // Goes on while several rows fit. Rows of one word must therefore differ in whether a "between"
  // part stands at some position. With the rows `value` and `value to value`, finding "to" at
  // position 1 leaves the second row, and not finding it leaves the first, which ends the loop.
  for (let i = 0; fitting.length > 1 || i < fitting[0].parts.length; i++) {
    // A "between" of any fitting row is tried first, even where the first row has already ended.
    // Otherwise the first row's part is read on behalf of all of them, so they must agree up to
    // the place where they divide.
    const part = fitting.find(row => row.parts[i]?.kind === 'between')?.parts[i] ?? fitting[0].parts[i];
    if (part.kind === 'between') {
      const found = part.text === ',' ? source.tryChar(',') : source.tryWord(part.text);
      const left = fitting.filter(row => (row.parts[i]?.kind === 'between') === found);
      // Where all rows have the word, it tells nothing and may be left out.
      if (left.length) fitting = left;
    } else if (part.kind === 'branch') {
      body = substack(source);
    } else {
      // Gets all the rows, not just those that still fit: a missing value has its own treatment
      // only for words with a single row.
      const value = parsePart(source, word, part, rows);
      if (value) values[i] = value;
    }
  }
  const [{opcode, parts}] = fitting;
  const inputs: Argument[] = [];
  const fields: Argument[] = [];
  parts.forEach((part, i) => {
    // Inputs are gathered apart from fields, so they come first in the call whatever the order of
    // the parts; the branch comes last.
    if ('input' in part && part.kind !== 'branch') inputs.push(input(part.input, inputValue(part, values[i])));
    else if (part.kind === 'fixed') fields.push(field(part.field, part.value));
    else if ('field' in part) fields.push(field(part.field, textOf(values[i]) ?? ''));
  });
  if (body) fields.push(body);
  return call(opcode, [...inputs, ...fields]);
}

function inputValue(part: WordPart, value: Value): Value {
  // The choice is part of the row itself, so nothing was read for it and `value` is not used.
  if (part.kind === 'chosen') return menuValue(part.menu, stringValue(part.value));
  return part.kind === 'menu' ? menuValueOf(part.menu, value) : value;
}

/** What is written for a part of a row; null for what the word itself says. */
function parsePart(source: SourceParser, word: string, part: WordPart, rows: readonly WordRow[]): Value | null {
  switch (part.kind) {
    case 'menu':
      // Checked before reading, as a value must not be taken from the next line. `clone` alone
      // means the sprite itself; other words of this shape fail with an example.
      if (rows.length === 1 && rows[0].parts.length === 1 && !valueFollows(source)) {
        if (word === 'clone') return stringValue('_myself_');
        return source.fail(`'${word}' needs a value`, `example: ${word} "name";`);
      }
      return parseInputValue(source);
    case 'value':
    case 'choice':
      return parseInputValue(source);
    case 'condition':
      return parseExpr(source);
    case 'message': {
      const value = parseInputValue(source);
      // An unquoted name is the text of the message here, not a variable.
      return value.type === 'ident' ? stringValue(value.name) : value;
    }
    case 'effect':
      return stringValue(source.parseEffectNameToken() ?? source.failExpecting(`a name after '${word}'`));
    case 'variable':
      return stringValue(source.parseNameToken() ?? source.failExpecting(`a name after '${word}'`));
    default:
      return null;
  }
}

/** Whether the statement goes on behind its word: a value on a later line is no part of it. */
function valueFollows(source: SourceParser): boolean {
  // The cursor stays behind the skipped whitespace whatever the answer is; the ";" and the next
  // statement skip whitespace anyway. A block comment that spans lines counts as a line break.
  const start = source.snapshot();
  source.skipWS();
  const c = source.peek();
  const sameLine = !source.text.slice(start, source.snapshot()).includes('\n');
  return sameLine && c !== '' && c !== ';' && c !== '}';
}

function substack(source: SourceParser): BranchArgument {
  return branch('substack', 'SUBSTACK', source.parseBraceBody());
}

function parseIf(source: SourceParser): Call {
  const condition = input('CONDITION', parseExpr(source));
  const then = branch('then', 'SUBSTACK', source.parseBraceBody());
  const behind = source.snapshot();
  if (!source.tryWord('else')) {
    source.restore(behind);
    return call('control_if', [condition, then]);
  }
  // An `else if` becomes an else branch that holds a single nested `if`. In `if a {} else if b {}
  // else {}` the last body belongs to the inner block.
  const body = source.tryWord('if') ? [parseIf(source)] : source.parseBraceBody();
  return call('control_if_else', [condition, then, branch('else', 'SUBSTACK2', body)]);
}

function stopOption(value: Value): string {
  // `stop this_script` gives "this script", and quoted text is kept as written. Anything that is
  // neither a name nor a literal gives "all".
  return value.type === 'ident' ? value.name.replaceAll('_', ' ') : (textOf(value) ?? 'all');
}

/** Everything on the line belongs to the code. */
function parseJs(source: SourceParser): Call | null {
  const values: Value[] = [];
  for (;;) {
    const start = source.snapshot();
    // `skipWS` would cross the line break and take the next statement as a value, so only spaces
    // and tabs are passed here.
    while (source.peek() === ' ' || source.peek() === '\t') source.next();
    if (source.eof() || ';\n\r}'.includes(source.peek()) || source.isAt('//')) break;
    values.push(parseInputValue(source));
    // Reading a value can carry the cursor to a later line. What stands there is no longer part of
    // this code.
    if (source.lineAt(source.snapshot()) > source.lineAt(start)) break;
  }
  return values.length ? variadicCall('patching_jscommand', values, 'ARG') : null;
}

/** `vars["name"] = value` */
function parseVars(source: SourceParser): Statement {
  // Directly behind the word `vars`, which is the place that `parseExpressionFrom` counts back
  // from.
  const start = source.snapshot();
  const variable = field('VARIABLE', parseNameInBrackets(source));
  if (source.tryAssign()) return call('data_setvariableto', [variable, input('VALUE', parseInputValue(source))]);
  if (source.isAt('+=')) {
    source.restore(source.snapshot() + 2);
    return call('data_changevariableby', [variable, input('VALUE', parseInputValue(source))]);
  }
  return parseExpressionFrom(source, start, 'vars');
}

/** `lists["name"][i] = value`, `lists["name"].add(value)` */
function parseLists(source: SourceParser): Statement {
  const start = source.snapshot();
  const list: ReferenceValue = {type: 'list', name: parseNameInBrackets(source), id: null};
  const listField = field('LIST', list);
  if (source.tryChar('[')) {
    const index = input('INDEX', parseExpr(source));
    source.expectChar(']');
    // Without "=" the item is only read, so the whole text is taken again from `lists` as an
    // expression.
    if (!source.tryAssign()) return parseExpressionFrom(source, start, 'lists');
    return call('data_replaceitemoflist', [index, input('ITEM', parseInputValue(source)), listField]);
  }
  source.expectChar('.');
  const word = source.expectIdentifier();
  const method = listMethods.get(word);
  // Methods that report a value are left to the expression reader, which needs to see the text
  // from its beginning.
  if (method && !method.isStatement) return parseExpressionFrom(source, start, 'lists');
  if (!method) {
    const statementNames = [...listMethods].filter(([, {isStatement}]) => isStatement).map(([name]) => name);
    return source.fail(
      `lists have no '.${word}(...)' statement${didYouMean(word, statementNames, name => `.${name}`)}`,
      'use function calls instead: append(list, v), delete(list, i), insert(list, i, v), replace(list, i, v), ' +
        'set(list, i, v), clear(list), showList(list), hideList(list); or lists["x"][i] = v;'
    );
  }
  const values: Value[] = [];
  source.expectChar('(');
  if (!source.tryChar(')')) {
    do values.push(parseInputValue(source));
    while (source.tryChar(','));
    source.expectChar(')');
  }
  // Values are matched to inputs by position. An input whose value was not written gets undefined.
  return call(method.opcode, [...method.inputs.map((key, i) => input(key, values[i])), listField]);
}

/** What began like a statement is a value. `behind` is where its first word ends. */
function parseExpressionFrom(source: SourceParser, behind: number, word: string): Statement {
  // Only right if `behind` was saved before anything after the word was read: `lists` from offset
  // 10 ends at 15, and 15 - 5 is its start again.
  source.restore(behind - word.length);
  return parseExprStatementHead(source);
}

/**
 * Hats marked `onlyRead` are still accepted by `parseHatSpec`, but never offered as a suggestion.
 */
const suggestedHats = hatWords.filter(({onlyRead}) => !onlyRead).map(({word}) => word);

function parseWhen(source: SourceParser): Statement {
  const hat = parseHatSpec(source);
  return {type: 'whenScript', hat, ...source.tryAt(), body: source.parseBraceBody()};
}

function parseHatSpec(source: SourceParser): Call {
  source.skipWS();
  const start = source.snapshot();
  const word = source.tryIdentifier() ?? '';
  const row = hatWords.find(hat => hat.word === word);
  if (row) return call(row.opcode, row.field ? [hatField(source, word, row.field)] : []);
  // The ">" is what makes these two words a hat: `when timer > 5` gives the menu text "TIMER" and
  // the value 5.
  if ((word === 'loudness' || word === 'timer') && source.tryChar('>')) {
    return call('event_whengreaterthan', [
      field('WHENGREATERTHANMENU', word.toUpperCase()),
      input('VALUE', parseInputValue(source))
    ]);
  }
  const hint =
    'valid hats: when flag / when clone / when clicked / when broadcast Name / when key space / ' +
    'when backdrop "name" / when some.extension_hat()';
  source.skipWS();
  // A plain word is taken for a misspelt hat and gets a suggestion. With "." or "(" behind it, it
  // may be a block written by name, which is read below from its start.
  if (/^[A-Za-z_]+$/.test(word) && source.peek() !== '.' && source.peek() !== '(') {
    source.fail(`'when ${word}' is not a known hat${didYouMean(word, suggestedHats, hat => `when ${hat}`)}`, hint);
  }
  source.restore(start);
  const value = parsePrimary(source);
  if (value.type === 'call' && value.value.callee.type !== 'procedureCall') return value.value;
  return source.fail(`expected a hat after 'when' but found ${source.describeHere()}`, hint);
}

function hatField(source: SourceParser, word: string, key: string): KeyedArgument {
  const name = source.parseNameToken() ?? source.failExpecting(`a name after 'when ${word}'`);
  // A broadcast is held as a reference whose id is not known yet; other hats hold the bare text.
  return field(key, key === 'BROADCAST_OPTION' ? {type: 'broadcast', name, id: null} : name);
}

/** What stands behind `def` up to the options: `@ident(params) "proccode"`. */
export function parseSignature(source: SourceParser): Pick<ProcDef, 'ident' | 'params' | 'proccode'> {
  source.expectChar('@');
  const ident = source.expectIdentifier();
  const params: Parameter[] = [];
  source.expectChar('(');
  if (!source.tryChar(')')) {
    do params.push(parseParameter(source));
    while (source.tryChar(','));
    source.expectChar(')');
  }
  source.skipWS();
  return {ident, params, proccode: source.peek() === '"' ? parseStringLiteral(source) : null};
}

function parseDef(source: SourceParser): ProcDef {
  // The signature is read while this record is built. The options then overwrite the defaults, and
  // the body is read last.
  const definition: ProcDef = {
    type: 'procDef',
    ...parseSignature(source),
    warp: false,
    global: false,
    customcolor: null,
    returns: null,
    returnsListRef: false,
    x: null,
    y: null,
    body: []
  };
  parseOptions(source, {
    // `warp` alone turns it on. With "=", only the name `true` does, so `warp = false` gives
    // false.
    warp: () => (definition.warp = !source.tryAssign() || source.parseNameToken() === 'true'),
    global: () => (definition.global = true),
    color() {
      source.tryAssign();
      definition.customcolor = parseStringLiteral(source);
    },
    returns() {
      if (source.tryWord('list')) {
        // `returns list` sets just this flag, and `returns` stays null.
        definition.returnsListRef = true;
        return;
      }
      source.tryAssign();
      source.skipWS();
      // A number is kept as text too: `returns 0` gives "0".
      definition.returns = source.peek() === '"' ? parseStringLiteral(source) : String(source.parseNumber());
    },
    at: () => Object.assign(definition, source.parseNumberPair())
  });
  definition.body = source.parseBraceBody();
  return definition;
}

/** `name`, `name("shown name")`, `list name` */
function parseParameter(source: SourceParser): Parameter {
  let ident = source.expectIdentifier();
  // `list` marks a list only when another name follows. In `(list, x)` it is the name of an
  // ordinary parameter.
  const isListRef = ident === 'list' && source.peekWord() !== '';
  if (isListRef) ident = source.expectIdentifier();
  let name = ident;
  if (source.tryChar('(')) {
    name = parseStringLiteral(source);
    source.expectChar(')');
  }
  return {ident, name, isListRef};
}
