/*
 * Declares the mouse position display: one script, one style sheet, no settings, for the editor
 * only.
 */
import type {AddonManifest} from '../../../../base/addon-settings/manifest';

export default {
  name: 'Mouse position display',
  description: 'Displays your mouse x/y position above the stage in the editor.',
  tags: ['recommended'],
  userscripts: [{url: 'userscript.js'}],
  userstyles: [{url: 'style.css'}],
  dynamicDisable: true,
  editorOnly: true
} satisfies AddonManifest;
