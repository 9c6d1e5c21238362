/*
 * Describes the hex code box to the addon settings; it has no settings of its own.
 */
import type {AddonManifest} from '../../../../base/addon-settings/manifest';

export default {
  name: 'Hex color picker',
  description: 'Adds hex code inputs to color pickers.',
  tags: ['recommended'],
  userscripts: [{url: 'userscript.js'}],
  userstyles: [{url: 'style.css'}],
  enabledByDefault: true,
  dynamicDisable: true,
  editorOnly: true
} satisfies AddonManifest;
