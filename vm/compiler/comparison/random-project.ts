/*
 * Builds a project from a seed: all choices draw from one sequence of random numbers, so the same
 * seed gives the same scripts. The stage's custom blocks are made first, then each sprite's, then
 * the scripts that can call them. Statements and values are picked from lists of makers, and depth
 * shrinks with nesting until only simple ones are left. A maker that cannot be used at its place
 * gives null, and a simple block or an empty slot takes its place. Adding, removing or reordering
 * makers or draws changes what every seed stands for.
 */
import {seededRandom} from '../../../common/seeded-random';
import {b, type SmallBlock, type SmallScript, type SmallTarget} from '../../engine/small-project';
import {
  add,
  answer,
  argument,
  ask,
  calculate,
  call,
  change,
  count,
  define,
  flag,
  get,
  inList,
  is,
  item,
  join,
  leave,
  letter,
  not,
  random,
  repeat,
  set,
  stop,
  until,
  when,
  withoutGaps,
  type Input
} from './words';

/**
 * All four names are also among the values below, so a random text can name a real costume.
 */
export const costumeNames = ['round', '2', 'Square', 'true'];
/**
 * Names that random blocks may read and write. "fuel" must stay out of this list: a block that set
 * it could keep loops running for ever. Each target has its own x, y and z, while "shared" is on
 * the stage only.
 */
const variables = ['x', 'y', 'z', 'shared'];
const lists = ['list', 'sharedList'];
/**
 * Both names have to be among the stage's variables in create, where they are marked as
 * broadcasts.
 */
const messages = ['go', 'Stop'];
/**
 * Texts at the edges of conversion. As JavaScript numbers, '1e400' overflows to Infinity, '0x10'
 * is 16, '5.' is 5, '-0' keeps its sign, and '4294967297' is 2 to the 32nd plus 1, which would be
 * 1 if cut to 32 bits.
 */
const values = [
  '',
  ' ',
  '0',
  '-0',
  '1',
  '2',
  '3',
  '-1',
  '2.5',
  '-3.75',
  '0.1',
  '1e3',
  '1e400',
  '10.0',
  '5.',
  '.5',
  '0x10',
  '  7 ',
  '\t',
  'Infinity',
  '-Infinity',
  'NaN',
  'nan',
  'abc',
  'ABC',
  'aXbXc',
  'true',
  'false',
  'TRUE',
  'é',
  'last',
  'random',
  'all',
  '4294967297',
  '1e-9',
  '360',
  '90',
  '-90',
  '1,2',
  '#ff0000',
  '[1,"a",null]',
  '😀x',
  '$&',
  'infinity',
  'round',
  'Square',
  'shared'
];
/**
 * Each name is used in two ways, with calculate and as the end of an opcode that takes three
 * numbers, so a new one has to fit both.
 */
const arithmetic = ['add', 'subtract', 'multiply', 'divide', 'mod', 'min', 'max'];
const functions = [
  'abs',
  'floor',
  'ceiling',
  'sqrt',
  'sin',
  'cos',
  'tan',
  'asin',
  'acos',
  'atan',
  'ln',
  'log',
  'e ^',
  '10 ^'
];
/**
 * 'odd' is no effect of Scratch, so blocks also meet a name they do not know.
 */
const effects = ['COLOR', 'GHOST', 'BRIGHTNESS', 'WHIRL', 'odd'];
/**
 * The last two are names of variables. Sprites have an x of their own but no "shared", so the same
 * question can find a variable in one target and none in another.
 */
const attributes = [
  'x position',
  'direction',
  'costume #',
  'costume name',
  'size',
  'volume',
  'backdrop #',
  'backdrop name',
  'x',
  'shared'
];
/** Blocks without inputs. */
const reporters = [
  'operator_pi',
  'operator_newline',
  'control_get_counter',
  'motion_xposition',
  'motion_yposition',
  'motion_direction',
  'looks_size',
  'looks_costumes',
  'sensing_answer',
  'sensing_username',
  'sensing_mousex',
  'sensing_mousey',
  'sensing_stagewidth',
  'sensing_stageheight',
  'sensing_loudness',
  'sensing_loud',
  'sensing_online',
  'sensing_userid',
  'sound_volume',
  'motion_xscroll'
];
/**
 * These are made from the opcode alone, so a block that needs an input or a field does not belong
 * here.
 */
const commands = [
  'control_incr_counter',
  'control_clear_counter',
  'looks_nextcostume',
  'looks_show',
  'looks_hide',
  'looks_nextbackdrop',
  'looks_cleargraphiceffects',
  'motion_ifonedgebounce',
  'looks_hideallsprites',
  'sensing_resettimer',
  'sound_stopallsounds',
  'pen_penDown',
  'pen_penUp',
  'pen_clear',
  'pen_stamp'
];

interface Procedure {
  code: string;
  names: string[];
  /**
   * Decides which calls can pick the block: those inside values take only blocks that return,
   * while statements mostly take the others. The body may contain an answer either way.
   */
  returns: boolean;
  warp: boolean;
}

/**
 * Scripts that nest all core blocks at random. They always end: loops and custom blocks use up the variable "fuel", and
 * nothing else writes it.
 */
export class RandomProject {
  readonly #random: () => number;
  /**
   * The custom blocks that can be called at the moment. The stage's stay in the list, a sprite's
   * are there only while that sprite is made.
   */
  readonly #procedures: Procedure[] = [];
  /**
   * Set only while the body of a custom block is made. Arguments and answers depend on it, and so
   * does the length of waits.
   */
  #inProcedure: Procedure | null = null;

  /**
   * More than one sprite also brings clones, more hats and blocks that stop other scripts. There
   * are names for two sprites, so 3 gives the same project as 2.
   */
  constructor(
    seed: number,
    private readonly sprites = 1
  ) {
    this.#random = seededRandom(seed);
  }

  create(): SmallTarget[] {
    // A function, so that each target draws its own values and gets a list that it shares with no
    // other target.
    const own = (): Record<string, unknown> => ({
      x: this.#storedValue(),
      y: this.#storedValue(),
      z: 0,
      list: this.#storedList()
    });
    // Each check with isEmpty takes 1 and then asks whether the rest is below 0. From 60, the 60th
    // check leaves 0 and still passes; the 61st leaves -1 and is the first to say that the fuel is
    // gone.
    const shared = {fuel: 60, shared: this.#storedValue(), sharedList: this.#storedList()};
    const variables = {...own(), ...shared, go: 'message', Stop: 'message'};
    // The block "burn" is not among these scripts, though nearly all of them call it. Whoever runs
    // the project has to add it to the stage, as run does.
    const stage = {name: 'Stage', variables, scripts: this.#defineAll('stage', 1)};
    const names = ['A', 'B'].slice(0, this.sprites);
    return [
      stage,
      ...names.map(name => {
        // With one block from the stage this is 1. The sprite's three blocks make the list 4 long,
        // and it is cut back to 1 afterwards, so that the next sprite cannot call blocks that
        // belong to this one.
        const known = this.#procedures.length;
        const scripts = this.#defineAll(name, 3);
        scripts.push([flag, ...this.#stack(4, 5)]);
        if (this.sprites > 1) {
          const received = b('event_whenbroadcastreceived', {}, {BROADCAST_OPTION: [this.#pick(messages), 'message']});
          for (const hat of [received, b('control_start_as_clone'), this.#watchingHat()]) {
            // These scripts can start each other again, for example when one broadcasts its own
            // message or a clone makes clones. The check at the top makes them stop once the fuel
            // is gone.
            scripts.push([hat, when(isEmpty(), stop), ...this.#stack(2, 3)]);
          }
        }
        this.#procedures.length = known;
        return {name, scripts, variables: own()};
      })
    ];
  }

  /**
   * Takes all custom blocks away while the hats are made. With none to call, #call gives null and
   * #value puts a variable there.
   */
  #watchingHat(): SmallBlock {
    // Custom blocks in a hat run in another order.
    const procedures = this.#procedures.splice(0);
    // All three hats are made before one is picked, so each of them uses up random numbers.
    const hat = this.#pick([
      b('event_whengreaterthan', {VALUE: this.#value(2)}, {WHENGREATERTHANMENU: this.#pick(['TIMER', 'LOUDNESS'])}),
      b('event_whentouchingobject', {TOUCHINGOBJECTMENU: this.#value(1)}),
      b('event_whenbackdropswitchesto', {}, {BACKDROP: this.#pick(costumeNames)})
    ]);
    this.#procedures.push(...procedures);
    return hat;
  }

  /**
   * Needs a list that is not empty and random numbers from 0 up to, but not including, 1. With two
   * messages, 0.6 gives 1.2, so index 1 and 'Stop'.
   */
  #pick<T>(from: readonly T[]): T {
    return from[Math.floor(this.#random() * from.length)];
  }

  #chance(part: number): boolean {
    return this.#random() < part;
  }

  #storedValue(): unknown {
    // Real numbers and booleans, where the values in blocks are texts. 'message!' has its last
    // character because the bare word would make the variable a broadcast.
    return this.#pick<unknown>([0, 1, -0, 2.5, NaN, Infinity, '', 'abc', '7', true, false, 'message!']);
  }

  #storedList(): unknown[] {
    return Array.from({length: Math.floor(this.#random() * 5)}, () => this.#storedValue());
  }

  // Custom blocks

  #defineAll(owner: string, amount: number): SmallScript[] {
    // The names are the first 0 to 3 of the list, so "flag?" comes only together with "n" and "p".
    const made = Array.from({length: amount}, (_, i): Procedure => {
      const names = ['n', 'p', 'flag?'].slice(0, Math.floor(this.#random() * 4));
      // Where several scripts take turns it would matter when a recursion pauses.
      const places = names.map(name => (name.endsWith('?') ? ' %b' : ' %s'));
      // The third block of sprite A with all three names gets the code 'A2 %s %s %b'. Owner and
      // index keep the codes apart.
      return {
        code: `${owner}${i}${places.join('')}`,
        names,
        returns: this.#chance(0.5),
        warp: this.sprites > 1 || this.#chance(0.5)
      };
    });
    // The blocks are listed before their bodies are made, so a body can call itself and the
    // others. The check of the fuel at its start is what ends such recursion.
    this.#procedures.push(...made);
    return made.map(procedure => {
      this.#inProcedure = procedure;
      const body = [when(isEmpty(), stop), ...this.#stack(3, 4)];
      const script = define(procedure.code, {...procedure, global: owner === 'stage'}, ...body);
      this.#inProcedure = null;
      return script;
    });
  }

  #call(returns: boolean, depth: number): SmallBlock | null {
    const candidates = this.#procedures.filter(procedure => procedure.returns === returns);
    if (!candidates.length) return null;
    const {code, names} = this.#pick(candidates);
    // About one argument in ten is left out, so that blocks are also called with missing inputs.
    const given = names.filter(() => this.#chance(0.9));
    const inputs = given.map(name => [name, name === 'flag?' ? this.#condition(depth - 1) : this.#value(depth - 1)]);
    return call(code, Object.fromEntries(inputs), returns);
  }

  #argument(make: (name: string) => SmallBlock): SmallBlock | null {
    // 'unknown' keeps the list from being empty when the block has no names, and also asks for an
    // argument that does not exist. Outside a custom block the result is null.
    return this.#inProcedure && make(this.#pick([...this.#inProcedure.names, 'unknown']));
  }

  // Values

  #value(depth: number): Input {
    const any = (): SmallBlock => get(this.#pick(variables));
    // Ends the recursion. At depth 0 there is always a text or a variable; above it this happens
    // in 30 of 100 cases, 18 of them texts and 12 variables.
    if (depth <= 0 || this.#chance(0.3)) return this.#chance(0.6) ? this.#pick(values) : any();
    const value = (): Input => this.#value(depth - 1);
    const small = (): Input => this.#smallNumber(depth - 1);
    const LIST = (): ReturnType<typeof inList> => inList(this.#pick(lists));
    const NUMBER_NAME = this.#pick(['number', 'name']);
    const three = {mutation: {itemcount: '3'}};
    // Only the picked maker runs, so the others draw nothing and do not recurse. Makers whose text
    // could keep growing go through short: in a loop that joins a variable to itself, 60 letters
    // become 120 and are cut to 60 again.
    const makers: Array<() => Input | null> = [
      () => calculate(this.#pick(arithmetic), value(), value()),
      () => b(`operator_${this.#pick(arithmetic)}`, {NUM1: value(), NUM2: value(), NUM3: value()}, {}, three),
      () => short(join(value(), value())),
      () => short(b('operator_join', {STRING1: value(), STRING2: value(), STRING3: value()}, {}, three)),
      () => b('operator_mathop', {NUM: value()}, {OPERATOR: this.#pick(functions)}),
      () => b('operator_round', {NUM: value()}),
      () => random(value(), value()),
      () => b('operator_clamp', {NUM: value(), MIN: value(), MAX: value()}),
      () => letter(value(), value()),
      () => b('operator_letters_of', {LETTER1: value(), LETTER2: value(), STRING: value()}),
      () => b('operator_length', {STRING: value()}),
      () => b('operator_index_of', {SUBSTRING: value(), STRING: value()}),
      () => short(b('operator_replace', {SUBSTRING: value(), STRING: value(), REPLACE: value()})),
      () => short(b('operator_repeat', {STRING: value(), REPEAT: small()})),
      () => b('operator_change_case', {STRING: value()}, {CASE: this.#pick(['uppercase', 'lowercase'])}),
      () => b('operator_trim', {STRING: value()}),
      () => b(this.#pick(reporters)),
      () => item(this.#pick(lists), value()),
      () => item(this.#pick(lists), small()),
      () => b('data_itemnumoflist', {ITEM: value()}, LIST()),
      () => b('data_lengthoflist', {}, LIST()),
      () => short(b('data_listcontents', {}, LIST())),
      () => short(b('data_get_list_as', {}, {...LIST(), FORMAT: this.#pick(['JSON', 'json', 'text'])})),
      () => b(this.#pick(['looks_costumenumbername', 'looks_backdropnumbername']), {}, {NUMBER_NAME}),
      () => b('sensing_distanceto', {DISTANCETOMENU: this.#pick<Input>(['A', 'B', '_mouse_', 'nobody', value()])}),
      () =>
        b(
          'sensing_of',
          {OBJECT: this.#pick<Input>(['A', 'B', '_stage_', 'nobody', value()])},
          {PROPERTY: this.#pick(attributes)}
        ),
      ...twice(() => this.#call(true, depth)),
      ...twice(() => this.#argument(argument)),
      () => this.#condition(depth - 1) ?? null
    ];
    // A call without a fitting custom block, an argument outside of one and an empty condition all
    // give null, and a variable takes their place.
    return this.#pick(makers)() ?? any();
  }

  /** A whole number from 0 to 4, or a fraction. */
  #smallNumber(depth: number): Input {
    // Serves as a count for loops and repeated texts, so it has to stay small whatever the value
    // is: '360' becomes 0 and '2.5' stays 2.5.
    const simple = ['0', '1', '2', '3', '2.5', '0.4'];
    return this.#chance(0.5) ? this.#pick(simple) : calculate('mod', this.#value(depth), '5');
  }

  /** Nothing stands for an empty slot. */
  #condition(depth: number): SmallBlock | undefined {
    const value = (): Input => this.#value(depth - 1);
    const condition = (): SmallBlock | undefined => this.#condition(depth - 1);
    // At the end of the recursion, 3 in 10 slots stay empty and the others compare a variable with
    // a text.
    if (depth <= 0) return this.#chance(0.3) ? undefined : is('equals', get(this.#pick(variables)), this.#pick(values));
    const makers: Array<() => SmallBlock | null> = [
      ...twice(() => is('equals', value(), value())),
      ...twice(() => is('lt', value(), value())),
      ...twice(() => is('gt', value(), value())),
      () => is(this.#pick(['and', 'or']), condition(), condition()),
      () => not(condition()),
      () => b('operator_contains', {STRING1: value(), STRING2: value()}),
      () => b('data_listcontainsitem', {ITEM: value()}, inList(this.#pick(lists))),
      () => b('sensing_keypressed', {KEY_OPTION: value()}),
      () => b('sensing_touchingobject', {TOUCHINGOBJECTMENU: value()}),
      () => b('sensing_mousedown'),
      () => this.#argument(name => b('argument_reporter_boolean', {}, {VALUE: name}))
    ];
    // Unlike in #value, null is not replaced here: an argument outside a custom block leaves the
    // slot empty.
    return this.#pick(makers)() ?? undefined;
  }

  // Statements

  #stack(depth: number, length: number): SmallBlock[] {
    // Gives 1 to length statements: for a length of 4, 0.6 gives 2.4 and so 3. Only a random
    // number of exactly 0 gives none.
    return Array.from({length: Math.ceil(this.#random() * length)}, () => this.#statement(depth));
  }

  /**
   * Blocks inside a nested block get a depth that is 1 less, so a stack of depth 4 has at most
   * four levels of nesting, with plain commands in the innermost.
   */
  #statement(depth: number): SmallBlock {
    return depth <= 0 || this.#chance(0.6) ? this.#command() : this.#nested(depth);
  }

  #command(): SmallBlock {
    // The depth is drawn anew for each input, 2 or 3, so the inputs of one block can differ in
    // size.
    const value = (): Input => this.#value(2 + Math.floor(this.#random() * 2));
    const index = (): Input => (this.#chance(0.5) ? this.#smallNumber(1) : value());
    const name = (): string => this.#pick(variables);
    const LIST = (): ReturnType<typeof inList> => inList(this.#pick(lists));
    const EFFECT = this.#pick(effects);
    // Makers listed more than once are picked more often: setting a variable has four places,
    // changing one has three. The wait for a condition gets the opposite of an empty slot, which
    // is true, so it cannot wait for ever.
    const makers: Array<() => SmallBlock | null> = [
      ...twice(() => set(name(), value())),
      ...twice(() => set(name(), value())),
      ...twice(() => change(name(), value())),
      () => change(name(), value()),
      () => add(this.#pick(lists), value()),
      () => b('data_deleteoflist', {INDEX: index()}, LIST()),
      () => b('data_insertatlist', {INDEX: index(), ITEM: value()}, LIST()),
      () => b('data_replaceitemoflist', {INDEX: index(), ITEM: value()}, LIST()),
      () => b('data_deletealloflist', {}, LIST()),
      () => b('data_set_list_to_array', {ARRAY: value()}, LIST()),
      () => this.#call(this.#chance(0.2), 2),
      () => this.#call(false, 2),
      () => (this.#chance(0.3) ? stop : null),
      () => this.#inProcedure && answer(value()),
      () => b(this.#pick(commands)),
      () => b('motion_movesteps', {STEPS: value()}),
      () => b(this.#pick(['motion_turnright', 'motion_turnleft']), {DEGREES: value()}),
      () => b('motion_pointindirection', {DIRECTION: value()}),
      () => b(this.#pick(['motion_gotoxy', 'motion_pointtowards_xy']), {X: value(), Y: value()}),
      () => b('motion_pointtowards_xyfrom', {X: value(), Y: value(), FROMX: value(), FROMY: value()}),
      () => (this.#chance(0.5) ? b('motion_setx', {X: value()}) : b('motion_sety', {Y: value()})),
      () => (this.#chance(0.5) ? b('motion_changexby', {DX: value()}) : b('motion_changeyby', {DY: value()})),
      () => b('motion_setrotationstyle', {}, {STYLE: this.#pick(['all around', 'left-right', 'odd'])}),
      () => b('motion_goto', {TO: this.#pick(['A', '_random_', 'nobody'])}),
      () => b(this.#pick(['looks_say', 'looks_think']), {MESSAGE: value()}),
      () => b('looks_switchcostumeto', {COSTUME: value()}),
      () => b('looks_switchbackdropto', {BACKDROP: value()}),
      () => b('looks_changeeffectby', {CHANGE: value()}, {EFFECT}),
      () => b('looks_seteffectto', {VALUE: value()}, {EFFECT}),
      () => b('looks_changesizeby', {CHANGE: value()}),
      () => b('looks_setsizeto', {SIZE: value()}),
      () => b(this.#pick(['looks_changestretchby', 'looks_setstretchto']), {CHANGE: value(), STRETCH: value()}),
      () => b(this.#pick(['pen_setPenSizeTo', 'pen_changePenSizeBy']), {SIZE: value()}),
      () => b(this.#pick(['pen_setPenShadeToNumber', 'pen_changePenShadeBy']), {SHADE: value()}),
      () => b(this.#pick(['pen_setPenHueToNumber', 'pen_changePenHueBy']), {HUE: value()}),
      () => b('pen_changePenColorParamBy', {COLOR_PARAM: this.#pick(['brightness', 'odd']), VALUE: value()}),
      () => b(this.#pick(['sound_play', 'sound_playuntildone']), {SOUND_MENU: value()}),
      () => b('pen_setPenColorParamTo', {COLOR_PARAM: this.#pick(['color', 'transparency']), VALUE: value()}),
      () => b('pen_setPenColorToColor', {COLOR: value()}),
      () => b('event_broadcast', {BROADCAST_INPUT: join(this.#pick(messages), '')}),
      () => b('sound_setvolumeto', {VOLUME: value()}),
      // Time stands still for scripts without screen refresh.
      () => b('control_wait', {DURATION: this.#inProcedure ? '0' : '0.01'}),
      () => b('control_wait_until', {CONDITION: not()}),
      () => b(this.#pick(['looks_sayforsecs', 'looks_thinkforsecs']), {MESSAGE: value(), SECS: '0.05'}),
      () => b('motion_glidesecstoxy', {SECS: this.#pick(['0', '0.1', '-1']), X: value(), Y: value()}),
      () => b('motion_glideto', {SECS: '0.1', TO: this.#pick(['A', 'nobody', '_mouse_'])}),
      () => b('motion_pointtowards', {TOWARDS: this.#pick(['A', 'B', '_random_', 'nobody', '_mouse_'])}),
      () => b('event_broadcastandwait', {BROADCAST_INPUT: join(this.#pick(messages), '')}),
      () => b('looks_switchbackdroptoandwait', {BACKDROP: value()}),
      () => b('looks_gotofrontback', {}, {FRONT_BACK: 'front'}),
      () => b('looks_goforwardbackwardlayers', {NUM: value()}, {FORWARD_BACKWARD: 'backward'}),
      () => b('sensing_setdragmode', {}, {DRAG_MODE: this.#pick(['draggable', 'not draggable'])}),
      () =>
        b(
          this.#pick(['sound_seteffectto', 'sound_changeeffectby']),
          {VALUE: value()},
          {EFFECT: this.#pick(['PITCH', 'PAN'])}
        ),
      () => b('sound_changevolumeby', {VOLUME: value()}),
      () => b('sound_cleareffects'),
      () =>
        this.sprites > 1
          ? b('control_create_clone_of', {CLONE_OPTION: this.#pick(['_myself_', 'A', 'B', 'nobody'])})
          : null,
      () => (this.sprites > 1 ? b('control_delete_this_clone') : null),
      () => (this.sprites > 1 ? b('control_stop', {}, {STOP_OPTION: 'other scripts in sprite'}) : null)
    ];
    // Stands in for makers that gave null, such as those for clones in a project with one sprite
    // or an answer outside a custom block.
    return this.#pick(makers)() ?? change(name(), '1');
  }

  #nested(depth: number): SmallBlock {
    const condition = (): SmallBlock | undefined => this.#condition(2);
    const name = (): string => this.#pick(variables);
    const inner = (): SmallBlock[] => this.#stack(depth - 1, 4);
    // In 3 of 10 cases the loop can be left in the middle. Only loops use this; the other nested
    // blocks take inner, as they have nothing to leave.
    const body = (): SmallBlock[] => (this.#chance(0.3) ? [...inner(), when(condition(), leave), ...inner()] : inner());
    // Each loop needs its own limit. The counted ones have small numbers; until, while and forever
    // check the fuel in each pass, whatever their random condition says. A fixed repeat has 30
    // passes only at depth 1, so four of them in each other make 3 * 3 * 3 * 30 = 810 passes and
    // not 810,000.
    const makers: Array<() => SmallBlock> = [
      () => when(condition(), ...inner()),
      () => b('control_if_else', withoutGaps({CONDITION: condition(), SUBSTACK: inner(), SUBSTACK2: inner()})),
      () => b('control_all_at_once', {SUBSTACK: inner()}),
      ...twice(() => repeat(this.#smallNumber(2), ...body())),
      () => repeat(depth === 1 ? '30' : '3', ...body()),
      ...twice(() => count(name(), this.#smallNumber(2), ...body())),
      () => until(is('or', isEmpty(), condition()), ...body()),
      () => b('control_while', {CONDITION: is('and', not(isEmpty()), condition()), SUBSTACK: body()}),
      () => b('control_forever', {SUBSTACK: [when(isEmpty(), leave), ...body()]}),
      () => b('control_switch', {VALUE: this.#value(2), SUBSTACK: Array.from({length: 3}, () => this.#label(depth))}),
      () => b('control_all_at_once', {SUBSTACK: this.#tests()})
    ];
    return this.#pick(makers)();
  }

  #label(depth: number): SmallBlock {
    const VALUE = this.#value(0);
    const SUBSTACK = this.#stack(depth - 1, 2);
    // All candidates are made before the pick, even the command that is mostly dropped. Four of
    // the seven places are plain cases, and a switch can also get two defaults or a command
    // between its cases.
    return this.#pick([
      b('control_case_fallthrough', {VALUE}),
      b('control_default', {SUBSTACK}),
      this.#command(),
      ...twice(b('control_case', {VALUE, SUBSTACK})),
      ...twice(b('control_case', {VALUE, SUBSTACK}))
    ]);
  }

  /** One variable against several constants, each of which ends the script. */
  #tests(): SmallBlock[] {
    // All three tests read the same variable. It can be y, which the tests also set, but that
    // happens just before the script stops, so no later test sees the new value.
    const subject = get(this.#pick(variables));
    const constants = Array.from({length: 3}, () => this.#pick(['0', '1', '2', '7', 'abc', 'true']));
    // A constant can come up twice. The second test with it then finds no match, because the first
    // has already stopped the script.
    return constants.map(constant => when(is('equals', subject, constant), set('y', this.#value(2)), stop));
  }
}

/** The custom block behind "fuel", on the stage. */
export const burn: SmallScript = define('burn', {warp: true, global: true}, change('fuel', '-1'), answer(get('fuel')));

/** Uses up some fuel, and is true when there is none left. */
const isEmpty = (): SmallBlock => is('lt', ask('burn'), '0');
/**
 * Doubles the chance of a maker when spread into a list for #pick. Both places hold the same
 * object, which does no harm as only one is picked.
 */
const twice = <T>(maker: T): T[] => [maker, maker];
/** Texts must not grow without end. */
const short = (STRING: SmallBlock): SmallBlock => b('operator_letters_of', {LETTER1: '1', LETTER2: '60', STRING});
