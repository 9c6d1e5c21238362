import type {AddonManifest, AddonSetting, SettingType} from '../../../../base/addon-settings/manifest';

const amounts = [
  {id: 'none', name: 'None'},
  {id: 'hundredth', name: '0.01'},
  {id: 'tenth', name: '0.1'},
  {id: 'one', name: '1'},
  {id: 'ten', name: '10'}
];
/** Chosen from a list, or typed. */
const amount = (id: string, name: string, chosen: string, typed: string): AddonSetting[] => [
  {
    id,
    name,
    type: 'select',
    default: chosen,
    potentialValues: amounts,
    dynamic: true,
    if: {settings: {useCustom: false}}
  },
  {
    id: `${id}Custom`,
    name,
    type: 'untranslated' satisfies SettingType,
    default: typed,
    max: 8,
    dynamic: true,
    if: {settings: {useCustom: true}}
  }
];

export default {
  name: 'Arrow key incrementation in editor',
  description:
    'Use the up and down arrow keys to increase or decrease number values in numeric input fields such as those in blocks or the sprite properties area.',
  tags: ['recommended'],
  settings: [
    ...amount('regular', 'Change on regular key press', 'one', '1'),
    ...amount('shift', 'Change on Shift+Key', 'ten', '10'),
    ...amount('alt', 'Change on Alt+Key', 'tenth', '0.1'),
    {id: 'useCustom', name: 'Use custom values', type: 'boolean', default: false, dynamic: true}
  ],
  userscripts: [{url: 'userscript.js'}],
  dynamicDisable: true,
  editorOnly: true
} satisfies AddonManifest;
