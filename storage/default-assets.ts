import {base64ToUint8Array} from '../common/base64';
import backdropSvg from '../static/default-assets/backdrop.svg?raw';
import bitmapUri from '../static/default-assets/bitmap.png?inline';
import birdSvg from '../static/library/costumes/bird-a.svg?raw';
import flappingBirdSvg from '../static/library/costumes/bird-b.svg?raw';
import blankSvg from '../static/default-assets/blank.svg?raw';
import popUri from '../static/default-assets/pop.wav?inline';
import soundUri from '../static/default-assets/sound.wav?inline';
import vectorSvg from '../static/default-assets/vector.svg?raw';

/** Ids that stand in countless projects; the files behind them are our own. */
export const BLANK_SVG_ID = 'cd21514d0531fdffb22204e0ec5ed84a';
export const BACKDROP_ID = 'ce8dae5f384bea489a445f4e960c02f5';

/** Of the files that keep the id of their content: computing it would take a good part of each start. */
export const defaultIds = {
  bitmap: '34a206330126e7bf57f50bc29dcaa363',
  sound: '5c44a0af459c0d43aecb140c6bd0742c',
  vector: '63a7f039073fe1509c65a273c85eaa95',
  birds: ['34b9ec126056437a133e5e5ac27b900b', 'ab264c93d6e2535263d329a14be18630'],
  pop: 'ebec776fc2324536674a40f07a578d88'
};

type Bytes = Uint8Array<ArrayBuffer>;
const fromDataUri = (uri: string): Bytes => base64ToUint8Array(uri.slice(uri.indexOf(',') + 1));
const fromText = (text: string): Bytes => new TextEncoder().encode(text);

interface DefaultAssets {
  bitmap: Bytes;
  sound: Bytes;
  vector: Bytes;
  blank: Bytes;
  /** Of a new project. */
  backdrop: Bytes;
  birds: Bytes[];
  pop: Bytes;
}
let assets: DefaultAssets | undefined;

/** What stands in for missing and damaged files, and what a new project is made of. Every store shares the same bytes. */
export function defaultAssets(): DefaultAssets {
  return (assets ??= {
    bitmap: fromDataUri(bitmapUri),
    sound: fromDataUri(soundUri),
    vector: fromText(vectorSvg),
    blank: fromText(blankSvg),
    backdrop: fromText(backdropSvg),
    birds: [fromText(birdSvg), fromText(flappingBirdSvg)],
    pop: fromDataUri(popUri)
  });
}
