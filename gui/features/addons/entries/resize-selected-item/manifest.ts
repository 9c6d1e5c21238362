/*
 * Declares the addon that sets size, position and direction of a selection by number; `style.css`
 * is the name under which the script's resources hold the panel style.
 */
import type {AddonManifest} from '../../../../base/addon-settings/manifest';

export default {
  name: 'Resize selected item',
  description:
    'Adds a button to the costume editor that sets the exact size, position and direction of what is selected.',
  tags: ['recommended', 'new'],
  userscripts: [{url: 'userscript.js'}],
  userstyles: [{url: 'style.css'}],
  enabledByDefault: true,
  dynamicDisable: true,
  editorOnly: true
} satisfies AddonManifest;
