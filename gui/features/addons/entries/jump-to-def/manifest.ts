/*
 * Declares the jump from a custom block to its definition. It is on by default, has no settings,
 * and carries a note whose id is the key for its translation.
 */
import type {AddonManifest} from '../../../../base/addon-settings/manifest';

export default {
  name: 'Jump to custom block definition',
  description:
    "Allows you to jump to a custom block's definition using the middle mouse button or Shift+Click on the block.",
  tags: ['recommended'],
  info: [
    {
      id: 'developer-tools',
      text: 'This addon was previously part of the "developer tools" addon but has moved here.'
    }
  ],
  userscripts: [{url: 'userscript.js'}],
  enabledByDefault: true,
  dynamicDisable: true,
  editorOnly: true
} satisfies AddonManifest;
