/*
 * Declares one switch, `hide`, which the button in the stage header follows. It starts off, so the
 * button is there even without a gamepad.
 */
import type {AddonManifest} from '../../../../base/addon-settings/manifest';

export default {
  name: 'Gamepad support',
  description: 'Interact with projects using a USB or Bluetooth controller/gamepad.',
  tags: [],
  settings: [
    {
      id: 'hide',
      name: 'Hide settings button when no controllers detected',
      type: 'boolean',
      default: false,
      dynamic: true
    }
  ],
  userscripts: [{url: 'userscript.js'}],
  userstyles: [{url: 'style.css'}],
  dynamicDisable: true
} satisfies AddonManifest;
