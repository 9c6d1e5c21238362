/*
 * Generates projects from a seed, with scripts made of the editor's blocks, a few foreign ones and
 * custom blocks. The Stage is made first, since sprites also use its variables. Scripts grow
 * through chain, fill and input, which call each other with rising depth until limits stop them,
 * and add stores each block in the target in work. That target, the Stage and the parameters of
 * the current definition are shared state, so targets and definitions must be made one after
 * another.
 */
import {emptyRecord} from '../common/empty-record';
import {coreBlocks, type BlockPart, type CoreBlock, type ValuePart} from '../platform/block-editor/core-blocks';
import type {
  BlockEntry,
  FieldArray,
  InputArray,
  InputValue,
  ProjectEntry,
  TargetEntry
} from '../serialization/sb3/format';
import {Random} from '../serialization/test-project';
import {newProject, newTarget} from './pack/project-build';
import {MESSAGE, parameterKinds, slotOf} from './slots';

/**
 * Includes a quote, a line break and letters outside of ASCII. Assigning to __proto__ would set
 * the prototype of a plain object instead of a member.
 */
const NAMES = ['score', 'my variable', 'if', 'h', 'items', '跳', 'a"b', 'x\ny', '__proto__', 'letter', 'to', 'timer'];
/**
 * Many of these change if taken for something else: as numbers, 007 and 1e3 would become 7 and
 * 1000. The last is half of a surrogate pair, which JSON.stringify escapes, so that encoding as
 * UTF-8 does not replace it.
 */
const TEXTS = [
  '',
  ' ',
  'Hello!',
  '10',
  '-0.5',
  '1e3',
  '007',
  '.5',
  '[1,2]',
  '[1, 2]',
  '[4,"x"]',
  '{"a":"\\u0001"}',
  'a\nb',
  'a\n"',
  '"""',
  '\\n',
  'true',
  'null',
  "don't",
  '// no',
  '/* no */',
  '\u0007\r',
  '漢字🐟',
  '_mouse_',
  '\ud83d'
];
const EFFECTS = ['COLOR', 'PAN LEFT', 'Odd', 'a_b'];
/**
 * Each placeholder needs one name, as definition pairs them by index; an escaped percent sign is
 * no placeholder. The name of a %b must end in a question mark, by which reporter chooses its
 * opcode.
 */
const CUSTOM = [
  {proccode: 'jump %s high %b', names: ['h', 'is high?']},
  {proccode: '跳 %s', names: ['h']},
  {proccode: 'jump  %s', names: ['list']},
  {proccode: '100\\% sure %n', names: ['说']},
  {proccode: 'go', names: []}
];
/** Blocks of an extension, with the menu that one of them has. */
const FOREIGN: CoreBlock[] = (
  [
    [
      'music_playDrumForBeats',
      'stack',
      [
        ['DRUM', 'music_menu_DRUM', 'DRUM'],
        ['BEATS', 'math_number', 'NUM']
      ]
    ],
    ['pen_setPenColorToColor', 'stack', [['COLOR', 'colour_picker', 'COLOUR']]],
    [
      'sound_ext_do-it',
      'stack',
      [
        ['A', 'text', 'TEXT'],
        ['B', 'text', 'TEXT']
      ]
    ],
    ['json_get', 'round', [['A', 'text', 'TEXT']]],
    [
      'items_add',
      'round',
      [
        ['A', 'text', 'TEXT'],
        ['B', 'math_angle', 'NUM']
      ]
    ],
    ['show_if', 'boolean', []]
  ] as const
).map(([opcode, shape, inputs]) => ({
  opcode,
  shape,
  category: 'more',
  parts: inputs.map(([input, shadow, field]): ValuePart => ({kind: 'value', input, shadow, field, value: '1'}))
}));

const all = [...coreBlocks, ...FOREIGN].filter(
  ({opcode}) => opcode !== 'procedures_return' && opcode !== 'operator_pi'
);
const shaped = (...shapes: string[]): CoreBlock[] => all.filter(({shape}) => shapes.includes(shape));
const statements = shaped('stack');
const endings = shaped('end');
const hats = shaped('hat');
const reporters = shaped('round', 'any', 'boolean').filter(({opcode}) => opcode !== 'operator_newline');
const conditions = shaped('boolean');

/** Makes projects with all blocks of the editor, each filled as people and other programs fill them. */
export class ScriptGenerator {
  /**
   * The choices here draw from this one sequence, so a draw added, dropped or moved changes what
   * follows it for the same seed.
   */
  private readonly random: Random;
  /**
   * The same object as the blocks of the target in work: what add puts here lands in the target.
   */
  private blocks: Record<string, BlockEntry> = {};
  private target!: TargetEntry;
  private stage!: TargetEntry;
  /**
   * Empty outside of a definition, so that reporters of arguments appear in bodies of definitions
   * alone.
   */
  private parameters: readonly string[] = [];
  /**
   * Counts on across targets, which keeps ids unique in the whole project.
   */
  private ids = 0;

  constructor(seed: number) {
    this.random = new Random(seed);
  }

  project(): ProjectEntry {
    const targets = ['Stage', 'Cat', '猫', 'A b'].map((name, i) => this.makeTarget(name, i));
    return {...newProject(), targets, extensions: ['json', 'items', 'show', 'patching']};
  }

  private makeTarget(name: string, index: number): TargetEntry {
    const {random} = this;
    const target = newTarget(index ? 'any' : name, index);
    this.target = Object.assign(target, {name, variables: emptyRecord(), lists: emptyRecord()});
    this.stage = index ? this.stage : target;
    for (const variable of NAMES) {
      // The Stage gets all names and a sprite about three in ten. named relies on the Stage having
      // some of either kind.
      if (!index || random.chance(0.3)) target.variables[`v${index} ${variable}`] = [variable, random.pick(TEXTS)];
      if (!index || random.chance(0.3))
        target.lists[`l${index} ${variable}`] = [variable, [random.pick(TEXTS), 1, true]];
    }
    // message does not pick m3, so the project also holds a message that no block made here uses.
    if (!index) target.broadcasts = {m1: 'go', m2: 'game over', m3: 'never'};
    target.blocks = this.blocks = {};
    for (const custom of CUSTOM) if (random.chance(0.6)) this.definition(custom);
    for (let i = 0; i < 12; i++) this.script();
    return target;
  }

  private id = (): string => `b${this.ids++}`;
  private place = (): Pick<BlockEntry, 'x' | 'y' | 'topLevel'> => ({
    x: this.random.int(900) - 300,
    y: this.random.int(900),
    topLevel: true
  });

  private script(): void {
    const {random} = this;
    const chance = random.next();
    if (chance < 0.1) {
      // A reporter that lies by itself.
      const id = this.fill(random.pick(reporters), null, 0);
      Object.assign(this.blocks[id], this.place());
      return;
    }
    const first = chance < 0.7 ? this.fill(random.pick(hats), null, 0) : null;
    const next = this.chain(first, 4, 0);
    // chain does not link its first block to the parent, because in a branch an input holds that
    // block instead.
    if (first) this.blocks[first].next = next;
    Object.assign(this.blocks[first ?? next!], this.place());
  }

  /** Always has a block. */
  private chain(parent: string | null, most: number, depth: number): string {
    let first: string | null = null;
    let previous = parent;
    // The limit is drawn anew for each turn, which makes long chains rarer than a single draw
    // would.
    for (let i = 0; i <= this.random.int(most); i++) {
      const chance = this.random.next();
      const id =
        chance < 0.15
          ? this.call(previous, depth, false)
          : chance < 0.2
            ? this.counted('patching_jscommand', 'ARG', previous, depth)
            : this.fill(this.random.pick(statements), previous, depth);
      if (first) this.blocks[previous!].next = id;
      first ??= id;
      previous = id;
    }
    if (this.random.chance(0.2)) {
      const id = this.fill(this.random.pick(endings), previous, depth);
      this.blocks[previous!].next = id;
    }
    return first!;
  }

  private add(opcode: string, parent: string | null, more: Partial<BlockEntry> = {}): [string, BlockEntry] {
    const id = this.id();
    // more comes last and overrides the defaults, as place does with topLevel. The block is stored
    // before it is filled, because box looks up the opcode of its parent here.
    this.blocks[id] = {opcode, next: null, parent, inputs: {}, fields: {}, shadow: false, topLevel: false, ...more};
    return [id, this.blocks[id]];
  }

  private fill({opcode, parts, branches = 0}: CoreBlock, parent: string | null, depth: number): string {
    const [id, block] = this.add(opcode, parent);
    for (const part of parts) {
      if (part.kind === 'field') block.fields![part.field] = this.field(opcode, part);
      const input = part.kind === 'value' ? this.input(part, id, depth + 1) : null;
      if (input) block.inputs![(part as ValuePart).input] = input;
    }
    for (let i = 1; i <= branches; i++) {
      // From depth 3 on branches stay empty, which ends the recursion between fill and chain.
      if (depth > 2 || this.random.chance(0.2)) continue;
      block.inputs![i === 1 ? 'SUBSTACK' : `SUBSTACK${i}`] = [2, this.chain(id, 3, depth + 1)];
    }
    if (opcode === 'control_stop') {
      const hasnext = String(block.fields!.STOP_OPTION[0].startsWith('other'));
      block.mutation = {tagName: 'mutation', children: [], hasnext};
    }
    return id;
  }

  private named(kind: 'variables' | 'lists'): [name: string, id: string] {
    const owner = this.random.chance(0.5) ? this.stage : this.target;
    const ids = Object.keys(owner[kind]);
    // A sprite may have none of this kind and then uses one of the Stage, so the name is looked up
    // in both.
    const id = this.random.pick(ids.length ? ids : Object.keys(this.stage[kind]));
    return [(owner[kind][id] ?? this.stage[kind][id])[0], id];
  }

  private field(opcode: string, part: Extract<BlockPart, {kind: 'field'}>): FieldArray {
    const {random} = this;
    if (part.variableType === '') return this.named('variables');
    if (part.variableType === 'list') return this.named('lists');
    if (part.variableType) return [...this.message()];
    if (part.field === 'EFFECT' && random.chance(0.3)) return [random.pick(EFFECTS), null];
    if (part.choices) return [random.pick(part.choices)[1], null];
    if (opcode === 'control_stop') return [random.pick(['all', 'this script', 'other scripts in sprite']), null];
    return [random.pick(['space', 'x position', 'score', 'at', 'left arrow', '_mouse_']), null];
  }

  /**
   * Both pairs must match the broadcasts that makeTarget gives the Stage.
   */
  private message = (): [name: string, id: string] =>
    this.random.pick([
      ['go', 'm1'],
      ['game over', 'm2']
    ]);

  private input({input, shadow, field, check}: ValuePart, parent: string, depth: number): InputArray | null {
    const {random} = this;
    // No reporters from depth 4 on, so nesting ends.
    const isReporter = depth < 4 && random.chance(0.4);
    // A slot for conditions gets no shadow, so an empty one is left out.
    if (check === 'Boolean') return isReporter ? [2, this.reporter(parent, depth, true)] : null;
    // From here on the shadow is made in each case and stays under whatever covers it: [3,
    // reporter, shadow], or [1, shadow] alone.
    const under = this.box(parent, input, shadow!, field!);
    if (random.chance(0.15)) return [3, [12, ...this.named('variables')], under];
    if (random.chance(0.05)) return [3, [13, ...this.named('lists')], under];
    return isReporter ? [3, this.reporter(parent, depth, false), under] : [1, under];
  }

  private box(parent: string, input: string, shadow: string, field: string): InputValue {
    const {random} = this;
    const slot = slotOf(this.blocks[parent].opcode, input);
    // The code comes from the slot where it has one, else from the name of the shadow. Without
    // either, the shadow becomes a block of its own that holds a choice, and its id is returned.
    const code =
      typeof slot === 'object' && 'code' in slot
        ? slot.code
        : {math_number: 4, math_angle: 8, colour_picker: 9, text: 10}[shadow];
    if (code === MESSAGE) return [MESSAGE, ...this.message()];
    if (code === 9) return [9, '#12abEF'];
    // Any text of the list may land in a slot for numbers, and about one slot in twenty gets code
    // 10 whatever its own is.
    if (code) return [random.chance(0.05) ? 10 : code, random.pick(TEXTS)];
    const choice = random.pick(['_mouse_', '_random_', '_myself_', '_edge_', 'Cat', 'a"b', 'space']);
    return this.add(shadow, parent, {fields: {[field]: [choice, null]}, shadow: true})[0];
  }

  private reporter(parent: string, depth: number, isCondition: boolean): string {
    const {random} = this;
    // Arguments, calls and counted blocks appear whatever isCondition says, so a condition can
    // also hold a reporter of text.
    if (this.parameters.length && random.chance(0.4)) {
      const name = random.pick(this.parameters);
      const opcode = name.endsWith('?') ? 'argument_reporter_boolean' : 'argument_reporter_string_number';
      return this.add(opcode, parent, {fields: {VALUE: [name, null]}})[0];
    }
    if (random.chance(0.1)) return this.call(parent, depth, true);
    if (random.chance(0.05)) {
      const [opcode, prefix] = random.pick([
        ['patching_jsreporter', 'ARG'],
        ['patching_jsboolean', 'ARG'],
        ['operator_max', 'NUM']
      ]);
      return this.counted(opcode, prefix, parent, depth);
    }
    return this.fill(random.pick(isCondition ? conditions : reporters), parent, depth);
  }

  /** A block that says how many values it has. */
  private counted(opcode: string, prefix: string, parent: string | null, depth: number): string {
    // With 1 drawn, operator_max gets itemcount '4' and the inputs NUM1 to NUM4, the others
    // itemcount '2'.
    const count = (opcode === 'operator_max' ? 3 : 1) + this.random.int(3);
    const mutation = {tagName: 'mutation', children: [], itemcount: String(count)};
    const [id, block] = this.add(opcode, parent, {mutation});
    for (let i = 1; i <= count; i++) {
      const part: ValuePart = {kind: 'value', input: `${prefix}${i}`, shadow: 'text', field: 'TEXT'};
      // The part has no check, so input does not return null for it.
      block.inputs![part.input] = this.input(part, id, depth + 1)!;
    }
    return id;
  }

  private call(parent: string | null, depth: number, isReporter: boolean): string {
    const {proccode} = this.random.pick([...CUSTOM, {proccode: 'of nobody %s'}]);
    const kinds = parameterKinds(proccode);
    // The ids are formed as in definition, so that calls fit it: the arguments of 'jump %s high
    // %b' are 'jump %s high %b 0' and 'jump %s high %b 1'. The definition itself may be missing,
    // since chance decides on it and 'of nobody %s' has none.
    const argumentids = JSON.stringify(kinds.map((_, i) => `${proccode} ${i}`));
    const [id, block] = this.add('procedures_call', parent, {
      mutation: {
        tagName: 'mutation',
        children: [],
        proccode,
        argumentids,
        warp: 'false',
        ...(isReporter && {return: '1'})
      }
    });
    kinds.forEach((kind, i) => {
      const part: ValuePart = {
        kind: 'value',
        input: `${proccode} ${i}`,
        ...(kind === 'b' ? {check: 'Boolean'} : {shadow: kind === 'n' ? 'math_number' : 'text', field: 'TEXT'})
      };
      const input = this.input(part, id, depth + 1);
      if (input) block.inputs![part.input] = input;
    });
    return id;
  }

  private definition({proccode, names}: {proccode: string; names: readonly string[]}): void {
    const [id, block] = this.add('procedures_definition', null, this.place());
    const kinds = parameterKinds(proccode);
    const ids = names.map((_, i) => `${proccode} ${i}`);
    const [prototype, {inputs}] = this.add('procedures_prototype', id, {
      shadow: true,
      mutation: {
        tagName: 'mutation',
        children: [],
        proccode,
        argumentids: JSON.stringify(ids),
        argumentnames: JSON.stringify(names),
        argumentdefaults: JSON.stringify(kinds.map(kind => (kind === 'b' ? 'false' : ''))),
        warp: String(this.random.chance(0.5)),
        ...(this.random.chance(0.2) && {global: 'true', customFolder: 'jumps'})
      }
    });
    names.forEach((name, i) => {
      const opcode = kinds[i] === 'b' ? 'argument_reporter_boolean' : 'argument_reporter_string_number';
      inputs![ids[i]] = [1, this.add(opcode, prototype, {fields: {VALUE: [name, null]}, shadow: true})[0]];
    });
    block.inputs!.custom_block = [1, prototype];
    // Set just while the body is made. Left in place, the names would turn up in scripts that
    // belong to no definition.
    this.parameters = names;
    block.next = this.chain(id, 5, 0);
    this.parameters = [];
  }
}
