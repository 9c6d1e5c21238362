/*
 * Describes the addon whose script levels a comment as its drag ends. `dynamicDisable` lets
 * switching it off end that work at once.
 */
import type {AddonManifest} from '../../../../base/addon-settings/manifest';

export default {
  name: 'Keep block comment connections straight',
  description:
    'Forces block comments to always be connected to their source block by a horizontal straight line, not at an angle.',
  tags: [],
  userscripts: [{url: 'userscript.js'}],
  dynamicDisable: true,
  editorOnly: true
} satisfies AddonManifest;
