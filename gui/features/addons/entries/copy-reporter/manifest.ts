/*
 * Describes the copying of monitor and bubble values to the addon settings, switched on by default
 * and without options.
 */
import type {AddonManifest} from '../../../../base/addon-settings/manifest';

export default {
  name: 'Copy reporter values',
  description:
    'Adds the option to copy values displayed by variable monitors (from the right click context menu) and block reporter balloons.',
  tags: [],
  userscripts: [{url: 'userscript.js'}],
  userstyles: [{url: 'style.css'}],
  enabledByDefault: true,
  dynamicDisable: true,
  editorOnly: true
} satisfies AddonManifest;
