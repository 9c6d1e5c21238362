import {md5} from 'js-md5';
import type {TakeTurns} from '../../common/turns';

/** More than this at once would be felt. */
const PIECE = 2 ** 20;

/** The id under which projects keep a file: the MD5 of its bytes. */
export async function contentId(data: Uint8Array, pause: TakeTurns): Promise<string> {
  const hash = md5.create();
  for (let at = 0; at < data.length; at += PIECE) {
    hash.update(data.subarray(at, at + PIECE));
    await pause();
  }
  return hash.hex();
}
