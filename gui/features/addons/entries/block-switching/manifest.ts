/*
 * Declares the addon and its settings, most of them switches that are on by default. The ids from
 * motion to extension are also the names of the groups of related blocks, and the script uses a
 * group's name to read its switch, so both must agree. The remaining ids are read by name.
 */
import type {AddonManifest, AddonSetting} from '../../../../base/addon-settings/manifest';

/**
 * Marked as dynamic because the script reads these settings anew each time it builds a menu.
 */
const flag = (id: string, name: string): AddonSetting => ({id, name, type: 'boolean', default: true, dynamic: true});

export default {
  name: 'Block switching',
  description: 'Right click on a block to switch it to a related block.',
  tags: ['recommended'],
  settings: [
    flag('motion', 'Motion blocks'),
    flag('looks', 'Looks blocks'),
    flag('sound', 'Sound blocks'),
    flag('event', 'Event blocks'),
    flag('control', 'Control blocks'),
    flag('operator', 'Operator blocks'),
    flag('sensing', 'Sensing blocks'),
    flag('data', 'Data blocks'),
    flag('extension', 'Extension blocks'),
    flag('kq', 'Addon blocks'),
    flag('customargs', 'Custom block parameters'),
    {
      id: 'customargsmode',
      name: 'Shown custom block parameters options',
      type: 'select',
      default: 'defOnly',
      potentialValues: [
        {id: 'defOnly', name: 'Parameters in own custom block'},
        {id: 'all', name: 'Parameters in all custom blocks in sprite'}
      ],
      dynamic: true,
      if: {settings: {customargs: true}}
    },
    flag('noop', 'Show option to change block to self')
  ],
  userscripts: [{url: 'userscript.js'}],
  enabledByDefault: true,
  dynamicDisable: true,
  editorOnly: true
} satisfies AddonManifest;
