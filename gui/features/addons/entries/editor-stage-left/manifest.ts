/*
 * Declares one script and one style sheet under the names that `resources` exports. The id
 * `reverseOrder` is also part of a key in the Chinese texts.
 */
import type {AddonManifest} from '../../../../base/addon-settings/manifest';

export default {
  name: 'Display stage on left side',
  description: 'Moves the stage to the left side of the editor, like in Scratch 2.0.',
  tags: ['theme'],
  info: [
    {
      id: 'reverseOrder',
      text: 'To move the buttons above the stage as well, enable the "Reverse order of project controls" addon.'
    }
  ],
  userscripts: [{url: 'fix-share-the-love.js'}],
  userstyles: [{url: 'stageleft.css'}],
  dynamicDisable: true
} satisfies AddonManifest;
