/*
 * Checks the asset list through its public methods: the cleaning of paths, one asset per name,
 * object URLs, and reading and saving a project's list. Tests that need a manager build their own,
 * on a runtime whose only working part is a loader fed from a plain map.
 */
import {beforeAll, expect, it, vi} from 'vitest';
import {vmLog} from '../common/logger';
import {CustomAssetManager, getContentType, normalizePath} from './custom-asset-manager';
import type {AssetRecord} from './records';
import type {RuntimeInterface} from './runtime-interface';

const asset = (assetId: string, dataFormat = 'txt'): AssetRecord =>
  ({assetId, dataFormat, data: Uint8Array.of(1)}) as AssetRecord;
/**
 * The loader answers null for a name that is not in `files`, which is how a lost file is played.
 */
const makeManager = (files: Record<string, AssetRecord> = {}): CustomAssetManager =>
  new CustomAssetManager({
    storage: null,
    assetLoaders: {
      getByMd5ext: async (_runtime: unknown, _archive: unknown, _type: unknown, name: string) => files[name] ?? null
    }
  } as unknown as RuntimeInterface);

beforeAll(() => {
  vi.spyOn(vmLog, 'error').mockImplementation(() => {});
});

it.each([
  [' a \\ ./../b?.txt ', 'a/b.txt'],
  ['/ . /', ''],
  ['a\u0001<b', 'ab']
])('makes %j the path %j', (name, path) => expect(normalizePath(name)).toBe(path));

it('keeps one asset a name, whatever its case', () => {
  const manager = makeManager();
  const onChange = vi.fn();
  manager.on('change', onChange);
  for (const name of ['x/Cat.png', 'x/cat2.png', '.rc', 'X/CAT.PNG', '..']) manager.addAsset(name, asset(name));
  // X/CAT.PNG replaces x/Cat.png and goes to the end, and '..' cleans to nothing, so five calls
  // leave three assets and four events.
  expect(manager.assets.map(({name}) => name)).toEqual(['x/cat2.png', '.rc', 'X/CAT.PNG']);
  expect(onChange).toHaveBeenCalledTimes(4);
  expect([manager.getUnusedName('x/Cat.png'), manager.getUnusedName('.rc'), manager.getUnusedName('')]).toEqual([
    'x/Cat3.png',
    '.rc2',
    'asset'
  ]);
  expect(manager.listFolder('x')).toHaveLength(2);
  // Asset 0 cannot take the name of asset 2, and its own old name x/cat2.png still counts as
  // taken, hence cat3. Asset 2 only changes case, so it gets the name as asked.
  manager.renameAsset(0, 'x/cat.png');
  manager.renameAsset(2, 'x/cat.png');
  expect(manager.assets.map(({name}) => name)).toEqual(['x/cat3.png', '.rc', 'x/cat.png']);
});

it('gives each asset one address, and takes it back', () => {
  const manager = makeManager();
  const revoke = vi.spyOn(URL, 'revokeObjectURL');
  manager.addAsset('a.txt', asset('a'));
  const url = manager.getObjectURL('A.txt');
  expect([url.startsWith('blob:'), manager.getObjectURL('a.txt') === url, manager.getObjectURL('b')]).toEqual([
    true,
    true,
    ''
  ]);
  manager.deleteAssetByName('a.TXT');
  expect(revoke).toHaveBeenCalledWith(url);
  expect([getContentType('mp3'), getContentType('toString')]).toEqual(['audio/mpeg', 'application/octet-stream']);
});

it("reads a project's list, and names files again that could not be found", async () => {
  const manager = makeManager({'1.txt': asset('1'), '2.txt': asset('2')});
  manager.addAsset('old', asset('old'));
  await manager.deserialize(
    [{name: 'a', md5ext: '1.txt'}, {name: 'A', md5ext: '2.txt'}, null, {name: 5}, {name: 'lost', md5ext: '3.txt'}],
    null,
    false
  );
  // Only the first record loads: 'A' is the same name, null and 5 fail the type check, and '3.txt'
  // is not in the map.
  expect(manager.assets.map(({name}) => name)).toEqual(['a']);
  expect(manager.serializeJSON()).toEqual([
    {name: 'a', md5ext: '1.txt'},
    {name: 'lost', md5ext: '3.txt'}
  ]);
  await manager.deserialize([{name: 'b', md5ext: '2.txt'}], null, true);
  expect(manager.assets).toHaveLength(2);
  manager.clear();
  expect(manager.serializeJSON()).toBeNull();
});
