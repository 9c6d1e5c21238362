/*
 * Describes the addon to the settings: its display name, tags and script, with the addon switched
 * on unless the user decides otherwise.
 */
import type {AddonManifest} from '../../../../base/addon-settings/manifest';

export default {
  name: 'Simple Project Analyzer',
  description:
    'Analyses your Scratch project and shows detailed statistics including Dr.Scratch scoring, block distribution and more.',
  tags: ['recommended', 'quenbyeditor'],
  userscripts: [{url: 'userscript.js'}],
  enabledByDefault: true,
  dynamicDisable: true,
  editorOnly: true
} satisfies AddonManifest;
