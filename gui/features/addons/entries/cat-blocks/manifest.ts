/*
 * Describes the cat-shaped hat blocks to the addon settings, with one switch for eyes that follow
 * the pointer.
 */
import type {AddonManifest} from '../../../../base/addon-settings/manifest';

/**
 * Unlike many settings of other addons, watch is not marked dynamic: the script reads it once,
 * when it starts.
 */
export default {
  name: 'Cat blocks',
  description: "Brings back editor cat hat blocks that were first introduced for April Fools' Day 2020.",
  tags: ['theme'],
  info: [
    {
      id: 'watch',
      type: 'notice',
      text: 'The "watch mouse cursor" setting may impact performance when the editor is open.'
    }
  ],
  settings: [{id: 'watch', name: 'Watch mouse cursor', type: 'boolean', default: false}],
  userscripts: [{url: 'userscript.js'}],
  editorOnly: true
} satisfies AddonManifest;
