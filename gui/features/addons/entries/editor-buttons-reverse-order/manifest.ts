import type {AddonManifest} from '../../../../base/addon-settings/manifest';

export default {
  name: 'Reverse order of project controls',
  description:
    'Moves the green flag and stop buttons to the right and the full screen button to the left, like in Scratch 2.0.',
  tags: ['theme'],
  userstyles: [{url: 'userstyle.css'}],
  dynamicDisable: true
} satisfies AddonManifest;
