/*
 * Declares the merging of two palette categories, for the editor only and without settings or
 * styles.
 */
import type {AddonManifest} from '../../../../base/addon-settings/manifest';

export default {
  name: 'Merge Strings into Operators',
  description: 'Places String blocks in the Operators category.',
  tags: ['toolbox', 'Vantelle'],
  userscripts: [{url: 'userscript.js'}],
  dynamicDisable: true,
  editorOnly: true
} satisfies AddonManifest;
