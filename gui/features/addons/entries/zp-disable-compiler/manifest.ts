/*
 * Describes an addon with one script. Without `dynamicDisable`, switching it off leaves the
 * running addon as it is.
 */
import type {AddonManifest} from '../../../../base/addon-settings/manifest';

export default {
  name: 'Disable compiler in editor',
  description: 'Disables the compiler in the editor. You can switch it on again in the settings.',
  tags: ['danger'],
  userscripts: [{url: 'userscript.js'}],
  editorOnly: true
} satisfies AddonManifest;
