/*
 * Declares a theme addon that consists of one script and is not restricted to the editor.
 */
import type {AddonManifest} from '../../../../base/addon-settings/manifest';

export default {
  name: 'Remove curved stage border',
  description: 'Removes the curved border around the stage, allowing you to see the corners.',
  tags: ['theme'],
  userscripts: [{url: 'userscript.js'}],
  dynamicDisable: true
} satisfies AddonManifest;
