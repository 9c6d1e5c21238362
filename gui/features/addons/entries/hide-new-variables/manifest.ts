/*
 * Declares an editor addon with a single script and neither settings nor styles.
 */
import type {AddonManifest} from '../../../../base/addon-settings/manifest';

export default {
  name: 'Hide new variables',
  description: 'Does not show new variables and lists on the stage.',
  tags: [],
  userscripts: [{url: 'userscript.js'}],
  dynamicDisable: true,
  editorOnly: true
} satisfies AddonManifest;
