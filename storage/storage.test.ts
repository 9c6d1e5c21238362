/*
 * Exercises the storage classes with a fake fetch, so no request leaves the test. The first group
 * covers the stores: defaults, the order of sources, retries, uploads and the project of a new
 * window. The second reads files from a small zip archive that each test builds afresh, and the
 * third follows the counters of the load tracker. The last test reads and writes the rotation
 * centre of a drawing.
 */
import {afterEach, beforeEach, describe, expect, it, vi} from 'vitest';
import {vmLog} from '../common/logger';
import type {CostumeRecord, SoundRecord} from '../project/records';
import type {RuntimeInterface} from '../project/runtime-interface';
import {Asset, contentId} from './asset';
import {AssetLoadTracker} from './asset-load-tracker';
import {AssetType} from './asset-type';
import {BACKDROP_ID, BLANK_SVG_ID} from './default-ids';
import {GuiStorage} from './gui-storage';
import {exportCostume, readRotationCenter} from './rotation-center';
import {isNullResponse} from './safer-fetch';
import {ScratchStorage} from './scratch-storage';
import {writeZip, ZipArchive} from './zip-archive';
import {deserializeCostume, deserializeSound, getByMd5ext, type LayeredCostume} from './zip-assets';

const bytes = (...values: number[]): Uint8Array => Uint8Array.of(...values);
const {ImageVector, ImageBitmap, Project, Sound} = AssetType;
/**
 * Plays the server: a test sets what it returns, or lets it throw to act as a broken network, and
 * reads its calls afterwards.
 */
const respond = vi.fn<(url: string, options?: RequestInit) => Response>();

beforeEach(() => {
  // The wrapper is async, so an exception from the fake server becomes a rejected promise, as with
  // the real fetch.
  vi.stubGlobal('fetch', async (url: string, options?: RequestInit) => respond(url, options));
  for (const channel of ['warn', 'error'] as const) vi.spyOn(vmLog, channel).mockImplementation(() => {});
});
afterEach(() => {
  vi.unstubAllGlobals();
  // One test switches to fake timers; left on, they would stall later tests that wait.
  vi.useRealTimers();
  respond.mockReset();
});

describe('the asset store', () => {
  it('holds its defaults under the digest of their bytes, and the blank costume', () => {
    const storage = new ScratchStorage();
    // These three ids are fixed names, so they are left out of the comparison with digests.
    const fixed = ['0', BLANK_SVG_ID, BACKDROP_ID];
    const digested = Object.values(new GuiStorage().builtinHelper.assets).filter(({id}) => !fixed.includes(id));
    expect(digested).toHaveLength(6);
    for (const {id, data} of digested) expect(contentId(data)).toBe(id);
    expect(storage.get(storage.defaultAssetId.ImageVector)!.decodeText()).toMatch(
      /<!--rotationCenter:128:127.99999999999997-->$/
    );
    expect(storage.get(BLANK_SVG_ID)!.decodeText()).toContain('<svg');
  });

  it('keeps the first data of an immutable asset and the last of a project', () => {
    const storage = new ScratchStorage();
    // The type's name doubles as the id. Each type is cached with 1 and then 2: the bitmap stays
    // at 1, while the project moves on to 2.
    for (const n of [1, 2]) for (const type of [ImageBitmap, Project]) storage.cache(type, 'json', bytes(n), type.name);
    expect([storage.get('ImageBitmap')!.data, storage.get('Project')!.data]).toEqual([bytes(1), bytes(2)]);
    // A project cannot be cached without an id.
    expect(() => storage.cache(Project, 'json', bytes(1))).toThrow('Tried to cache data without an id');
    expect(() => storage.createAsset(Sound, '', bytes(1))).toThrow('Tried to create asset without a dataFormat');
  });

  it('asks its sources by priority until one has the asset', async () => {
    const storage = new ScratchStorage();
    const asked: string[] = [];
    // Builds a helper that notes its name when asked, so the order of the questions can be
    // compared.
    const source = (name: string, answer: () => Promise<Asset | null> | null) => ({
      load: () => {
        asked.push(name);
        return answer();
      }
    });
    storage.addHelper(source('empty', async () => null));
    storage.addHelper(
      source('failing', () => Promise.reject(new Error('down'))),
      50
    );
    // The source at 50 fails and the one at 0 has nothing. The error is kept until the whole list
    // was asked and then reported in an array.
    await expect(storage.load(Sound, 'x')).rejects.toEqual([new Error('down')]);
    storage.addHelper(
      source('has it', async () => new Asset(Sound, 'x', 'wav', bytes(7))),
      -1
    );
    // With a source at -1 that has the asset, the same failure at 50 no longer matters: the load
    // succeeds and the error is dropped.
    expect((await storage.load(Sound, 'x'))!.data).toEqual(bytes(7));
    expect(asked).toEqual(['failing', 'empty', 'failing', 'empty', 'has it']);
  });

  it('loads from servers: a missing asset is no error, a failing server is', async () => {
    const storage = new ScratchStorage();
    // A request function that returns false makes the helper pass over this store without a
    // request.
    storage.addWebSource([Sound], () => false);
    storage.addWebSource([Sound], ({assetId}) => `https://a.invalid/${assetId}`);
    storage.addWebSource([Sound], ({assetId}) => ({url: `https://b.invalid/${assetId}`}));
    // The first server answers 404, so the second is asked. Its body 'x' is the single byte 120.
    respond.mockImplementation(url => new Response('x', {status: url.startsWith('https://a') ? 404 : 200}));
    expect((await storage.load(Sound, 'id'))!).toMatchObject({data: bytes(120), clean: true, dataFormat: 'wav'});
    respond.mockImplementation(url => new Response('x', {status: url.startsWith('https://a') ? 404 : 500}));
    // A 404 adds no error, but the 500 does. The web helper rejects with [500], and the storage
    // flattens its own list so that no nested array is left.
    await expect(storage.load(Sound, 'id')).rejects.toEqual([500]);
    respond.mockImplementation(() => new Response('x', {status: 404}));
    expect(await storage.load(Sound, 'id')).toBeNull();
    expect(isNullResponse({status: 503})).toBe(true);
  });

  it('tries again when the network fails, and never logs a token', async () => {
    // The waits between attempts take seconds, so the clock is moved by hand.
    vi.useFakeTimers();
    const storage = new GuiStorage();
    storage.addOfficialScratchWebStores();
    // Without a project host there is nowhere to ask, and the answer is null rather than an error.
    expect(await storage.load(Project, '5')).toBeNull();
    storage.setProjectHost('https://p.invalid');
    storage.setProjectToken('secret');
    respond.mockImplementation(url => {
      throw new Error(`cannot reach ${url}`);
    });
    // The catch is attached before the clock moves, so the rejection never goes unhandled. The
    // errors come as an array, whose text is that of its single member.
    const failure = storage.load(Project, '5').catch(errors => String(errors));
    // The first wait is under 5000 ms and the second under 10000 ms, whatever the random part, so
    // 15001 ms covers both.
    await vi.advanceTimersByTimeAsync(15_001);
    expect(await failure).toMatch(/^Error: Storage request https:\/\/p.invalid\/5 failed: /);
    expect(await failure).not.toContain('secret');
    // One attempt and two retries make three calls. The token is in the requested address, though
    // the error text above must not contain it.
    expect(respond.mock.calls.map(([url]) => url)).toEqual(Array(3).fill('https://p.invalid/5?token=secret'));
  });

  it('uploads new assets and changed ones, and keeps them', async () => {
    const storage = new GuiStorage();
    storage.setProjectHost('https://p.invalid');
    // No store is registered yet, so the upload is refused before any request.
    await expect(storage.store(Sound, 'wav', bytes(1))).rejects.toThrow('No appropriate stores');
    storage.addOfficialScratchWebStores();
    respond.mockImplementation(() => new Response('{"content-name": "9"}'));
    // Without an id the upload is a post, and the name in the server's answer becomes the id.
    expect(await storage.store(Project, null, '{}')).toMatchObject({id: '9'});
    // With an id it is a put. The cached project is replaced, which the last check of this test
    // reads back.
    await storage.store(Project, null, '{"a":1}', '9');
    expect(respond.mock.calls.map(([url, options]) => [options!.method, url, options!.credentials])).toEqual([
      ['post', 'https://p.invalid/', 'include'],
      ['put', 'https://p.invalid/9', 'include']
    ]);
    expect(storage.get('9')!.decodeText()).toBe('{"a":1}');
  });

  it("has the project of a new window, in the user's language", () => {
    const storage = new GuiStorage();
    // A function, because setting the translator changes the stored project and the name must be
    // read anew each time.
    const name = (): string => JSON.parse(storage.get('0')!.decodeText()).targets[0].costumes[0].name;
    expect(name()).toBe('backdrop1');
    storage.setTranslatorFunction((_message, values) => `fond${String(values!.index)}`);
    expect(name()).toBe('fond1');
    // Its files are there without a server.
    for (const {costumes, sounds} of JSON.parse(storage.get('0')!.decodeText()).targets) {
      for (const {assetId} of [...costumes, ...sounds]) expect(storage.get(assetId)).not.toBeNull();
    }
  });

  it('asks the extra store after its memory and before the servers', async () => {
    const storage = new GuiStorage();
    const urls: string[] = [];
    // Replaces the download itself, so the test sees which addresses are asked for.
    storage.fetchPlatformAsset = async url => {
      urls.push(url);
      return bytes(3);
    };
    // Only the base added last is asked: one address is recorded although three bases were given.
    for (const base of ['https://x.invalid/', 'https://x.invalid', 'https://y.invalid'])
      storage.addVantelleAssetStore(base);
    expect((await storage.load(Sound, 'id', 'mp3'))!.data).toEqual(bytes(3));
    expect(urls).toEqual(['https://y.invalid/id.mp3']);
  });
});

describe('files of an archive', () => {
  // Shared by the whole group, so what one test caches is still there for the next.
  const storage = new ScratchStorage();
  // Has just the members needed here; the wrapper starts a request at once instead of queueing it.
  const runtime = {storage, wrapAssetRequest: (start: () => unknown) => start()} as unknown as RuntimeInterface;
  const archive = async (): Promise<ZipArchive> =>
    ZipArchive.open(
      await writeZip([
        {name: 'in/a.svg', data: bytes(1, 2), compression: 'STORE'},
        {name: 'b.ogg', data: bytes(3), compression: 'STORE'},
        {name: 'c.webp', data: bytes(4), compression: 'STORE'},
        {name: `${BLANK_SVG_ID}.svg`, data: storage.get(BLANK_SVG_ID)!.data, compression: 'STORE'}
      ])
    );

  // The drawing lies in a folder of the archive but is asked for as a.svg, without the folder.
  it('are read once and named by their content', async () => {
    const zip = await archive();
    const costumes = ['x', 'y'].map(name => ({name, assetId: 'a', dataFormat: 'svg', md5: 'a.svg'}) as CostumeRecord);
    // Both costumes ask at the same time, so sharing has to work while the first read is still
    // under way. They must end up with the very same asset object.
    await Promise.all(costumes.map(costume => deserializeCostume(costume, runtime, zip, 'a.svg')));
    expect(costumes[0].asset).toBe(costumes[1].asset);
    expect(costumes[0]).toMatchObject({
      assetId: '0cb988d042a7f28dd5fe2b55b3f5ac7a',
      md5: '0cb988d042a7f28dd5fe2b55b3f5ac7a.svg'
    });
    const sound = {name: 's', assetId: 'b', dataFormat: 'ogg', md5: 'b.ogg'} as SoundRecord;
    await deserializeSound(sound, runtime, zip);
    expect(sound.asset!.dataFormat).toBe('ogg');
    // The blank costume keeps its fixed id after loading.
    const blank = {name: 'b', assetId: BLANK_SVG_ID, dataFormat: 'svg'} as CostumeRecord;
    await deserializeCostume(blank, runtime, zip);
    expect(blank.assetId).toBe(BLANK_SVG_ID);
    // A text layer that is not in the archive does not stop the costume: it gets its picture, and
    // the layer stays undefined.
    const textless = {name: 't', assetId: 'a', dataFormat: 'svg', textLayerMD5: 'gone'} as LayeredCostume;
    await deserializeCostume(textless, runtime, zip, 'a.svg', 'gone.png');
    expect([textless.asset, textless.textLayerAsset]).toEqual([costumes[0].asset, undefined]);
    // A file that neither the archive nor the store has leaves the costume without an asset, and
    // the call does not reject.
    const missing = {name: 'm', assetId: 'm', dataFormat: 'svg'} as CostumeRecord;
    await deserializeCostume(missing, runtime, zip);
    expect(missing.asset).toBeUndefined();
  });

  it('also in formats that costumes do not have, or the next save would lose them', async () => {
    const costume = {name: 'c', assetId: 'c', dataFormat: 'png'} as CostumeRecord;
    // The record says png but the file is webp. The asset takes the format of the file and keeps
    // its bytes.
    await deserializeCostume(costume, runtime, await archive(), 'c.webp');
    expect(costume.asset).toMatchObject({dataFormat: 'webp', data: bytes(4)});
  });

  it('also under another ending, which the costume then has', async () => {
    // An id of 32 hexadecimal digits, the length of an MD5 digest.
    const id = 'ab'.repeat(16);
    const zip = await ZipArchive.open(await writeZip([{name: `${id}.png`, data: bytes(5), compression: 'STORE'}]));
    const costume = {name: 'c', assetId: id, dataFormat: 'jpg', md5: `${id}.jpg`} as CostumeRecord;
    // The record asks for a jpg and the archive holds the same id as png. Format and file name
    // then follow the file that was found, with the id made from its content.
    await deserializeCostume(costume, runtime, zip);
    expect(costume).toMatchObject({dataFormat: 'png', md5: `${contentId(bytes(5))}.png`, asset: {dataFormat: 'png'}});
  });

  it('also when they are neither costume nor sound: restore points and saves know files by their names', async () => {
    // The name is matched without regard to case, and the format comes back in lower case.
    const file = await getByMd5ext(runtime, await archive(), AssetType.CustomAsset, 'B.OGG');
    expect([file!.assetId, file!.dataFormat]).toEqual([contentId(bytes(3)), 'ogg']);
  });

  it('or of the store, when the archive lacks them', async () => {
    // Cached without an id, the font gets one made by the store, which then serves as its file
    // name.
    const id = storage.cache(AssetType.Font, 'ttf', bytes(9));
    expect((await getByMd5ext(runtime, await archive(), AssetType.Font, `${id}.TTF`))!.data).toEqual(bytes(9));
    // A name without a point has no format to look for, so the call rejects.
    await expect(getByMd5ext(runtime, null, AssetType.Font, 'nopoint')).rejects.toThrow();
  });
});

describe('the load tracker', () => {
  it('shares downloads and reports both phases from the end of discovery on', async () => {
    const details: any[] = [];
    const runtime = {emitAssetProgress: (detail: unknown) => details.push(detail)} as unknown as RuntimeInterface;
    const tracker = new AssetLoadTracker(runtime);
    const loader = vi.fn(async () => new Asset(Sound, 'a', 'wav', bytes(1)));
    // The identity of A.wav equals a.wav, so both calls below mean the same file and share one
    // promise.
    const identity = AssetLoadTracker.identity('A.wav', null, null);
    const [first, second] = [tracker.loadAsset(Sound, identity, loader), tracker.loadAsset(Sound, 'a.wav', loader)];
    const prepared = [first, second].map(download =>
      tracker.prepareReference(download, async asset => (await asset)!.data)
    );
    // Nothing is reported before discovery ends, as the totals are not yet known.
    expect([first === second, details]).toEqual([true, []]);
    tracker.finishDiscovery();
    await Promise.all(prepared);
    expect(loader).toHaveBeenCalledOnce();
    // One shared download and two references to prepare make an overall total of 3.
    expect(details[0]).toEqual({phase: 'download', completed: 0, total: 1, overallCompleted: 0, overallTotal: 3});
    expect(details.at(-1)).toEqual({phase: 'prepare', completed: 2, total: 2, overallCompleted: 3, overallTotal: 3});
    expect(runtime).toMatchObject({totalAssetRequests: 1, finishedAssetRequests: 1});
  });

  it('forgets a download that failed', async () => {
    const tracker = new AssetLoadTracker({} as RuntimeInterface);
    await expect(tracker.loadAsset('x', 'a', () => Promise.reject(new Error('once')))).rejects.toThrow('once');
    // The same key is asked again after the failure. Had the rejected promise been kept, this call
    // would reject too instead of running its own loader.
    expect(await tracker.loadAsset('x', 'a', async () => null)).toBeNull();
    // An empty name together with the text 'undefined' as id gives no identity. Without a name, id
    // and format are joined in lower case.
    expect([AssetLoadTracker.identity('', 'undefined', 'svg'), AssetLoadTracker.identity(null, 'a', 'SVG')]).toEqual([
      null,
      'a.svg'
    ]);
  });
});

it('reads and writes the centre at the end of a drawing', () => {
  // Only the first drawing has a usable centre: the second has a line break after the comment, and
  // 1.2.3 in the third is no number.
  expect(
    [
      '<svg/><!--rotationCenter:12.5:-3-->',
      '<svg/><!--rotationCenter:1:2-->\n',
      '<svg/><!--rotationCenter:1.2.3:4-->'
    ].map(readRotationCenter)
  ).toEqual([[12.5, -3], null, null]);
  const asset = new Asset(ImageVector, 'a', 'svg', new TextEncoder().encode('<svg/><!--rotationCenter:1:2-->'));
  const costume = {dataFormat: 'svg', asset, rotationCenterX: 5, rotationCenterY: 6} as unknown as CostumeRecord;
  // The old centre 1:2 is replaced by the costume's 5:6, so the drawing does not end in two
  // comments.
  expect(new TextDecoder().decode(exportCostume(costume))).toBe('<svg/><!--rotationCenter:5:6-->');
});
