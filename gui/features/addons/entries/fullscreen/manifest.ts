/*
 * Declares a switch for the browser's full screen mode and a choice for the toolbar, both of which
 * the script reads while it runs. The choices `show`, `hover` and `hide` are the keys of the
 * script's `bars` table, where they become `always`, `hover` and `never`; a new choice needs an
 * entry there as well.
 */
import type {AddonManifest} from '../../../../base/addon-settings/manifest';

export default {
  name: 'Enhanced full screen',
  description:
    "Fixes some undesired effects in the project player's full screen mode, opens it in your browser's full screen mode, and hides the green flag toolbar.",
  tags: ['beta'],
  info: [
    {
      id: 'hideToolbarNotice',
      type: 'notice',
      text: "If you choose to never show the toolbar, remember that you can use the Esc key to exit the project player's full screen mode."
    }
  ],
  settings: [
    {
      id: 'browserFullscreen',
      name: 'Open full screen project player in full screen browser mode',
      type: 'boolean',
      default: true,
      dynamic: true
    },
    {
      id: 'toolbar',
      name: 'Toolbar visibility',
      type: 'select',
      default: 'show',
      potentialValues: [
        {id: 'show', name: 'Always'},
        {id: 'hover', name: 'When hovered'},
        {id: 'hide', name: 'Never'}
      ],
      dynamic: true
    }
  ],
  userscripts: [{url: 'userscript.js'}],
  userstyles: [{url: 'hideOverflow.css'}],
  dynamicDisable: true
} satisfies AddonManifest;
