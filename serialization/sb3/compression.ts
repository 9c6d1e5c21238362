import type {Compression} from '../../storage/zip-archive';

export interface CompressionOptions {
  compression: Compression;
  compressionOptions?: {level: number};
}

/** Endings of files that shrink, with the effort that pays for them. Pictures and MP3 sounds are packed already. */
const LEVELS: ReadonlyArray<[ending: string, level: number]> = [
  ['.json', 6],
  ['.svg', 6],
  ['.wav', 1],
  ['.ttf', 6],
  ['.otf', 6],
  ['.bmp', 1],
  ['.txt', 6],
  ['.csv', 6],
  ['.html', 6]
];

export function getSb3CompressionOptions(fileName: string): CompressionOptions {
  const found = LEVELS.find(([ending]) => fileName.endsWith(ending));
  return found ? {compression: 'DEFLATE', compressionOptions: {level: found[1]}} : {compression: 'STORE'};
}
