/*
 * Off by default, as enabledByDefault is left out. The url has to equal the key in the addon's
 * resources.
 */
import type {AddonManifest} from '../../../../base/addon-settings/manifest';

export default {
  name: 'Do not automatically space overlapping scripts',
  description: 'Allows scripts to be moved and modified without causing overlapping scripts to move around.',
  tags: [],
  userscripts: [{url: 'userscript.js'}],
  dynamicDisable: true,
  editorOnly: true
} satisfies AddonManifest;
