/*
 * Declares the inspector as an addon for the editor that is on by default and has no settings.
 */
import type {AddonManifest} from '../../../../base/addon-settings/manifest';

export default {
  name: 'Dev Inspector',
  description:
    'Right-click a block to inspect it: identity, connections, inputs, stack outline, running threads, and editable block/project JSON.',
  tags: ['developer', 'Vantelle'],
  userscripts: [{url: 'userscript.js'}],
  enabledByDefault: true,
  editorOnly: true
} satisfies AddonManifest;
