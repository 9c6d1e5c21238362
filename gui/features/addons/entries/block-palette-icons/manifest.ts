/*
 * Declares an addon that consists of a style sheet alone, with no script, for the editor only.
 */
import type {AddonManifest} from '../../../../base/addon-settings/manifest';

export default {
  name: 'Block palette category icons',
  description: 'Adds icons inside the colored circles that identify block categories.',
  tags: ['theme'],
  userstyles: [{url: 'userstyle.css'}],
  dynamicDisable: true,
  editorOnly: true
} satisfies AddonManifest;
