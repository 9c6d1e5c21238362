import type {AddonManifest} from '../../../../base/addon-settings/manifest';

export default {
  name: 'Extra key options',
  description:
    'Adds more keys to the "key () pressed?" and "when () key pressed" block dropdowns, such as enter, dot, comma, and more. These keys will work even for users who do not have this addon.',
  tags: [],
  info: [
    {
      id: 'experimentalKeysWarn',
      text: 'The "experimental keys" include equals, slash, semicolon and more. They may not work on all operating systems or keyboard layouts.'
    },
    {
      id: 'shiftKeysWarn',
      text: 'The "Shift keys" include keys which typically require the Shift key and a number key, like hashtag, exclamation mark and more. These keys only work with the "when () key pressed" block and do not work on all operating systems or keyboard layouts.'
    },
    {
      id: 'zpKeysWarn',
      type: 'warning',
      text: 'The "Zepharion keys" will only work in Zepharion, not in Scratch.'
    }
  ],
  settings: [
    {id: 'experimentalKeys', name: 'Show experimental keys', type: 'boolean', default: false, dynamic: true},
    {id: 'shiftKeys', name: 'Show Shift keys', type: 'boolean', default: false, dynamic: true},
    {id: 'zpKeys', name: 'Show Zepharion keys', type: 'boolean', default: false, dynamic: true}
  ],
  userscripts: [{url: 'userscript.js'}],
  dynamicDisable: true,
  editorOnly: true
} satisfies AddonManifest;
