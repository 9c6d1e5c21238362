/*
 * Lists neither scripts nor styles, so the entry is a switch with a description and a note on the
 * Mac keys, on by default and for the editor.
 */
import type {AddonManifest} from '../../../../base/addon-settings/manifest';

export default {
  name: 'Skewing in costume editor',
  description:
    'Hold Ctrl while scaling an object on its sides to skew it. Hold Alt while skewing an object to skew it from its center.',
  tags: [],
  info: [
    {
      id: 'useCmdOnMac',
      text: 'On macOS, use the Command key instead of the Control key and the Option key instead of the Alt key.'
    }
  ],
  enabledByDefault: true,
  dynamicDisable: true,
  editorOnly: true
} satisfies AddonManifest;
