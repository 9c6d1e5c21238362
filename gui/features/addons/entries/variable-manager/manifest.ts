/*
 * Describes an editor addon that is on by default and may be turned off while running; it lists no
 * scripts, styles or settings.
 */
import type {AddonManifest} from '../../../../base/addon-settings/manifest';

export default {
  name: 'Variable manager',
  description:
    'Enhanced variable and list manager with improved accessibility, modern UI design, better search capabilities, responsive positioning, and optimized performance for managing project variables.',
  tags: ['editor', 'recommended'],
  enabledByDefault: true,
  dynamicDisable: true,
  editorOnly: true
} satisfies AddonManifest;
