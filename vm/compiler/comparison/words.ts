/*
 * Builds block trees from nested calls, so that a script in a test reads almost like code. The
 * helpers sort their arguments into the inputs and fields of b. Slots that may be empty pass
 * through withoutGaps, and fields that name a variable or list through named. A custom block's
 * definition and its calls find each other by the same code and argument names.
 */
import {b, type SmallBlock, type SmallScript} from '../../engine/small-project';

/** Blocks by short names, for tests and benchmarks. Variables and arguments have their names as ids. */

export type Input = string | number | SmallBlock;
type Fields = Record<string, [name: string, id: string]>;

const named = (field: string, name: string): Fields => ({[field]: [name, name]});
const inVariable = (name: string): Fields => named('VARIABLE', name);
export const inList = (name: string): Fields => named('LIST', name);

export const get = (name: string): SmallBlock => b('data_variable', {}, inVariable(name));
export const set = (name: string, VALUE: Input): SmallBlock => b('data_setvariableto', {VALUE}, inVariable(name));
export const change = (name: string, VALUE: Input): SmallBlock => b('data_changevariableby', {VALUE}, inVariable(name));
export const add = (list: string, ITEM: Input): SmallBlock => b('data_addtolist', {ITEM}, inList(list));
export const item = (list: string, INDEX: Input): SmallBlock => b('data_itemoflist', {INDEX}, inList(list));

/** "equals", "lt", "gt", "and" or "or". Nothing stands for an empty slot. */
export const is = (name: string, left?: Input, right?: Input): SmallBlock =>
  b(`operator_${name}`, withoutGaps({OPERAND1: left, OPERAND2: right}));
export const not = (OPERAND?: Input): SmallBlock => b('operator_not', withoutGaps({OPERAND}));
export const calculate = (name: string, left: Input, right: Input): SmallBlock =>
  b(`operator_${name}`, {NUM1: left, NUM2: right});
export const join = (left: Input, right: Input): SmallBlock => b('operator_join', {STRING1: left, STRING2: right});
export const letter = (LETTER: Input, STRING: Input): SmallBlock => b('operator_letter_of', {LETTER, STRING});
export const random = (FROM: Input, TO: Input): SmallBlock => b('operator_random', {FROM, TO});

/**
 * One object for all scripts that use it: to give it an id or a comment, spread it into a new
 * block first.
 */
export const flag = b('event_whenflagclicked');
/**
 * An undefined condition leaves its slot out, while SUBSTACK is there even without blocks, as an
 * empty array.
 */
export const when = (CONDITION: Input | undefined, ...SUBSTACK: SmallBlock[]): SmallBlock =>
  b('control_if', withoutGaps({CONDITION, SUBSTACK}));
export const repeat = (TIMES: Input, ...SUBSTACK: SmallBlock[]): SmallBlock => b('control_repeat', {TIMES, SUBSTACK});
export const count = (name: string, VALUE: Input, ...SUBSTACK: SmallBlock[]): SmallBlock =>
  b('control_for_each', {VALUE, SUBSTACK}, inVariable(name));
export const until = (CONDITION: Input, ...SUBSTACK: SmallBlock[]): SmallBlock =>
  b('control_repeat_until', {CONDITION, SUBSTACK});
export const leave = b('control_break');
export const stop = b('control_stop', {}, {STOP_OPTION: 'this script'});

interface Custom {
  names?: readonly string[];
  warp?: boolean;
  global?: boolean;
}

/** A custom block. Arguments whose names end in "?" are conditions. */
export function define(code: string, custom: Custom, ...body: SmallBlock[]): SmallScript {
  const {names = [], warp = false, global = false} = custom;
  // The names n and ok? give the defaults '' and 'false'.
  const defaults = names.map(name => (name.endsWith('?') ? 'false' : ''));
  // The lists are JSON text and warp is the text "true" or "false", while global stays a boolean.
  // The names are the ids as well, so a call has to use them as the keys of its inputs.
  const mutation = {
    proccode: code,
    argumentnames: JSON.stringify(names),
    argumentids: JSON.stringify(names),
    argumentdefaults: JSON.stringify(defaults),
    warp: String(warp),
    global
  };
  return [b('procedures_definition', {custom_block: [b('procedures_prototype', {}, {}, {mutation})]}), ...body];
}

export function call(code: string, inputs: Record<string, Input | undefined> = {}, returns = false): SmallBlock {
  // The ids are taken before the gaps are dropped: {n: undefined} still lists n as an argument but
  // leaves its slot empty. The return entry exists only for calls that are used as values.
  const mutation = {proccode: code, argumentids: JSON.stringify(Object.keys(inputs)), ...(returns && {return: '1'})};
  return b('procedures_call', withoutGaps(inputs), {}, {mutation});
}
export const ask = (code: string, inputs?: Record<string, Input | undefined>): SmallBlock => call(code, inputs, true);
export const answer = (VALUE: Input): SmallBlock => b('procedures_return', {VALUE});
export const argument = (name: string): SmallBlock => b('argument_reporter_string_number', {}, {VALUE: name});

type Filled = NonNullable<SmallBlock['inputs']>;

export function withoutGaps(inputs: Record<string, Input | SmallBlock[] | undefined>): Filled {
  // Only undefined counts as a gap; '', 0 and empty branches stay.
  return Object.fromEntries(Object.entries(inputs).filter(([, value]) => value !== undefined)) as Filled;
}
