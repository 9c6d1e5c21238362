/*
 * Declares the recorder button as a recommended addon without settings, not limited to the editor
 * by editorOnly.
 */
import type {AddonManifest} from '../../../../base/addon-settings/manifest';

export default {
  name: 'Project video recorder',
  description: "Adds a button to the menu bar that records the project's stage as a video.",
  tags: ['recommended'],
  userscripts: [{url: 'userscript.js'}],
  dynamicDisable: true
} satisfies AddonManifest;
