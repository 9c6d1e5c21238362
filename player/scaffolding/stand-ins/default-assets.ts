import {base64ToUint8Array} from '../../../common/base64';
import bitmapUri from '../../../static/default-assets/bitmap.png?inline';
import blankSvg from '../../../static/default-assets/blank.svg?raw';
import vectorSvg from '../../../static/default-assets/vector.svg?raw';
import {encodeWav} from '../../../vm/operations/wav';

/** As long as the editor's, whose file is as large as a tenth of the player. */
const silence = (): Uint8Array => encodeWav(new AudioBuffer({length: 7.3 * 11025, sampleRate: 11025}));

/** What stands in for missing files. Players have no new projects. */
export const defaultAssets = () => ({
  bitmap: base64ToUint8Array(bitmapUri.slice(bitmapUri.indexOf(',') + 1)),
  sound: silence(),
  vector: new TextEncoder().encode(vectorSvg),
  blank: new TextEncoder().encode(blankSvg)
});
