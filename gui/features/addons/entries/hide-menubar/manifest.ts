/*
 * Declares the hiding menu bar, for the editor only. It has no settings, as the lock is a button
 * in the bar itself.
 */
import type {AddonManifest} from '../../../../base/addon-settings/manifest';

export default {
  name: 'Hide Toolbar',
  description:
    'The toolbar will hidden and can automatically appear when you hover nearby. You may also choose to lock it in place for persistent display.',
  tags: ['theme', 'quenbyeditor'],
  userscripts: [{url: 'userscript.js'}],
  userstyles: [{url: 'style.css'}],
  editorOnly: true
} satisfies AddonManifest;
