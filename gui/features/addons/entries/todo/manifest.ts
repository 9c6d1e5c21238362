/*
 * Describes the to-do addon, on by default, with one script and one style sheet from its
 * resources.
 */
import type {AddonManifest} from '../../../../base/addon-settings/manifest';

export default {
  name: 'To-Do',
  description: 'Record your project to-do!',
  tags: ['new', 'recommended', 'quenbyeditor'],
  userscripts: [{url: 'userscript.js'}],
  userstyles: [{url: 'userstyle.css'}],
  enabledByDefault: true,
  editorOnly: true
} satisfies AddonManifest;
