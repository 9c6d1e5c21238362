/*
 * Names the script and the style sheet of the sprite folders; both urls are keys of the addon's
 * resources.
 */
import type {AddonManifest} from '../../../../base/addon-settings/manifest';

export default {
  name: 'Sprite File List View',
  description: 'Shows the sprites as a list of files with folders. Names with "//" tell which folder a sprite is in.',
  tags: ['editor', 'sprites', 'Vantelle'],
  userscripts: [{url: 'userscript.js'}],
  userstyles: [{url: 'style.css'}]
} satisfies AddonManifest;
