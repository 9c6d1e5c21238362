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

/** Files that go back together: for small ones, a message takes longer than the work. */
const MOST_TOGETHER = 8;

let last: Promise<void> = Promise.resolve();
let open = 0;
let answers: Answer[] = [];

/** Unpacks files and decodes pictures beside the page, one after the other. */
onmessage = ({data: orders}: MessageEvent<Order[]>): void => {
  open += orders.length;
  for (const order of orders) {
    last = last
      .then(() => work(order))
      // What is too large for the memory gets no more than an answer, and the next file has its turn.
      .catch((): FileAnswer => ({}))
      .then(answer => give({...answer, id: order.id, buffer: order.buffer}));
  }
};

async function work({buffer, length, packed, type}: Order): Promise<FileAnswer> {
  const given = new Uint8Array(buffer, 0, length);
  const answer: FileAnswer = {};
  if (packed) {
    const bytes = packed.isDeflated ? await inflate(given, packed.size) : given.slice();
    if (bytes?.length === packed.size) Object.assign(answer, {bytes, contentId: contentId(bytes)});
  }
  const file = packed ? answer.bytes : given;
  if (file && type) answer.image = await createImageBitmap(new Blob([file], {type})).catch(() => undefined);
  return answer;
}

function give(answer: Answer): void {
  answers.push(answer);
  if (--open && answers.length < MOST_TOGETHER) return;
  const transfer = answers.flatMap(({buffer, bytes, image}) => [buffer, bytes?.buffer, image]);
  postMessage(answers, {transfer: transfer.filter(one => one !== undefined)});
  answers = [];
}
