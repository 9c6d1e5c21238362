import {contentId} from './asset';
import {inflate} from './inflate';

type Bytes = Uint8Array<ArrayBuffer>;

export interface FileJob {
  /** For a file that stands in an archive: its own size. */
  packed?: {size: number; isDeflated: boolean};
  /** Of a picture that is to be decoded. */
  type?: string;
}
/** Without what the file does not give because it is damaged. */
export interface FileAnswer {
  bytes?: Bytes;
  /** The id that the bytes give. */
  contentId?: string;
  image?: ImageBitmap;
}
/** The buffer, in which the file begins, goes back and forth. */
export type Order = FileJob & {id: number; buffer: ArrayBuffer; length: number};
export type Answer = FileAnswer & {id: number; buffer: ArrayBuffer};

let last: Promise<void> = Promise.resolve();

/** Unpacks files and decodes pictures beside the page, one after the other. */
onmessage = ({data}: MessageEvent<Order>): void => {
  const {id, buffer} = data;
  // What is too large for the memory gets no more than an answer, and the next file has its turn.
  last = last.then(() => work(data)).catch(() => postMessage({id, buffer} satisfies Answer, {transfer: [buffer]}));
};

async function work({id, buffer, length, packed, type}: Order): Promise<void> {
  const given = new Uint8Array(buffer, 0, length);
  const answer: Answer = {id, buffer};
  const transfer: Transferable[] = [buffer];
  if (packed) {
    const bytes = packed.isDeflated ? await inflate(given, packed.size) : given.slice();
    if (bytes?.length === packed.size) {
      Object.assign(answer, {bytes, contentId: contentId(bytes)});
      transfer.push(bytes.buffer);
    }
  }
  const file = packed ? answer.bytes : given;
  if (file && type) {
    answer.image = await createImageBitmap(new Blob([file], {type})).catch(() => undefined);
    if (answer.image) transfer.push(answer.image);
  }
  postMessage(answer, {transfer});
}
