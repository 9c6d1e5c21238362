/*
 * Describes the two-column category menu to the addon settings; it offers no options.
 */
import type {AddonManifest} from '../../../../base/addon-settings/manifest';

export default {
  name: 'Two-column category menu',
  description: 'Splits the block category menu into two columns and moves it to the top of the block palette.',
  tags: ['theme'],
  userscripts: [{url: 'userscript.js'}],
  userstyles: [{url: 'style.css'}],
  dynamicDisable: true,
  editorOnly: true
} satisfies AddonManifest;
