/*
 * Declares the addon that numbers green flag blocks: a choice of two badge shapes and two colors,
 * with one script and one style sheet. The three settings are marked dynamic and the addon
 * dynamicDisable. The ids are keys shared with the translations, so renaming one here means
 * renaming it there.
 */
import type {AddonManifest} from '../../../../base/addon-settings/manifest';

export default {
  name: 'Green flag execution order',
  description:
    'Shows numbered badges next to green flag blocks indicating the order they will be executed when the green flag is clicked. Numbers are based on the actual execution order: Stage scripts run last, followed by sprites in reverse layer order.',
  tags: ['editor'],
  settings: [
    {
      id: 'badge_style',
      name: 'Badge style',
      type: 'select',
      default: 'circle',
      potentialValues: [
        {id: 'circle', name: 'Circular badge'},
        {id: 'square', name: 'Square badge'}
      ],
      dynamic: true
    },
    {id: 'badge_color', name: 'Badge color', type: 'color', default: '#4CAF50', dynamic: true},
    {id: 'text_color', name: 'Text color', type: 'color', default: '#FFFFFF', dynamic: true}
  ],
  userscripts: [{url: 'userscript.js'}],
  userstyles: [{url: 'style.css'}],
  dynamicDisable: true,
  editorOnly: true
} satisfies AddonManifest;
