import type {AddonManifest} from '../../../../base/addon-settings/manifest';

export default {
  name: 'Colored context menus',
  description: 'Makes the menu of a block, opened by a right click, the color of that block.',
  tags: ['theme'],
  userscripts: [{url: 'userscript.js'}],
  userstyles: [{url: 'userscript.css'}],
  dynamicDisable: true,
  editorOnly: true
} satisfies AddonManifest;
