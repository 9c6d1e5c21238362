import type {Answer, FileAnswer, FileJob, Order} from './file-worker';

/** The page has other threads too, and the browser wants some of the machine. */
const MOST_WORKERS = 3;
const LIFETIME = 2000;
/** In bytes: most files of projects are smaller. */
const BUFFER = 2 ** 17;
const MOST_BUFFERS = 64;

interface FileWorker {
  worker: Worker;
  jobs: Map<number, (answer: FileAnswer) => void>;
  /** What goes to it at the end of this turn, together. */
  orders: Order[];
}

let started: Promise<FileWorker[]> | null = null;
let lastId = 0;
let end: ReturnType<typeof setTimeout> | undefined;
/** They serve again and again: new memory takes longer than copying into it. */
let buffers: ArrayBuffer[] = [];

/** Then a single file is worth the way, too. */
export const areWorkersThere = (): boolean => started !== null;

/**
 * Work on one of very many files, which adds up to seconds in which the page would stand still. The answer is empty when
 * it could not be done here.
 */
export async function workBeside(file: Uint8Array, job: FileJob): Promise<FileAnswer> {
  clearTimeout(end);
  const workers = await (started ??= start());
  if (!workers.length) return {};
  const {worker, jobs, orders} = workers.reduce((a, b) => (b.jobs.size < a.jobs.size ? b : a));
  const id = ++lastId;
  const {length} = file;
  const buffer = (length <= BUFFER && buffers.pop()) || new ArrayBuffer(Math.max(length, BUFFER));
  new Uint8Array(buffer).set(file);
  // An answer may have come while the workers started.
  clearTimeout(end);
  const answer = await new Promise<FileAnswer>(resolve => {
    jobs.set(id, resolve);
    if (orders.push({...job, id, buffer, length}) > 1) return;
    queueMicrotask(() => {
      const sent = orders.splice(0);
      worker.postMessage(
        sent,
        sent.map(order => order.buffer)
      );
    });
  });
  clearTimeout(end);
  if (workers.every(one => !one.jobs.size)) end = setTimeout(stop, LIFETIME, workers);
  return answer;
}

async function start(): Promise<FileWorker[]> {
  try {
    const {default: Worker} = await import('./file-worker?worker&inline');
    const count = Math.min(MOST_WORKERS, Math.max(1, navigator.hardwareConcurrency - 1));
    return Array.from({length: count}, () => watch(new Worker()));
  } catch {
    return [];
  }
}

function stop(workers: readonly FileWorker[]): void {
  for (const {worker} of workers) worker.terminate();
  started = null;
  buffers = [];
}

function watch(worker: Worker): FileWorker {
  const jobs: FileWorker['jobs'] = new Map();
  worker.onmessage = ({data: answers}: MessageEvent<Answer[]>) => {
    for (const {id, buffer, ...answer} of answers) {
      if (buffer.byteLength === BUFFER && buffers.length < MOST_BUFFERS) buffers.push(buffer);
      const resolve = jobs.get(id);
      jobs.delete(id);
      resolve?.(answer);
    }
  };
  worker.onerror = () => {
    started = Promise.resolve([]);
    for (const resolve of jobs.values()) resolve({});
    jobs.clear();
  };
  return {worker, jobs, orders: []};
}
