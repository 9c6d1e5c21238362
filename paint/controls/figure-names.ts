/*
 * Supplies the translatable names of the drawable figures and sorts the figures into labelled
 * categories. Both tables use the same FigureName keys: a category lists keys, and getFigureName
 * turns a key into its message. A figure that is not in the table gives undefined, so callers need
 * something to show in that case.
 */
import {defineMessages, type MessageDescriptor} from 'react-intl';
import type {FigureName} from '../drawing/figure-outlines';

/**
 * One message for each figure. satisfies makes the compiler demand an entry for every FigureName,
 * so a figure added to the outlines without a name here is an error. The keys are what
 * getFigureName looks up, and it accepts own keys only: 'heart' gives its message, while a word
 * such as 'constructor', which every object inherits, gives undefined instead of a function.
 * Translations are found by id and the default text stands in where there is none, so changing an
 * id cuts the tie to its translations.
 */
const names = defineMessages({
  triangleRightAngle: {id: 'paint.sussyTool.shape.triangleRightAngle', defaultMessage: 'Right-angled triangle'},
  chevronArrow: {id: 'paint.sussyTool.shape.chevronArrow', defaultMessage: 'Chevron'},
  heart: {id: 'paint.sussyTool.shape.heart', defaultMessage: 'Heart'},
  smile: {id: 'paint.sussyTool.shape.smile', defaultMessage: 'Smile'},
  sun: {id: 'paint.sussyTool.shape.sun', defaultMessage: 'Sun'},
  cloud: {id: 'paint.sussyTool.shape.cloud', defaultMessage: 'Cloud'},
  lightningBolt: {id: 'paint.sussyTool.shape.lightningBolt', defaultMessage: 'Lightning'},
  pentagonArrow: {id: 'paint.sussyTool.shape.pentagonArrow', defaultMessage: 'Signpost'},
  trapezoid: {id: 'paint.sussyTool.shape.trapezoid', defaultMessage: 'Trapezoid'},
  parallelogram: {id: 'paint.sussyTool.shape.parallelogram', defaultMessage: 'Parallelogram'},
  kite: {id: 'paint.sussyTool.shape.kite', defaultMessage: 'Kite'},
  check: {id: 'paint.sussyTool.shape.check', defaultMessage: 'Check mark'},
  cross: {id: 'paint.sussyTool.shape.cross', defaultMessage: 'Cross'},
  pin: {id: 'paint.sussyTool.shape.pin', defaultMessage: 'Map pin'},
  frown: {id: 'paint.sussyTool.shape.frown', defaultMessage: 'Frown'},
  person: {id: 'paint.sussyTool.shape.person', defaultMessage: 'Person'},
  star: {id: 'paint.sussyTool.shape.star', defaultMessage: 'Star'},
  moon: {id: 'paint.sussyTool.shape.moon', defaultMessage: 'Full moon'},
  crescentMoon: {id: 'paint.sussyTool.shape.crescentMoon', defaultMessage: 'Crescent moon'},
  musicNote: {id: 'paint.sussyTool.shape.musicNote', defaultMessage: 'Quaver'},
  musicNote2: {id: 'paint.sussyTool.shape.musicNote2', defaultMessage: 'Two quavers'},
  musicNote3: {id: 'paint.sussyTool.shape.musicNote3', defaultMessage: 'Treble clef'},
  sussy: {id: 'paint.sussyTool.shape.sussy', defaultMessage: 'Sussy'},
  fineman: {id: 'paint.sussyTool.shape.fineman', defaultMessage: 'Fineman'},
  gear: {id: 'paint.sussyTool.shape.gear', defaultMessage: 'Gear'},
  lightningBolt2: {id: 'paint.sussyTool.shape.lightningBolt2', defaultMessage: 'Thick lightning'},
  cloud2: {id: 'paint.sussyTool.shape.cloud2', defaultMessage: 'Small cloud'},
  pinPush: {id: 'paint.sussyTool.shape.pinPush', defaultMessage: 'Drawing pin'},
  bookmark: {id: 'paint.sussyTool.shape.bookmark', defaultMessage: 'Bookmark'},
  note: {id: 'paint.sussyTool.shape.note', defaultMessage: 'Note'},
  paper: {id: 'paint.sussyTool.shape.paper', defaultMessage: 'Sheet of paper'},
  eye: {id: 'paint.sussyTool.shape.eye', defaultMessage: 'Eye'},
  lock: {id: 'paint.sussyTool.shape.lock', defaultMessage: 'Lock'},
  lockOpened: {id: 'paint.sussyTool.shape.lockOpened', defaultMessage: 'Open lock'},
  inbox: {id: 'paint.sussyTool.shape.inbox', defaultMessage: 'Inbox'},
  speechBubble: {id: 'paint.sussyTool.shape.speechBubble', defaultMessage: 'Speech bubble'},
  thinkingBubble: {id: 'paint.sussyTool.shape.thinkingBubble', defaultMessage: 'Thought bubble'},
  shoutBubble: {id: 'paint.sussyTool.shape.shoutBubble', defaultMessage: 'Shout'},
  squareBubble: {id: 'paint.sussyTool.shape.squareBubble', defaultMessage: 'Square speech bubble'},
  codeblock: {id: 'paint.sussyTool.shape.codeblock', defaultMessage: 'Block'},
  codeblockHat: {id: 'paint.sussyTool.shape.codeblockHat', defaultMessage: 'Hat block'},
  codeblockEndCap: {id: 'paint.sussyTool.shape.codeblockEndCap', defaultMessage: 'Last block'},
  codeblockReporter: {id: 'paint.sussyTool.shape.codeblockReporter', defaultMessage: 'Value'},
  codeblockBoolean: {id: 'paint.sussyTool.shape.codeblockBoolean', defaultMessage: 'Condition'}
}) satisfies Record<FigureName, MessageDescriptor>;

/** Addons may have chosen a figure of their own, which has no name. */
export const getFigureName = (figure: string): MessageDescriptor | undefined =>
  Object.hasOwn(names, figure) ? names[figure as FigureName] : undefined;

/**
 * Headings of the groups below. They are kept apart from the figure names, so that a word such as
 * 'shapes' or 'custom' is not taken for a figure by getFigureName.
 */
const categories = defineMessages({
  shapes: {id: 'paint.sussyTool.category.shapes', defaultMessage: 'Shapes'},
  symbols: {id: 'paint.sussyTool.category.symbols', defaultMessage: 'Symbols'},
  objects: {id: 'paint.sussyTool.category.objects', defaultMessage: 'Objects'},
  speech: {id: 'paint.sussyTool.category.speech', defaultMessage: 'Speech'},
  blocks: {id: 'paint.sussyTool.category.blocks', defaultMessage: 'Blocks'},
  custom: {id: 'paint.sussyTool.category.custom', defaultMessage: 'Custom'}
});

/**
 * An array, since the order of the groups and of the figures within them is part of the data. The
 * six groups hold 7, 10, 16, 4, 5 and 2 figures, together the 44 named above, each in exactly one
 * group. The type only checks that a listed key exists; it does not notice a figure that is left
 * out or listed twice. Whoever adds a figure therefore has to put it into a group by hand, next to
 * its relatives, as with 'cloud' and 'cloud2'.
 */
export const figureCategories: readonly {label: MessageDescriptor; figures: readonly FigureName[]}[] = [
  {
    label: categories.shapes,
    figures: ['triangleRightAngle', 'chevronArrow', 'pentagonArrow', 'trapezoid', 'parallelogram', 'kite', 'star']
  },
  {
    label: categories.symbols,
    figures: [
      'heart',
      'smile',
      'frown',
      'check',
      'cross',
      'lightningBolt',
      'lightningBolt2',
      'musicNote',
      'musicNote2',
      'musicNote3'
    ]
  },
  {
    label: categories.objects,
    figures: [
      'sun',
      'cloud',
      'cloud2',
      'moon',
      'crescentMoon',
      'pin',
      'pinPush',
      'person',
      'gear',
      'bookmark',
      'note',
      'paper',
      'eye',
      'lock',
      'lockOpened',
      'inbox'
    ]
  },
  {label: categories.speech, figures: ['speechBubble', 'thinkingBubble', 'shoutBubble', 'squareBubble']},
  {
    label: categories.blocks,
    figures: ['codeblock', 'codeblockHat', 'codeblockEndCap', 'codeblockReporter', 'codeblockBoolean']
  },
  {label: categories.custom, figures: ['sussy', 'fineman']}
];
