import {bytesOfDataUrl} from '../common/data-url';
import backdropSvg from '../static/default-assets/backdrop.svg?raw';
import bitmapUri from '../static/default-assets/bitmap.png?inline';
import birdSvg from '../static/library/costumes/bird-a.svg?raw';
import flappingBirdSvg from '../static/library/costumes/bird-b.svg?raw';
import blankSvg from '../static/default-assets/blank.svg?raw';
import popUri from '../static/default-assets/pop.wav?inline';
import soundUri from '../static/default-assets/sound.wav?inline';
import vectorSvg from '../static/default-assets/vector.svg?raw';

type Bytes = Uint8Array<ArrayBuffer>;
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
    bitmap: bytesOfDataUrl(bitmapUri),
    sound: bytesOfDataUrl(soundUri),
    vector: fromText(vectorSvg),
    blank: fromText(blankSvg),
    backdrop: fromText(backdropSvg),
    birds: [fromText(birdSvg), fromText(flappingBirdSvg)],
    pop: bytesOfDataUrl(popUri)
  });
}
