import type {AddonManifest} from '../../../../base/addon-settings/manifest';

export default {
  name: 'Always show number pad',
  description:
    "Show Scratch's virtual number pad when editing number fields in blocks on all devices, instead of only touchscreen devices.",
  tags: [],
  info: [
    {
      id: 'numpad',
      type: 'notice',
      text: 'A number pad will show when editing number inputs from blocks such as "move () steps".'
    }
  ],
  userscripts: [{url: 'userscript.js'}],
  dynamicDisable: true,
  editorOnly: true
} satisfies AddonManifest;
