/*
 * Declares the addon with a single script and no settings, for the editor only.
 */
import type {AddonManifest} from '../../../../base/addon-settings/manifest';

export default {
  name: 'Save blocks as image',
  description: 'Right click the code area to export blocks as SVG/PNG images.',
  tags: [],
  userscripts: [{url: 'userscript.js'}],
  dynamicDisable: true,
  editorOnly: true
} satisfies AddonManifest;
