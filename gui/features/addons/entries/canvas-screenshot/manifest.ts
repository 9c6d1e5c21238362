/*
 * Describes the screenshot button to the addon settings, which offer a sound address and a switch
 * for the preview.
 */
import type {AddonManifest} from '../../../../base/addon-settings/manifest';

/**
 * The show_notifications switch covers only the preview of a successful copy; the notice about a
 * failure appears regardless.
 */
export default {
  name: 'Canvas Screenshot',
  description:
    'Adds a screenshot button next to the debugger that captures the stage canvas and copies it to clipboard with a customizable sound effect.',
  tags: ['editor', 'Vantelle'],
  settings: [
    {id: 'sound_url', name: 'Sound effect URL', type: 'string', default: '', dynamic: true},
    {id: 'show_notifications', name: 'Enable screenshot notifications', type: 'boolean', default: true, dynamic: true}
  ],
  userscripts: [{url: 'userscript.js'}],
  userstyles: [{url: 'style.css'}],
  enabledByDefault: true,
  editorOnly: true
} satisfies AddonManifest;
