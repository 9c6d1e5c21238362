import {describe, expect, it, vi} from 'vitest';
import {b, type SmallBlock, type SmallScript} from '../../engine/small-project';
import {findDifference, run, ways} from './compare';
import {explainDifference} from './shrink';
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
  random,
  repeat,
  set,
  stop,
  until,
  when,
  type Input
} from './words';

vi.mock('../../../common/logger', async original => {
  const {createLogger} = await original<typeof import('../../../common/logger')>();
  return {createLogger, vmLog: {...createLogger(), warn() {}, error() {}}};
});

const note = (value: Input): SmallBlock => add('log', value);
const tell = define('tell', {names: ['n']}, note(argument('n')), answer(argument('n')));
const told = (n: Input): SmallBlock => ask('tell', {n});
/** Runs the blocks without screen refresh. */
const atOnce = (...body: SmallBlock[]): SmallScript[] => [[call('work')], define('work', {warp: true}, ...body)];
const turnLeft = (DEGREES: Input): SmallBlock => b('motion_turnleft', {DEGREES});
const hush = b('sound_setvolumeto', {VOLUME: 0});
const inCase = (VALUE: Input, ...SUBSTACK: SmallBlock[]): SmallBlock =>
  b('control_switch', {VALUE, SUBSTACK: [b('control_case', {VALUE, SUBSTACK})]});
const words = b('data_listcontents', {}, inList('items'));
/** Ends the script when x is the value, or ten more than it. */
const test = (value: number, name: string): SmallBlock =>
  when(
    is('or', is('equals', get('x'), value), is('equals', get('x'), value + 10)),
    set('y', join(get('y'), name)),
    stop
  );

/** What each script writes into the list "log". The first one is under the green flag. */
const cases: Array<[name: string, scripts: SmallScript[], log: unknown[]]> = [
  [
    'numbers that were typed are numbers, but for names of costumes',
    [[set('x', '1'), note(get('x')), note('1.0'), note('-0'), note('Infinity'), note('2')]],
    [1, '1.0', '-0', Infinity, '2']
  ],
  [
    'blocks that call each other at their ends answer nothing of what the other one does',
    [
      [note(ask('down', {n: 2})), note('end')],
      define(
        'down',
        {names: ['n']},
        note(argument('n')),
        when(is('gt', argument('n'), 0), call('on', {m: argument('n')}))
      ),
      define(
        'on',
        {names: ['m']},
        when(is('gt', argument('m'), 1), call('down', {n: calculate('subtract', argument('m'), 1)}), answer('left')),
        call('down', {n: calculate('subtract', argument('m'), 1)})
      )
    ],
    ['2', 1, 0, '', 'end']
  ],
  [
    'and, or compute only what they need',
    [
      [
        when(is('and', is('equals', 1, 2), told(1))),
        when(is('or', is('equals', 1, 1), told(2)), note('yes')),
        when(is('and', undefined, told(3))),
        when(is('or', undefined, told(4)))
      ],
      tell
    ],
    ['yes', 4]
  ],
  [
    'a count is computed once, a condition each time',
    [
      [repeat(ask('next'), note('a')), until(is('gt', ask('next'), 5), note('b')), note(get('x'))],
      define('next', {warp: true}, change('x', 1), answer(calculate('add', get('x'), 1)))
    ],
    ['a', 'a', 'b', 'b', 'b', 5]
  ],
  [
    'what a block changes is read after its inputs',
    [
      [
        set('x', 1),
        change('x', ask('ten')),
        note(get('x')),
        add('items', ask('clear')),
        note(words),
        b('motion_changexby', {DX: ask('move')}),
        note(b('motion_xposition')),
        turnLeft(ask('turn')),
        note(b('motion_direction')),
        note(item('items', ask('clear')))
      ],
      define('ten', {}, set('x', 10), answer(1)),
      define('clear', {}, b('data_deletealloflist', {}, inList('items')), answer(1)),
      define('move', {}, b('motion_setx', {X: 50}), answer(1)),
      define('turn', {}, b('motion_pointindirection', {DIRECTION: 10}), answer(1))
    ],
    [11, '1', 51, 9, '']
  ],
  [
    'inputs are computed in their order',
    [
      [b('motion_pointtowards_xyfrom', {X: told(1), Y: told(5), FROMX: 0, FROMY: 0}), note(letter(told(3), told(4)))],
      tell
    ],
    [1, 5, 3, 4, '']
  ],
  [
    'an unknown effect has a value all the same',
    [[b('looks_seteffectto', {VALUE: told(1)}, {EFFECT: 'NONE'})], tell],
    [1]
  ],
  [
    'a rest of zero has no sign',
    [[set('x', 3), ...[4, 3, get('x')].map(by => note(calculate('divide', 1, calculate('mod', -12, by))))]],
    [Infinity, Infinity, Infinity]
  ],
  [
    'texts that look like numbers, and others',
    [
      [
        note(is('equals', 'infinity', calculate('divide', 1, 0))),
        note(calculate('add', 'true', 1)),
        note(calculate('add', is('equals', 1, 1), 1)),
        note(is('gt', is('equals', 1, 1), calculate('divide', 0, 0))),
        note(is('equals', '', 0)),
        note(is('equals', '\t', 0)),
        note(is('lt', 'a', 'B'))
      ]
    ],
    [true, 1, 2, true, false, true, true]
  ],
  [
    'positions beyond 32 bits, fractions and words',
    [
      [
        note(item('items', '4294967297')),
        note(letter('4294967297', 'abc')),
        note(item('items', '1.9')),
        note(item('items', 'last'))
      ]
    ],
    ['', '', 'a', 'b']
  ],
  [
    'a text that is too long is empty',
    [[set('x', 'abcdefgh'), repeat(27, set('x', join(get('x'), get('x')))), note(get('x'))]],
    ['']
  ],
  [
    'a list of letters and digits is one word; only a list makes a list',
    [
      [
        note(words),
        add('items', calculate('add', 1, 1)),
        note(words),
        add('items', 10),
        note(words),
        b('data_set_list_to_array', {ARRAY: '5'}, inList('items')),
        note(b('data_get_list_as', {}, inList('items')))
      ]
    ],
    ['ab', 'ab2', 'a b 2 10', '["a","b",2,10]']
  ],

  // Where a variable's type changes
  [
    'a loop that counts with it',
    atOnce(set('x', 'a'), count('x', 3, set('y', get('x'))), change('x', 1), note(get('x'))),
    [4]
  ],
  ['a switch', atOnce(set('x', 1), inCase('a', set('x', 'text')), change('x', 1), note(get('x'))), [1]],
  [
    'a loop that breaks off',
    atOnce(
      set('x', 1),
      repeat(3, set('x', 'text'), when(is('equals', 1, 1), leave), set('x', 5)),
      change('x', 1),
      note(get('x'))
    ),
    [1]
  ],
  [
    'a recursion',
    [
      [call('go', {n: 2}), note(get('x'))],
      define(
        'go',
        {names: ['n'], warp: true},
        set('x', 1),
        when(is('gt', argument('n'), 0), call('go', {n: calculate('subtract', argument('n'), 1)})),
        change('x', 1),
        note(get('x')),
        set('x', 'text')
      )
    ],
    [2, 1, 1, 'text']
  ],
  [
    'a recursion at the end of its block, however long, and what it answers',
    [
      [call('go', {n: 15000, m: 1}), note(get('x')), note(ask('go', {n: 2, m: 1})), note(ask('down', {n: 2, m: 0}))],
      define(
        'go',
        {names: ['n', 'm']},
        set('x', join(argument('n'), argument('m'))),
        when(is('lt', argument('n'), 3), stop),
        when(is('gt', argument('n'), 0), call('go', {n: calculate('subtract', argument('n'), 1), m: argument('n')}))
      ),
      define(
        'down',
        {names: ['n']},
        when(is('equals', argument('n'), 0), answer('inner')),
        call('down', {n: calculate('subtract', argument('n'), 1)})
      )
    ],
    ['23', '', '']
  ],
  [
    'a recursion whose arguments other scripts change while it waits for its turn',
    [
      [call('go', {n: 1}), call('end', {n: 1})],
      ...['go', 'end'].map(name =>
        define(
          name,
          {names: ['n']},
          note(argument('n')),
          set('x', calculate('add', argument('n'), 1)),
          when(is('lt', argument('n'), 3), call(name, {n: get('x')})),
          ...(name === 'go' ? [set('y', 0)] : [])
        )
      ),
      [flag, repeat(9, set('x', 7))]
    ],
    [1, 2, 3, 1, 2, 3]
  ],
  [
    'half a condition',
    [
      ...atOnce(set('x', 1), when(is('and', is('equals', get('y'), 0), ask('spoil'))), change('x', 1), note(get('x'))),
      define('spoil', {warp: true}, set('x', 'text'), answer(0))
    ],
    [1]
  ],
  [
    'a conversion',
    atOnce(set('x', '1.50'), change('x', 1), note(get('x')), set('x', 'b'), note(calculate('add', get('x'), 0))),
    [2.5, 0]
  ],

  // Loops, and what leaves them
  [
    'a break leaves the innermost loop or switch',
    [[repeat(2, inCase('a', note('in'), leave, note('no')), note('after'), leave), leave, note('end')]],
    ['in', 'after', 'end']
  ],
  [
    'tests of one value, with a break among them',
    [
      [
        set('x', 2),
        repeat(
          2,
          test(1, 'a'),
          when(is('equals', get('x'), 2), when(is('equals', 1, 1), leave), stop),
          test(3, 'c'),
          note('no')
        ),
        note('end')
      ]
    ],
    ['end']
  ],
  [
    'tests of one value',
    [
      [set('x', '12'), call('test'), set('x', 7), call('test'), note(get('y'))],
      define('test', {}, test(1, 'a'), test(2, 'b'), test(3, 'c'), set('y', join(get('y'), '-')))
    ],
    ['0b-']
  ],
  [
    'a condition that calls a custom block takes no turn',
    [
      [until(is('gt', ask('next'), 3), note('a'))],
      [flag, repeat(3, note('b'))],
      define('next', {warp: true}, change('x', 1), answer(get('x')))
    ],
    ['a', 'b', 'a', 'b', 'a', 'b']
  ],
  [
    'a loop needs no pause after waiting for a promise, in a custom block or a switch neither',
    [
      [repeat(2, note('a'), call('hush')), repeat(2, note('c'), inCase('a', hush)), repeat(2, hush, note('d'))],
      [flag, repeat(9, note('.'), b('control_wait', {DURATION: 0}))],
      define('hush', {}, when(is('equals', 1, 1), hush))
    ],
    [...'a.a.c.c..d.d...']
  ],
  [
    'loops in loops without screen refresh',
    atOnce(
      repeat(
        150,
        change('x', 1),
        repeat(150, change('y', 1), when(is('gt', calculate('mod', get('y'), 1000), 900), leave))
      ),
      note(get('x')),
      note(get('y'))
    ),
    [150, 1939]
  ],
  [
    'an answer from within a loop',
    [
      [note(ask('find')), note(get('x'))],
      define('find', {warp: true}, repeat(1000, change('x', 1), when(is('gt', get('x'), 500), answer(get('x')))))
    ],
    [501, 501]
  ]
];

const stage = {name: 'Stage', variables: {log: [], items: ['a', 'b'], x: 0, y: 0}};

describe('compiled and interpreted scripts agree', () => {
  it.each(cases)('%s', async (_, [first, ...more], log) => {
    const project = [stage, {name: 'A', scripts: [[flag, ...first], ...more]}];
    const interpreted = await run(project, {compiler: false});
    expect(interpreted.Stage.variables.log).toEqual(log);
    for (const [name, way] of Object.entries(ways)) {
      // Several scripts take other turns when one of them pauses.
      if (way.isLate && more.some(([hat]) => hat === flag)) continue;
      expect({[name]: await run(project, way)}).toEqual({[name]: interpreted});
    }
  });

  it('speaks as typed, and rounds what was computed', async () => {
    const say = [3.14159, b('operator_pi'), get('x')].map(MESSAGE => b('looks_say', {MESSAGE}));
    for (const compiler of [false, true]) {
      const {log} = await run([stage, {name: 'A', scripts: [[flag, ...say]]}], {compiler});
      expect(log).toEqual([
        ['A', 'say', '3.14159'],
        ['A', 'say', Math.PI],
        ['A', 'say', 0]
      ]);
    }
  });

  it('draws the same random numbers', async () => {
    const numbers = [
      random(1, 6),
      random(1, '1e-9'),
      random('1.0', 2),
      random(get('x'), 3),
      random(5, 5),
      item('items', 'random'),
      calculate('subtract', random(1, 9), random(1, 9)),
      letter(random(1, 3), random(100, 999))
    ];
    const script = [
      flag,
      ...numbers.map(note),
      b('motion_gotoxy', {X: random(1, 99), Y: random(1, 99)}),
      b('control_wait', {DURATION: random(0.1, 0.5)}),
      repeat(random(1, 5), note('a'))
    ];
    expect(await findDifference([stage, {name: 'A', scripts: [script]}])).toBeNull();
  });

  // tools/compare-scripts.mjs goes on where this ends.
  it('in scripts that nest all blocks at random', async () => {
    const end = performance.now() + 4000;
    for (let seed = 0; seed < 2000 && performance.now() < end; seed++) {
      expect(await explainDifference(seed), `seed ${seed}`).toBeNull();
    }
  });
});
