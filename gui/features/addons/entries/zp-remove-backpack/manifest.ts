/*
 * Describes an addon with one script, which `dynamicDisable` lets the user switch off while it
 * runs.
 */
import type {AddonManifest} from '../../../../base/addon-settings/manifest';

export default {
  name: 'Hide backpack',
  description: 'Removes the backpack feature from the editor.',
  tags: ['danger'],
  userscripts: [{url: 'userscript.js'}],
  dynamicDisable: true
} satisfies AddonManifest;
