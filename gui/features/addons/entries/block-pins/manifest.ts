/*
 * Declares the addon with one setting, marked as not dynamic because the script reads it once, at
 * its start. The script has no way to take its hooks back, and dynamicDisable is not declared.
 */
import type {AddonManifest} from '../../../../base/addon-settings/manifest';

export default {
  name: 'Block Pinning',
  description: 'Pin your favourite Blocks to the top of the Toolbox.',
  tags: ['editor', 'new'],
  info: [
    {
      id: 'checkbox-notice',
      type: 'notice',
      text: 'Warning: Expect pinned Blocks with Checkboxes to behave weirdly when checked.'
    }
  ],
  settings: [
    {
      id: 'autoLoadExts',
      name: 'Automatically load Extensions from pinned Blocks',
      type: 'boolean',
      default: true,
      dynamic: false
    }
  ],
  userscripts: [{url: 'userscript.js'}],
  editorOnly: true
} satisfies AddonManifest;
