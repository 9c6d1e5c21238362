/*
 * Describes the background addon and its notice on performance. The names of the script and the
 * style must match the keys of `resources` in `addon.tsx`.
 */
import type {AddonManifest} from '../../../../base/addon-settings/manifest';

export default {
  name: 'Background',
  description: 'Make your editor look brand new.',
  tags: ['quenbyeditor'],
  info: [
    {
      id: 'reducePerformance',
      type: 'notice',
      text: "This may reduce performance, and will override Ovelt's original wallpaper settings."
    }
  ],
  userscripts: [{url: 'userscript.js'}],
  userstyles: [{url: 'style.css'}]
} satisfies AddonManifest;
