import {takeTurns} from '../../common/turns';
import type {FurtherFile} from '../../serialization/sb3/asset-lists';
import {packFiles, readPieces} from '../../vm/operations/files';
import type {PackAnswer, PackOrder} from './sb3-zip-reuse-worker';
import type {VM} from '../../vm/virtual-machine';

type Take = (piece: Uint8Array) => void;

/**
 * Saved projects are packed beside the page, by a worker that keeps the last archive, so that the next save packs only
 * what is new. Every save holds the project as it was when it was asked for, however long those before it take.
 */
export function installSb3ZipReuse({points}: Pick<VM, 'points'>): void {
  let worker: Worker | null = null;
  let loads = 0;
  let saves = 0;
  let last: Promise<unknown> = Promise.resolve();

  const forget = (): void => {
    worker?.terminate();
    worker = null;
  };

  points.loadProject.before(() => {
    loads++;
    if (!saves) forget();
  });
  points.packProject.instead((_pack, files, take) => {
    const load = loads;
    saves++;
    const saving = last.then(async () => {
      let hasBegun = false;
      try {
        worker ??= await startWorker();
        await pack(worker, files, piece => {
          hasBegun = true;
          take(piece);
        });
      } catch (error) {
        forget();
        if (hasBegun) throw error;
        await packFiles(files, take);
      } finally {
        saves--;
        // Of a project that was replaced meanwhile nothing is kept.
        if (load !== loads) forget();
      }
    });
    last = saving.catch(() => {});
    return saving;
  });
}

async function startWorker(): Promise<Worker> {
  const {default: PackWorker} = await import('./sb3-zip-reuse-worker?worker&inline');
  return new PackWorker();
}

/** The files travel in a few crates that the worker sends back: fresh memory costs more than filling it. */
const CRATES = 8;
const CRATE_SIZE = 2 ** 20;

function pack(worker: Worker, files: readonly FurtherFile[], take: Take): Promise<void> {
  const contents = new Map(files.map(({fileName, fileContent}) => [fileName, fileContent]));
  return new Promise((resolve, reject) => {
    const empty: ArrayBuffer[] = Array.from({length: CRATES}, () => new ArrayBuffer(CRATE_SIZE));
    let goOn = (): void => {};
    const send = async (names: string[]): Promise<void> => {
      const turn = takeTurns();
      let crate = new Uint8Array(empty.pop()!);
      let filled = 0;
      let ends: number[] = [];
      const sendCrate = async (): Promise<void> => {
        worker.postMessage({crate, filled, ends} satisfies PackOrder, [crate.buffer]);
        while (!empty.length) {
          await new Promise<void>(resume => {
            goOn = resume;
          });
        }
        crate = new Uint8Array(empty.pop()!);
        filled = 0;
        ends = [];
      };
      for (const name of names) {
        for await (const piece of readPieces(contents.get(name)!)) {
          // The worker has to put those together that are spread over several.
          if (filled + piece.length > CRATE_SIZE && filled && piece.length <= CRATE_SIZE) await sendCrate();
          for (let at = 0; at < piece.length;) {
            const part = piece.subarray(at, at + CRATE_SIZE - filled);
            crate.set(part, filled);
            at += part.length;
            filled += part.length;
            if (filled === CRATE_SIZE) await sendCrate();
            await turn();
          }
        }
        ends.push(filled);
      }
      if (ends.length) await sendCrate();
    };
    worker.onerror = reject;
    worker.onmessage = ({data}: MessageEvent<PackAnswer>) => {
      if (data === 'done') {
        resolve();
      } else if ('piece' in data) {
        take(data.piece);
      } else if ('need' in data) {
        send(data.need).catch(reject);
      } else if ('crate' in data) {
        empty.push(data.crate);
        goOn();
      } else {
        reject(new Error(data.error));
      }
    };
    const changing = files.filter(({isChanging}) => isChanging).map(({fileName}) => fileName);
    worker.postMessage({names: [...contents.keys()], changing} satisfies PackOrder);
  });
}
