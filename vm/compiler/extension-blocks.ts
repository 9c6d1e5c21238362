/*
 * Turns blocks into JavaScript expressions that stand directly in a compiled script. Three tables,
 * `utilities`, `core` and `gallery`, map names to entries; an entry's `compile` asks the context
 * for the source text of its inputs and puts those texts into its own. Nothing is computed here:
 * values exist once the finished script runs, and names such as `runtime`, `txtSplit` or `kvBase`
 * must be in scope there. Where a formula needs an input twice, `apply` passes it as an argument,
 * so that it is evaluated once. The entries are built through `entry`, which also marks them for
 * `isPure`.
 */
import type {BlockMutation} from '../../project/records';
import {variadicItemCount} from '../../project/variadic-items';

/**
 * Takes the name of an input or field and returns source text, not the value.
 */
type Read = (name: string) => string;

/** What an entry writes its source text from. The texts for inputs are expressions, each to be used once. */
export interface CompileContext {
  /** The input as it comes, or converted. `raw` puts in a constant's text itself. */
  input: Read & Record<'raw' | 'number' | 'numberOrNaN' | 'string' | 'boolean', Read>;
  /** A literal of the field's value. */
  field: Read;
  /**
   * Settings of the single block; `extreme` finds the number of its operands here.
   */
  mutation: BlockMutation | Record<string, any>;
  /**
   * The entries below don't use this text: they write the name `runtime` themselves.
   */
  runtime: string;
  target: string;
  stage: string;
}

/** A block that compiles in place, into one expression. */
export interface CompiledBlock {
  /**
   * Declared by the entry. Nothing here checks or converts the expression's value to match it.
   */
  type: 'any' | 'number' | 'numberOrNaN' | 'string' | 'boolean' | 'command';
  /**
   * Runs while the source is being written and may throw then, as `compare` does. The result gets
   * nested in larger expressions, which is why texts with a bare operator bring their own
   * parentheses.
   */
  compile: (context: CompileContext) => string;
}

/**
 * Membership goes by identity: a copy of an entry, or an equal one built elsewhere, doesn't count
 * as pure.
 */
const pure = new WeakSet<CompiledBlock>();

/** Whether the block does nothing but compute its value. Nobody knows what the entries of others do. */
export function isPure(block: CompiledBlock): boolean {
  return pure.has(block);
}

function entry(type: CompiledBlock['type'], compile: CompiledBlock['compile']): CompiledBlock {
  // Frozen, so that `compile` can't be exchanged after the entry has been marked as pure.
  const made = Object.freeze({type, compile});
  pure.add(made);
  return made;
}

/** A function of the script language at work on some inputs, for what needs a value twice. */
const apply = (body: string, ...args: string[]): string => `(${body})(${args.join(', ')})`;
/**
 * For blocks that read no input. The source goes in unchanged, so it has to be a complete
 * expression.
 */
const fixed = (type: CompiledBlock['type'], source: string): CompiledBlock => entry(type, () => source);
/**
 * Asks for A, B and C whatever the block has, and a writer with fewer parameters drops the rest.
 * `power` ignores the text for C, so the reader must cope with names that the block lacks.
 */
const ofNumbers = (write: (...values: string[]) => string): CompiledBlock =>
  entry('number', ({input: {number}}) => write(number('A'), number('B'), number('C')));
/**
 * Inputs become texts before they are used, so methods such as `startsWith` can follow them
 * directly. It also means that `equals` compares texts: 1 and "1" are equal, "a" and "A" are not.
 */
const ofTexts = (type: CompiledBlock['type'], write: (...values: string[]) => string): CompiledBlock =>
  entry(type, ({input: {string}}) => write(string('A'), string('B'), string('C')));

/**
 * The sign goes into the source as it stands, so it must match one of these exactly; even "< "
 * with a blank is refused.
 */
const comparisons = new Set(['<', '<=', '>', '>=', '==', '===', '!=', '!==']);

/** Under these keys with the prefix of their extension, "pelmorautils_". */
export const utilities: Readonly<Record<string, CompiledBlock>> = Object.freeze({
  notequals: ofTexts('boolean', (a, b) => `(${a} !== ${b})`),
  equals: ofTexts('boolean', (a, b) => `(${a} === ${b})`),
  greaterorequal: entry('boolean', ({input: {number}}) => `(${number('A')} >= ${number('B')})`),
  lessthanorequal: entry('boolean', ({input: {number}}) => `(${number('A')} <= ${number('B')})`),
  compare: entry('boolean', ({input}) => {
    // The sign itself, not an expression for it, as an operator can't be supplied at run time.
    const operator = input.raw('C');
    if (!comparisons.has(operator)) throw new Error('Unknown comparison');
    // With 2, 3 and "<=" this gives `(2 <= 3)`. Both sides are numbers, so "==" and "===" give the
    // same answer here.
    return `(${input.number('A')} ${operator} ${input.number('B')})`;
  }),
  power: ofNumbers((a, b) => `Math.pow(${a}, ${b})`),
  round: ofNumbers((a, b) => apply('(a, b) => Math.round(a / b) * b', a, b)),
  clamp: ofNumbers((a, b, c) => `Math.min(Math.max(${a}, ${b}), ${c})`),
  min: ofNumbers((a, b) => `Math.min(${a}, ${b})`),
  max: ofNumbers((a, b) => `Math.max(${a}, ${b})`),
  interpolate: ofNumbers((a, b, c) => apply('(a, b, c) => b + (c - b) / a', a, b, c)),
  ifthen: entry('string', ({input}) => `(${input.boolean('A')} ? ${input.string('B')} : ${input.string('C')})`),
  letters: entry('string', ({input: {number, string}}) =>
    apply('(a, b, c) => c.substring(Math.max(0, a - 1), b)', number('A'), number('B'), string('C'))
  ),
  starts: ofTexts('boolean', (a, b) => `${a}.startsWith(${b})`),
  ends: ofTexts('boolean', (a, b) => `${a}.endsWith(${b})`),
  toUnicode: ofTexts('number', a => `${a}.charCodeAt(0)`),
  replace: ofTexts('string', (a, b, c) => `${a}.replace(${c}, ${b})`),
  replaceall: ofTexts('string', (a, b, c) => `${a}.replaceAll(${c}, ${b})`),
  alltextAfterString: ofTexts('string', (a, b) => apply('(a, b) => a.slice(a.indexOf(b) + 1)', a, b)),
  alltextBeforeString: ofTexts('string', (a, b) => `(${a}.split(${b})[0] ?? "")`),
  split: ofTexts('string', (a, b) => `JSON.stringify(${a}.split(${b}))`),
  splitarray: ofTexts('any', (a, b) => `${a}.split(${b})`),
  length: entry('number', ({input}) => apply('a => (a ?? "").length ?? String(a).length', input('A'))),
  item: entry('string', ({input}) =>
    apply(
      '(a, b, c) => typeof a === "string" ? a.split(b)[c] ?? "" : ""',
      input('A'),
      input.string('B'),
      input.number('C')
    )
  ),
  squarebrackets: entry('any', ({input}) =>
    apply(
      '(a, b) => a !== null && a !== undefined && Object.hasOwn(Object(a), b) ? a[b] : ""',
      input('A'),
      input.string('B')
    )
  ),
  jsonparse: ofTexts('any', a => apply('a => { try { return JSON.parse(a); } catch { return ""; } }', a)),
  jsonstringify: entry('string', ({input}) => `(JSON.stringify(${input('A')}) ?? "")`),
  isnumber: ofTexts('boolean', a => `!Number.isNaN(Number(${a}))`),
  isstring: fixed('boolean', 'true'),
  isboolean: ofTexts('boolean', a => `["true", "false"].includes(${a})`),
  tostring: ofTexts('string', a => a),
  tonumber: entry('number', ({input}) => input.number('A')),
  toboolean: ofTexts('boolean', a => `["true", "1", "yes"].includes(${a})`),
  true: fixed('boolean', 'true'),
  false: fixed('boolean', 'false'),
  isPackaged: fixed('boolean', '("scaffolding" in globalThis)'),
  performancenow: fixed('number', 'performance.now()'),
  stagewidth: fixed('number', 'runtime.stageWidth'),
  stageheight: fixed('number', 'runtime.stageHeight'),
  newline: fixed('string', '"\\n"'),
  pi: fixed('number', 'Math.PI'),
  e: fixed('number', 'Math.E'),
  infinity: fixed('number', 'Infinity'),
  MaxInt: fixed('number', 'Number.MAX_SAFE_INTEGER')
});

/**
 * The number of operands varies from block to block, so neither a fixed list of names nor
 * `ofNumbers` would do.
 */
const extreme = (name: 'min' | 'max'): CompiledBlock =>
  entry('number', ({input, mutation}) => {
    // Wrapped because the function expects a record that has a `mutation`, and the context holds
    // the mutation alone.
    const length = variadicItemCount({mutation} as {mutation: BlockMutation});
    // Input names count from 1: a length of 3 reads NUM1, NUM2 and NUM3.
    const operands = Array.from({length}, (_, i) => input.number(`NUM${i + 1}`));
    // Without operands the language's own answers apply: `Math.min()` is Infinity and `Math.max()`
    // is -Infinity.
    return `Math.${name}(${operands.join(', ')})`;
  });

/**
 * The keys carry their category, unlike those of `utilities`. In the clamp the upper bound is
 * applied last and wins if the bounds are swapped: 5 between 10 and 1 becomes max(5, 10) = 10,
 * then min(10, 1) = 1.
 */
export const core: Readonly<Record<string, CompiledBlock>> = Object.freeze({
  sensing_stagewidth: fixed('number', 'runtime.stageWidth'),
  sensing_stageheight: fixed('number', 'runtime.stageHeight'),
  operator_clamp: entry(
    'number',
    ({input: {number}}) => `Math.min(Math.max(${number('NUM')}, ${number('MIN')}), ${number('MAX')})`
  ),
  operator_min: extreme('min'),
  operator_max: extreme('max')
});

/**
 * NaN may stay, since the bit operators take it as 0 themselves. They work on 32 bits and use the
 * shift count modulo 32, so `1 << 32` is 1. Results are signed, except that `>>>` gives an
 * unsigned number.
 */
const bits = (write: (left: string, right: string) => string): CompiledBlock =>
  entry('number', ({input: {numberOrNaN}}) => write(numberOrNaN('LEFT'), numberOrNaN('RIGHT')));
/** An entry for the named inputs: texts, or numbers after a "#". */
const text = (type: CompiledBlock['type'], names: string, write: (...values: string[]) => string): CompiledBlock =>
  entry(type, ({input}) =>
    write(...names.split(' ').map(name => (name.startsWith('#') ? input.number(name.slice(1)) : input.string(name))))
  );
/**
 * Gives a function body with its braces, to be placed after an arrow inside `apply`. Both
 * parameters are source text, so an empty text as fallback is written '""'. The pattern "(" makes
 * `new RegExp` throw inside the `try`, which logs the error and returns the fallback. The
 * arguments of the call are evaluated outside it, so an error in an input isn't caught here.
 */
const orLog = (expression: string, fallback: string): string =>
  `{ try { return ${expression}; } catch (error) { console.error(error); return ${fallback}; } }`;

/** Blocks of extensions from the gallery, for whoever wants them compiled in place. */
export const gallery: Readonly<Record<string, CompiledBlock>> = Object.freeze({
  Bitwise_bitwiseAnd: bits((left, right) => `(${left} & ${right})`),
  Bitwise_bitwiseOr: bits((left, right) => `(${left} | ${right})`),
  Bitwise_bitwiseXor: bits((left, right) => `(${left} ^ ${right})`),
  Bitwise_bitwiseRightShift: bits((left, right) => `(${left} >> ${right})`),
  Bitwise_bitwiseLeftShift: bits((left, right) => `(${left} << ${right})`),
  Bitwise_bitwiseLogicalRightShift: bits((left, right) => `(${left} >>> ${right})`),
  Bitwise_bitwiseNot: entry('number', ({input}) => `(~${input.numberOrNaN('CENTRAL')})`),
  Bitwise_bitwiseCircularRightShift: bits((left, right) => apply('(a, n) => a >>> n | a << 32 - n', left, right)),
  Bitwise_bitwiseCircularLeftShift: bits((left, right) => apply('(a, n) => a << n | a >>> 32 - n', left, right)),
  Bitwise_isNumberBits: text('boolean', 'CENTRAL', value => `/^-?[01]+$/.test(${value})`),
  Bitwise_toNumberBits: text('string', '#CENTRAL', value => `(${value}).toString(2)`),
  Bitwise_ofNumberBits: text('number', 'CENTRAL', value =>
    apply('a => /^-?[01]+$/.test(a) ? parseInt(a, 2) : 0', value)
  ),

  strings_letters_of: text(
    'string',
    'STRING #LETTER1 #LETTER2',
    (s, start, end) => `${s}.substring(${start} - 1, ${end})`
  ),
  strings_split: text(
    'string',
    'STRING SPLIT #ITEM',
    (s, separator, item) => `(txtSplit(${s}, ${separator})[${item} - 1] ?? "")`
  ),
  strings_count: text('number', 'STRING SUBSTRING', (s, part) => `(txtSplit(${s}, ${part}).length - 1)`),
  strings_indexof: text(
    'number',
    'STRING SUBSTRING',
    (s, part) => `(${s}.toLowerCase().indexOf(${part}.toLowerCase()) + 1)`
  ),
  strings_replace: text(
    'string',
    'STRING SUBSTRING REPLACE',
    (s, part, by) => `${s}.replace(txtCiRegex(${part}), ${by})`
  ),
  strings_repeat: text('string', 'STRING #REPEAT', (s, count) =>
    apply('(s, n) => n < 0 || !Number.isFinite(n) || s.length * n > 1e7 ? "" : s.repeat(n)', s, `Math.floor(${count})`)
  ),
  strings_unicodeof: text('string', 'STRING', s => `Array.from(${s}, c => c.charCodeAt(0)).join(" ")`),
  strings_unicodefrom: text('string', '#NUM', code => `String.fromCharCode(${code})`),
  strings_replaceRegex: text('string', 'STRING REGEX FLAGS REPLACE', (s, regex, flags, by) =>
    apply(`(s, r, f, by) => ${orLog('s.replace(new RegExp(r, f), by)', '""')}`, s, regex, flags, by)
  ),
  strings_matchRegex: text(
    'string',
    'STRING REGEX FLAGS #ITEM',
    (s, regex, flags, item) => `(txtMatch(${s}, ${regex}, ${flags})?.[${item} - 1] ?? "")`
  ),
  strings_matchRegexJSON: text('string', 'STRING REGEX FLAGS', (s, regex, flags) =>
    apply('found => found ? JSON.stringify(found) : ""', `txtMatch(${s}, ${regex}, ${flags})`)
  ),
  strings_testRegex: text('boolean', 'STRING REGEX FLAGS', (s, regex, flags) =>
    apply(`(s, r, f) => ${orLog('new RegExp(r, f).test(s)', 'false')}`, s, regex, flags)
  ),
  strings_countRegex: text(
    'number',
    'STRING REGEX FLAGS',
    (s, regex, flags) => `(txtMatch(${s}, ${regex}, ${flags})?.length ?? 0)`
  ),
  strings_identical: entry('boolean', ({input}) => `(${input('OPERAND1')} === ${input('OPERAND2')})`),
  strings_isCase: text('boolean', 'STRING TEXTCASE', (s, name) => `txtIsCase(${s}, ${name})`),
  strings_toCase: text('string', 'STRING TEXTCASE', (s, name) => `txtToCase(${s}, ${name})`),
  strings_posWith: text('boolean', 'STRING SUBSTRING POSITION', (s, part, position) =>
    apply('(s, part, at) => at === "starts" ? s.startsWith(part) : s.endsWith(part)', s, part, position)
  ),
  strings_reverse: text('string', 'STRING', s => `Array.from(${s}).reverse().join("")`),
  strings_trim: text('string', 'STRING METHOD', (s, method) =>
    apply('(s, at) => at === "start" ? s.trimStart() : at === "end" ? s.trimEnd() : s.trim()', s, method)
  ),

  kelvarbase_is_base_block: text('boolean', 'A B', (digits, base) => `kvBaseIs(${digits}, ${base})`),
  kelvarbase_base_block: text('string', 'A B C', (digits, from, to) => `kvBase(${digits}, ${from}, ${to})`)
});
