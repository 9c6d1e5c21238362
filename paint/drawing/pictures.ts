import {uint8ArrayToBase64} from '../../common/base64';
import {encodePng} from '../../costume-image/encode-png';
import {copyPicture} from './canvas';
import {paintLog} from '../log';
import type {Picture} from './saved-item';

const addresses = new WeakMap<Picture, string>();
const encoding = new WeakMap<Picture, Promise<string>>();

/** The picture as a data URL, if that is known without encoding it. */
export const knownAddress = (picture: Picture): string | undefined =>
  'src' in picture && picture.src.startsWith('data:') ? picture.src : addresses.get(picture);

/** The picture as a data URL, encoded once and beside the page. */
export async function findAddress(picture: Picture): Promise<string> {
  const known = knownAddress(picture);
  if (known) return known;
  const running = encoding.get(picture) ?? encode(picture);
  encoding.set(picture, running);
  const address = await running;
  addresses.set(picture, address);
  return address;
}

async function encode(picture: Picture): Promise<string> {
  try {
    return `data:image/png;base64,${uint8ArrayToBase64(await encodePng(picture))}`;
  } catch (error) {
    // Slower, but no edit may be lost.
    paintLog.warn('A picture is encoded by the page itself:', error);
    return copyPicture(picture, picture.width, picture.height).toDataURL();
  }
}
