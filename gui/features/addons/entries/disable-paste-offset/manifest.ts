import type {AddonManifest} from '../../../../base/addon-settings/manifest';

export default {
  name: 'Do not shift pasted items',
  description: 'Paste copied items at their original position instead of shifted slightly in the costume editor.',
  tags: [],
  info: [
    {
      id: 'vanilla',
      type: 'notice',
      text: 'This behavior can also be achieved without this addon by Alt+Clicking the item.'
    }
  ],
  userscripts: [{url: 'userscript.js'}],
  dynamicDisable: true,
  editorOnly: true
} satisfies AddonManifest;
