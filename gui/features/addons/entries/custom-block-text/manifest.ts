/*
 * Describes the block text addon to the addon settings: size, weight and shadow.
 */
import type {AddonManifest} from '../../../../base/addon-settings/manifest';

/**
 * The shadow setting needs no script, since it only decides whether shadow.css applies. Size and
 * weight are read by the script.
 */
export default {
  name: 'Customizable block text style',
  description: 'Change the size and boldness of the text in blocks, or put a shadow under it.',
  tags: ['theme'],
  settings: [
    {id: 'size', name: 'Text size (%)', type: 'integer', default: 100, min: 75, max: 200, dynamic: true},
    {id: 'bold', name: 'Bold text', type: 'boolean', default: false, dynamic: true},
    {id: 'shadow', name: 'Shadow under text', type: 'boolean', default: false, dynamic: true}
  ],
  userscripts: [{url: 'userscript.js'}],
  userstyles: [{url: 'shadow.css', if: {settings: {shadow: true}}}],
  dynamicDisable: true,
  editorOnly: true
} satisfies AddonManifest;
