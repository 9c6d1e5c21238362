/**
 * Encodes pictures as PNG in one worker that all calls share and the first call starts. A call
 * files its promise's callbacks under a fresh number, and the worker's answer finds them by it. An
 * uncaught error there rejects all waiting calls and drops the worker, so the next call starts
 * another.
 */
type Bytes = Uint8Array<ArrayBuffer>;

let worker: Promise<Worker> | undefined;
let last = 0;
const waiting = new Map<number, {resolve(bytes: Bytes): void; reject(error: Error): void}>();

/** The picture as a PNG file. It is taken as it is now and encoded beside the page, which goes on meanwhile. */
export async function encodePng(picture: ImageBitmapSource): Promise<Bytes> {
  const [bitmap, encoder] = await Promise.all([createImageBitmap(picture), (worker ??= startWorker())]);
  const id = ++last;
  return new Promise((resolve, reject) => {
    waiting.set(id, {resolve, reject});
    // Transferred, not copied, so the bitmap is unusable here afterwards.
    encoder.postMessage({id, bitmap}, [bitmap]);
  });
}

async function startWorker(): Promise<Worker> {
  const {default: EncodingWorker} = await import('./encode-png-worker?worker&inline');
  const encoder = new EncodingWorker();
  encoder.onmessage = ({data}: MessageEvent<{id: number; bytes?: Bytes; error?: string}>) => {
    const {id, bytes, error} = data;
    if (bytes) waiting.get(id)?.resolve(bytes);
    else waiting.get(id)?.reject(new Error(error));
    waiting.delete(id);
  };
  encoder.onerror = ({message}) => {
    for (const {reject} of waiting.values()) reject(new Error(message || 'The encoder has stopped'));
    waiting.clear();
    worker = undefined;
  };
  return encoder;
}
