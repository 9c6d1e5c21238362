/*
 * Declares the settings of the hiding palette and turns two of them into CSS variables for the
 * style sheet. 'toggle' picks what opens the palette, 'speed' is mapped to a duration such as
 * '0.2s' for 'short', and 'lockLoad' decides how it starts. The ids of the 'toggle' options are
 * compared literally in the script, so they must stay the same in both places.
 */
import type {AddonManifest, CssValue} from '../../../../base/addon-settings/manifest';

/**
 * Maps each 'toggle' option to a CSS value. For lockDisplay, 'category' gives 'none' and the
 * others 'flex', in keeping with the script, which drops the lock in click mode.
 */
const byMode = (options: Record<string, string>): CssValue => ({
  type: 'map',
  source: {type: 'settingValue', settingId: 'toggle'},
  options
});

export default {
  name: 'Auto-hiding block palette',
  description: 'Hides the block palette while you are not using it, which leaves more room for the code.',
  tags: ['recommended'],
  info: [
    {
      id: 'hoverExplanation',
      type: 'notice',
      text: '"Palette area hover" mode only extends the viewing area. If you want to be able to drag blocks into that area without them getting trashed, use one of the other modes.'
    }
  ],
  settings: [
    {
      id: 'toggle',
      name: 'Toggle on...',
      type: 'select',
      default: 'cathover',
      potentialValues: [
        {id: 'hover', name: 'Palette area hover'},
        {id: 'cathover', name: 'Category hover'},
        {id: 'category', name: 'Category click'}
      ],
      dynamic: true
    },
    {
      id: 'speed',
      name: 'Animation speed',
      type: 'select',
      default: 'default',
      potentialValues: [
        {id: 'none', name: 'Instant'},
        {id: 'short', name: 'Quick'},
        {id: 'default', name: 'Default'},
        {id: 'long', name: 'Slow'}
      ],
      dynamic: true
    },
    {id: 'lockLoad', name: 'Open by default', type: 'boolean', default: false}
  ],
  customCssVariables: [
    {name: 'lockDisplay', value: byMode({hover: 'flex', cathover: 'flex', category: 'none'})},
    {
      name: 'duration',
      value: {
        type: 'map',
        source: {type: 'settingValue', settingId: 'speed'},
        options: {none: '0s', short: '0.2s', default: '0.3s', long: '0.5s'}
      }
    }
  ],
  userscripts: [{url: 'userscript.js'}],
  userstyles: [{url: 'userstyle.css'}],
  dynamicDisable: true,
  editorOnly: true
} satisfies AddonManifest;
