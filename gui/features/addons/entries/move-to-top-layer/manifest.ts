/*
 * Declares the Shift+Click shortcut for sprite tiles, an editor addon without settings or styles.
 */
import type {AddonManifest} from '../../../../base/addon-settings/manifest';

export default {
  name: 'Move sprite to front layer',
  description: 'Shift+Click a sprite in the sprite pane to move it to the front layer of the stage.',
  tags: [],
  userscripts: [{url: 'userscript.js'}],
  dynamicDisable: true,
  editorOnly: true
} satisfies AddonManifest;
