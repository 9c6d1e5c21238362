/*
 * Runs the gallery reader in a real browser tab, since it parses pages with DOMParser. A table
 * pairs the files of a made-up site with the entries or the error message that reading it should
 * give. The sites go into the tab together, are read through a fake fetch, and the results come
 * back in table order for comparison.
 */
import {afterAll, beforeAll, expect, it} from 'vitest';
import {startBrowserBench, type BrowserBench} from '../../../../testing/browser';

/**
 * Shared by the whole file: started once before the tests and closed after them.
 */
let bench: BrowserBench;
beforeAll(async () => {
  bench = await startBrowserBench();
});
afterAll(() => bench.close());

/**
 * The doctype is what makes the reader take the text for a page; without it a body of links would
 * be refused as neither JSON nor HTML.
 */
const page = (body: string): string => `<!doctype html><body>${body}`;
/**
 * The closing slash matters when relative paths are resolved: arms.js becomes /gallery/arms.js,
 * but would become /arms.js without it.
 */
const site = 'https://club.test/gallery/';
/** Files of a site by path; the first is the gallery. */
const cases: Array<[string, Record<string, string>, unknown]> = [
  ['a list', {'': '[{"id": "a"}]'}, [{id: 'a'}]],
  ['an empty list', {'': '[]'}, 'The gallery does not contain valid JSON metadata or an HTML page.'],
  ['a text', {'': 'hello'}, 'The gallery does not contain valid JSON metadata or an HTML page.'],
  ['nothing', {}, 'HTTP status 404'],
  [
    'a page that holds its list',
    {
      '': page(
        '<script type="application/json">no</script>' +
          '<script type="application/json">{"extensions": [{"id": "b"}]}</script>'
      )
    },
    [{id: 'b'}]
  ],
  [
    'links',
    {
      '': page(`<a href="my-coolExtension.js">x</a><a href="/editor?url=arms.js"></a>
      <script src="/static/main.js"></script>
      <article><h3> Robot\n arms </h3><p>Grab.</p><img src="arm.png"><a data-copy="arms.js">copy</a></article>`)
    },
    [
      {name: 'My Cool Extension', slug: 'my-coolExtension', extensionURL: `${site}my-coolExtension.js`},
      {name: 'Arms', slug: 'arms', extensionURL: `${site}arms.js`}
    ]
  ],
  [
    'scripts that fill the page',
    {
      '': page('<script src="/static/app.js"></script>'),
      '/static/app.js':
        'x=[{name:"Maze",code:"maze.js",banner:"maze.png"},{code:"snake-game.js"},{filename:"Ball",url:"b.js"}]',
      'extensions/maze.js': '1',
      'images/maze.png': '1'
    },
    [
      {name: 'Maze', slug: 'maze', extensionURL: `${site}extensions/maze.js`, iconURL: `${site}images/maze.png`},
      {name: 'Snake Game', slug: 'snake-game', extensionURL: `${site}extensions/snake-game.js`},
      {name: 'Ball', slug: 'b', extensionURL: `${site}extensions/b.js`}
    ]
  ],
  [
    'a page without extensions',
    {'': page('<a href="/about">About</a>')},
    'Could not find any extensions in the page or its resources.'
  ]
];

it('reads galleries of every form', async () => {
  const tab = await bench.open('gui/features/extensions/galleries/custom-gallery-reader.ts');
  // The callback runs inside the tab and cannot see variables of this file, so the site and the
  // files are handed over as arguments.
  const results = await tab.evaluate(
    ([base, sites]) =>
      Promise.all(
        sites.map(async files => {
          // Paths become full addresses as a browser would resolve them: the empty path is the
          // gallery itself, extensions/maze.js lies below /gallery/, and /static/app.js starts at
          // the root of the site.
          const texts = new Map(Object.entries(files).map(([path, text]) => [new URL(path, base).href, text]));
          const fetchFn = async (url: string): Promise<Response> =>
            new Response(texts.get(url), {status: texts.has(url) ? 200 : 404});
          const {fetchGalleryItems} = (window as any).bench as typeof import('./custom-gallery-reader');
          // A failure turns into its message, so one refused gallery does not reject the
          // Promise.all and hide the other results.
          return fetchGalleryItems(base, {fetchFn}).catch(error => error.message);
        })
      ),
    [site, cases.map(([, files]) => files)] as const
  );
  for (const [i, [name, , expected]] of cases.entries()) {
    // A text in the table stands for the expected error message, a list for the expected entries.
    // The name of the case is shown when a comparison fails.
    if (typeof expected === 'string') expect(results[i], name).toBe(expected);
    else expect(results[i], name).toMatchObject(expected as object);
    if (Array.isArray(expected)) expect(results[i], name).toHaveLength(expected.length);
  }
});
