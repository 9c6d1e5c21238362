/*
 * Stores downloaded runtimes in the browser's database, each under its SHA-256 digest. A source
 * that moves to another address but keeps its digest therefore still finds its copy, while a new
 * digest misses. The copy under the old digest stays until the cleaning removes it.
 */
import {LocalDatabase} from '../local-database';
import type {PackagerAdapter} from './adapter';
import {knownSources, type AssetSource} from './applications/large-assets';

const database = new LocalDatabase('p4-large-assets', 1, 'assets');
const keyOf = ({sha256}: AssetSource): string => sha256;

/** Keeps large downloads. As files, which the browser does not hold in memory. */
export const largeAssetCache: Pick<PackagerAdapter, 'getCachedAsset' | 'cacheAsset' | 'forgetAsset'> = {
  async getCachedAsset(source) {
    const found: {data: Blob | ArrayBuffer} | undefined = await database.run('readonly', store =>
      store.get(keyOf(source))
    );
    // Records may hold either form, and callers get a Blob in both cases.
    return found ? new Blob([found.data]) : null;
  },
  async cacheAsset(source, content) {
    await database.run('readwrite', store => store.put({id: keyOf(source), data: new Blob([content])}));
  },
  async forgetAsset(source) {
    await database.run('readwrite', store => store.delete(keyOf(source)));
  }
};

/** Drops what no application of this version is made of. */
export async function cleanLargeAssetCache(): Promise<void> {
  const known = new Set(knownSources().map(keyOf));
  const stored: IDBValidKey[] = await database.run('readonly', store => store.getAllKeys());
  // The keys are read completely before the first removal, and each removal is a run of its own,
  // so one that fails leaves the earlier ones done.
  for (const key of stored) {
    if (!known.has(String(key))) await database.run('readwrite', store => store.delete(key));
  }
}
