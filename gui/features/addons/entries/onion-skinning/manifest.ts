/*
 * Declares the starting values of onion skinning. None of the settings is marked dynamic: the
 * script reads them once when it runs, and from then on the panel has its own copy. The addon is
 * on by default but its setting 'default' is off, so the button is there while no skins show.
 */
import type {AddonManifest} from '../../../../base/addon-settings/manifest';

/**
 * With opacity 25 and step 10 the nearest costume shows at 25 percent, the second at 15, the third
 * at 5 and a fourth not at all.
 */
export default {
  name: 'Onion skinning',
  description:
    'Shows transparent overlays of previous or next costumes when editing a costume. Controlled by buttons under the costume editor by the zoom buttons.',
  tags: ['recommended'],
  settings: [
    {id: 'default', name: 'Enable by default', type: 'boolean', default: false},
    {id: 'previous', name: 'Default previous costumes', type: 'integer', default: 1, min: 0, max: 100},
    {id: 'next', name: 'Default next costumes', type: 'integer', default: 0, min: 0, max: 100},
    {id: 'opacity', name: 'Opacity (%)', type: 'integer', default: 25, min: 0, max: 100},
    {id: 'opacityStep', name: 'Opacity Step (%)', type: 'integer', default: 10, min: 0, max: 100},
    {
      id: 'layering',
      name: 'Default layering',
      type: 'select',
      default: 'front',
      potentialValues: [
        {id: 'front', name: 'Front'},
        {id: 'behind', name: 'Behind'}
      ]
    },
    {
      id: 'mode',
      name: 'Default mode',
      type: 'select',
      default: 'merge',
      potentialValues: [
        {id: 'merge', name: 'Merge images'},
        {id: 'tint', name: 'Color tint'}
      ]
    },
    {id: 'beforeTint', name: 'Previous costume tint', type: 'color', default: '#FF0000'},
    {id: 'afterTint', name: 'Next costume tint', type: 'color', default: '#0000FF'}
  ],
  userscripts: [{url: 'userscript.js'}],
  userstyles: [{url: 'style.css'}],
  enabledByDefault: true,
  dynamicDisable: true,
  editorOnly: true
} satisfies AddonManifest;
