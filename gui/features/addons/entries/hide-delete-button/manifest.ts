/*
 * Declares an addon without settings or style sheet: its one script does the work, and it is
 * marked dynamicDisable.
 */
import type {AddonManifest} from '../../../../base/addon-settings/manifest';

export default {
  name: 'Hide delete button',
  description:
    'Hides delete button (trash can icon) from sprites, costumes and sounds. They can still be deleted using the right click context menu.',
  tags: [],
  userscripts: [{url: 'userscript.js'}],
  dynamicDisable: true
} satisfies AddonManifest;
