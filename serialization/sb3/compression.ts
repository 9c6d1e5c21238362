import type {Compression} from '../../storage/zip-archive';

/** Endings of files that shrink. Pictures and MP3 sounds are packed already. */
const SHRINKING = ['.json', '.svg', '.wav', '.ttf', '.otf', '.bmp', '.txt', '.csv', '.html'];

export function getSb3Compression(fileName: string): Compression {
  return SHRINKING.some(ending => fileName.endsWith(ending)) ? 'DEFLATE' : 'STORE';
}
