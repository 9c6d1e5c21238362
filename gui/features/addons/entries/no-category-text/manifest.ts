/*
 * No script is listed: a stylesheet does the work, under the same key as in the addon's resources.
 * Both sizes are whole percentages, and the ranges written in their names have to agree with min
 * and max.
 */
import type {AddonManifest} from '../../../../base/addon-settings/manifest';

export default {
  name: 'Hide category text and expand icons',
  description: 'Shows the block categories by their icons alone, in the size that you like.',
  tags: ['theme', 'toolbox', 'Vantelle'],
  settings: [
    {
      id: 'iconSpacing',
      name: 'Icon spacing (10-200%)',
      type: 'integer',
      default: 50,
      min: 10,
      max: 200,
      dynamic: true
    },
    {id: 'iconScale', name: 'Icon scale (50-300%)', type: 'integer', default: 100, min: 50, max: 300, dynamic: true}
  ],
  userstyles: [{url: 'style.css'}],
  dynamicDisable: true,
  editorOnly: true
} satisfies AddonManifest;
