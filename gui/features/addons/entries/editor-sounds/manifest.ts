/*
 * Declares one script and no settings; its url is the key under which `resources` exports it.
 */
import type {AddonManifest} from '../../../../base/addon-settings/manifest';

export default {
  name: 'Editor sound effects',
  description: 'Plays sound effects when you connect or delete blocks.',
  tags: [],
  userscripts: [{url: 'userscript.js'}],
  dynamicDisable: true,
  editorOnly: true
} satisfies AddonManifest;
