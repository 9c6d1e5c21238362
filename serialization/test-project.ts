/*
 * Makes random Scratch 3 projects that a seed repeats, and breaks them on request.
 * `ProjectGenerator` and `damage` take every choice from the `Random` they are given, so the order
 * of the calls is part of the result: a draw added, removed or moved gives other projects for the
 * same seeds. The data of the stage is made first, because the blocks of each target and the
 * monitors refer to it. `damage` then works on the finished project and changes it in place.
 */
import {ColorConversion} from '../common/color-conversion';
import {emptyRecord} from '../common/empty-record';
import {seededRandom} from '../common/seeded-random';

/** Random numbers that a seed repeats. */
export class Random {
  readonly next: () => number;

  constructor(seed: number) {
    this.next = seededRandom(seed);
  }

  /**
   * From 0 up to `below` - 1, given that `next` stays under 1: `int(6)` gives 0 to 5.
   */
  int(below: number): number {
    return Math.floor(this.next() * below);
  }

  chance(share: number): boolean {
    return this.next() < share;
  }

  /**
   * An empty list gives undefined, so callers check the length where a list can be empty.
   */
  pick<T>(items: readonly T[]): T {
    return items[this.int(items.length)];
  }
}

/**
 * Besides plain words there are texts that read as numbers, markup, control characters, characters
 * outside of ASCII and names that plain objects inherit.
 */
const TEXTS = [
  '',
  'cat',
  '10',
  '-0.5',
  'é漢字🐟',
  '<b>&"\'',
  'NaN',
  'ovelt',
  '\u0000\b\n',
  'toString',
  '__proto__',
  ' '
];
/**
 * 1e21 is the first power of ten that JavaScript prints with an exponent.
 */
const NUMBERS = [0, 1, -1, 0.1, 1e21, 123456789, -0.000001];
const OPERATORS: Array<[opcode: string, prefix: string]> = [
  ['operator_add', 'NUM'],
  ['operator_multiply', 'NUM'],
  ['operator_and', 'OPERAND'],
  ['operator_join', 'STRING']
];

/** Makes projects of Scratch 3, valid by the schemas and odd in every way that they allow. */
export class ProjectGenerator {
  /**
   * Never reset, which keeps ids distinct across all targets of the project.
   */
  private ids = 0;
  /** Names that every object of the language has. */
  private readonly inherited = ['__proto__', 'constructor', 'toString', 'hasOwnProperty', 'valueOf'];
  constructor(
    private readonly random: Random,
    private readonly assetIds: readonly string[]
  ) {}

  private id(): string {
    // `pop` hands out each of these names once, so no id is given twice.
    if (this.random.chance(0.1) && this.inherited.length) return this.inherited.pop()!;
    // The prefix `7` makes ids of digits only, such as `70`, which objects list before all other
    // keys whatever the order of insertion.
    return `${this.random.pick(['a', 'B$', '7', '!#', '{`'])}${this.ids++}`;
  }

  private text(): string {
    return this.random.pick(TEXTS);
  }

  private value(): unknown {
    // Half of the values are texts, four in ten are numbers and one in ten is a boolean.
    return this.random.chance(0.5)
      ? this.text()
      : this.random.chance(0.8)
        ? this.random.pick(NUMBERS)
        : this.random.chance(0.5);
  }

  private many<T>(most: number, make: (i: number) => T): T[] {
    // `most` is included: `many(4, …)` makes 0 to 4 items.
    return Array.from({length: this.random.int(most + 1)}, (_, i) => make(i));
  }

  project(): any {
    const {random} = this;
    // Passed to the stage both as its own data and as the globals, and to sprites only as globals.
    const globals = this.data(true);
    const targets = [
      this.target(true, 0, globals, globals),
      ...this.many(4, i => this.target(false, i + 1, this.data(false), globals))
    ];
    const monitors = [
      ...Object.entries(globals.variables).map(([id, [name]]) => this.monitor(id, 'data_variable', {VARIABLE: name})),
      ...Object.entries(globals.lists).map(([id, [name]]) => this.monitor(id, 'data_listcontents', {LIST: name}))
    ].filter(() => random.chance(0.5));
    return {
      targets,
      monitors,
      extensions: random.chance(0.3) ? ['pen'] : [],
      ...(random.chance(0.2) && {extensionURLs: {pen: 'https://example.invalid/pen.js'}}),
      meta: {semver: '3.0.0', vm: '0.2.0', agent: this.text()}
    };
  }

  private data(isStage: boolean): {
    variables: Record<string, any>;
    lists: Record<string, any>;
    broadcasts: Record<string, string>;
  } {
    // An empty text is replaced, so no variable or list is without a name. `Object.fromEntries`
    // also makes a real member of the id `__proto__`.
    return {
      variables: Object.fromEntries(this.many(4, () => [this.id(), [this.text() || 'v', this.value()]])),
      lists: Object.fromEntries(
        this.many(2, () => [this.id(), [this.text() || 'l', this.many(6, () => this.value())]])
      ),
      broadcasts: isStage ? Object.fromEntries(this.many(2, i => [this.id(), `message${i}`])) : {}
    };
  }

  private monitor(id: string, opcode: string, params: Record<string, string>): any {
    const mode = opcode === 'data_listcontents' ? 'list' : this.random.pick(['default', 'large', 'slider']);
    return {
      id,
      mode,
      opcode,
      params,
      spriteName: null,
      value: mode === 'list' ? [] : 0,
      width: 0,
      height: 0,
      x: this.random.int(480),
      y: this.random.int(360),
      visible: this.random.chance(0.7),
      ...(mode !== 'list' && {sliderMin: 0, sliderMax: 100, isDiscrete: true})
    };
  }

  private target(
    isStage: boolean,
    layerOrder: number,
    own: ReturnType<ProjectGenerator['data']>,
    globals: typeof own
  ): any {
    const {random} = this;
    // Filled by assignment, where the id `__proto__` would change the prototype of a plain object
    // instead of adding a member.
    const blocks: Record<string, any> = emptyRecord();
    // A sprite's blocks may use the variables of the stage as well as its own.
    const variables = Object.entries<any>({...globals.variables, ...own.variables});
    for (const [x, y] of this.many(6, () => [random.int(900), random.int(900) - 300]))
      this.stack(blocks, variables, x, y);
    if (variables.length && random.chance(0.4)) {
      const [id, [name]] = random.pick(variables);
      // A variable that lies loose in the workspace is an array with its position at the end, not
      // a record.
      blocks[this.id()] = [12, name, id, random.int(100), random.int(100)];
    }
    const attachable = Object.keys(blocks).filter(id => !blocks[id].shadow);
    const comments: Record<string, any> = emptyRecord();
    // The rare long texts exist for the split at 8000 characters below: `cat` 3000 times has 9000,
    // so 1000 of them go to `extraText`.
    for (const text of this.many(3, () => this.text().repeat(random.chance(0.05) ? 3000 : 1))) {
      const id = this.id();
      // `splice` takes the block out of the list, so no block gets two comments.
      const blockId =
        attachable.length && random.chance(0.5) ? attachable.splice(random.int(attachable.length), 1)[0] : null;
      // An array has no room for the link back; there only the comment knows its block.
      if (blockId && !Array.isArray(blocks[blockId])) blocks[blockId].comment = id;
      comments[id] = {
        blockId,
        x: random.int(500),
        y: random.int(500),
        width: 100 + random.int(100),
        height: 100,
        minimized: random.chance(0.5),
        text: text.slice(0, 8000),
        ...(text.length > 8000 && {extraText: text.slice(8000)})
      };
    }
    // There is at least one costume, so `currentCostume` always points to one that exists.
    const costumes = Array.from({length: 1 + random.int(3)}, (_, i) => {
      // The id has to come from the given ones, because the archive holds files only for those.
      const assetId = random.pick(this.assetIds);
      return {
        name: `costume${i}`,
        bitmapResolution: 1,
        dataFormat: 'svg',
        assetId,
        md5ext: `${assetId}.svg`,
        rotationCenterX: random.int(99) / 2,
        rotationCenterY: 0
      };
    });
    // The ranges include both ends: volume runs from 0 to 100, x from -240 to 239 and direction
    // from -179 to 180.
    return {
      isStage,
      name: isStage ? 'Stage' : `Sprite${layerOrder}`,
      ...own,
      blocks,
      comments,
      currentCostume: random.int(costumes.length),
      costumes,
      ...(random.chance(0.3) && {frames: {[this.id()]: this.frame(Object.keys(blocks))}}),
      sounds: [],
      volume: random.int(101),
      layerOrder,
      ...(isStage
        ? {
            tempo: 60,
            videoTransparency: 50,
            videoState: random.pick(['on', 'off', 'on-flipped']),
            textToSpeechLanguage: null
          }
        : {
            visible: random.chance(0.8),
            x: random.int(480) - 240,
            y: random.pick(NUMBERS),
            size: 100,
            direction: random.int(360) - 179,
            draggable: random.chance(0.2),
            rotationStyle: random.pick(['all around', 'left-right', "don't rotate"])
          })
    };
  }

  private frame(blockIds: string[]): any {
    // A collapsed frame lists blocks, so without any it stays open.
    const collapsed = this.random.chance(0.5) && blockIds.length > 0;
    return {
      title: this.text(),
      x: 10,
      y: 20,
      width: 320,
      height: 200,
      collapsed,
      ...(collapsed && {blocks: blockIds.slice(0, 2)})
    };
  }

  private stack(blocks: Record<string, any>, variables: Array<[string, any]>, x: number, y: number): void {
    let previous: string | null = null;
    // The limit is drawn anew in each round. The first block is certain, a second follows in five
    // cases of six, and six is the most, since `int(6)` never reaches 6.
    for (let i = 0; i <= this.random.int(6); i++) {
      const id = this.id();
      blocks[id] = {
        opcode: 'motion_movesteps',
        next: null,
        parent: previous,
        inputs: {},
        fields: {},
        shadow: false,
        topLevel: !previous,
        ...(!previous && {x, y})
      };
      // The link forward can be set only now, when the id of the next block is known.
      if (previous) blocks[previous].next = id;
      blocks[id].inputs.STEPS = this.input(blocks, variables, id, 0);
      previous = id;
    }
  }

  private input(blocks: Record<string, any>, variables: Array<[string, any]>, parent: string, depth: number): any[] {
    const {random} = this;
    // All four literals are built before one is picked, so their draws happen whichever is used.
    const literal = random.pick([
      [4, '10'],
      [10, this.text()],
      [9, ColorConversion.decimalToHex(random.int(0x1000000))],
      [8, 90]
    ]);
    // Operators nest at most five deep, from depth 0 to 4; below that there are only literals,
    // which ends the recursion.
    if (depth > 4 || random.chance(0.4)) return [1, literal];
    if (variables.length && random.chance(0.4)) {
      const [id, [name]] = random.pick(variables);
      return [3, [12, name, id], literal];
    }
    const [opcode, prefix] = random.pick(OPERATORS);
    const id = this.id();
    blocks[id] = {opcode, next: null, parent, inputs: {}, fields: {}, shadow: false, topLevel: false};
    // Prefix and number make the input's name, such as `NUM1` and `NUM2`.
    for (const n of [1, 2]) blocks[id].inputs[prefix + n] = this.input(blocks, variables, id, depth + 1);
    // With 3 the literal stays along with the reporter, with 2 there is only the reporter.
    return random.chance(0.5) ? [3, id, literal] : [2, id];
  }
}

const ODDITIES = [null, undefined, '', 'x', -1, 1e9, true, [], {}, [1, null], [99, 'x'], {a: 1}];

/** Breaks a project in a few places: links go elsewhere, or members go or change their type. */
export function damage(project: any, random: Random): any {
  // Collected before anything is changed. A holder may thus already be cut off from the project
  // when its turn comes, and that change then has no effect.
  const places: Array<[holder: any, key: string]> = [];
  const visit = (holder: any): void => {
    for (const key of Object.keys(holder)) {
      places.push([holder, key]);
      if (typeof holder[key] === 'object' && holder[key] !== null) visit(holder[key]);
    }
  };
  visit(project);
  const blockIds = new Set<string>(project.targets.flatMap((target: any) => Object.keys(target.blocks)));
  // A member is a link by its name or because its value is the id of a block.
  const links = places.filter(
    ([holder, key]) => ['next', 'parent', 'blockId', 'comment'].includes(key) || blockIds.has(holder[key])
  );
  const onlyLinks = random.chance(0.6) && links.length > 0 && blockIds.size > 0;
  // The limit is drawn in each round here, too: there is at least one change and at most 12 for
  // links or 3 otherwise.
  for (let i = 0; i <= random.int(onlyLinks ? 12 : 3); i++) {
    const [holder, key] = random.pick(onlyLinks ? links : places);
    // The id exists but may belong to another target or to the block itself, so rings and links
    // across targets can arise.
    if (onlyLinks) holder[key] = random.pick([...blockIds]);
    else if (random.chance(0.3)) delete holder[key];
    else holder[key] = structuredClone(random.pick(ODDITIES));
  }
  return project;
}
