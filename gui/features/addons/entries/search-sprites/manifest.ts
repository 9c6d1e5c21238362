/*
 * Declares the sprite search for the editor, with a script and a stylesheet; it is not marked as
 * enabled by default.
 */
import type {AddonManifest} from '../../../../base/addon-settings/manifest';

export default {
  name: 'Search box in sprite pane',
  description: 'Adds a search box to the sprite pane to search for sprites by name.',
  tags: [],
  userscripts: [{url: 'userscript.js'}],
  userstyles: [{url: 'search-bar.css'}],
  dynamicDisable: true,
  editorOnly: true
} satisfies AddonManifest;
