import {encodeText} from '../common/long-text';
import {createLogger} from '../common/logger';
import {randomId} from '../common/random-id';
import {heldPoints, holdNewestPoint, holdPoint} from './held-points';
import {capturePoint, type CapturedPoint, type PointSource} from './restore-point-capture';
import {
  findSurplus,
  normalizeMetadata,
  totalSize,
  TYPE_AUTOMATIC,
  TYPE_MANUAL,
  type RestorePoint
} from './restore-point-metadata';
import {answer, transact, type Stores} from './restore-points-db';
import {writeZip} from './zip-archive';

const log = createLogger('restore points');

/** Loads what a restore point holds; the virtual machine does, or somebody in front of it. */
export interface PointLoader<T> {
  loadProject(project: any, options: {files: Record<string, Uint8Array>; cause: 'restore point'}): Promise<T>;
}

/**
 * Snapshots of the open project in the page's database, for the way back after a crash, a failed load or a wrong click.
 * All windows share them. A point is written whole or not at all, and never changed afterwards.
 */
export const restorePointAPI = {
  TYPE_AUTOMATIC,
  TYPE_MANUAL,

  /** Newest first. */
  getAllRestorePoints: () =>
    transact('readonly', 'Getting all restore points', async stores => {
      const restorePoints = await readPoints(stores);
      return {totalSize: totalSize(restorePoints), restorePoints};
    }),

  async createRestorePoint(vm: PointSource, title: string, type: number): Promise<void> {
    await writePoint(await capturePoint(vm, title, type));
  },

  /** For whoever is about to replace the project: without a point that can be made, the work goes on. */
  async createSafetyRestorePoint(vm: PointSource, title?: string): Promise<void> {
    await restorePointAPI.writeSafetyRestorePoint(await restorePointAPI.captureSafetyRestorePoint(vm, title));
  },

  /** The first half, after which the project may be replaced. */
  captureSafetyRestorePoint: (vm: PointSource, title = '?', projectTitle = title): Promise<CapturedPoint | null> =>
    capturePoint(vm, title, TYPE_AUTOMATIC, projectTitle).catch(warn),

  async writeSafetyRestorePoint(point: CapturedPoint | null): Promise<void> {
    if (point) await writePoint(point).then(restorePointAPI.removeExtraneousRestorePoints).catch(warn);
  },

  /** Those that a window needs stay, however many there are. */
  async removeExtraneousRestorePoints(): Promise<void> {
    const held = await heldPoints();
    await transact('readwrite', 'Removing extraneous', async stores => {
      for (const id of findSurplus(await readPoints(stores)))
        if (!held.has(id)) await answer(stores('meta').delete(id));
      await collectGarbage(stores);
    });
  },

  holdPoint,

  deleteRestorePoint: (id: number) =>
    transact('readwrite', 'Deleting restore point', async stores => {
      await answer(stores('meta').delete(id));
      await collectGarbage(stores);
    }),

  deleteAllRestorePoints: () =>
    transact('readwrite', 'Deleting all restore points', async stores => {
      for (const name of ['meta', 'projects', 'assets', 'thumbnails'] as const) await answer(stores(name).clear());
    }),

  /** An address that the caller releases. */
  async getThumbnail(id: number): Promise<string> {
    const stored = await transact('readonly', 'Getting thumbnail', stores => answer(stores('thumbnails').get(id)));
    if (!stored) throw new Error('No thumbnail found');
    return URL.createObjectURL(new Blob([stored.data], {type: stored.type}));
  },

  /** The point as a project file. */
  async exportRestorePoint(id: number): Promise<{title: string; blob: Blob}> {
    const {title, project, files} = await readPoint(id, 'Getting restore point metadata');
    const bytes = await writeZip(
      Object.entries({'project.json': project, ...files}).map(([name, content]) => ({
        name,
        data: content,
        compression: 'DEFLATE'
      }))
    );
    return {title, blob: new Blob([bytes], {type: 'application/x.scratch.sb3'})};
  },

  /** Files that the point has lost come from the asset store's other sources. */
  async loadRestorePoint<T>(vm: PointLoader<T>, id: number): Promise<T> {
    const {project, files} = await readPoint(id, 'Loading restore point JSON');
    return vm.loadProject(project, {files, cause: 'restore point'});
  },

  /** An earlier version's, which nobody reads any more. */
  deleteLegacyRestorePoint(): void {
    try {
      indexedDB.deleteDatabase('ZP_AutoSave');
    } catch {
      // Then there is none.
    }
  },

  /** Milliseconds between a change and the point that it causes; negative for none. */
  readInterval(): number {
    try {
      const stored = localStorage.getItem(INTERVAL_KEY);
      if (stored && Number.isFinite(Number(stored))) return Number(stored);
      if (JSON.parse(localStorage.getItem('zp:addons') ?? '{}')['zp-disable-restore-points']?.enabled) return -1;
    } catch {
      // The default is the safe choice.
    }
    return DEFAULT_INTERVAL;
  },

  setInterval(milliseconds: number): void {
    try {
      localStorage.setItem(INTERVAL_KEY, String(milliseconds));
    } catch {
      // It holds until the page closes.
    }
  }
};

const INTERVAL_KEY = 'zp:restore-point-interval';
const DEFAULT_INTERVAL = 300_000;

function warn(error: unknown): null {
  log.warn('Could not create safety restore point', error);
  return null;
}

const thisWindow = randomId();

async function writePoint(point: CapturedPoint): Promise<void> {
  const {source, title, projectTitle, type, home, created, json, assets, thumbnail, stageWidth, stageHeight} = point;
  const project = await makeBlob(json);
  const metadata = {
    title: title?.trim() || '?',
    projectTitle,
    home,
    window: thisWindow,
    created,
    type,
    projectSize: project.size,
    thumbnailSize: thumbnail.data.length,
    thumbnailWidth: stageWidth,
    thumbnailHeight: stageHeight,
    assets: Object.fromEntries(assets.map(({fileName, fileContent}) => [fileName, fileContent.length]))
  };
  try {
    const added = await transact('readwrite', 'Creating restore point', async stores => {
      const id = await answer(stores('meta').add(metadata));
      await answer(stores('projects').add(project, id));
      const present = new Set(await answer(stores('assets').getAllKeys()));
      // One by one: the page copies each of them before it goes on.
      for (const {fileName, fileContent} of assets) {
        if (!present.has(fileName)) await answer(stores('assets').add(alone(fileContent), fileName));
      }
      await answer(stores('thumbnails').add(thumbnail, id));
      return id as number;
    });
    await holdNewestPoint(added);
  } finally {
    source.emit('RESTORE_POINT_END');
  }
}

/** In bytes. Chromium sends smaller blobs to another process at once, which takes the page three times as long. */
const LEAST_BLOB = 2 ** 18;

/** The page would stand still while the database copies megabytes. A blob's are elsewhere already. */
async function makeBlob(text: string): Promise<Blob> {
  const blobs: Blob[] = [];
  let pieces: Array<Uint8Array<ArrayBuffer>> = [];
  for await (const piece of encodeText(text)) {
    pieces.push(piece);
    if (pieces.reduce((sum, {length}) => sum + length, 0) < LEAST_BLOB) continue;
    blobs.push(new Blob(pieces));
    pieces = [];
  }
  return new Blob([...blobs, ...pieces]);
}

/** The database would store all of the memory that the bytes are a part of. */
function alone(bytes: Uint8Array): Uint8Array {
  return bytes.length === bytes.buffer.byteLength ? bytes : bytes.slice();
}

async function readPoints(stores: Stores): Promise<RestorePoint[]> {
  const [ids, records] = await Promise.all([answer(stores('meta').getAllKeys()), answer(stores('meta').getAll())]);
  return ids.map((id, i) => ({...normalizeMetadata(records[i]), id: id as number})).reverse();
}

interface StoredPoint {
  title: string;
  project: Uint8Array<ArrayBuffer>;
  files: Record<string, Uint8Array>;
}

async function readPoint(id: number, purpose: string): Promise<StoredPoint> {
  const [metadata, project, files] = await transact('readonly', purpose, async stores => {
    const stored = await answer(stores('meta').get(id));
    const names = Object.keys(normalizeMetadata(stored).assets);
    return Promise.all([
      stored,
      answer(stores('projects').get(id)),
      Promise.all(names.map(async name => [name, await answer(stores('assets').get(name))] as const))
    ]);
  });
  if (!metadata) throw new Error(`Restore point metadata ${id} does not exist`);
  if (!project) throw new Error(`Restore point project ${id} does not exist`);
  const found = files.filter(([, data]) => data);
  return {
    title: normalizeMetadata(metadata).title,
    // Earlier versions have stored the bytes.
    project: new Uint8Array(await new Blob([project]).arrayBuffer()),
    files: Object.fromEntries(found)
  };
}

/** Removes what no point names any more. */
async function collectGarbage(stores: Stores): Promise<void> {
  const points = await readPoints(stores);
  const ids = new Set<IDBValidKey>(points.map(point => point.id));
  const files = new Set<IDBValidKey>(points.flatMap(point => Object.keys(point.assets)));
  for (const [name, used] of [
    ['projects', ids],
    ['assets', files],
    ['thumbnails', ids]
  ] as const) {
    for (const key of await answer(stores(name).getAllKeys())) {
      if (!used.has(key)) await answer(stores(name).delete(key));
    }
  }
}
