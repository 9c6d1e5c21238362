// The sample project of the Clock extension.
import {TextReader, Uint8ArrayReader, Uint8ArrayWriter, ZipWriter} from '@zip.js/zip.js';

/**
 * Has to match a format the Clock's time method knows; this one includes the seconds.
 */
const FORM = '13:05:09';

/**
 * Fills in the fields a block needs; those in more come last and override the defaults.
 */
const block = (opcode, more) =>
  ({opcode, next: null, parent: null, inputs: {}, fields: {}, shadow: false, topLevel: false, ...more});

/**
 * Builds a project file in which a submarine keeps saying the time. The lists must contain Sea and
 * Submarine, and assets must map each used md5ext to its bytes.
 */
export async function createSeaClock({assets, lists}) {
  // Tags set to undefined are left out by JSON.stringify, so they don't reach project.json.
  const sea = {...lists.backdrops.find(item => item.name === 'Sea'), tags: undefined};
  const submarine = {...lists.sprites.find(item => item.name === 'Submarine'), tags: undefined};
  const stage = {
    isStage: true, name: 'Stage', variables: {}, lists: {}, broadcasts: {}, blocks: {}, comments: {}, currentCostume: 0,
    costumes: [{...sea, assetId: sea.md5ext.slice(0, 32), dataFormat: 'svg'}], sounds: [], volume: 100, layerOrder: 0,
    tempo: 60, videoTransparency: 50, videoState: 'on', textToSpeechLanguage: null
  };
  // The blocks refer to one another by key: next, parent and the inputs must agree, or the script
  // falls apart. Costumes and sounds come from the library item.
  const diver = {
    ...submarine, lists: {}, broadcasts: {}, comments: {}, currentCostume: 0, volume: 100, layerOrder: 1, visible: true,
    x: -40, y: 10, size: 140, direction: 90, draggable: false, rotationStyle: 'all around',
    blocks: {
      flag: block('event_whenflagclicked', {next: 'forever', topLevel: true, x: 40, y: 40}),
      forever: block('control_forever', {parent: 'flag', inputs: {SUBSTACK: [2, 'say']}}),
      say: block('looks_say', {parent: 'forever', inputs: {MESSAGE: [3, 'time', [10, '']]}}),
      time: block('oveltclock_time', {parent: 'say', inputs: {FORM: [1, 'form']}}),
      form: block('oveltclock_menu_forms', {parent: 'time', fields: {forms: [FORM, null]}, shadow: true})
    }
  };
  // The extension id is also the prefix of the opcodes above and the key of its address, so all
  // three must stay the same.
  const project = {
    targets: [stage, diver], monitors: [], extensions: ['oveltclock'],
    extensionURLs: {oveltclock: 'https://ov-extensions.ovelt.invalid/clock.js'},
    meta: {semver: '3.0.0', vm: '0.2.0', agent: ''}
  };

  // The fixed date and the omitted extended timestamps keep the time of the run out of the
  // archive.
  const zip = new ZipWriter(new Uint8ArrayWriter(),
    {lastModDate: new Date(2026, 0, 1), useWebWorkers: false, extendedTimestamp: false});
  await zip.add('project.json', new TextReader(JSON.stringify(project)));
  for (const asset of [...stage.costumes, ...diver.costumes, ...diver.sounds]) {
    await zip.add(asset.md5ext, new Uint8ArrayReader(assets.get(asset.md5ext)));
  }
  return Buffer.from(await zip.close());
}
