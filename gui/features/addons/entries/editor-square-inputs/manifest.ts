/*
 * Declares three switches whose ids are the keys of the script's `types` table, so an id renamed
 * here must be renamed there too. Only the one for numbers starts switched off.
 */
import type {AddonManifest} from '../../../../base/addon-settings/manifest';

export default {
  name: 'Square block inputs',
  description: 'Makes text and color inputs in blocks rectangular, and number inputs too if you like.',
  tags: ['theme'],
  settings: [
    {id: 'text', name: 'Text inputs', type: 'boolean', default: true, dynamic: true},
    {id: 'color', name: 'Color inputs', type: 'boolean', default: true, dynamic: true},
    {id: 'number', name: 'Number inputs', type: 'boolean', default: false, dynamic: true}
  ],
  userscripts: [{url: 'userscript.js'}],
  dynamicDisable: true,
  editorOnly: true
} satisfies AddonManifest;
