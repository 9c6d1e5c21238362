/*
 * Declares the frame rate display: on by default, editor only, with a script and a stylesheet but
 * no settings.
 */
import type {AddonManifest} from '../../../../base/addon-settings/manifest';

export default {
  name: 'Show FPS',
  description: 'Display the current FPS (frames per second) above the stage.',
  tags: ['recommended', 'quenbyeditor'],
  userscripts: [{url: 'userscript.js'}],
  userstyles: [{url: 'style.css'}],
  enabledByDefault: true,
  dynamicDisable: true,
  editorOnly: true
} satisfies AddonManifest;
