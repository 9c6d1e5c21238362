/*
 * Describes an addon that names no scripts or styles here, so starting a `RunningAddon` for it
 * would run nothing.
 */
import type {AddonManifest} from '../../../../base/addon-settings/manifest';

export default {
  name: 'Disable cloud variables',
  description:
    'Disable cloud variables by default.You can still re-enable them using the Edit > Enable cloud variables menu.',
  tags: ['danger'],
  unsupported: true
} satisfies AddonManifest;
