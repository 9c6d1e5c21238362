/*
 * Builds a select for each kind of round button. The id of a setting is the kind by which the
 * script looks up the choice.
 */
import type {AddonManifest, AddonSetting} from '../../../../base/addon-settings/manifest';

/**
 * `own` is the option that differs: paint for pictures, record for sounds. An id that has no place
 * in the script, as library, leads to the first entry.
 */
const choice = (id: string, name: string, own: {id: string; name: string}, initial: string): AddonSetting => ({
  id,
  name,
  type: 'select',
  default: initial,
  potentialValues: [
    {id: 'library', name: 'Library'},
    own,
    {id: 'surprise', name: 'Surprise'},
    {id: 'upload', name: 'Upload'}
  ],
  dynamic: true
});
/**
 * Shared by three settings.
 */
const paint = {id: 'paint', name: 'Paint'};

export default {
  name: 'Paint costume by default',
  description:
    'Changes what the round buttons for new sprites, costumes, backdrops and sounds do when they are clicked.',
  tags: ['recommended'],
  settings: [
    choice('sprite', 'Add sprite', paint, 'paint'),
    choice('costume', 'Add costume', paint, 'paint'),
    choice('backdrop', 'Add backdrop', paint, 'paint'),
    choice('sound', 'Add sound', {id: 'record', name: 'Record'}, 'library')
  ],
  userscripts: [{url: 'userscript.js'}],
  dynamicDisable: true,
  editorOnly: true
} satisfies AddonManifest;
