/*
 * Declares the addon as on by default, for the editor only and open to being disabled dynamically.
 * The script's url is the key under which the addon's code exports its function.
 */
import type {AddonManifest} from '../../../../base/addon-settings/manifest';

export default {
  name: 'Bitmap images copying',
  description:
    'Allows you to copy a bitmap image from the costume editor into the system clipboard, so that you can paste it in other websites or software.',
  tags: [],
  info: [
    {
      id: 'norightclick',
      type: 'notice',
      text: '"Right click → copy" is not supported. You must press Ctrl+C while a bitmap image is selected.'
    }
  ],
  userscripts: [{url: 'userscript.js'}],
  enabledByDefault: true,
  dynamicDisable: true,
  editorOnly: true
} satisfies AddonManifest;
