import {afterEach, expect, test, vi} from 'vitest';
import {writeZip, ZipArchive} from '../../storage/zip-archive';
import {addresses} from '../../ui/desktop/brand';
import {
  downloadProjectFromBuffer,
  downloadProjectFromID,
  downloadProjectFromURL,
  type DownloadOptions
} from './downloader';

// Files that fail are logged.
vi.hoisted(() => vi.spyOn(console, 'warn').mockImplementation(() => {}));

const [A, B] = ['a'.repeat(32), 'b'.repeat(32)];
const assetHost = 'https://assets.example/$id/get/';
const encode = (text: string): Uint8Array<ArrayBuffer> => new TextEncoder().encode(text);
const sb3 = (...costumes: object[]): string =>
  JSON.stringify({targets: [{isStage: true, costumes, sounds: []}], monitors: []});
const costume = (id: string): object => ({assetId: id, dataFormat: 'svg', md5ext: `${id}.svg`});

const zip = (files: Record<string, string>): Promise<Uint8Array<ArrayBuffer>> =>
  writeZip(Object.entries(files).map(([name, text]) => ({name, data: encode(text), compression: 'DEFLATE'})));

async function unzip(data: ArrayBuffer): Promise<Record<string, string>> {
  const {entries} = await ZipArchive.open(new Uint8Array(data));
  const texts = entries.map(async entry => [entry.name, new TextDecoder().decode(await entry.read())]);
  return Object.fromEntries(await Promise.all(texts));
}

/** Answers by address; a number is a status, an Error a cut connection. */
function serve(answer: (url: string) => string | Uint8Array<ArrayBuffer> | number | Error): string[] {
  const asked: string[] = [];
  vi.stubGlobal('fetch', async (url: string) => {
    asked.push(url);
    const body = answer(url);
    if (body instanceof Error) throw body;
    return typeof body === 'number' ? new Response('', {status: body}) : new Response(body);
  });
  return asked;
}

afterEach(() => {
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

test('a project that has all its files comes back as it was', async () => {
  const asked = serve(() => 500);
  const file = await zip({'project.json': sb3(costume(A)), [`${A}.svg`]: 'picture'});
  const result = await downloadProjectFromBuffer(file, {assetHost});
  expect(new Uint8Array(result.arrayBuffer)).toEqual(file);
  expect(result.type).toBe('sb3');
  expect(asked).toEqual([]);
});

test('files whose names a tool has changed are there under the right ones', async () => {
  const asked = serve(() => 500);
  const C = 'c'.repeat(32);
  const files = {
    'project.json': sb3(costume(A), costume(B), {md5ext: `${C}.PNG`}),
    [`${A.toUpperCase()}.SVG`]: 'a',
    [`Game\\${B}.svg`]: 'b',
    [`${C}.PNG`]: 'c'
  };
  const {arrayBuffer} = await downloadProjectFromBuffer(await zip(files), {assetHost});
  expect(await unzip(arrayBuffer)).toMatchObject({[`${A}.svg`]: 'a', [`${B}.svg`]: 'b', [`${C}.png`]: 'c'});
  expect(asked).toEqual([]);
});

test('missing files are fetched once, and nothing outside of the place for them', async () => {
  const asked = serve(url => url);
  const onProgress = vi.fn();
  const project = sb3(costume(A), costume(A), costume(B), {md5ext: '../../secrets.svg'}, {md5ext: '..'});
  const {arrayBuffer} = await downloadProjectFromBuffer(encode(project), {assetHost, onProgress});
  const urls = [A, B].map(id => `https://assets.example/${id}.svg/get/`);
  expect(asked).toEqual(urls);
  expect(await unzip(arrayBuffer)).toEqual({'project.json': project, [`${A}.svg`]: urls[0], [`${B}.svg`]: urls[1]});
  const kinds = onProgress.mock.calls.filter(([kind]) => kind === 'assets');
  expect(kinds.at(-1)).toEqual(['assets', 2, 2]);
  expect(onProgress).toHaveBeenLastCalledWith('compress', 1, 1);
});

test('without a server, a project is packed without what it lacks', async () => {
  const asked = serve(() => 500);
  const {arrayBuffer} = await downloadProjectFromBuffer(encode(sb3(costume(A))));
  expect(Object.keys(await unzip(arrayBuffer))).toEqual(['project.json']);
  expect(asked).toEqual([]);
});

test('files come out of their folder, and the versions of a project stay at home', async () => {
  const project = sb3(costume(A));
  const files = {'game/project.json': project, [`game/${A}.svg`]: 'picture', 'game/.ovelt-git/a/HEAD': '1'};
  const {arrayBuffer} = await downloadProjectFromBuffer(await zip({...files, '.ovelt-git/b/HEAD': '2'}));
  expect(await unzip(arrayBuffer)).toEqual({'project.json': project, [`${A}.svg`]: 'picture'});
});

test('files of Scratch 2 get free numbers, and the project names them', async () => {
  const asked = serve(url => url);
  const project = {
    objName: 'Stage',
    costumes: [
      {baseLayerID: 4, baseLayerMD5: `${A}.png`},
      {baseLayerID: -1, baseLayerMD5: `${B}.svg`}
    ],
    children: [{sounds: [{soundID: -1, md5: `${A}.wav`}]}, {listName: 'list', costumes: [{baseLayerMD5: 'no.png'}]}]
  };
  const file = await zip({'project.json': JSON.stringify(project), '4.png': 'picture'});
  const files = await unzip((await downloadProjectFromBuffer(file, {assetHost})).arrayBuffer);
  expect(Object.keys(files).toSorted()).toEqual(['0.wav', '4.png', '5.svg', 'project.json']);
  expect(asked).toHaveLength(2);
  const written = JSON.parse(files['project.json']);
  expect(written.costumes.map((one: any) => one.baseLayerID)).toEqual([4, 5]);
  expect(written.children[0].sounds[0].soundID).toBe(0);
});

test.each<[string, () => Uint8Array<ArrayBuffer> | Promise<Uint8Array<ArrayBuffer>>, string]>([
  ['no project at all', () => encode('hello'), 'Cannot parse project: not a zip or sb'],
  ['an archive without a project', () => zip({'a.txt': ''}), 'project.json is missing'],
  ['two files of one name', () => zip({'project.json': '{}', 'a/project.json': '{}'}), 'Path conflict a/project.json'],
  ['other JSON', () => encode('{"a": 1}'), 'Unknown project type: null']
])('%s is refused', async (_, make, message) => {
  await expect(downloadProjectFromBuffer(await make())).rejects.toThrow(message);
});

test('a file of Scratch 1 stays as it is', async () => {
  const file = encode('ScratchV02 and more');
  const {type, arrayBuffer} = await downloadProjectFromBuffer(new Uint8Array([0, ...file]).subarray(1));
  expect(type).toBe('sb');
  expect(new Uint8Array(arrayBuffer)).toEqual(file);
});

test('a file that fails is asked for four times', async () => {
  // Packing lets the page do other things in between.
  vi.useFakeTimers({shouldAdvanceTime: true});
  let failures = 3;
  const asked = serve(url => (failures-- > 0 ? 503 : url));
  const load = async (options: DownloadOptions = {}): Promise<unknown> => {
    const loading = downloadProjectFromBuffer(encode(sb3(costume(A))), {assetHost, ...options});
    const result = loading.catch(String);
    await vi.advanceTimersByTimeAsync(35_000);
    return result;
  };
  expect(await load()).toMatchObject({type: 'sb3'});
  expect(asked).toHaveLength(4);
  failures = 4;
  const url = `https://assets.example/${A}.svg/get/`;
  expect(await load()).toBe(`Error: Failed to fetch ${url}: HTTPError: Unexpected status 503 while fetching ${url}`);
  failures = 99;
  const signal = AbortSignal.abort();
  expect(await load({signal})).toMatch('AbortError');
});

test('projects of the website are found through the mirrors, and their tokens stay secret', async () => {
  Object.assign(addresses, {
    scratchApiMirrors: 'https://one.example https://two.example',
    scratchProjects: 'https://p.example'
  });
  let asked = serve(url => {
    if (url.includes('one.')) return new TypeError('Failed to fetch');
    return url.includes('two.') ? '{"title": "Pong", "project_token": "s3cret"}' : sb3();
  });
  expect(await downloadProjectFromID('45')).toMatchObject({title: 'Pong', type: 'sb3'});
  expect(asked).toEqual([
    'https://one.example/api/projects/45',
    'https://two.example/api/projects/45',
    'https://p.example/45?token=s3cret'
  ]);
  asked = serve(() => 404);
  await expect(downloadProjectFromID('45')).rejects.toThrow('45 is unshared or does not exist');
  expect(asked).toHaveLength(1);
  serve(() => 500);
  await expect(downloadProjectFromURL('https://me:word@p.example/45?token=s3cret&b=1')).rejects.toThrow(
    'Unexpected status 500 while fetching https://p.example/45?token=x&b=1'
  );
});

test.each([
  ['https://example.org/games/Pong.sb3', 'Pong'],
  ['https://example.org/download?id=4', '']
])('the address %s gives the title %j', async (url, title) => {
  serve(() => sb3());
  expect((await downloadProjectFromURL(url)).title).toBe(title);
});
