/*
 * Declares a colour setting per block category, a choice of text colour, presets, and CSS
 * variables that follow the comment colour. The ids link it to the theme script, which adds
 * `-color` to a category's setting name when it reads the value. Presets fill the same ids from a
 * string of colours, so ids, their order in `preset` and the table in the script have to change
 * together.
 */
import type {AddonManifest, AddonPreset, AddonSetting} from '../../../../base/addon-settings/manifest';

/**
 * Adds the suffix that the theme script expects: `motion` becomes `motion-color`. The comment
 * colour is written out below instead, because it does not allow transparency.
 */
const color = (id: string, name: string, value: string): AddonSetting => ({
  id: `${id}-color`,
  name,
  type: 'color',
  default: value,
  dynamic: true,
  allowTransparency: true
});

/** Colours in the order of the settings, without strings, which have theirs in every preset. */
const preset = (id: string, name: string, description: string, colors: string, text: string): AddonPreset => {
  // The place in this list decides which setting a colour goes to, so a new id needs a colour at
  // the same place in each preset string.
  const settings =
    'motion looks sounds events control sensing operators data data-lists custom Pen kq comment input'.split(' ');
  // In the `contrast` preset the first colour, `#80B5FF`, becomes `motion-color` and the
  // fourteenth, `#FFFFFF`, becomes `input-color`. A colour left out would move all later ones to
  // the wrong setting and leave `input-color` without a value.
  const values = colors.split(' ').map((value, i) => [`${settings[i]}-color`, value]);
  // `text` cannot clash with a colour, as those keys all end in `-color`.
  return {id, name, description, values: {...Object.fromEntries(values), text}};
};

/**
 * The comment's border is its colour with each channel times 0.7: `#FEF49C`, which is 254, 244,
 * 156, gives about 178, 171, 109.
 */
export default {
  name: 'Customizable block colors',
  description: 'Edit block colors for each category in the editor.',
  tags: ['theme'],
  settings: [
    color('motion', 'motion', '#4C97FF'),
    color('looks', 'looks', '#9966FF'),
    color('sounds', 'sounds', '#CF63CF'),
    color('events', 'events', '#FFBF00'),
    color('control', 'control', '#FFAB19'),
    color('sensing', 'sensing', '#5CB1D6'),
    color('operators', 'operators', '#59C059'),
    color('strings', 'strings', '#00A6A6'),
    color('data', 'variables', '#FF8C1A'),
    color('data-lists', 'lists', '#FF661A'),
    color('custom', 'custom', '#FF6680'),
    color('Pen', 'extensions', '#0FBD8C'),
    color('kq', 'Addon blocks', '#29BEB8'),
    color('input', 'Block inputs', '#FFFFFF'),
    {id: 'comment-color', name: 'Comments', type: 'color', default: '#FEF49C', dynamic: true},
    {
      id: 'text',
      name: 'Text color',
      type: 'select',
      default: 'white',
      potentialValues: [
        {id: 'white', name: 'White'},
        {id: 'black', name: 'Black'},
        {id: 'colorOnWhite', name: 'Colored on white background'},
        {id: 'colorOnBlack', name: 'Colored on black background'}
      ],
      dynamic: true
    }
  ],
  presets: [
    preset(
      'contrast',
      'High contrast',
      "Scratch 3.0's high contrast block color palette",
      '#80B5FF #CCB3FF #E19DE1 #FFD966 #FFBE4C #85C4E0 #7ECE7E #FFA54C #FF9966 #FF99AA #13ECAF #34E4D0 #FEF49C #FFFFFF',
      'black'
    ),
    preset(
      'new-dark',
      'Dark',
      'Dark versions of the default colors that look good in dark themes',
      '#2461B7 #633EAC #863286 #AE8500 #B07200 #468CAF #438C43 #B46313 #A84210 #973545 #2A7468 #2A797C #423F24 #FFFFFF',
      'white'
    ),
    preset(
      'dark',
      'Darker',
      'Even darker versions of the default colors',
      '#004099 #220066 #752475 #997300 #664100 #1f5f7a #235c23 #b35900 #993300 #99004d #064734 #166966 #423f24 #202020',
      'white'
    ),
    preset(
      'tweaks',
      'Scratch 3.0 tweaked',
      "Scratch 3.0's block colors with Events, Control, and Custom blocks that resemble Scratch 2.0's colors",
      '#4C97FF #9966FF #CF63CF #DE9E2E #FFBF00 #5CB1D6 #59C059 #FF8C1A #FF661A #5f49d8 #0FBD8C #29BEB8 #FEF49C #FFFFFF',
      'white'
    ),
    preset(
      'original',
      'Scratch 2.0 colors',
      'The original block colors from Scratch 2.0',
      '#4a6cd4 #8a55d7 #bb42c3 #c88330 #e1a91a #2ca5e2 #5cb712 #ee7d16 #cc5b22 #632d99 #0e9a6c #29beb8 #FFFFD2 #ffffff',
      'white'
    ),
    preset(
      'black',
      'Black',
      'Makes block backgrounds black and borders/text colored',
      '#80B5FF #CCB3FF #E19DE1 #FFD966 #FFBE4C #85C4E0 #7ECE7E #FFA54C #FF9966 #FF99AA #13ECAF #34E4D0 #FEF49C #202020',
      'colorOnBlack'
    )
  ],
  customCssVariables: [
    {name: 'commentText', value: {type: 'textColor', source: {type: 'settingValue', settingId: 'comment-color'}}},
    {
      name: 'commentTextTransparent',
      value: {
        type: 'textColor',
        source: {type: 'settingValue', settingId: 'comment-color'},
        black: 'rgba(0, 0, 0, 0.50)',
        white: 'rgba(255, 255, 255, 0.50)'
      }
    },
    {
      name: 'commentBorder',
      value: {type: 'multiply', source: {type: 'settingValue', settingId: 'comment-color'}, r: 0.7, g: 0.7, b: 0.7}
    }
  ],
  userscripts: [{url: 'theme3.js'}],
  userstyles: [{url: 'theme3.css'}],
  dynamicDisable: true,
  editorOnly: true
} satisfies AddonManifest;
