/*
 * Describes the slider addon, its default level and the choice to keep the slider in view. The
 * sheet hover.css has a condition: it belongs to the addon while 'always' is false.
 */
import type {AddonManifest} from '../../../../base/addon-settings/manifest';

export default {
  name: 'Project volume slider',
  description: 'Adds a volume slider next to the green flag controls.',
  tags: ['recommended'],
  settings: [
    {id: 'defVol', name: 'Default volume', type: 'integer', default: 100, min: 0, max: 100},
    {id: 'always', name: 'Always show slider', type: 'boolean', default: false}
  ],
  userscripts: [{url: 'userscript.js'}],
  userstyles: [{url: 'userstyle.css'}, {url: 'hover.css', if: {settings: {always: false}}}],
  dynamicDisable: true
} satisfies AddonManifest;
