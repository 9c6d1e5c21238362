import type {AddonManifest, AddonSetting} from '../../../../base/addon-settings/manifest';

const flag = (id: string, name: string, value: boolean): AddonSetting => ({
  id,
  name,
  type: 'boolean',
  default: value,
  dynamic: true
});

export default {
  name: 'Editor comment previews',
  description:
    'Allows you to preview the contents of comments by hovering over collapsed comments and blocks. You can use this to view comments that are off-screen, identify a loop block from the bottom by its preview, fit many long comments in a small space, and more.',
  tags: [],
  settings: [
    flag('hover-view', 'Hover collapsed comments to preview', true),
    flag('hover-view-block', 'Hover blocks to preview attached comments', true),
    flag('hover-view-procedure', 'Hover custom blocks to preview definition comments', true),
    {
      id: 'delay',
      name: 'Delay duration',
      type: 'select',
      default: 'short',
      potentialValues: [
        {id: 'none', name: 'None'},
        {id: 'short', name: 'Short'},
        {id: 'long', name: 'Long'}
      ],
      dynamic: true
    },
    flag('follow-mouse', 'Follow mouse', true),
    flag('reduce-transparency', 'Reduce transparency', false),
    flag('reduce-animation', 'Reduce animation', false)
  ],
  userscripts: [{url: 'userscript.js'}],
  userstyles: [{url: 'userstyle.css'}],
  enabledByDefault: true,
  dynamicDisable: true,
  editorOnly: true
} satisfies AddonManifest;
