/*
 * Holds the accent colours that can be laid over the page and the blocks, each with the message
 * that names it. The list is written by hand, and ACCENTS is built from it once, when the module
 * loads, under keys taken from the ends of the message ids. The default and the groups for the
 * pickers refer to accents by those keys, as plain strings that the compiler does not compare with
 * the list. A new accent therefore needs an entry in the list and, to be in a group, its key there
 * as well.
 */
import type {MessageDescriptor} from 'react-intl';

/**
 * An accent is itself a message descriptor, so it can be handed to react-intl as it is to show its
 * name in the user's language. The colours travel along as additional fields.
 */
export interface Accent extends MessageDescriptor {
  /**
   * Required here, though optional in a descriptor, because keyOf cuts the accent's key out of it.
   * Changing the part after the last dot changes the key too, and the default and the groups below
   * must follow.
   */
  id: string;
  /**
   * Narrowed to required plain text; react-intl shows it where the locale has no message for the
   * id.
   */
  defaultMessage: string;
  /** Style variables without the leading "--". */
  guiColors: Record<string, string>;
  /**
   * Colours for the block editor, named in camel case rather than like style variables. Where an
   * accent sets them, the checkbox background repeats its 'motion-primary' and the border its
   * 'motion-tertiary', so these are to be changed together: for red, #ff4c4c and #cc3333. Blue,
   * purple and pink set none and have an empty record.
   */
  blockColors: Record<string, string>;
}

/**
 * An accent need not set every variable: blue sets only those that begin with "looks-", and purple
 * and pink leave out the "extensions-" ones and 'drop-highlight'. Hex colours carry their opacity
 * as two more digits: e6 is 230/255, about 0.9, 59 is 89/255, about 0.35, and 26 is 38/255, about
 * 0.15. Purple writes the same steps as the last part of hsla(). The digits can only be added to a
 * six-digit hex colour, not to an hsla() text.
 */
const accents: Accent[] = [
  {
    id: 'zp.accent.red',
    defaultMessage: 'Red',
    description: 'Red accent color',
    guiColors: {
      'motion-primary': '#ff4c4c',
      'motion-primary-transparent': '#ff4c4ce6',
      'motion-tertiary': '#cc3333',
      'looks-secondary': '#ff4c4c',
      'looks-tertiary': 'hsla(0, 42%, 41%, 1)',
      'looks-transparent': '#ff4d4d59',
      'looks-light-transparent': '#ff4d4d26',
      'looks-secondary-dark': 'hsla(0, 42%, 51%, 1)',
      'extensions-primary': 'hsla(10, 85%, 65%, 1)',
      'extensions-tertiary': 'hsla(10, 85%, 40%, 1)',
      'extensions-transparent': 'hsla(10, 85%, 65%, 0.35)',
      'extensions-light': 'hsla(10, 57%, 85%, 1)',
      'drop-highlight': '#ff8c8c'
    },
    blockColors: {checkboxActiveBackground: '#ff4c4c', checkboxActiveBorder: '#cc3333'}
  },
  {
    id: 'zp.accent.orange',
    defaultMessage: 'Orange',
    description: 'Orange accent color',
    guiColors: {
      'motion-primary': '#ff7f2a',
      'motion-primary-transparent': '#ff7f2ae6',
      'motion-tertiary': '#e65c00',
      'looks-secondary': '#ff7f2a',
      'looks-tertiary': 'hsla(25, 100%, 35%, 1)',
      'looks-transparent': '#ff7f2a59',
      'looks-light-transparent': '#ff7f2a26',
      'looks-secondary-dark': 'hsla(25, 100%, 45%, 1)',
      'extensions-primary': 'hsla(30, 100%, 65%, 1)',
      'extensions-tertiary': 'hsla(30, 90%, 45%, 1)',
      'extensions-transparent': 'hsla(30, 90%, 65%, 0.35)',
      'extensions-light': 'hsla(30, 100%, 85%, 1)',
      'drop-highlight': '#ffad66'
    },
    blockColors: {checkboxActiveBackground: '#ff7f2a', checkboxActiveBorder: '#e65c00'}
  },
  {
    id: 'zp.accent.yellow',
    defaultMessage: 'Yellow',
    description: 'Yellow accent color',
    guiColors: {
      'motion-primary': '#ffcc00',
      'motion-primary-transparent': '#ffcc00e6',
      'motion-tertiary': '#e6b800',
      'looks-secondary': '#ffcc00',
      'looks-tertiary': 'hsla(48, 100%, 30%, 1)',
      'looks-transparent': '#ffcc0059',
      'looks-light-transparent': '#ffcc0026',
      'looks-secondary-dark': 'hsla(48, 100%, 40%, 1)',
      'extensions-primary': 'hsla(50, 100%, 65%, 1)',
      'extensions-tertiary': 'hsla(50, 90%, 45%, 1)',
      'extensions-transparent': 'hsla(50, 90%, 65%, 0.35)',
      'extensions-light': 'hsla(50, 100%, 85%, 1)',
      'drop-highlight': '#ffdb4d'
    },
    blockColors: {checkboxActiveBackground: '#ffcc00', checkboxActiveBorder: '#e6b800'}
  },
  {
    id: 'zp.accent.green',
    defaultMessage: 'Green',
    description: 'Green accent color',
    guiColors: {
      'motion-primary': '#4caf50',
      'motion-primary-transparent': '#4caf50e6',
      'motion-tertiary': '#388e3c',
      'looks-secondary': '#4caf50',
      'looks-tertiary': 'hsla(122, 39%, 25%, 1)',
      'looks-transparent': '#4caf5059',
      'looks-light-transparent': '#4caf5026',
      'looks-secondary-dark': 'hsla(122, 39%, 35%, 1)',
      'extensions-primary': 'hsla(122, 39%, 65%, 1)',
      'extensions-tertiary': 'hsla(122, 39%, 45%, 1)',
      'extensions-transparent': 'hsla(122, 39%, 65%, 0.35)',
      'extensions-light': 'hsla(122, 39%, 85%, 1)',
      'drop-highlight': '#80c883'
    },
    blockColors: {checkboxActiveBackground: '#4caf50', checkboxActiveBorder: '#388e3c'}
  },
  {
    id: 'zp.accent.green-tea',
    defaultMessage: 'Green Tea',
    description: 'Green Tea accent color',
    guiColors: {
      'motion-primary': '#91B821',
      'motion-primary-transparent': '#91B821e6',
      'motion-tertiary': '#73941a',
      'looks-secondary': '#6BB392',
      'looks-tertiary': 'hsla(157, 35%, 46%, 1)',
      'looks-transparent': '#6BB39259',
      'looks-light-transparent': '#6BB39226',
      'looks-secondary-dark': 'hsla(157, 35%, 56%, 1)',
      'extensions-primary': 'hsla(73, 70%, 43%, 1)',
      'extensions-tertiary': 'hsla(73, 70%, 26%, 1)',
      'extensions-transparent': 'hsla(73, 70%, 43%, 0.35)',
      'extensions-light': 'hsla(157, 35%, 56%, 1)',
      'drop-highlight': '#b8d455'
    },
    blockColors: {checkboxActiveBackground: '#91B821', checkboxActiveBorder: '#73941a'}
  },
  {
    id: 'zp.accent.pale-blue',
    defaultMessage: 'Pale Blue',
    description: 'Pale Blue accent color',
    guiColors: {
      'motion-primary': '#3C7699',
      'motion-primary-transparent': '#3C7699e6',
      'motion-tertiary': '#305e7a',
      'looks-secondary': '#75C1C4',
      'looks-tertiary': 'hsla(181, 44%, 51%, 1)',
      'looks-transparent': '#75C1C459',
      'looks-light-transparent': '#75C1C426',
      'looks-secondary-dark': 'hsla(181, 44%, 61%, 1)',
      'extensions-primary': 'hsla(203, 44%, 42%, 1)',
      'extensions-tertiary': 'hsla(203, 44%, 25%, 1)',
      'extensions-transparent': 'hsla(203, 44%, 42%, 0.35)',
      'extensions-light': 'hsla(181, 44%, 61%, 1)',
      'drop-highlight': '#5da8cc'
    },
    blockColors: {checkboxActiveBackground: '#3C7699', checkboxActiveBorder: '#305e7a'}
  },
  {
    id: 'zp.accent.blue',
    defaultMessage: 'Blue',
    description: 'Blue accent color',
    guiColors: {
      'looks-secondary': 'hsla(215, 100%, 65%, 1)',
      'looks-tertiary': 'hsla(215, 100%, 55%, 1)',
      'looks-transparent': 'hsla(215, 100%, 65%, 0.35)',
      'looks-light-transparent': 'hsla(215, 100%, 65%, 0.15)',
      'looks-secondary-dark': 'hsla(215, 60%, 50%, 1)'
    },
    blockColors: {}
  },
  {
    id: 'zp.accent.purple',
    defaultMessage: 'Purple',
    description: 'Purple accent color',
    guiColors: {
      'motion-primary': 'hsla(260, 60%, 60%, 1)',
      'motion-primary-transparent': 'hsla(260, 60%, 60%, 0.9)',
      'motion-tertiary': 'hsla(260, 42%, 51%, 1)',
      'looks-secondary': 'hsla(260, 60%, 60%, 1)',
      'looks-tertiary': 'hsla(260, 60%, 50%, 1)',
      'looks-transparent': 'hsla(260, 60%, 60%, 0.35)',
      'looks-light-transparent': 'hsla(260, 60%, 60%, 0.15)',
      'looks-secondary-dark': 'hsla(260, 42%, 51%, 1)'
    },
    blockColors: {}
  },
  {
    id: 'zp.accent.eggplant-purple',
    defaultMessage: 'Eggplant',
    description: 'Eggplant accent color',
    guiColors: {
      'motion-primary': '#49214A',
      'motion-primary-transparent': '#49214Ae6',
      'motion-tertiary': '#3a1a3b',
      'looks-secondary': '#6b3d6c',
      'looks-tertiary': 'hsla(300, 29%, 23%, 1)',
      'looks-transparent': '#6b3d6c59',
      'looks-light-transparent': '#6b3d6c26',
      'looks-secondary-dark': 'hsla(300, 29%, 33%, 1)',
      'extensions-primary': 'hsla(300, 38%, 21%, 1)',
      'extensions-tertiary': 'hsla(300, 38%, 13%, 1)',
      'extensions-transparent': 'hsla(300, 38%, 21%, 0.35)',
      'extensions-light': 'hsla(300, 29%, 33%, 1)',
      'drop-highlight': '#8a4d8b'
    },
    blockColors: {checkboxActiveBackground: '#49214A', checkboxActiveBorder: '#3a1a3b'}
  },
  {
    id: 'zp.accent.pink',
    defaultMessage: 'Pink',
    description: 'Pink accent color',
    guiColors: {
      'motion-primary': 'hsla(330, 80%, 70%, 1)',
      'motion-primary-transparent': 'hsla(330, 80%, 70%, 0.9)',
      'motion-tertiary': 'hsla(330, 60%, 55%, 1)',
      'looks-secondary': 'hsla(330, 80%, 70%, 1)',
      'looks-tertiary': 'hsla(330, 80%, 60%, 1)',
      'looks-transparent': 'hsla(330, 80%, 70%, 0.35)',
      'looks-light-transparent': 'hsla(330, 80%, 70%, 0.15)',
      'looks-secondary-dark': 'hsla(330, 60%, 55%, 1)'
    },
    blockColors: {}
  }
];

/**
 * What follows the last dot: in 'zp.accent.pale-blue' that dot is at 9, so the text from 10 on
 * gives 'pale-blue'. Without a dot, lastIndexOf gives -1 and the whole id is the key.
 */
const keyOf = (accent: Accent): string => accent.id.slice(accent.id.lastIndexOf('.') + 1);

/**
 * Keys must differ, since of two equal ones the later accent would silently replace the earlier.
 * The type promises an accent for any string, but a key that is not in the list, such as 'teal',
 * gives undefined.
 */
export const ACCENTS: Record<string, Accent> = Object.fromEntries(accents.map(accent => [keyOf(accent), accent]));
/**
 * A key of ACCENTS, not a message id: 'zp.accent.pale-blue' would find nothing there.
 */
export const DEFAULT_ACCENT = 'pale-blue';

/** As the pickers show them. */
export const ACCENT_GROUPS: Array<{label: MessageDescriptor; accents: string[]}> = [
  {
    label: {id: 'vn.accentGroup.colors', defaultMessage: 'Colors', description: 'Group of plain accent colors'},
    accents: ['red', 'orange', 'yellow', 'green', 'pale-blue', 'blue', 'purple', 'eggplant-purple', 'pink']
  }
];
