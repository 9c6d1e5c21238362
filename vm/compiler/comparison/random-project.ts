import {b, type SmallBlock, type SmallScript, type SmallTarget} from '../../engine/small-project';

/** Numbers from 0 to 1 that a seed determines. */
export function seededRandom(seed: number): () => number {
  let state = seed >>> 0;
  return () => {
    state = (state + 0x6D2B79F5) >>> 0;
    let t = Math.imul(state ^ (state >>> 15), state | 1);
    t ^= t + Math.imul(t ^ (t >>> 7), t | 61);
    return ((t ^ (t >>> 14)) >>> 0) / 4294967296;
  };
}

export const variableNames = ['x', 'y', 'z', 'shared'];
export const listNames = ['list', 'sharedList'];
export const costumeNames = ['round', '2', 'Square', 'true'];
const messages = ['go', 'Stop'];
const values = ['', ' ', '0', '-0', '1', '2', '3', '-1', '2.5', '-3.75', '0.1', '1e3', '1e400', '10.0', '5.', '.5', '0x10', '  7 ', '\t',
  'Infinity', '-Infinity', 'NaN', 'nan', 'abc', 'ABC', 'aXbXc', 'true', 'false', 'TRUE', 'é', 'last', 'random', 'all', '4294967297', '1e-9',
  '360', '90', '-90', '1,2', '#ff0000', '[1,"a",null]', '😀x', '$&', 'infinity', 'round', 'Square', 'shared'];
const mathFunctions = ['abs', 'floor', 'ceiling', 'sqrt', 'sin', 'cos', 'tan', 'asin', 'acos', 'atan', 'ln', 'log', 'e ^', '10 ^', 'odd'];
const effects = ['COLOR', 'GHOST', 'BRIGHTNESS', 'WHIRL', 'odd'];

interface Procedure { code: string; names: string[]; returns: boolean; warp: boolean }
type Input = string | SmallBlock;

/**
 * Scripts that nest all core blocks at random. They always end: loops and custom blocks use up the variable "fuel", and
 * nothing else writes it.
 */
export class RandomProject {
  readonly #random: () => number;
  readonly #procedures: Procedure[] = [];
  #inProcedure: Procedure | null = null;

  constructor(seed: number, private readonly scripts = 1) {
    this.#random = seededRandom(seed);
  }

  create(): SmallTarget[] {
    const own = (): Record<string, unknown> => ({x: this.#storedValue(), y: this.#storedValue(), z: 0, list: this.#storedList()});
    const globals = {...own(), fuel: 300, shared: this.#storedValue(), sharedList: this.#storedList(), go: 'message', Stop: 'message'};
    const stageProcedures = this.#describeProcedures('stage', 1);
    const stage: SmallTarget = {name: 'Stage', variables: globals, scripts: stageProcedures.map(procedure => this.#define(procedure))};
    const sprites = ['A', 'B'].slice(0, this.scripts).map((name): SmallTarget => {
      const procedures = this.#describeProcedures(name, 3);
      const scripts: SmallScript[] = [[b('event_whenflagclicked'), ...this.#stack(4, 5)], ...procedures.map(procedure => this.#define(procedure))];
      if (this.scripts > 1) scripts.push([b('event_whenbroadcastreceived', {}, {BROADCAST_OPTION: same(this.#pick(messages))}), this.#stopWithoutFuel(), ...this.#stack(2, 3)]);
      for (const procedure of procedures) this.#procedures.splice(this.#procedures.indexOf(procedure), 1);
      return {name, scripts, variables: own()};
    });
    return [stage, ...sprites];
  }

  #pick<T>(from: readonly T[]): T {
    return from[Math.floor(this.#random() * from.length)];
  }

  #chance(part: number): boolean {
    return this.#random() < part;
  }

  #storedValue(): unknown {
    return this.#pick<unknown>([0, 1, -0, 2.5, NaN, Infinity, '', 'abc', '7', true, false, 'message!']);
  }

  #storedList(): unknown[] {
    return Array.from({length: Math.floor(this.#random() * 5)}, () => this.#storedValue());
  }

  // Custom blocks

  #describeProcedures(owner: string, count: number): Procedure[] {
    const made = Array.from({length: count}, (_, i): Procedure => {
      const names = ['n', 'p', 'flag?'].slice(0, Math.floor(this.#random() * 4));
      return {code: `${owner}${i} ${names.map(name => name === 'flag?' ? '%b' : '%s').join(' ')}`, names, returns: this.#chance(0.5), warp: this.#chance(0.5)};
    });
    this.#procedures.push(...made);
    return made;
  }

  #define(procedure: Procedure): SmallScript {
    const {code, names, warp} = procedure;
    this.#inProcedure = procedure;
    const body = this.#stack(3, 4);
    this.#inProcedure = null;
    const mutation = {proccode: code, argumentnames: JSON.stringify(names), argumentids: JSON.stringify(names.map(name => `id ${name}`)),
      argumentdefaults: JSON.stringify(names.map(name => name === 'flag?' ? 'false' : '')), warp: String(warp), global: code.startsWith('stage')};
    return [b('procedures_definition', {custom_block: [b('procedures_prototype', {}, {}, {mutation})]}),
      this.#stopWithoutFuel(), ...body];
  }

  #stopWithoutFuel(): SmallBlock {
    return ifThen(this.#burn(), b('control_stop', {}, {STOP_OPTION: 'this script'}));
  }

  #call(returns: boolean, depth: number): SmallBlock | null {
    const candidates = this.#procedures.filter(procedure => procedure.returns === returns);
    if (!candidates.length) return null;
    const {code, names} = this.#pick(candidates);
    const inputs = Object.fromEntries(names.filter(() => this.#chance(0.9)).map(name =>
      [`id ${name}`, name === 'flag?' ? this.#condition(depth - 1) : this.#value(depth - 1)]));
    return b('procedures_call', withoutGaps(inputs), {}, {mutation: {proccode: code, argumentids: JSON.stringify(names.map(name => `id ${name}`)),
      ...returns && {return: '1'}}});
  }

  /** Uses up some fuel, and is true when there is none left. */
  #burn(): SmallBlock {
    return b('operator_lt', {OPERAND1: b('procedures_call', {}, {}, {mutation: {proccode: 'burn', argumentids: '[]', return: '1'}}), OPERAND2: '0'});
  }

  // Values

  #value(depth: number): Input {
    if (depth <= 0 || this.#chance(0.3)) return this.#chance(0.6) ? this.#pick(values) : variable(this.#pick(variableNames));
    const value = (): Input => this.#value(depth - 1);
    const LIST = (): Record<string, [string, string]> => ({LIST: same(this.#pick(listNames))});
    const many = (opcode: string, prefix: string, make: () => Input | undefined): SmallBlock => {
      const count = this.#chance(0.2) ? 3 + Math.floor(this.#random() * 2) : 2;
      const inputs = Object.fromEntries(Array.from({length: count}, (_, i) => [`${prefix}${i + 1}`, make()]));
      return b(opcode, withoutGaps(inputs), {}, count > 2 ? {mutation: {itemcount: String(count)}} : undefined);
    };
    const makers: Array<() => Input | null> = [
      () => many(`operator_${this.#pick(['add', 'subtract', 'multiply', 'divide', 'mod', 'min', 'max'])}`, 'NUM', value),
      () => many(`operator_${this.#pick(['add', 'subtract', 'mod'])}`, 'NUM', value),
      () => short(many('operator_join', 'STRING', value)),
      () => b('operator_mathop', {NUM: value()}, {OPERATOR: this.#pick(mathFunctions)}),
      () => b('operator_round', {NUM: value()}),
      () => b('operator_random', {FROM: value(), TO: value()}),
      () => b('operator_clamp', {NUM: value(), MIN: value(), MAX: value()}),
      () => b('operator_letter_of', {LETTER: value(), STRING: value()}),
      () => b('operator_letters_of', {LETTER1: value(), LETTER2: value(), STRING: value()}),
      () => b('operator_length', {STRING: value()}),
      () => b('operator_index_of', {SUBSTRING: value(), STRING: value()}),
      () => short(b('operator_replace', {SUBSTRING: value(), STRING: value(), REPLACE: value()})),
      () => short(b('operator_repeat', {STRING: value(), REPEAT: this.#smallNumber(depth - 1)})),
      () => b('operator_change_case', {STRING: value()}, {CASE: this.#pick(['uppercase', 'lowercase'])}),
      () => b('operator_trim', {STRING: value()}),
      () => b(this.#pick(['operator_pi', 'operator_newline', 'control_get_counter', 'motion_xposition', 'motion_yposition', 'motion_direction',
        'looks_size', 'looks_costumes', 'sensing_answer', 'sensing_username', 'sensing_mousex', 'sensing_timer', 'sensing_stagewidth',
        'sensing_loudness'])),
      () => b('data_itemoflist', {INDEX: value()}, LIST()),
      () => b('data_itemoflist', {INDEX: this.#smallNumber(depth - 1)}, LIST()),
      () => b('data_itemnumoflist', {ITEM: value()}, LIST()),
      () => b('data_lengthoflist', {}, LIST()),
      () => short(b('data_listcontents', {}, LIST())),
      () => short(b('data_get_list_as', {}, {...LIST(), FORMAT: this.#pick(['JSON', 'json', 'text'])})),
      () => b(this.#pick(['looks_costumenumbername', 'looks_backdropnumbername']), {}, {NUMBER_NAME: this.#pick(['number', 'name'])}),
      () => b('sensing_distanceto', {DISTANCETOMENU: this.#pick<Input>(['A', 'B', '_mouse_', 'nobody', value()])}),
      () => b('sensing_of', {OBJECT: this.#pick<Input>(['A', 'B', '_stage_', 'nobody', value()])},
        {PROPERTY: this.#pick(['x position', 'direction', 'costume #', 'costume name', 'size', 'volume', 'backdrop #', 'backdrop name', 'x', 'shared'])}),
      () => this.#call(true, depth), () => this.#call(true, depth),
      () => this.#argument('string_number'), () => this.#argument('string_number'),
      () => this.#condition(depth - 1) ?? null
    ];
    return this.#pick(makers)() ?? variable(this.#pick(variableNames));
  }

  /** A whole number from 0 to 4, or a fraction. */
  #smallNumber(depth: number): Input {
    return this.#chance(0.5) ? this.#pick(['0', '1', '2', '3', '2.5', '0.4']) : b('operator_mod', {NUM1: this.#value(depth), NUM2: '5'});
  }

  #argument(kind: string): SmallBlock | null {
    return this.#inProcedure && b(`argument_reporter_${kind}`, {}, {VALUE: this.#pick([...this.#inProcedure.names, 'unknown', 'is compiled?'])});
  }

  /** Nothing stands for an empty slot. */
  #condition(depth: number): SmallBlock | undefined {
    if (depth <= 0) return this.#chance(0.3) ? undefined : b('operator_equals', {OPERAND1: variable(this.#pick(variableNames)), OPERAND2: this.#pick(values)});
    const value = (): Input => this.#value(depth - 1);
    const condition = (): SmallBlock | undefined => this.#condition(depth - 1);
    const makers: Array<() => SmallBlock | null | undefined> = [
      ...['equals', 'lt', 'gt'].flatMap(name => Array<() => SmallBlock>(2).fill(() => b(`operator_${name}`, {OPERAND1: value(), OPERAND2: value()}))),
      () => b(`operator_${this.#pick(['and', 'or'])}`, withoutGaps({OPERAND1: condition(), OPERAND2: condition()})),
      () => b('operator_not', withoutGaps({OPERAND: condition()})),
      () => b('operator_contains', {STRING1: value(), STRING2: value()}),
      () => b('data_listcontainsitem', {ITEM: value()}, {LIST: same(this.#pick(listNames))}),
      () => b('sensing_keypressed', {KEY_OPTION: value()}),
      () => b('sensing_touchingobject', {TOUCHINGOBJECTMENU: value()}),
      () => b('sensing_mousedown'),
      () => this.#argument('boolean')
    ];
    return this.#pick(makers)() ?? undefined;
  }

  // Statements

  #stack(depth: number, length: number): SmallBlock[] {
    return Array.from({length: Math.ceil(this.#random() * length)}, () => this.#statement(depth));
  }

  #statement(depth: number): SmallBlock {
    const value = (): Input => this.#value(2 + Math.floor(this.#random() * 2));
    const condition = (): SmallBlock | undefined => this.#condition(2);
    const name = (): string => this.#pick(variableNames);
    const LIST = (): Record<string, [string, string]> => ({LIST: same(this.#pick(listNames))});
    const index = (): Input => this.#chance(0.5) ? this.#smallNumber(1) : value();
    const simple: Array<() => SmallBlock | null> = [
      ...Array<() => SmallBlock>(4).fill(() => b('data_setvariableto', {VALUE: value()}, {VARIABLE: same(name())})),
      ...Array<() => SmallBlock>(3).fill(() => b('data_changevariableby', {VALUE: value()}, {VARIABLE: same(name())})),
      () => b('data_addtolist', {ITEM: value()}, LIST()),
      () => b('data_deleteoflist', {INDEX: index()}, LIST()),
      () => b('data_insertatlist', {INDEX: index(), ITEM: value()}, LIST()),
      () => b('data_replaceitemoflist', {INDEX: index(), ITEM: value()}, LIST()),
      () => this.#chance(0.3) ? b('data_deletealloflist', {}, LIST()) : b('data_set_list_to_array', {ARRAY: value()}, LIST()),
      () => this.#call(this.#chance(0.2), 2), () => this.#call(false, 2),
      () => this.#chance(0.3) ? b('control_stop', {}, {STOP_OPTION: 'this script'}) : null,
      () => this.#inProcedure && b('procedures_return', {VALUE: value()}),
      () => b(this.#pick(['control_incr_counter', 'control_clear_counter', 'looks_nextcostume', 'looks_show', 'looks_hide', 'looks_nextbackdrop',
        'looks_cleargraphiceffects', 'motion_ifonedgebounce', 'sensing_resettimer', 'pen_penDown', 'pen_penUp', 'pen_clear', 'pen_stamp'])),
      () => b(this.#pick(['motion_movesteps']), {STEPS: value()}),
      () => b(this.#pick(['motion_turnright', 'motion_turnleft']), {DEGREES: value()}),
      () => b('motion_pointindirection', {DIRECTION: value()}),
      () => b(this.#pick(['motion_gotoxy', 'motion_pointtowards_xy']), {X: value(), Y: value()}),
      () => b('motion_pointtowards_xyfrom', {X: value(), Y: value(), FROMX: value(), FROMY: value()}),
      () => this.#chance(0.5) ? b('motion_setx', {X: value()}) : b('motion_sety', {Y: value()}),
      () => this.#chance(0.5) ? b('motion_changexby', {DX: value()}) : b('motion_changeyby', {DY: value()}),
      () => b('motion_setrotationstyle', {}, {STYLE: this.#pick(['all around', 'left-right', 'odd'])}),
      () => b('motion_goto', {TO: this.#pick(['A', '_random_', 'nobody'])}),
      () => b(this.#pick(['looks_say', 'looks_think']), {MESSAGE: value()}),
      () => b('looks_switchcostumeto', {COSTUME: value()}),
      () => b('looks_switchbackdropto', {BACKDROP: value()}),
      () => b('looks_changeeffectby', {CHANGE: value()}, {EFFECT: this.#pick(effects)}),
      () => b('looks_seteffectto', {VALUE: value()}, {EFFECT: this.#pick(effects)}),
      () => b('looks_changesizeby', {CHANGE: value()}),
      () => b('looks_setsizeto', {SIZE: value()}),
      () => b('pen_setPenSizeTo', {SIZE: value()}),
      () => b('pen_setPenColorParamTo', {COLOR_PARAM: this.#pick(['color', 'transparency']), VALUE: value()}),
      () => b('pen_setPenColorToColor', {COLOR: value()}),
      () => b('event_broadcast', {BROADCAST_INPUT: b('operator_join', {STRING1: this.#pick(messages), STRING2: ''})}),
      () => b('sound_setvolumeto', {VOLUME: value()}),
      // Time stands still for scripts without screen refresh.
      () => b('control_wait', {DURATION: this.#inProcedure ? '0' : '0.01'}),
      () => b('control_wait_until', {CONDITION: b('operator_not')})
    ];
    if (depth <= 0 || this.#chance(0.6)) return this.#pick(simple)() ?? b('data_changevariableby', {VALUE: '1'}, {VARIABLE: same(name())});
    const SUBSTACK = (): SmallBlock[] => this.#stack(depth - 1, 4);
    const withBreak = (): SmallBlock[] => this.#chance(0.3) ? [...SUBSTACK(), ifThen(condition(), b('control_break')), ...SUBSTACK()] : SUBSTACK();
    const nested: Array<() => SmallBlock> = [
      () => b('control_if', withoutGaps({CONDITION: condition(), SUBSTACK: SUBSTACK()})),
      () => b('control_if_else', withoutGaps({CONDITION: condition(), SUBSTACK: SUBSTACK(), SUBSTACK2: SUBSTACK()})),
      () => b('control_all_at_once', {SUBSTACK: SUBSTACK()}),
      ...Array<() => SmallBlock>(2).fill(() => b('control_repeat', {TIMES: this.#smallNumber(2), SUBSTACK: withBreak()})),
      () => b('control_repeat', {TIMES: depth === 1 ? '30' : '3', SUBSTACK: withBreak()}),
      ...Array<() => SmallBlock>(2).fill(() => b('control_for_each', {VALUE: this.#smallNumber(2), SUBSTACK: withBreak()}, {VARIABLE: same(name())})),
      () => b('control_repeat_until', {CONDITION: b('operator_or', withoutGaps({OPERAND1: this.#burn(), OPERAND2: condition()})), SUBSTACK: withBreak()}),
      () => b('control_while', {CONDITION: b('operator_and', withoutGaps({OPERAND1: b('operator_not', {OPERAND: this.#burn()}), OPERAND2: condition()})), SUBSTACK: withBreak()}),
      () => b('control_forever', {SUBSTACK: [ifThen(this.#burn(), b('control_break')), ...withBreak()]}),
      () => b('control_switch', {VALUE: value(), SUBSTACK: Array.from({length: 3}, () => this.#label(depth, value))}),
      () => b('control_all_at_once', {SUBSTACK: this.#tests(value)})
    ];
    return this.#pick(nested)();
  }

  #label(depth: number, value: () => Input): SmallBlock {
    if (this.#chance(0.2)) return b('control_case_fallthrough', {VALUE: value()});
    if (this.#chance(0.2)) return b('control_default', {SUBSTACK: this.#stack(depth - 1, 2)});
    return this.#chance(0.1) ? this.#statement(0) : b('control_case', {VALUE: value(), SUBSTACK: this.#stack(depth - 1, 2)});
  }

  /** One variable against several constants, each of which ends the script. */
  #tests(value: () => Input): SmallBlock[] {
    const subject = this.#pick(variableNames);
    return Array.from({length: 3}, () => ifThen(b('operator_equals', {OPERAND1: variable(subject), OPERAND2: this.#pick(['0', '1', '2', '7', 'abc', 'true'])}),
      b('data_setvariableto', {VALUE: value()}, {VARIABLE: same('y')}), b('control_stop', {}, {STOP_OPTION: 'this script'})));
  }
}

/** The custom block behind "fuel": it stands in every sprite and on the stage. */
export const burn: SmallScript = [
  b('procedures_definition', {custom_block: [b('procedures_prototype', {}, {},
    {mutation: {proccode: 'burn', argumentnames: '[]', argumentids: '[]', argumentdefaults: '[]', warp: 'true', global: true}})]}),
  b('data_changevariableby', {VALUE: '-1'}, {VARIABLE: ['fuel', 'fuel']}),
  b('procedures_return', {VALUE: variable('fuel')})
];

/** Texts must not grow without end. */
const short = (STRING: SmallBlock): SmallBlock => b('operator_letters_of', {LETTER1: '1', LETTER2: '60', STRING});
const same = (name: string): [string, string] => [name, name];
const ifThen = (condition: SmallBlock | undefined, ...SUBSTACK: SmallBlock[]): SmallBlock => b('control_if', withoutGaps({CONDITION: condition, SUBSTACK}));

function variable(name: string): SmallBlock {
  return b('data_variable', {}, {VARIABLE: [name, name]});
}

function withoutGaps(inputs: Record<string, Input | SmallBlock[] | undefined>): NonNullable<SmallBlock['inputs']> {
  return Object.fromEntries(Object.entries(inputs).filter(([, value]) => value !== undefined)) as NonNullable<SmallBlock['inputs']>;
}
