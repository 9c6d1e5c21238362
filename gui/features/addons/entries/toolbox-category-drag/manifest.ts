/*
 * Describes the addon for dragging categories, on by default. It cannot be switched off on the
 * fly, as dynamicDisable is false, and its notice warns of trouble beside the two-column menu.
 */
import type {AddonManifest} from '../../../../base/addon-settings/manifest';

export default {
  name: 'Draggable Categories in Block Palette',
  description: 'Hold a category of the block palette and drag it to another place. The order is saved in the project.',
  tags: ['editor', 'recommended'],
  info: [
    {
      id: 'draggable-incompatibility',
      type: 'notice',
      text: 'This addon is currently somewhat buggy when enabled alongside the "Two-column category menu" addon.'
    }
  ],
  userscripts: [{url: 'userscript.js'}],
  userstyles: [{url: 'userstyle.css'}],
  enabledByDefault: true,
  dynamicDisable: false,
  editorOnly: true
} satisfies AddonManifest;
