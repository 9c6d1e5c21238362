/*
 * Declares the addon that shows block counts and sizes: on by default, editor only, with one
 * script and one stylesheet.
 */
import type {AddonManifest} from '../../../../base/addon-settings/manifest';

export default {
  name: 'Project Size Display',
  description:
    'Displays project size, block count, and selected sprite/stage size at the bottom of the sprite selector.',
  tags: ['new'],
  userscripts: [{url: 'userscript.js'}],
  userstyles: [{url: 'userstyle.css'}],
  enabledByDefault: true,
  dynamicDisable: true,
  editorOnly: true
} satisfies AddonManifest;
