/*
 * Declares the two colours, the outline size and the switch between remembering and resetting. The
 * colour defaults equal the ones that the script knows as the editor's own. A size of 0 is
 * allowed; the script raises it to 1 where a line is needed.
 */
import type {AddonManifest} from '../../../../base/addon-settings/manifest';

export default {
  name: 'Customizable default costume editor colors',
  description: 'Change the default colors and outline size used by the costume editor.',
  tags: [],
  settings: [
    {id: 'fill', name: 'Default fill color', type: 'color', default: '#9966FF', dynamic: true},
    {id: 'stroke', name: 'Default outline color', type: 'color', default: '#000000', dynamic: true},
    {id: 'strokeSize', name: 'Default outline size', type: 'integer', default: 4, min: 0, max: 100, dynamic: true},
    {
      id: 'persistence',
      name: 'Use previous color instead of resetting after switching tools',
      type: 'boolean',
      default: true,
      dynamic: true
    }
  ],
  userscripts: [{url: 'userscript.js'}],
  dynamicDisable: true,
  editorOnly: true
} satisfies AddonManifest;
