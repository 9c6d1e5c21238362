/*
 * Declares the snapping addon with one whole-number setting, at least 1, and three presets for it.
 * The default of 40 equals the spacing that the script puts back when it ends.
 */
import type {AddonManifest} from '../../../../base/addon-settings/manifest';

export default {
  name: 'Snap scripts to grid',
  description: 'Drag a script to automatically align its position to the code area dots.',
  tags: [],
  settings: [{id: 'grid', name: 'Grid size (px)', type: 'integer', default: 40, min: 1, dynamic: true}],
  presets: [
    {id: 'whole-block', name: 'Whole-block', values: {grid: 48}},
    {id: 'half-block', name: 'Half-block', values: {grid: 24}},
    {id: 'default', name: 'Default', values: {grid: 40}}
  ],
  userscripts: [{url: 'userscript.js'}],
  dynamicDisable: true,
  editorOnly: true
} satisfies AddonManifest;
