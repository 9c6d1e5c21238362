/*
 * Declares the addon that adds a rename entry to broadcast dropdowns; it is on by default and has
 * no settings.
 */
import type {AddonManifest} from '../../../../base/addon-settings/manifest';

export default {
  name: 'Rename broadcasts',
  description: "Adds an option to rename broadcast messages in the broadcast blocks' dropdowns.",
  tags: [],
  userscripts: [{url: 'userscript.js'}],
  enabledByDefault: true,
  dynamicDisable: true,
  editorOnly: true
} satisfies AddonManifest;
