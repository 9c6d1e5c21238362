/*
 * Describes the two settings of the striping: which way the second shade goes and how strongly.
 * The script reads neither of them. The direction becomes a CSS variable, 1 for lighter and -1 for
 * darker, so a new value of 'shade' needs an entry in that map too.
 */
import type {AddonManifest} from '../../../../base/addon-settings/manifest';

export default {
  name: 'Alternating nested block colors',
  description: 'Makes blocks of the same category that lie inside each other alternate between two shades.',
  tags: [],
  settings: [
    {
      id: 'shade',
      name: 'Shade',
      type: 'select',
      default: 'lighter',
      potentialValues: [
        {id: 'lighter', name: 'Lighter'},
        {id: 'darker', name: 'Darker'}
      ],
      dynamic: true
    },
    {id: 'intensity', name: 'Intensity (0-100%)', type: 'integer', default: 20, min: 0, max: 100, dynamic: true}
  ],
  customCssVariables: [
    {
      name: 'shadeNumber',
      value: {type: 'map', source: {type: 'settingValue', settingId: 'shade'}, options: {lighter: '1', darker: '-1'}}
    }
  ],
  userscripts: [{url: 'userscript.js'}],
  userstyles: [{url: 'userstyle.css'}],
  dynamicDisable: true,
  editorOnly: true
} satisfies AddonManifest;
