/*
 * Describes the comment preview addon with its one script and one stylesheet. It has no settings,
 * is meant for the editor and may be turned off while running.
 */
import type {AddonManifest} from '../../../../base/addon-settings/manifest';

export default {
  name: 'Comment Markdown Editor',
  description:
    'Add Markdown editing and preview functions to the annotation boxes, supporting syntax such as headings, bold, italic, code and links. Use the shortcut key Ctrl+M to quickly switch between editing and preview modes.',
  tags: ['new', 'brindlow'],
  userscripts: [{url: 'userscript.js'}],
  userstyles: [{url: 'userstyle.css'}],
  dynamicDisable: true,
  editorOnly: true
} satisfies AddonManifest;
