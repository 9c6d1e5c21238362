/*
 * Declares the addon for rearranging custom block inputs. Its one setting is off by default; the
 * script reads it whenever a new part needs a place, so a change counts from the next part on.
 */
import type {AddonManifest} from '../../../../base/addon-settings/manifest';

export default {
  name: 'Rearrangeable custom block inputs',
  description: 'Allows rearranging custom block parameters on the "Make a block" screen.',
  tags: ['recommended'],
  settings: [
    {
      id: 'InsertInputsAfter',
      name: 'Insert new inputs after selected input',
      type: 'boolean',
      default: false,
      dynamic: true
    }
  ],
  userscripts: [{url: 'userscript.js'}],
  userstyles: [{url: 'arrows.css'}],
  enabledByDefault: true,
  dynamicDisable: true,
  editorOnly: true
} satisfies AddonManifest;
