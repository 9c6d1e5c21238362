/*
 * Describes the calculator to the addon settings: its name, its two switches and the script and
 * style it loads.
 */
import type {AddonManifest} from '../../../../base/addon-settings/manifest';

/**
 * The setting ids are read by name in the addon's code and also form part of the translation keys,
 * so renaming one means changing all three.
 */
export default {
  name: 'Calculator',
  description:
    'Adds a floating calculator window that you can use for quick math calculations while working on your projects. Features basic arithmetic operations, memory functions, and a clean, modern interface.',
  tags: ['recommended', 'new', 'Vantelle'],
  settings: [
    {id: 'show_button', name: 'Show calculator button in menu', type: 'boolean', default: true, dynamic: true},
    {id: 'remember_position', name: 'Remember window position', type: 'boolean', default: true, dynamic: true}
  ],
  userscripts: [{url: 'userscript.js'}],
  userstyles: [{url: 'style.css'}],
  editorOnly: true
} satisfies AddonManifest;
