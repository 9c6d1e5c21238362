/*
 * Runs small projects and compares what their scripts write into the list "log", order included.
 * The helpers build blocks, run sets up the project and steps it with a clock of its own, and the
 * returned list is checked. The main suite goes through every case twice, interpreted and
 * compiled, so both ways must give the same list. The last test builds its own project and covers
 * the interpreter alone.
 */
import {describe, expect, it} from 'vitest';
import {b, createSmallProject, type SmallBlock, type SmallScript, type SmallTarget} from '../engine/small-project';
import type {Runtime} from '../engine/runtime';

const flag = b('event_whenflagclicked');
/**
 * Adds to the list that run returns, so the order of the notes shows the order in which the blocks
 * ran.
 */
const note = (item: string | number | SmallBlock) => b('data_addtolist', {ITEM: item}, {LIST: ['log', 'log']});
const set = (name: string, value: string | number | SmallBlock) =>
  b('data_setvariableto', {VALUE: value}, {VARIABLE: [name, name]});
const get = (name: string) => b('data_variable', {}, {VARIABLE: [name, name]});
const equals = (a: string | number | SmallBlock, c: string | number | SmallBlock) =>
  b('operator_equals', {OPERAND1: a, OPERAND2: c});
const switchOn = (value: string | SmallBlock, ...body: SmallBlock[]) =>
  b('control_switch', {VALUE: value, SUBSTACK: body});
const when = (value: string, ...body: SmallBlock[]) => b('control_case', {VALUE: value, SUBSTACK: body});
/**
 * A case without a body: when it fits, the switch goes on into the next one.
 */
const through = (value: string) => b('control_case_fallthrough', {VALUE: value});
const otherwise = (...body: SmallBlock[]) => b('control_default', {SUBSTACK: body});
/**
 * The name is joined while the script runs, so the receiver must be found from a computed text and
 * not from a fixed menu entry.
 */
const broadcast = (opcode: string, name: string) =>
  b(opcode, {BROADCAST_INPUT: b('operator_join', {STRING1: name, STRING2: ''})});
const received = (name: string) => b('event_whenbroadcastreceived', {}, {BROADCAST_OPTION: [name, name]});

/** Define a custom block with the argument "x" and call it. */
const define = (code: string, ...body: SmallBlock[]): SmallScript => [
  b('procedures_definition', {
    custom_block: [
      b(
        'procedures_prototype',
        {},
        {},
        {
          mutation: {
            proccode: code,
            argumentnames: '["x"]',
            argumentids: '["a"]',
            argumentdefaults: '["none"]',
            warp: 'false'
          }
        }
      )
    ]
  }),
  ...body
];
/**
 * Inputs are keyed by the argument's id "a", while the body reads it by its name "x". With returns
 * set, the mutation gains the mark that makes the call a reporter; otherwise the spread adds
 * nothing.
 */
const call = (code: string, inputs: SmallBlock['inputs'] = {}, returns = false) =>
  b('procedures_call', inputs, {}, {mutation: {proccode: code, argumentids: '["a"]', ...(returns && {return: '1'})}});
const argument = (name: string) => b('argument_reporter_string_number', {}, {VALUE: name});

/** What the scripts wrote into the list "log", after some steps of a clock that the test moves. */
function run(compiler: boolean, targets: SmallTarget[], steps = 40, prepare?: (runtime: Runtime) => void): unknown[] {
  const {
    runtime,
    targets: [stage]
  } = createSmallProject([
    {name: 'Stage', variables: {log: [], i: 0, n: 5, go: 'message', end: 'message'}},
    ...targets
  ]);
  // Comes before the green flag, so that added primitives are there when the scripts start.
  prepare?.(runtime);
  runtime.setCompilerOptions({enabled: compiler});
  // A compile error lands in the log, so a script that does not compile breaks the comparison
  // instead of going unnoticed.
  runtime.on('COMPILE_ERROR', (_, error) => stage.variables.log.value.push(error));
  let now = 0;
  // Time stands still within a step and moves by 100 ms after it, so the 40 steps cover 4 seconds
  // without real waiting. It is replaced before the green flag, so the project starts at 0.
  runtime.updateCurrentMSecs = () => {
    runtime.currentMSecs = now;
  };
  runtime.greenFlag();
  for (let i = 0; i < steps; i++) {
    runtime._step();
    now += 100;
  }
  return stage.variables.log.value;
}

// The first entry names the suite, the second goes to run as its compiler switch.
describe.each([
  ['interpreted', false],
  ['compiled', true]
])('%s scripts', (_, compiler) => {
  // Each row has a name, a script without its hat and the expected log. Repeat counts are rounded:
  // 2.5 gives three rounds and 0.4 none. In the for each row, n starts at 5, the first round sets
  // it to 2, and so the loop ends after noting 1 and 2. A default in the middle runs for "z" and
  // goes on into the case "b", whose end leaves the switch before "c".
  it.each<[string, SmallScript, unknown[]]>([
    [
      'repeat rounds',
      [
        b('control_repeat', {TIMES: 2.5, SUBSTACK: [note('a')]}),
        b('control_repeat', {TIMES: 0.4, SUBSTACK: [note('b')]})
      ],
      ['a', 'a', 'a']
    ],
    [
      'for each reads its end anew',
      [b('control_for_each', {VALUE: get('n'), SUBSTACK: [note(get('i')), set('n', 2)]}, {VARIABLE: ['i', 'i']})],
      [1, 2]
    ],
    [
      'until and while',
      [
        b('control_repeat_until', {
          CONDITION: equals(get('i'), 2),
          SUBSTACK: [b('data_changevariableby', {VALUE: 1}, {VARIABLE: ['i', 'i']}), note('u')]
        }),
        b('control_while', {CONDITION: equals(get('i'), 2), SUBSTACK: [set('i', 9), note('w')]})
      ],
      ['u', 'u', 'w']
    ],
    [
      'if and else',
      [
        b('control_if', {CONDITION: equals(1, 2), SUBSTACK: [note('no')]}),
        b('control_if_else', {CONDITION: equals(1, 2), SUBSTACK: [note('no')], SUBSTACK2: [note('else')]}),
        b('control_all_at_once', {SUBSTACK: [note('once')]})
      ],
      ['else', 'once']
    ],
    [
      'stop ends the script',
      [
        b('control_repeat', {TIMES: 3, SUBSTACK: [note('x'), b('control_stop', {}, {STOP_OPTION: 'this script'})]}),
        note('y')
      ],
      ['x']
    ],
    [
      'counter',
      [
        b('control_incr_counter'),
        b('control_incr_counter'),
        note(b('control_get_counter')),
        b('control_clear_counter'),
        note(b('control_get_counter'))
      ],
      [2, 0]
    ],
    [
      'a case that fits',
      [
        switchOn(
          'b',
          when('a', note('a')),
          when('b', note('b1'), note('b2')),
          when('c', note('c')),
          otherwise(note('d'))
        ),
        note('end')
      ],
      ['b1', 'b2', 'end']
    ],
    [
      'cases know upper from lower',
      [switchOn('B', when('b', note('b')), otherwise(note('d'))), note('end')],
      ['d', 'end']
    ],
    [
      'fall through',
      [switchOn('a', through('a'), through('x'), when('b', note('b')), when('c', note('c'))), note('end')],
      ['b', 'end']
    ],
    [
      'a default in the middle goes on',
      [
        switchOn('z', when('a', note('a')), otherwise(note('d')), when('b', note('b')), when('c', note('c'))),
        note('end')
      ],
      ['d', 'b', 'end']
    ],
    ['no case at all', [switchOn('z', when('a', note('a'))), switchOn('z'), note('end')], ['end']],
    [
      'break',
      [
        b('control_forever', {
          SUBSTACK: [note('x'), b('control_if', {CONDITION: equals(1, 1), SUBSTACK: [b('control_break')]}), note('no')]
        }),
        switchOn('a', when('a', note('a'), b('control_break'), note('no'))),
        note('end')
      ],
      ['x', 'a', 'end']
    ]
  ])('%s', (name, script, expected) => {
    // The flag hat is put on here, which is why the rows above leave it out.
    expect(run(compiler, [{name: 'A', scripts: [[flag, ...script]]}])).toEqual(expected);
  });

  it("leave the loop with a break inside an extension's block with a branch", () => {
    // The rest parameter carries the input's name, so the blocks go straight into SUBSTACK.
    const forked = (opcode: string, ...SUBSTACK: SmallBlock[]) => b(opcode, {SUBSTACK});
    // The break sits two branches deep. It must leave the loop around them, skipping both notes of
    // "no", and not just the nearest branch.
    const body = (name: string) => [
      note(name),
      forked('test_if', forked('test_if', b('control_break')), note('no')),
      note('no')
    ];
    const prepare = (runtime: Runtime): void => {
      // Both opcodes answer 1, which picks their first branch. What kind of branch it is stands in
      // _flowing and again in the block info below, and the two must agree.
      runtime._primitives.test_if = () => 1;
      runtime._flowing.test_if = {conditional: true, loop: false};
      runtime._primitives.test_loop = () => 1;
      runtime._flowing.test_loop = {conditional: false, loop: true};
      const blocks = ['conditional', 'loop'].map(blockType => ({
        info: {opcode: blockType === 'loop' ? 'loop' : 'if', blockType}
      }));
      runtime._blockInfo.push({id: 'test', blocks} as never);
    };
    // "a" is noted once inside a forever loop and "b" once inside the extension's own loop.
    // Reaching "end" shows that the break left each of them.
    const script = [flag, forked('control_forever', ...body('a')), forked('test_loop', ...body('b')), note('end')];
    expect(run(compiler, [{name: 'A', scripts: [script]}], 40, prepare)).toEqual(['a', 'b', 'end']);
  });

  // One try succeeds with a chance of 1 in 100, and there are only two steps. The note can be
  // expected only if the condition is tried many times within a step.
  it('look again at once while they wait for a random number', () => {
    const one = equals(b('operator_random', {FROM: 1, TO: 100}), 1);
    const script = [flag, b('control_wait_until', {CONDITION: one}), note('done')];
    expect(run(compiler, [{name: 'A', scripts: [script]}], 2)).toEqual(['done']);
  });

  // The waits end at 0.2, 0.5 and 1 second of the moved clock. The last one sets i to 1, which
  // frees the script that waits for it, so "until" comes last.
  it("waits on the project's clock", () => {
    expect(
      run(compiler, [
        {
          name: 'A',
          scripts: [
            [flag, b('control_wait', {DURATION: 0.5}), note('slow')],
            [flag, b('control_wait', {DURATION: 0.2}), note('fast')],
            [flag, b('control_wait_until', {CONDITION: equals(get('i'), 1)}), note('until')],
            [flag, b('control_wait', {DURATION: 1}), set('i', 1)]
          ]
        }
      ])
    ).toEqual(['fast', 'slow', 'until']);
  });

  // C answers at once and B after 0.3 seconds; "after" must follow both. The plain broadcast does
  // not hold up its sender, so "at once" comes before "end". "END" also reaches the receiver of
  // "end", as upper and lower case count as the same.
  it('sends messages, and waits for those who answer', () => {
    expect(
      run(compiler, [
        {
          name: 'A',
          scripts: [
            [
              flag,
              broadcast('event_broadcastandwait', 'go'),
              note('after'),
              broadcast('event_broadcast', 'END'),
              note('at once')
            ]
          ]
        },
        {
          name: 'B',
          scripts: [
            [received('go'), b('control_wait', {DURATION: 0.3}), note('B')],
            [received('end'), note('end')]
          ]
        },
        {name: 'C', scripts: [[received('go'), note('C')]]}
      ])
    ).toEqual(['C', 'B', 'after', 'at once', 'end']);
  });

  // The second message comes after 0.2 seconds, while the first run still waits for its 0.5. That
  // run is dropped with its "done", so two starts are followed by a single end.
  it("restarts a message's running script", () => {
    expect(
      run(compiler, [
        {
          name: 'A',
          scripts: [
            [
              flag,
              broadcast('event_broadcast', 'go'),
              b('control_wait', {DURATION: 0.2}),
              broadcast('event_broadcast', 'go')
            ],
            [received('go'), note('start'), b('control_wait', {DURATION: 0.5}), note('done')]
          ]
        }
      ])
    ).toEqual(['start', 'start', 'done']);
  });

  // The timer passes 1 and stays above it for the remaining steps, yet the script runs only on the
  // passing. No flag hat is needed, since the hat watches the value itself.
  it('starts scripts once when a value is passed', () => {
    expect(
      run(compiler, [
        {name: 'A', scripts: [[b('event_whengreaterthan', {VALUE: 1}, {WHENGREATERTHANMENU: 'TIMER'}), note('late')]]}
      ])
    ).toEqual(['late']);
  });

  // Deleting does nothing to the original, which goes on to its note, while each clone stops
  // before "no". Sorting leaves the order of the three scripts out of the check.
  it('clones, which then end', () => {
    const clone = b('control_create_clone_of', {
      CLONE_OPTION: [b('control_create_clone_of_menu', {}, {CLONE_OPTION: '_myself_'})]
    });
    expect(
      run(compiler, [
        {
          name: 'A',
          scripts: [
            [flag, clone, clone, b('control_delete_this_clone'), note('original')],
            [b('control_start_as_clone'), note('clone'), b('control_delete_this_clone'), note('no')]
          ]
        }
      ]).sort()
    ).toEqual(['clone', 'clone', 'original']);
  });

  // A missing input takes the default "none". The sum is 8 for twice 4 and 4 for twice the double
  // of 1, so 12. A procedure without a return, and an unknown one, answer with an empty text; an
  // argument read outside its procedure gives 0. Stopping "this script" inside a custom block ends
  // that block only, and a return inside an if leaves the whole block.
  it('custom blocks take arguments and answer', () => {
    expect(
      run(compiler, [
        {
          name: 'A',
          scripts: [
            [
              flag,
              call('log %s', {a: 'one'}),
              call('log %s'),
              note(
                b('operator_add', {
                  NUM1: call('twice %s', {a: 4}, true),
                  NUM2: call('twice %s', {a: call('twice %s', {a: 1}, true)}, true)
                })
              ),
              note(call('nothing %s', {a: 1}, true)),
              note(call('unknown', {}, true)),
              note(argument('x')),
              note('end')
            ],
            define('log %s', note(argument('x')), b('control_stop', {}, {STOP_OPTION: 'this script'}), note('no')),
            define(
              'twice %s',
              b('control_if', {
                CONDITION: equals(1, 1),
                SUBSTACK: [b('procedures_return', {VALUE: b('operator_multiply', {NUM1: argument('x'), NUM2: 2})})]
              }),
              note('no')
            ),
            define('nothing %s', note('ran'))
          ]
        }
      ])
    ).toEqual(['one', 'none', 12, 'ran', '', '', 0, 'end']);
  });

  // The break leaves the forever loop, so "out" follows. The caller's repeat is not touched and
  // makes its second round.
  it('a break stays within its custom block', () => {
    expect(
      run(compiler, [
        {
          name: 'A',
          scripts: [
            [flag, b('control_repeat', {TIMES: 2, SUBSTACK: [call('loop %s')]}), note('end')],
            define('loop %s', b('control_forever', {SUBSTACK: [b('control_break')]}), note('out'))
          ]
        }
      ])
    ).toEqual(['out', 'out', 'end']);
  });
});

// The addon's argument is also called "x". Its call is the first input of the join and the outer
// "x" the second, so arguments left on the shared frame would give "in" there in place of 7.
it("an addon's block leaves the arguments around it alone", () => {
  const {
    runtime,
    targets: [stage]
  } = createSmallProject([
    {name: 'Stage', variables: {log: []}},
    {
      name: 'A',
      scripts: [
        [flag, call('log %s', {a: 7})],
        define('log %s', note(b('operator_join', {STRING1: call('addon', {arg0: 'in'}, true), STRING2: argument('x')})))
      ]
    }
  ]);
  runtime.setCompilerOptions({enabled: false});
  runtime.addAddonBlock({procedureCode: 'addon', arguments: ['x'], callback: ({x}) => `${x}>`, return: 1});
  runtime.greenFlag();
  // One step is enough, as nothing in the script waits.
  runtime._step();
  expect(stage.variables.log.value).toEqual(['in>7']);
});
