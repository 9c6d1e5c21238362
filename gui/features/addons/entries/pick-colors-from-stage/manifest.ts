/*
 * Has no scripts, styles or settings: a switch with a name and description, on by default.
 */
import type {AddonManifest} from '../../../../base/addon-settings/manifest';

export default {
  name: 'Pick colors on stage with eyedropper',
  description: 'Allows the eyedropper in the costume editor to also pick colors from the stage.',
  tags: [],
  enabledByDefault: true,
  dynamicDisable: true,
  editorOnly: true
} satisfies AddonManifest;
