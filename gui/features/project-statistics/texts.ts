/*
 * Holds the wording of the statistics pages and turns opcodes and category names into labels. The
 * tables are keyed by the values that the statistics produce: recommendation ids, levels, opcodes
 * and opcode prefixes. The two label functions look in these tables first and fall back to a name
 * made from the opcode, so unknown extensions still get a readable label. They take the formatter
 * as an argument and therefore work outside React components.
 */
import {defineMessages, type MessageDescriptor} from 'react-intl';
import type {BlockLabels} from '../../base/workspace/block-labels';
import {categoryOf, labelForOpcode, type Recommendation} from './statistics';

/**
 * The satisfies clause checks each message but keeps the exact keys, so a misspelled texts.name
 * fails to compile. Placeholders differ: some texts expect num and others count, and the caller
 * has to pass the matching name.
 */
export const texts = {
  title: {id: 'block-count/complexity-title', defaultMessage: 'Project Complexity'},
  blocks: {id: 'block-count/blocks', defaultMessage: '{num, plural, one {1 block} other {# blocks}}'},
  costumes: {id: 'block-count/costumes', defaultMessage: '{num, plural, one {1 costume} other {# costumes}}'},
  sounds: {id: 'block-count/sounds', defaultMessage: '{num, plural, one {1 sound} other {# sounds}}'},
  scripts: {id: 'block-count/total-scripts', defaultMessage: 'Scripts'},
  sprites: {id: 'block-count/total-sprites', defaultMessage: 'Sprites'},
  overview: {id: 'block-count/overview', defaultMessage: 'Overview'},
  code: {id: 'block-count/code', defaultMessage: 'Code'},
  marks: {id: 'project-marks/title', defaultMessage: 'Marks'},
  blocksValue: {id: 'block-count/blocks-value', defaultMessage: '{count, plural, one {1 block} other {# blocks}}'},
  scriptsValue: {id: 'block-count/scripts-value', defaultMessage: '{count, plural, one {1 script} other {# scripts}}'},
  spritesValue: {id: 'block-count/sprites-value', defaultMessage: '{count, plural, one {1 sprite} other {# sprites}}'},
  depthValue: {id: 'block-count/depth-value', defaultMessage: '{count} deep'}
} satisfies Record<string, MessageDescriptor>;

/**
 * Each id that recommend can return needs an entry here, which the Record type enforces. The
 * details get the count of the recommendation. "Four or more" and "40 blocks or more" repeat the
 * limits in recommend and must stay equal to them.
 */
export const advice: Record<Recommendation['id'], {title: MessageDescriptor; detail: MessageDescriptor}> = {
  nesting: defineMessages({
    title: {id: 'block-count/recommend-nesting-title', defaultMessage: 'Flatten deep nesting'},
    detail: {
      id: 'block-count/recommend-nesting-detail',
      defaultMessage:
        '{count, plural, one {1 script has} other {# scripts have}} blocks inside four or more others. ' +
        'Custom blocks make them easier to follow.'
    }
  }),
  length: defineMessages({
    title: {id: 'block-count/recommend-length-title', defaultMessage: 'Split long scripts'},
    detail: {
      id: 'block-count/recommend-length-detail',
      defaultMessage: '{count, plural, one {1 script has} other {# scripts have}} 40 blocks or more.'
    }
  }),
  'custom-blocks': defineMessages({
    title: {id: 'block-count/recommend-custom-blocks-title', defaultMessage: 'Make custom blocks'},
    detail: {
      id: 'block-count/recommend-custom-blocks-detail',
      defaultMessage: 'What several scripts do in the same way can be one custom block.'
    }
  }),
  scripts: defineMessages({
    title: {id: 'block-count/recommend-scripts-title', defaultMessage: 'Tidy up scripts'},
    detail: {
      id: 'block-count/recommend-scripts-detail',
      defaultMessage: 'There are {count} scripts. Join those that do the same thing.'
    }
  })
};

/**
 * The keys are what levelOf in the pages returns, and its type is taken from them.
 */
export const levels = defineMessages({
  low: {id: 'block-count/level-low', defaultMessage: 'Low complexity'},
  medium: {id: 'block-count/level-medium', defaultMessage: 'Medium complexity'},
  high: {id: 'block-count/level-high', defaultMessage: 'High complexity'}
});

/**
 * Names for scripts by the opcode of their first block. Scripts may also begin with other blocks,
 * and scriptLabel names those in another way.
 */
const hats: Record<string, MessageDescriptor> = defineMessages({
  event_whenflagclicked: {id: 'block-count/script-flag', defaultMessage: 'Green flag'},
  event_whenkeypressed: {id: 'block-count/script-key', defaultMessage: 'Key pressed'},
  event_whenthisspriteclicked: {id: 'block-count/script-sprite-clicked', defaultMessage: 'Sprite clicked'},
  event_whenstageclicked: {id: 'block-count/script-stage-clicked', defaultMessage: 'Stage clicked'},
  event_whenbroadcastreceived: {id: 'block-count/script-broadcast', defaultMessage: 'Broadcast received'},
  control_start_as_clone: {id: 'block-count/script-clone', defaultMessage: 'Clone starts'},
  procedures_definition: {id: 'block-count/script-custom-block', defaultMessage: 'Custom block'}
});

/**
 * Keys are the prefixes that categoryOf cuts from opcodes. The color is one part of a CSS variable
 * name and not always the key: sound uses sounds, operator uses operators, and procedures and
 * argument share more.
 */
const categories: Record<string, MessageDescriptor & {color: string}> = {
  motion: {id: 'block-count/category-motion', defaultMessage: 'Motion', color: 'motion'},
  looks: {id: 'block-count/category-looks', defaultMessage: 'Looks', color: 'looks'},
  sound: {id: 'block-count/category-sound', defaultMessage: 'Sound', color: 'sounds'},
  event: {id: 'block-count/category-event', defaultMessage: 'Events', color: 'event'},
  control: {id: 'block-count/category-control', defaultMessage: 'Control', color: 'control'},
  sensing: {id: 'block-count/category-sensing', defaultMessage: 'Sensing', color: 'sensing'},
  operator: {id: 'block-count/category-operators', defaultMessage: 'Operators', color: 'operators'},
  data: {id: 'block-count/category-data', defaultMessage: 'Variables', color: 'data'},
  procedures: {id: 'block-count/category-procedures', defaultMessage: 'My Blocks', color: 'more'},
  argument: {id: 'block-count/category-argument', defaultMessage: 'Inputs of custom blocks', color: 'more'},
  pen: {id: 'block-count/category-pen', defaultMessage: 'Pen', color: 'pen'}
};

/**
 * Fits the formatMessage function of useIntl, reduced to the one argument needed here.
 */
type Format = (message: MessageDescriptor) => string;

export function scriptLabel(opcode: string, format: Format, blocks: BlockLabels | null): string {
  // hasOwn keeps names that each object inherits, such as "constructor", from passing as entries.
  if (Object.hasOwn(hats, opcode)) return format(hats[opcode]);
  const name = labelForOpcode(opcode);
  // The name made from the opcode is used when no labels are loaded, and also when they yield
  // nothing for this opcode.
  return blocks?.of(opcode, name) ?? name;
}

/** Extensions are named by their id. */
export function categoryLabel(name: string, format: Format): {label: string; color?: string} {
  // Expects a category name, not a full opcode: "motion" is found, "motion_movesteps" is not.
  const category = Object.hasOwn(categories, name) ? categories[name] : null;
  // An extension such as "videoSensing" becomes "Video Sensing". No color is returned, so callers
  // must cope without one.
  if (!category) return {label: labelForOpcode(categoryOf(name))};
  // For motion the color is var(--editorTheme3-motion-primary), so the browser resolves it from
  // the variables in force where the bar is drawn.
  return {label: format(category), color: `var(--editorTheme3-${category.color}-primary)`};
}
