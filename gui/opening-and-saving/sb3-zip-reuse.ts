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

/** In bytes: what the worker may have before it. */
const LONGEST_QUEUE = 2 ** 24;

function pack(worker: Worker, files: readonly FurtherFile[], take: Take): Promise<void> {
  const contents = new Map(files.map(({fileName, fileContent}) => [fileName, fileContent]));
  return new Promise((resolve, reject) => {
    let queued = 0;
    let goOn = (): void => {};
    const send = async (names: string[]): Promise<void> => {
      const turn = takeTurns();
      for (const name of names) {
        for await (const piece of readPieces(contents.get(name)!)) {
          queued += piece.length;
          worker.postMessage(piece satisfies PackOrder, [piece.buffer]);
          await turn();
        }
        worker.postMessage('whole' satisfies PackOrder);
        while (queued > LONGEST_QUEUE) {
          await new Promise<void>(resume => {
            goOn = resume;
          });
        }
      }
    };
    worker.onerror = reject;
    worker.onmessage = ({data}: MessageEvent<PackAnswer>) => {
      if (data === 'done') {
        resolve();
      } else if ('piece' in data) {
        take(data.piece);
      } else if ('need' in data) {
        send(data.need).catch(reject);
      } else if ('taken' in data) {
        queued -= data.taken;
        goOn();
      } else {
        reject(new Error(data.error));
      }
    };
    const changing = files.filter(({isChanging}) => isChanging).map(({fileName}) => fileName);
    worker.postMessage({names: [...contents.keys()], changing} satisfies PackOrder);
  });
}
