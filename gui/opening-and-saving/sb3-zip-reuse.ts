import {EventEmitter} from '../../common/event-emitter';
import {zipFiles, type ArchiveForm, type ArchiveStream} from '../../vm/vm/files';
import {joinBytes} from './join-bytes';
import type {PackAnswer, PackJob} from './sb3-zip-reuse-worker';
import type {VM} from '../lib/vm';

type Bytes = Uint8Array<ArrayBuffer>;
type Take = (piece: Uint8Array) => void;

const convert = {
  uint8array: (bytes: Bytes) => bytes,
  arraybuffer: (bytes: Bytes) => bytes.buffer,
  blob: (bytes: Bytes) => new Blob([bytes], {type: 'application/x.scratch.sb3'})
};
const installed = new WeakSet<VM>();

/**
 * Saved projects are packed beside the page, by a worker that keeps the last archive, so that the next save packs only
 * what is new. Every save holds the project as it was when it was asked for, however long those before it take.
 */
export function installSb3ZipReuse(vm: VM): void {
  if (installed.has(vm)) return;
  installed.add(vm);
  const loadProject = vm.loadProject.bind(vm);
  const saveProjectSb3 = vm.saveProjectSb3.bind(vm);
  let worker: Worker | null = null;
  let loads = 0;
  let saves = 0;
  let last: Promise<unknown> = Promise.resolve();

  const forget = (): void => {
    worker?.terminate();
    worker = null;
  };

  const save = (take: Take, options?: object): Promise<void> => {
    const project = new TextEncoder().encode(vm.toJSON(null, options));
    const assets = vm.serializeAssets();
    const contents = new Map(assets.map(({fileName, fileContent}) => [fileName, fileContent]));
    const load = loads;
    saves++;
    const saving = last.then(async () => {
      let hasBegun = false;
      try {
        worker ??= await startWorker();
        await pack(worker, project, contents, piece => {
          hasBegun = true;
          take(piece);
        });
      } catch (error) {
        forget();
        if (hasBegun) throw error;
        take(await zipFiles([{fileName: 'project.json', fileContent: project}, ...assets], 'uint8array'));
      } finally {
        saves--;
        // Of a project that was replaced meanwhile nothing is kept.
        if (load !== loads) forget();
      }
    });
    last = saving.catch(() => {});
    return saving;
  };

  vm.loadProject = (...args) => {
    loads++;
    if (!saves) forget();
    return loadProject(...args);
  };
  vm.saveProjectSb3 = async (form: ArchiveForm = 'blob', options) => {
    if (form === 'base64') return saveProjectSb3(form, options);
    const pieces: Uint8Array[] = [];
    await save(piece => void pieces.push(piece), options);
    return convert[form](joinBytes(pieces));
  };
  vm.saveProjectSb3Stream = (_form, options) =>
    new PieceStream(take => save(take, options)) as EventEmitter as ArchiveStream;
}

async function startWorker(): Promise<Worker> {
  const {default: PackWorker} = await import('./sb3-zip-reuse-worker?worker&inline');
  return new PackWorker();
}

function pack(worker: Worker, project: Bytes, assets: ReadonlyMap<string, Uint8Array>, take: Take): Promise<void> {
  return new Promise((resolve, reject) => {
    worker.onerror = reject;
    worker.onmessage = ({data}: MessageEvent<PackAnswer>) => {
      if (data === 'done') {
        resolve();
      } else if ('piece' in data) {
        take(data.piece);
      } else if ('need' in data) {
        const copy = assets.get(data.need)!.slice();
        worker.postMessage(copy, [copy.buffer]);
      } else {
        reject(new Error(data.error));
      }
    };
    worker.postMessage({project, names: [...assets.keys()]} satisfies PackJob);
  });
}

/** "data" with each piece while it flows, then "end", or "error". */
class PieceStream extends EventEmitter {
  readonly #waiting: Uint8Array[] = [];
  #isFlowing = false;
  #isWhole = false;

  constructor(make: (take: Take) => Promise<void>) {
    super();
    make(piece => {
      this.#waiting.push(piece);
      this.#flow();
    }).then(() => {
      this.#isWhole = true;
      this.#flow();
    }, error => this.emit('error', error));
  }

  resume(): this {
    this.#isFlowing = true;
    queueMicrotask(() => this.#flow());
    return this;
  }

  pause(): this {
    this.#isFlowing = false;
    return this;
  }

  #flow(): void {
    while (this.#isFlowing && this.#waiting.length) this.emit('data', this.#waiting.shift());
    if (!this.#isFlowing || !this.#isWhole) return;
    this.#isWhole = false;
    this.emit('end');
  }
}
