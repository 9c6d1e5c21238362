import {bytesOfDataUrl} from '../../../common/data-url';
import {joinBytes} from '../../../common/join-bytes';
import {wavHeader} from '../../../common/wav-header';
import bitmapUri from '../../../static/default-assets/bitmap.png?inline';
import blankSvg from '../../../static/default-assets/blank.svg?raw';
import vectorSvg from '../../../static/default-assets/vector.svg?raw';

const RATE = 11025;
const SECONDS = 7.3;

/** As long as the editor's, whose file is as large as a tenth of the player. */
function silence(): Uint8Array<ArrayBuffer> {
  const samples = new Uint8Array(Math.round(RATE * SECONDS) * 2);
  return joinBytes([wavHeader(samples.length, RATE), samples]);
}

/** What stands in for missing files. Players have no new projects. */
export const defaultAssets = () => ({
  bitmap: bytesOfDataUrl(bitmapUri),
  sound: silence(),
  vector: new TextEncoder().encode(vectorSvg),
  blank: new TextEncoder().encode(blankSvg)
});
