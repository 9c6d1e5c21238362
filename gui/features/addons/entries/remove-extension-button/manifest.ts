/*
 * Declares a theme addon that hides the extension button with one script and without a stylesheet.
 */
import type {AddonManifest} from '../../../../base/addon-settings/manifest';

export default {
  name: 'Hide extension button',
  description: 'Removes the button that adds extensions below the block palette.',
  tags: ['theme', 'Vantelle'],
  userscripts: [{url: 'userscript.js'}],
  dynamicDisable: true
} satisfies AddonManifest;
