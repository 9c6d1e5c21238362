/*
 * Describes the addon that switches the scope of variables. It has no settings of its own, and its
 * single script supplies the check and the menu item.
 */
import type {AddonManifest} from '../../../../base/addon-settings/manifest';

export default {
  name: 'Switch variables between "For all sprites" and "For this sprite only"',
  description:
    'Adds more options when renaming an existing variable or list: allows changing between "For all sprites" and "For this sprite only" and whether variables are stored in the cloud. Also adds a new option when right clicking a variable/list to quickly change its scope.',
  tags: [],
  userscripts: [{url: 'userscript.js'}],
  dynamicDisable: true,
  editorOnly: true
} satisfies AddonManifest;
