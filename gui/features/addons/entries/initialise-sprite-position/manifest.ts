/*
 * Declares the coordinates for new sprites and two choices about which sprites they apply to. The
 * limits of 240 and 180 either way span the usual 480 by 360 stage, with 0, 0 at its center. The
 * script tests for 'custom' and 'keep' by name; 'randomize' needs no code there, as it means
 * leaving the copy alone.
 */
import type {AddonManifest} from '../../../../base/addon-settings/manifest';

export default {
  name: 'Customizable new sprite position',
  description: 'Change where newly created sprites are placed on the stage.',
  tags: [],
  settings: [
    {id: 'x', name: 'X position', type: 'integer', default: 0, min: -240, max: 240, dynamic: true},
    {id: 'y', name: 'Y position', type: 'integer', default: 0, min: -180, max: 180, dynamic: true},
    {
      id: 'library',
      name: 'Place sprites from library at random position',
      type: 'boolean',
      default: false,
      dynamic: true
    },
    {
      id: 'duplicate',
      name: 'Position for duplicated sprites',
      type: 'select',
      default: 'randomize',
      potentialValues: [
        {id: 'custom', name: 'Specified x/y position'},
        {id: 'keep', name: 'Same as original sprite'},
        {id: 'randomize', name: 'Random'}
      ],
      dynamic: true
    }
  ],
  userscripts: [{url: 'userscript.js'}],
  dynamicDisable: true,
  editorOnly: true
} satisfies AddonManifest;
