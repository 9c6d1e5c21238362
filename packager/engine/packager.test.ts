/*
 * Makes pages and archives with the real Packager and looks into the results. Short texts stand
 * for the player's scripts, and an adapter replaces the network and the reading of files. Most
 * tests go through prepare, which gives each packager fresh default options, lets the test change
 * them, and leaves the packaging to writePage or to the test itself. The sample project is shared,
 * so a test that changes its bytes has to copy them first.
 */
import {afterEach, beforeEach, describe, expect, it, vi} from 'vitest';
import {isRecord} from '../../common/empty-record';
import {unpackage} from '../../serialization/unpackager';
import {writeZip, ZipArchive} from '../../storage/zip-archive';
import {DEFAULT_OPTIONS, type PackagerOptions} from '../options';
import {unknownAnalysis} from '../project/analyse-project';
import type {DownloadedProject} from '../project/downloaded-project';
import {installAdapter, pageAdapter} from './adapter';
import {encodeBase85} from './base85';
import {Packager} from './packager';

/**
 * The first script ends in a comment on purpose: were it embedded without a line break behind it,
 * the comment would swallow the closing bracket.
 */
const scripts: Record<string, string> = {'https://a.example/a.js': 'a() // end', 'https://b.example/b.js': 'b()'};

beforeEach(() => {
  vi.spyOn(console, 'log').mockImplementation(() => {});
  globalThis.__ASSETS__ = {
    player: 'var Scaffolding = 1;',
    'player-addons': 'var ScaffoldingAddons;',
    'player-fonts': '{"pixel":"data:,pixel","curly":"data:,c"}'
  };
  // Installed anew for every test, because some tests remove or depend on it.
  installAdapter({
    ...pageAdapter,
    readAsURL: async file => `data:${file.type};base64,${Buffer.from(await file.arrayBuffer()).toString('base64')}`,
    // Any address that is not listed above fails, which is how the tests get an extension that
    // cannot be copied.
    fetchExtensionScript: async url => scripts[url] ?? Promise.reject(new Error('gone'))
  });
});
afterEach(() => {
  installAdapter(null);
  vi.restoreAllMocks();
});

const text = (value: string) => new TextEncoder().encode(value);
const analysis = {...unknownAnalysis(), usesMusic: false};
/**
 * The picture uses the font "Pixel" and no other, so a page made of this project should hold
 * "pixel" and leave out "curly".
 */
const game: DownloadedProject = {
  type: 'sb3',
  title: 'Game',
  analysis,
  arrayBuffer: (
    await writeZip([
      {name: 'project.json', data: text('{"targets": []}'), compression: 'DEFLATE'},
      {name: 'a.svg', data: text('<svg><text font-family="Pixel">Hi</text></svg>'), compression: 'DEFLATE'}
    ])
  ).buffer
};

/**
 * Each call makes a new packager, since one can package just once.
 */
function prepare(change: (options: PackagerOptions) => void = () => {}, project = game): Packager {
  const packager = new Packager();
  packager.options = DEFAULT_OPTIONS();
  packager.project = project;
  change(packager.options);
  return packager;
}
async function writePage(change?: (options: PackagerOptions) => void, project?: DownloadedProject): Promise<string> {
  return (await prepare(change, project).package()).data.text();
}

describe('a page', () => {
  // The sizes cover an empty project, a full group of four bytes, and groups with a rest: 1,
  // 262145 and 600001 each leave a single byte for the last group.
  it.each([0, 1, 4, 262144, 262145, 600001])('holds a project of %i bytes, and gives it back', async size => {
    // A pattern that varies from byte to byte, so that swapped or lost pieces show. The products
    // stay below 2 to the power of 53 and are therefore exact, and the array keeps the lowest
    // eight bits.
    const bytes = new Uint8Array(size).map((_, i) => (i * 2654435761) >>> 13);
    const page = await writePage(undefined, {type: 'blob', title: '', analysis, arrayBuffer: bytes.buffer});
    const chunks = [...page.matchAll(/<script data="([^"]*)">decodeChunk\((\d+)\)<\/script>\n/g)];
    expect(chunks.map(([, , length]) => Number(length)).reduce((a, b) => a + b, 0)).toBe(size);
    // Every started group of four bytes takes five characters, so a single byte takes 5 and four
    // bytes take 5 as well. The number given to decodeChunk is the true length, which tells the
    // filling from the content.
    expect(chunks.map(([, chunk]) => chunk.length)).toEqual(
      chunks.map(([, , length]) => 5 * Math.ceil(Number(length) / 4))
    );
    if (size) expect(Buffer.from((await unpackage(text(page))).data).equals(bytes)).toBe(true);
  });

  it('writes the digits that would end an attribute in another way', () => {
    const target = new Uint8Array(5);
    // The number is 1718, whose digits in base 85 are 18, 20, 0, 0, 0, the lowest first. Counted
    // on from "*", 18 and 20 would be "<" and ">", and they are written as "(" and ")" instead.
    // Each zero is a "*".
    encodeBase85(new Uint8Array(new Uint32Array([18 + 20 * 85]).buffer), target, 0);
    expect(new TextDecoder().decode(target)).toBe('()***');
  });

  it('has only what the options ask for', async () => {
    const plain = await writePage();
    expect(plain).toContain('<title>Packaged Project</title>');
    expect(plain).toContain('#75c1c426');
    expect(plain).toContain('id="loading-inner"');
    expect(plain).not.toMatch(/rel="icon"|class="loading-text"|class="loading-image"|cursor: url/);
    expect(plain).toContain('"pixel"');
    expect(plain).not.toContain('"curly"');

    // The five letters of "image" are "aW1hZ2U=" in Base64, which the cursor's address below must
    // contain.
    const image = new File(['image'], 'i.png', {type: 'image/png'});
    const rich = await writePage(options => {
      options.app.icon = image;
      // A stretched picture becomes the background of the loading screen, and without the progress
      // bar its element must be gone, too.
      options.loadingScreen = {progressBar: false, text: 'Soon', imageMode: 'stretch', image};
      options.cursor = {type: 'custom', custom: image, center: {x: 3, y: 4}};
    });
    expect(rich).toContain('<h1 class="loading-text">Soon</h1>');
    expect(rich).toContain('cursor: url(data:image/png;base64,aW1hZ2U=) 3 4, auto;');
    expect(rich).toMatch(/#loading \{\s*background-image: url\(data:/);
    expect(rich).not.toContain('id="loading-inner"');
  });

  it('changes with every setting of the player', async () => {
    // Lists the path of every single setting. An empty record counts as a setting itself, or
    // "cloudVariables.custom" would be passed over.
    const leavesOf = (record: object, path: string[] = []): string[][] =>
      Object.entries(record).flatMap(([key, value]) =>
        isRecord(value) && Object.keys(value).length ? leavesOf(value, [...path, key]) : [[...path, key]]
      );
    const choices: Record<string, string> = {auto: 'none', html: 'zip'};
    // Gives a value that differs from the default but keeps its kind: true becomes false, 1
    // becomes 2, and a color another color. What is left, such as null or an empty record, becomes
    // a file.
    const otherThan = (value: unknown): unknown => {
      if (typeof value === 'boolean') return !value;
      if (typeof value === 'number') return value + 1;
      if (typeof value === 'string') return value.startsWith('#') ? '#123456' : (choices[value] ?? `${value}x`);
      return Array.isArray(value) ? ['data:,'] : new File(['x'], 'x.png', {type: 'image/png'});
    };
    // The comparison needs pages that depend on nothing but the options. If something random got
    // into them, all would differ, and the list of unseen settings would come out empty.
    const before = await writePage();
    const unseen: string[] = [];
    for (const path of leavesOf(DEFAULT_OPTIONS())) {
      const page = await writePage(options => {
        // Walks to the record that holds the setting, then changes that one alone. Every round
        // starts from fresh defaults, so changes do not add up.
        const owner = path.slice(0, -1).reduce((record: any, key) => record[key], options);
        owner[path.at(-1)!] = otherThan(owner[path.at(-1)!]);
      });
      if (page === before) unseen.push(path.join('.'));
    }
    // The order is that of the default options. A new setting without an effect on the page fails
    // here until it is either used or listed.
    expect(unseen).toEqual([
      // What the user edits; the player gets its copy.
      'custom.csp',
      // Settings of others, which have to be chosen first.
      'loadingScreen.imageMode',
      // Of programs.
      ...['stripElectron', 'app.packageName', 'app.windowMode', 'app.version', 'app.escapeBehavior'],
      'app.windowControls',
      ...['cloudVariables.cloudHost', 'cloudVariables.custom', 'cursor.custom', 'cursor.center.x', 'cursor.center.y'],
      ...['steamworks.appId', 'steamworks.onError', 'bakeExtensions']
    ]);
  });

  it('keeps every text of project and settings in its place', async () => {
    // Holds what ends a script, a style and an attribute, so it would break out of each of these
    // places if it were written as it is.
    const bad = '</script></style><script>bad()</script>"';
    const page = await writePage(options => {
      options.app.windowTitle = bad;
      // The type of a file gets into its data address, and with it into an attribute of the page.
      options.app.icon = new File(['x'], 'x', {type: 'image/png"><b>bad'});
      options.loadingScreen.text = bad;
      options.csp = bad;
      options.username = bad;
      options.projectId = bad;
      // Here the text is the name of a variable, which the start script has to quote.
      options.cloudVariables = {...options.cloudVariables, mode: 'custom', custom: {[bad]: 'local'}};
      options.appearance = {background: `var(--x, ${bad})`, foreground: bad, accent: bad};
      options.monitors = {editableLists: false, variableColor: bad, listColor: bad};
      // Neither a text nor zero is a usable size, so the page must fall back to 480 by 360.
      options.stageWidth = bad as never;
      options.stageHeight = 0;
      options.cursor = {type: bad as never, custom: null, center: {x: bad as never, y: 0}};
    });
    expect(page).not.toContain('<script>bad');
    expect(page).not.toContain('<b>bad');
    expect(page).toContain('<title>&lt;/script&gt;');
    expect(page).toContain('scaffolding.width = 480;');
    expect(page).toContain('scaffolding.height = 360;');
  });

  it('is made of a project with a damaged costume, too, for which players have a stand-in', async () => {
    // A copy, because the damage below would otherwise reach the project that the other tests
    // share.
    const arrayBuffer = game.arrayBuffer.slice(0);
    const {
      packed: [bytes]
    } = await (await ZipArchive.open(new Uint8Array(arrayBuffer))).get('a.svg')!.readPacked!();
    // The packed bytes are expected to be a view into the copy, so this spoils the archive itself.
    // Deflate cannot read them: the first bits already name a block type that does not exist.
    bytes.fill(255);
    expect(await writePage(undefined, {...game, arrayBuffer})).toContain('getProjectData');
  });

  // In the second case, opening and closing tag look paired. But HTML ignores an opening tag
  // inside a script, so the inner closing tag ends the page's own script, and the outer one is
  // left over.
  it.each([
    ['"</script>"', 'do not balance'],
    ['"<script></script>"', 'do not balance'],
    ['"<script>"', 'nothing closes the one at byte']
  ])('is not made with the script %s, which would break it', async (script, message) => {
    await expect(writePage(options => (options.custom.js = script))).rejects.toThrow(message);
  });

  it('loads plain extensions first, then those that it holds', async () => {
    vi.spyOn(console, 'warn').mockImplementation(() => {});
    // The list passed below mixes the kinds: two scripts that can be fetched, one that fails, and
    // a data address, which is not fetched at all.
    const [a, b, gone] = [...Object.keys(scripts), 'https://c.example/c.js'];
    const listed = async (bakeExtensions: boolean): Promise<{urls: string[]; progress: number[]}> => {
      const packager = prepare(options =>
        Object.assign(options, {bakeExtensions, extensions: [a, 'data:,d', gone, b]})
      );
      const progress: number[] = [];
      packager.addEventListener('fetch-extensions', event => progress.push(event.detail.progress));
      const page = await (await packager.package()).data.text();
      // Reads the addresses back from the start script, up to the first bracket that is followed
      // by a call of map.
      return {urls: JSON.parse(/__OVELT_EXTENSION_LOADS__ = (\[.*?\])\.map/.exec(page)![1]), progress};
    };
    expect(await listed(false)).toEqual({urls: [a, 'data:,d', gone, b], progress: []});
    const {urls, progress} = await listed(true);
    // Three of the four addresses are fetched, so progress goes up in thirds. The failing one
    // counts as a step, too, and keeps its place among the copied scripts as a plain address.
    expect(progress).toEqual([0, 1 / 3, 2 / 3, 1]);
    expect(urls.map(url => decodeURIComponent(url))).toEqual([
      'data:,d',
      'data:text/javascript;,(function(Scratch) { a() // end\n })(Scratch);',
      gone,
      'data:text/javascript;,(function(Scratch) { b()\n })(Scratch);'
    ]);
  });
});

// The names are compared in order, so the project's files must come before the page and its
// script. A project of type "blob" is stored whole even where the target would unpack it. Its
// bytes are the same sample archive, which is why all three cases are recognized as "sb3" in the
// end.
describe('an archive', () => {
  it.each([
    ['zip', 'sb3', ['assets/project.json', 'assets/a.svg', 'index.html', 'script.js']],
    ['zip-one-asset', 'sb3', ['project.zip', 'index.html', 'script.js']],
    ['zip', 'blob', ['project.zip', 'index.html', 'script.js']]
  ] as const)('for %s with a project of type %s', async (target, type, names) => {
    const packager = prepare(
      options => {
        options.target = target;
        options.app.windowTitle = 'a/b';
      },
      {...game, type}
    );
    const progress: number[] = [];
    packager.addEventListener('zip-progress', event => progress.push(event.detail.progress));
    const {data: file, filename} = await packager.package();
    const data = new Uint8Array(await file.arrayBuffer());
    expect(filename).toBe('a/b.zip');
    expect(progress.at(-1)).toBe(1);
    const archive = await ZipArchive.open(data);
    expect(archive.entries.map(entry => entry.name)).toEqual(names);
    const page = new TextDecoder().decode(await archive.get('index.html')!.read());
    expect(page).toContain('<script src="script.js"></script>');
    // The player has to be in the separate script and not in the page as well.
    expect(page).not.toContain('var Scaffolding');
    expect((await unpackage(data)).type).toBe('sb3');
  });
});

it('works once, and not after it was aborted', async () => {
  const packager = prepare();
  const first = packager.package();
  // The first call is still running here. The second must be refused at once and must not disturb
  // it, as the next line shows.
  await expect(packager.package()).rejects.toThrow('Packager was already used');
  expect((await first).filename).toBe('Packaged Project.html');

  const aborted = prepare();
  aborted.abort();
  await expect(aborted.package()).rejects.toThrow('Aborted');
  // Stands last, because the packagers above need the adapter.
  installAdapter(null);
  await expect(prepare().package()).rejects.toThrow('Missing adapter');
});
