/*
 * Exercises FontManager against a stub runtime whose renderer and project signal are spies, so a
 * case can count what reaches them. The cases cover families that replace one another regardless
 * of case, restricted families, and a round trip through deserialize and the serialize methods.
 * The stub loader decides by file name whether a font loads, comes back null or fails.
 */
import {expect, it, vi} from 'vitest';
import {FontManager} from './font-manager';

const file = (assetId: string): any => ({
  assetId,
  dataFormat: 'ttf',
  data: new Uint8Array([1]),
  encodeDataURI: () => `data:${assetId}`
});

function makeManager() {
  const setCustomFonts = vi.fn();
  const emitProjectChanged = vi.fn();
  const runtime: any = {
    emitProjectChanged,
    renderer: {setCustomFonts},
    storage: {AssetType: {Font: {}}},
    assetLoaders: {
      // 'gone.ttf' rejects and 'empty.ttf' resolves to null; other names give a file whose id is
      // the part before the dot, so 'one.ttf' becomes asset 'one'.
      getByMd5ext: async (_runtime: unknown, _archive: unknown, _type: unknown, md5ext: string) => {
        if (md5ext === 'gone.ttf') throw new Error('404');
        return md5ext === 'empty.ttf' ? null : file(md5ext.split('.')[0]);
      }
    }
  };
  const manager = new FontManager(runtime);
  const changed = vi.fn();
  manager.on('change', changed);
  return {manager, changed, emitProjectChanged, setCustomFonts};
}

it('keeps one font a family, the newest last, and shows files to the renderer', () => {
  const {manager, changed, emitProjectChanged, setCustomFonts} = makeManager();
  manager.addCustomFont('lobster', 'serif', file('a'));
  manager.addSystemFont('Ubuntu', 'sans-serif');
  expect([...setCustomFonts.mock.lastCall![0]]).toEqual([
    ['"lobster", serif', '@font-face { font-family: "lobster"; src: url("data:a"); }']
  ]);
  manager.addSystemFont('Lobster', 'cursive');
  expect(manager.fonts.map(font => font.family)).toEqual(['Ubuntu', 'Lobster']);
  // The renderer hears of the first file and of its replacement by a system font, but not of
  // Ubuntu: 2 calls against 3 change events, the last with an empty map.
  expect([setCustomFonts.mock.calls.length, setCustomFonts.mock.lastCall![0].size, changed.mock.calls.length]).toEqual([
    2, 0, 3
  ]);
  expect(() => manager.addSystemFont('a"b', '')).toThrow('Invalid system font family');
  // Each is something to save.
  manager.deleteFont(0);
  // Three additions and one deletion make 4; the call that threw had not touched the list.
  expect(emitProjectChanged).toHaveBeenCalledTimes(4);
});

it('keeps restricted families free of project files', () => {
  const {manager, changed} = makeManager();
  manager.addCustomFont('arial', 'serif', file('a'));
  manager.restrictFont('Arial');
  expect(manager.fonts).toEqual([]);
  // The restriction binds only fonts with files, so a system font may still carry the name.
  manager.addSystemFont('Arial', 'serif');
  changed.mockClear();
  manager.restrictFont('ARIAL');
  expect(changed).not.toHaveBeenCalled();
  expect([manager.getUnusedCustomFont('Ari!al'), manager.getUnusedSystemFont('My Font!')]).toEqual([
    'Arial2',
    'My Font'
  ]);
  expect(() => manager.addCustomFont('Arial', '', file('b'))).toThrow('Invalid custom font family');
});

it('reads the fonts of a project and writes them back, also those whose file is missing', async () => {
  const {manager, setCustomFonts} = makeManager();
  const good = [
    {system: false, family: 'One', fallback: 'serif', md5ext: 'one.ttf'},
    {system: false, family: 'Gone', fallback: 'serif', md5ext: 'gone.ttf'},
    {system: false, family: 'Empty', fallback: 'serif', md5ext: 'empty.ttf'}
  ];
  const system = {system: true, family: 'Two', fallback: 'serif'};
  await manager.deserialize([
    null,
    {family: 'x'},
    good[0],
    {...system, family: 'One'},
    system,
    {...system, family: '<b>'},
    good[1],
    good[2],
    {...good[0], family: 'No file', md5ext: 5}
  ]);
  // Two comes first because system fonts join the list at once, while fonts with files wait until
  // all loads have settled.
  expect(manager.serializeJSON()).toEqual([system, ...good]);
  expect(manager.serializeAssets().map(asset => asset.assetId)).toEqual(['one']);
  expect(setCustomFonts).toHaveBeenCalledTimes(1);
  await manager.deserialize('nonsense');
  expect(manager.serializeJSON()).toBeNull();
});
