/*
 * Describes the block shape addon to the addon settings, with three sizes in percent and
 * ready-made combinations of them.
 */
import type {AddonManifest} from '../../../../base/addon-settings/manifest';

/**
 * The three numbers stand for padding, corners and notch, in that order. So [70, 150, 75] gives a
 * paddingSize of 70, a cornerSize of 150 and a notchSize of 75; swapping two of them would still
 * compile.
 */
const preset = (id: string, name: string, description: string, sizes: [number, number, number]) => {
  const [paddingSize, cornerSize, notchSize] = sizes;
  return {id, name, description, values: {paddingSize, cornerSize, notchSize}};
};

/**
 * Presets have to stay within the limits of the settings: corners and notches may go down to 0, as
 * the flat ones do, but padding only to 50.
 */
export default {
  name: 'Customizable block shape',
  description: 'Adjust the padding, corner radius, and notch height of blocks.',
  tags: ['theme'],
  info: [
    {
      id: 'paddingWarning',
      type: 'notice',
      text: 'Decreasing the padding size is only visible to you, so when your projects are viewed by other users, your scripts may overlap.'
    }
  ],
  settings: [
    {
      id: 'paddingSize',
      name: 'Padding size (50-200%)',
      type: 'integer',
      default: 100,
      min: 50,
      max: 200,
      dynamic: true
    },
    {id: 'cornerSize', name: 'Corner size (0-300%)', type: 'integer', default: 100, min: 0, max: 300, dynamic: true},
    {id: 'notchSize', name: 'Notch height (0-150%)', type: 'integer', default: 100, min: 0, max: 150, dynamic: true}
  ],
  presets: [
    preset('default3', '3.0 Blocks', 'The regular appearance of Scratch 3.0 blocks', [100, 100, 100]),
    preset('default2', '2.0 Blocks', 'An appearance similar to Scratch 2.0 blocks', [70, 150, 75]),
    preset('flat3', '3.0 Flat', 'Scratch 3.0 blocks with notches and corners removed', [100, 0, 0]),
    preset('flat2', '2.0 Flat', 'Scratch 2.0 blocks with notches and corners removed', [70, 0, 0])
  ],
  userscripts: [{url: 'userscript.js'}],
  dynamicDisable: true,
  editorOnly: true
} satisfies AddonManifest;
