/*
 * Declares three switches for the variables category, all dynamic, as is disabling the addon; the
 * script answers both by renewing the palette. Lists get a category of their own by default, while
 * the other two switches start off.
 */
import type {AddonManifest} from '../../../../base/addon-settings/manifest';

export default {
  name: 'Data category tweaks',
  description: 'Gives lists a category of their own, and arranges variables and their blocks as you like.',
  tags: ['recommended'],
  settings: [
    {id: 'separateListCategory', name: 'Separate List Category', type: 'boolean', default: true, dynamic: true},
    {
      id: 'separateLocalVariables',
      name: 'Separate Sprite-only Variables',
      type: 'boolean',
      default: false,
      dynamic: true
    },
    {
      id: 'moveReportersDown',
      name: 'Move data blocks above variables list',
      type: 'boolean',
      default: false,
      dynamic: true
    }
  ],
  userscripts: [{url: 'userscript.js'}],
  dynamicDisable: true,
  editorOnly: true
} satisfies AddonManifest;
