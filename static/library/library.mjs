// The asset library: what is in it, as the lists that the editor shows and the files that they name.
import {createHash} from 'node:crypto';
import {readFileSync} from 'node:fs';
import {letters} from './letters.mjs';
import {RATE, renderWav, sounds} from './sounds.mjs';

/** name, tags, costume files */
const spriteTable = [
  ['Ann', ['people', 'dance'], ['ann-a', 'ann-b', 'ann-c']],
  ['Apple', ['food'], ['apple']],
  ['Basketball', ['sports'], ['basketball']],
  ['Ben', ['people', 'dance'], ['ben-a', 'ben-b', 'ben-c']],
  ['Bird', ['animals'], ['bird-a', 'bird-b']],
  ['Cake', ['food'], ['cake']],
  ['Clownfish', ['animals'], ['clownfish']],
  ['Crab', ['animals'], ['crab']],
  ['Drum', ['music'], ['drum-a', 'drum-b']],
  ['Football', ['sports'], ['football']],
  ['Ghost', ['fantasy'], ['ghost']],
  ['Glasses', ['fashion'], ['glasses']],
  ['Guitar', ['music'], ['guitar']],
  ['Jellyfish', ['animals'], ['jellyfish']],
  ['Ladybug', ['animals'], ['ladybug-a', 'ladybug-b']],
  ['Piano', ['music'], ['piano']],
  ['Pizza', ['food'], ['pizza']],
  ['Robot', ['fantasy', 'dance'], ['robot-a', 'robot-b', 'robot-c']],
  ['Rocket', ['fantasy'], ['rocket']],
  ['Shell', ['animals'], ['shell']],
  ['Starfish', ['animals'], ['starfish']],
  ['Submarine', ['fantasy'], ['submarine']],
  ['Sun Hat', ['fashion'], ['sun-hat']],
  ['T-Shirt', ['fashion'], ['t-shirt']],
  ['Tennis Racket', ['sports'], ['tennis-racket']],
  ['Treasure Chest', ['fantasy'], ['treasure-chest']],
  ['Turtle', ['animals'], ['turtle']],
  ['Wizard', ['fantasy', 'people'], ['wizard']]
];
/**
 * Name and tags. The file name is derived from the name, in lower case and with its first space
 * made a hyphen: 'Deep Sea' is read from backdrops/deep-sea.svg.
 */
const backdropTable = [
  ['Bedroom', ['indoors']],
  ['Castle', ['fantasy', 'outdoors']],
  ['Concert', ['music', 'indoors']],
  ['Deep Sea', ['underwater']],
  ['Disco', ['music', 'indoors']],
  ['Dots', ['patterns']],
  ['Forest', ['fantasy', 'outdoors']],
  ['Galaxy', ['space']],
  ['Gym', ['sports', 'indoors']],
  ['Meadow', ['outdoors']],
  ['Moon', ['space']],
  ['Playing Field', ['sports', 'outdoors']],
  ['Reef', ['underwater']],
  ['Sea', ['underwater']],
  ['Sheet Music', ['music', 'patterns']],
  ['Ski Slope', ['sports', 'outdoors']],
  ['Sky Islands', ['fantasy', 'outdoors']],
  ['Space', ['space']],
  ['Stripes', ['patterns']]
];

/**
 * Building the lists is also what fills `assets`, so both come from one run. Everything is read
 * and rendered synchronously on each call, and a picture file that is missing makes the call
 * throw.
 */
export function createLibrary() {
  /** File contents by the names that projects know them by. */
  const assets = new Map();
  // Names content by its MD5, so equal content added twice ends up as one entry under one name.
  const add = (content, extension) => {
    const assetId = createHash('md5').update(content).digest('hex');
    assets.set(`${assetId}.${extension}`, Buffer.from(content));
    return assetId;
  };
  /** On the stage a picture is as large as its view box, which therefore has the width and height of the file. */
  const addPicture = (name, svg) => {
    // The back references demand that the view box repeats the two sizes, as in ` width="96"
    // height="100" viewBox="0 0 96 100"`. Other sizes, fractions or another order of attributes
    // give no match, and destructuring null then throws.
    const [, width, height] = / width="(\d+)" height="(\d+)" viewBox="0 0 \1 \2"/.exec(svg);
    const assetId = add(svg, 'svg');
    // The captured sizes are strings, which the division turns into numbers: a width of "96" puts
    // the centre at 48.
    return {assetId, name, bitmapResolution: 1, md5ext: `${assetId}.svg`, dataFormat: 'svg',
      rotationCenterX: width / 2, rotationCenterY: height / 2};
  };
  // Paths are resolved against this module, so the working directory does not matter.
  const read = path => readFileSync(new URL(path, import.meta.url), 'utf8');
  const toItem = (tags, {name, md5ext, bitmapResolution, rotationCenterX, rotationCenterY}) =>
    ({name, tags, md5ext, bitmapResolution, rotationCenterX, rotationCenterY});

  // `_md5` carries the file ending too, which makes it the very key that the sound has in
  // `assets`.
  const soundList = sounds.map(([name, tags, seconds, wave]) => {
    const {wav, count} = renderWav(seconds, wave);
    return {name, tags, _md5: `${add(wav, 'wav')}.wav`, format: '', rate: RATE, sampleCount: count};
  });
  // The first row of `sounds` must stay the pop, because its name is written out here while its
  // data comes from that row. The first 32 characters are the hex digits of the MD5, without
  // `.wav`.
  const [{_md5: md5ext, sampleCount}] = soundList;
  const pop = {assetId: md5ext.slice(0, 32), name: 'pop', dataFormat: 'wav', format: '', rate: RATE, sampleCount,
    md5ext};

  const sprites = [
    ...spriteTable.map(([name, tags, files]) =>
      ({name, tags, costumes: files.map(file => addPicture(file, read(`costumes/${file}.svg`)))})),
    ...letters.map(({letter, svg}) =>
      ({name: `Letter ${letter}`, tags: ['letters'], costumes: [addPicture(`letter ${letter.toLowerCase()}`, svg)]}))
  ];
  // Each key becomes the name of a JSON file in update-lists.mjs, and the test reads it by the
  // same name. Costumes are flattened with the tags of their sprite: Ann gives three items, each
  // tagged people and dance.
  const lists = {
    sprites: sprites.map(({name, tags, costumes}) =>
      ({name, tags, isStage: false, variables: {}, costumes, sounds: [pop], blocks: {}})),
    costumes: sprites.flatMap(({tags, costumes}) => costumes.map(costume => toItem(tags, costume))),
    backdrops: backdropTable.map(([name, tags]) =>
      toItem(tags, addPicture(name, read(`backdrops/${name.toLowerCase().replace(' ', '-')}.svg`)))),
    sounds: soundList
  };
  return {assets, lists};
}
