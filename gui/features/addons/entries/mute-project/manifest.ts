/*
 * Describes an addon that is on by default and, not being marked editorOnly, is meant for the
 * player as well.
 */
import type {AddonManifest} from '../../../../base/addon-settings/manifest';

export default {
  name: 'Muted project player mode',
  description: 'Ctrl+Click the green flag to mute/unmute the project.',
  tags: ['recommended'],
  info: [{id: 'macOS', text: 'On macOS, use the Cmd key instead of the Ctrl key.'}],
  userscripts: [{url: 'userscript.js'}],
  enabledByDefault: true,
  dynamicDisable: true
} satisfies AddonManifest;
