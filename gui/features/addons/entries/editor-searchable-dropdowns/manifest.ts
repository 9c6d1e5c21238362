/*
 * Declares an addon that starts switched on, with one script and one style sheet, named as in the
 * exported `resources`.
 */
import type {AddonManifest} from '../../../../base/addon-settings/manifest';

export default {
  name: 'Block dropdown search',
  description: 'Allows you to search the options in block dropdowns.',
  tags: ['recommended'],
  userscripts: [{url: 'userscript.js'}],
  userstyles: [{url: 'userscript.css'}],
  enabledByDefault: true,
  dynamicDisable: true,
  editorOnly: true
} satisfies AddonManifest;
