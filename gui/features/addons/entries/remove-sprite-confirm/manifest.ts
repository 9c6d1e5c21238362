import type {AddonManifest} from '../../../../base/addon-settings/manifest';

export default {
  name: 'Sprite deletion confirmation',
  description: "Asks if you're sure when deleting a sprite inside a project.",
  tags: ['recommended'],
  info: [
    {
      id: 'restoretip',
      text: 'Tip: If you accidentally delete a sprite, costume, or sound, you can undo the deletion by clicking Edit in the menu bar then Restore.'
    }
  ],
  userscripts: [{url: 'userscript.js'}],
  dynamicDisable: true,
  editorOnly: true
} satisfies AddonManifest;
