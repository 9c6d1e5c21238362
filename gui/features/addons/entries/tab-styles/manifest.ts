/*
 * Describes the choice of tab styles and its two settings. The script reads them by the ids
 * 'tab_style' and 'looks', so these must agree with it.
 */
import type {AddonManifest} from '../../../../base/addon-settings/manifest';

/**
 * The ids of the choices are handed on as values, not just shown. The script swaps the first tab
 * style's id for another name, so a new id here must also be known where the looks are applied.
 */
export default {
  name: 'Tab Styles',
  description: 'Change the appearance of the editor tabs to look like other mods.',
  tags: ['theme', 'editor', 'Vantelle'],
  settings: [
    {
      id: 'tab_style',
      name: 'Tab style',
      type: 'select',
      default: 'ovelt',
      potentialValues: [
        {id: 'ovelt', name: 'Ovelt'},
        {id: 'zepharion', name: 'Zepharion'},
        {id: 'velloran', name: 'Velloran'}
      ],
      dynamic: true
    },
    {
      id: 'looks',
      name: 'Looks',
      type: 'select',
      default: 'default',
      potentialValues: [
        {id: 'default', name: 'Default'},
        {id: 'icon-only', name: 'Icon Only'},
        {id: 'text-only', name: 'Text Only'}
      ],
      dynamic: true
    }
  ],
  userscripts: [{url: 'userscript.js'}],
  dynamicDisable: true,
  editorOnly: true
} satisfies AddonManifest;
