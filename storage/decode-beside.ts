import type {AssetRecord} from '../project/records';
import type {ImageAnswer, ImageJob} from './image-worker';

const LIFETIME = 2000;

const jobs = new Map<number, (image?: ImageBitmap) => void>();
let worker: Promise<Worker | null> | null = null;
let lastId = 0;
let end: ReturnType<typeof setTimeout> | undefined;

/**
 * Decodes a picture in a worker: each one asks the browser's other processes and waits for their answers, which adds up
 * to seconds in which the page stands still. Undefined when it could not be decoded there.
 */
export async function decodeBeside({data, assetType}: AssetRecord): Promise<ImageBitmap | undefined> {
  clearTimeout(end);
  const started = await (worker ??= start());
  if (!started) return undefined;
  const id = ++lastId;
  const image = await new Promise<ImageBitmap | undefined>(resolve => {
    jobs.set(id, resolve);
    const bytes = data.slice();
    started.postMessage({id, bytes, type: assetType.contentType} satisfies ImageJob, [bytes.buffer]);
  });
  clearTimeout(end);
  if (!jobs.size) {
    end = setTimeout(() => {
      started.terminate();
      worker = null;
    }, LIFETIME);
  }
  return image;
}

async function start(): Promise<Worker | null> {
  try {
    const {default: ImageWorker} = await import('./image-worker?worker&inline');
    const started = new ImageWorker();
    started.onmessage = ({data: {id, image}}: MessageEvent<ImageAnswer>) => {
      const resolve = jobs.get(id);
      jobs.delete(id);
      resolve?.(image);
    };
    started.onerror = () => {
      worker = Promise.resolve(null);
      for (const resolve of jobs.values()) resolve();
      jobs.clear();
    };
    return started;
  } catch {
    return null;
  }
}
