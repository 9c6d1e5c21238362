import {md5} from 'js-md5';
import type {TakeTurns} from '../../common/turns';

/** More than this at once would be felt. */
const PIECE = 2 ** 20;

/** A project that is built again and again has the same media each time. */
const known = new WeakMap<Uint8Array, string>();

/** The id under which projects keep a file: the MD5 of its bytes, which never change. */
export async function contentId(data: Uint8Array, pause: TakeTurns): Promise<string> {
  const before = known.get(data);
  if (before) return before;
  const hash = md5.create();
  for (let at = 0; at < data.length; at += PIECE) {
    hash.update(data.subarray(at, at + PIECE));
    await pause();
  }
  const id = hash.hex();
  known.set(data, id);
  return id;
}
