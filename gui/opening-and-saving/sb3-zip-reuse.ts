import type {ArchiveFile, FurtherFile} from '../../serialization/sb3/asset-lists';
import {packFiles} from '../../vm/operations/files';
import type {PackAnswer, PackJob} from './sb3-zip-reuse-worker';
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

/** The first file is the project's JSON. */
function pack(
  worker: Worker,
  [{fileContent: project}, ...assets]: readonly [ArchiveFile, ...FurtherFile[]],
  take: Take
): Promise<void> {
  const contents = new Map(assets.map(({fileName, fileContent}) => [fileName, fileContent]));
  return new Promise((resolve, reject) => {
    worker.onerror = reject;
    worker.onmessage = ({data}: MessageEvent<PackAnswer>) => {
      if (data === 'done') {
        resolve();
      } else if ('piece' in data) {
        take(data.piece);
      } else if ('need' in data) {
        const content = contents.get(data.need)!;
        if (typeof content === 'function') {
          content().then(bytes => worker.postMessage(bytes), reject);
        } else {
          const copy = content.slice();
          worker.postMessage(copy, [copy.buffer]);
        }
      } else {
        reject(new Error(data.error));
      }
    };
    const changing = assets.filter(({isChanging}) => isChanging).map(({fileName}) => fileName);
    worker.postMessage({project, names: [...contents.keys()], changing} satisfies PackJob);
  });
}
