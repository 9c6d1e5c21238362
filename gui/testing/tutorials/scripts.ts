/** A block and the step of its tutorial that adds it. */
export interface StepBlock {
  /**
   * The picture of step 3 shows blocks with 3 or less, and those with exactly 3 as new.
   */
  since: number;
  opcode: string;
  inputs?: Record<string, Input>;
  /**
   * For `VARIABLE` this is the variable's name, by which `projectBlocks` looks up the id.
   */
  fields?: Record<string, string>;
}
/** The default value of an input that is no plain number or text. */
export interface Menu {
  /**
   * The opcode of the menu's block. `projectBlocks` makes a shadow block of it, with `field` set
   * to `value`.
   */
  menu: string;
  field: string;
  value: string;
}
/**
 * An array is a stack inside the block, such as the body of a loop; a single block sits in the
 * input itself. `projectBlocks` filters only stacks by step, so a single block should have the
 * step of the block that holds it.
 */
type Input = number | string | Menu | StepBlock | StepBlock[];

/** What the pictures read in each language. */
export const languages = {
  en: {
    question: "What's your name?",
    greeting: 'Hello, ',
    name: 'Mia',
    score: 'score',
    pen: 'Pen',
    music: 'Music',
    makeVariable: 'Make a Variable'
  },
  'zh-cn': {
    question: '你叫什么名字？',
    greeting: '你好，',
    name: '小明',
    score: '得分',
    pen: '画笔',
    music: '音乐',
    makeVariable: '建立一个变量'
  }
};
export type Language = keyof typeof languages;
/**
 * The scripts and `typed` can use only keys that the languages have in common, so a text added to
 * one has to be added to the other.
 */
type Texts = (typeof languages)[Language];

interface Tutorial {
  scripts(texts: Texts, sound: string): StepBlock[][];
  /** Steps whose pictures are made of the scripts. */
  steps: readonly number[];
  /** What the finished project shows after so many milliseconds, and what its user does with it. */
  result: {after: number; keys?: readonly string[]; typed?: keyof Texts; isClicked?: boolean};
  /** For the picture of the whole tutorial, which has no words. `zoom` is the stage's width in it. */
  cover: {color: string; zoom: number; scripts: StepBlock[][]};
}

const block = (
  since: number,
  opcode: string,
  inputs?: StepBlock['inputs'],
  fields?: StepBlock['fields']
): StepBlock => ({since, opcode, inputs, fields});
const menu = (name: string, field: string, value: string): Menu => ({menu: name, field, value});
/**
 * Several scripts share this one object. A tutorial that begins later takes a copy with another
 * `since` instead of changing it.
 */
const flag = block(1, 'event_whenflagclicked');
const say = (text: string): StepBlock[] => [
  flag,
  block(1, 'motion_gotoxy', {X: -15, Y: -30}),
  block(1, 'looks_say', {MESSAGE: text})
];
/**
 * Both blocks come with the same step, so a key's script appears whole.
 */
const note = (since: number, key: string, value: number): StepBlock[] => [
  block(since, 'event_whenkeypressed', {}, {KEY_OPTION: key}),
  block(since, 'music_playNoteForBeats', {NOTE: menu('note', 'NOTE', String(value)), BEATS: 0.25})
];
/**
 * The loop closes its figure: 36 turns of 170 degrees make 6120, which is 17 full circles, and no
 * smaller number of turns gives full circles. Change `TIMES` and `DEGREES` together. The colour
 * block joins the loop's body only at step 4.
 */
const star = [
  {...flag, since: 2},
  block(2, 'pen_clear'),
  block(2, 'pen_penDown'),
  block(3, 'control_repeat', {
    TIMES: 36,
    SUBSTACK: [
      block(3, 'motion_movesteps', {STEPS: 200}),
      block(3, 'motion_turnright', {DEGREES: 170}),
      block(4, 'pen_changePenColorParamBy', {
        COLOR_PARAM: menu('pen_menu_colorParam', 'colorParam', 'color'),
        VALUE: 10
      })
    ]
  })
];

/**
 * Each number in `steps` has at least one block with that `since`; keep the two in line, or a
 * picture would have nothing new to show. Numbers left out, such as 1 for `star`, are steps that
 * add no block.
 */
export const tutorials: Record<string, Tutorial> = {
  fly: {
    // Step 5 adds blocks in two places, above the loop and at the end of its body. The links still
    // fit, because `projectBlocks` makes them anew for the step it is given.
    scripts: () => [
      [
        flag,
        block(5, 'motion_setrotationstyle', {}, {STYLE: 'left-right'}),
        block(2, 'control_forever', {
          SUBSTACK: [
            block(2, 'looks_nextcostume'),
            block(3, 'control_wait', {DURATION: 0.1}),
            block(4, 'motion_movesteps', {STEPS: 10}),
            block(5, 'motion_ifonedgebounce')
          ]
        })
      ]
    ],
    steps: [1, 2, 3, 4, 5],
    result: {after: 700},
    cover: {
      color: '#dcecff',
      zoom: 1.1,
      scripts: [
        [
          flag,
          block(1, 'pen_clear'),
          block(1, 'motion_gotoxy', {X: -160, Y: -50}),
          block(1, 'control_repeat', {
            TIMES: 3,
            SUBSTACK: [
              block(1, 'pen_stamp'),
              block(1, 'looks_nextcostume'),
              block(1, 'motion_changexby', {DX: 105}),
              block(1, 'motion_changeyby', {DY: 30})
            ]
          })
        ]
      ]
    }
  },
  star: {
    // The cover puts a flag and a starting place before the same blocks, without their first one.
    // They still carry steps up to 4, so it is whole only when built for step 4 or later.
    scripts: () => [star],
    steps: [2, 3, 4],
    result: {after: 2500},
    cover: {
      color: '#fff0f6',
      zoom: 1.1,
      scripts: [[flag, block(1, 'motion_gotoxy', {X: -100, Y: 0}), ...star.slice(1)]]
    }
  },
  piano: {
    // Step 2 shows the first key alone, and step 3 adds the other two together.
    scripts: () => [note(2, 'a', 60), note(3, 's', 62), note(3, 'd', 64)],
    steps: [2, 3],
    result: {after: 0, keys: ['A', 'S', 'D']},
    cover: {color: '#f0eaff', zoom: 1.6, scripts: [say('♪ ♫')]}
  },
  catch: {
    // The variable is named in the reader's language, so the `variables` given to `projectBlocks`
    // must have an id under that same name. `sound` is written into the menu as it is given.
    scripts: ({score}, sound) => [
      [
        {...flag, since: 2},
        block(2, 'data_setvariableto', {VALUE: '0'}, {VARIABLE: score}),
        block(3, 'control_forever', {
          SUBSTACK: [
            block(3, 'motion_goto', {TO: menu('motion_goto_menu', 'TO', '_random_')}),
            block(3, 'control_wait', {DURATION: 1})
          ]
        })
      ],
      [
        block(4, 'event_whenthisspriteclicked'),
        block(4, 'data_changevariableby', {VALUE: 1}, {VARIABLE: score}),
        block(4, 'sound_play', {SOUND_MENU: menu('sound_sounds_menu', 'SOUND_MENU', sound)})
      ]
    ],
    steps: [2, 3, 4],
    result: {after: 700, isClicked: true},
    cover: {color: '#fff3dc', zoom: 1.6, scripts: [say('+1')]}
  },
  meet: {
    // The answer sits in the join, and the join in the speech block, so all three have step 3 and
    // appear at once.
    scripts: ({question, greeting}) => [
      [
        flag,
        block(2, 'sensing_askandwait', {QUESTION: question}),
        block(3, 'looks_sayforsecs', {
          MESSAGE: block(3, 'operator_join', {STRING1: greeting, STRING2: block(3, 'sensing_answer')}),
          SECS: 2
        }),
        block(4, 'motion_glidesecstoxy', {SECS: 1, X: 200, Y: 150})
      ]
    ],
    steps: [1, 2, 3, 4],
    result: {after: 500, typed: 'name'},
    cover: {color: '#e3f6e8', zoom: 1.6, scripts: [say('?')]}
  }
};
