/*
 * Declares the starting options of snapping. The ids from pageCenter to boxEdgeMids have to be the
 * names in `switches`, as the script reads a setting for each of those. Only the guide color is
 * marked dynamic, and the script does read it anew for every guide.
 */
import type {AddonManifest, AddonSetting} from '../../../../base/addon-settings/manifest';

const choice = (id: string, name: string, isOn: boolean): AddonSetting => ({id, name, type: 'boolean', default: isOn});

/**
 * By default the selection box snaps by its centre alone, since boxCorners and boxEdgeMids are
 * off. The limits of the threshold, 4 and 100, are also those of the number row in the panel.
 */
export default {
  name: 'Costume editor snapping',
  description: 'Snap objects in the costume editor to bounding boxes and vector nodes.',
  tags: [],
  settings: [
    choice('enable-default', 'Enable by default', true),
    {
      id: 'guide-color',
      name: 'Snapping guide color',
      type: 'color',
      default: '#ff0000',
      allowTransparency: true,
      dynamic: true
    },
    choice('pageCenter', 'Snap to page center', true),
    choice('pageAxes', 'Snap to page x and y axes', true),
    choice('pageEdges', 'Snap to page edges', true),
    choice('pageCorners', 'Snap to page corners', false),
    choice('objectEdges', 'Snap to object edges', true),
    choice('objectCenters', 'Snap to object centers', true),
    choice('objectMidlines', 'Snap to object midlines', true),
    choice('objectCorners', 'Snap to object corners', false),
    choice('boxCenter', 'Snap from selection box center', true),
    choice('boxCorners', 'Snap from selection box corners', false),
    choice('boxEdgeMids', 'Snap from selection box edge midpoints', false),
    {id: 'threshold', name: 'Snapping distance', type: 'positive_integer', default: 10, min: 4, max: 100}
  ],
  userscripts: [{url: 'userscript.js'}],
  userstyles: [{url: 'userstyle.css'}],
  dynamicDisable: true
} satisfies AddonManifest;
