/*
 * Describes a choice between three window styles, with 'vantelle' as the default. The ids of the
 * values are what the script passes on as they are, so renaming one changes the look that is
 * written.
 */
import type {AddonManifest} from '../../../../base/addon-settings/manifest';

export default {
  name: 'Window Theme',
  description: 'Switch between different window styles: Vantelle (default), macOS, or Windows 10.',
  tags: ['theme', 'ui'],
  settings: [
    {
      id: 'window-theme',
      name: 'Window Theme',
      type: 'select',
      default: 'vantelle',
      potentialValues: [
        {id: 'vantelle', name: 'Vantelle (Default)'},
        {id: 'macos', name: 'macOS Style'},
        {id: 'windows10', name: 'Windows 10 Style'}
      ],
      dynamic: true
    }
  ],
  userscripts: [{url: 'userscript.js'}],
  dynamicDisable: true,
  editorOnly: true
} satisfies AddonManifest;
