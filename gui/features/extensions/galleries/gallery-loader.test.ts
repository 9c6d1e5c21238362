/*
 * Tests the gallery loader in Node with fake globals for window, localStorage and fetch. A test
 * fills the answers record with documents by address, calls the loader and looks at the published
 * state. The loader is imported afresh before each test, so its state and its counters start over,
 * while the fake storage keeps its contents.
 */
import {existsSync} from 'node:fs';
import {beforeEach, expect, it, vi} from 'vitest';

/**
 * Hoisted above the imports, because the table of galleries reads its addresses while its module
 * is being evaluated; the globals have to exist by then.
 */
const answers = vi.hoisted(() => {
  const addresses = {pelmoraGallery: 'https://pelmora.test', wexmoorGallery: 'https://wexmoor.test'};
  const stored = new Map<string, string>();
  const documents: Record<string, unknown> = {};
  Object.assign(globalThis, {
    window: {EditorPreload: {addresses}},
    localStorage: {
      getItem: (key: string) => stored.get(key) ?? null,
      setItem: (key: string, value: string) => void stored.set(key, value)
    },
    fetch: async (url: string) => {
      // Awaiting the entry lets a test store a promise and so decide when the answer arrives. An
      // address without an entry answers 404.
      const answer = await documents[url];
      return answer === undefined ? new Response('', {status: 404}) : Response.json(answer);
    }
  });
  return documents;
});
const copy = 'https://ov-extensions.ovelt.invalid';
const list = '/generated-metadata/extensions-v0.json';

let loader: typeof import('./gallery-loader');
beforeEach(async () => {
  // Without this the import below would return the same module again, and custom ids would not
  // start at custom_1.
  vi.resetModules();
  // Emptied in place, since the fake fetch holds on to this very object.
  for (const url of Object.keys(answers)) delete answers[url];
  loader = await import('./gallery-loader');
});

const found = () =>
  loader.getGalleryState().gallery!.map(({source, name, extensionURL}) => [source, name, extensionURL]);

it('the table of galleries knows which copies there are', async () => {
  const {GALLERY_SOURCES} = await import('./gallery-sources');
  for (const {name, hasCopy = false} of GALLERY_SOURCES) expect(existsSync(`static/galleries/${name}`)).toBe(hasCopy);
});

it('galleries are read from their site, the copy or the last time; others are not asked', async () => {
  // Entries that are no records, or have no slug, should vanish. The one named odd has a number
  // for a name, so its id is shown instead.
  answers[copy + list] = {
    extensions: [
      {
        id: 'clock',
        name: 'Clock',
        slug: 'clock',
        docs: true,
        samples: ['Sea Clock', 3],
        by: [{name: 'A', link: 'javascript:x'}, 7]
      },
      null,
      'x',
      {id: 'noscript', name: 'No script'},
      {id: 'odd', slug: 'odd', name: 5, image: {}}
    ]
  };
  answers[`https://pelmora.test${list}`] = {extensions: [{name: 'A B', featured: true}, {name: 'Other'}]};
  answers['https://wexmoor.test/Gallery%20Files/Extension-Keys.json'] = {
    extensions: {Keys: {url: 'keys.js', creator: 'W'}, Old: {url: 'old.js', isDeprecated: true}}
  };
  await loader.loadGallerySources();
  const expected = [
    ['pelmora', 'A B', 'https://pelmora.test/featured/A B.js'],
    ['wexmoor', 'Keys', 'https://wexmoor.test/extension-code/keys.js'],
    ['ovelt', 'Clock', `${copy}/clock.js`],
    ['ovelt', 'odd', `${copy}/odd.js`]
  ];
  // Both sides are sorted because galleries are added in the order in which they answer.
  expect(found().sort()).toEqual(expected.sort());
  expect(loader.getGalleryState().sourceStatuses).toEqual({pelmora: 'loaded', wexmoor: 'loaded', ovelt: 'loaded'});
  expect(loader.getGalleryState().gallery!.find(({name}) => name === 'Clock')).toMatchObject({
    docsURI: `${copy}/clock`,
    credits: [{name: 'A', link: undefined}],
    samples: [{href: `editor?project_url=${copy}/samples/Sea%20Clock.sb3`, text: 'Sea Clock'}]
  });

  // The site and the copy now both answer 404, so the list has to come from what the first load
  // stored.
  delete answers[`https://pelmora.test${list}`];
  await loader.loadGallerySources();
  expect(found().sort()).toEqual(expected.sort());
});

it('a gallery of the user stays until it is removed, also while it loads', async () => {
  let arrive = (_: unknown): void => {};
  const url = 'https://club.test/list.json';
  // The answer is held back until arrive is called, which leaves time to remove the gallery during
  // its load.
  answers[url] = new Promise(resolve => {
    arrive = resolve;
  });
  loader.addCustomGallery({name: 'Club', url, unsandboxed: false});
  loader.removeCustomGallery('custom_1');
  arrive([{id: 'late', js: 'late.js'}]);
  // There is no event to wait for when a late answer is dropped, so the rest of the load just gets
  // some time to run.
  await new Promise(resolve => setTimeout(resolve, 20));
  expect(loader.getGalleryState().customSources).toEqual([]);
  // The gallery is a list by now, not null: removing a gallery starts loadGallerySources, which
  // publishes before it first waits.
  expect(found().map(([source]) => source)).not.toContain('custom_1');

  answers[url] = [{id: 'arm', js: 'arm.js', icon: 'arm.svg', docs: 'javascript:x'}, 3, {name: 'nothing to load'}];
  loader.addCustomGallery({name: 'Club', url, unsandboxed: false});
  // The same address again keeps the id custom_2 and takes the new name and choice. The load begun
  // for the first record must not add its items as well.
  loader.addCustomGallery({name: 'Robots', url, unsandboxed: true});
  await vi.waitFor(() => expect(loader.getGalleryState().sourceStatuses.custom_2).toBe('loaded'));
  expect(loader.getGalleryState().customSources).toEqual([{id: 'custom_2', name: 'Robots', url, unsandboxed: true}]);
  const items = loader.getGalleryState().gallery!.filter(({source}) => source === 'custom_2');
  expect(items).toHaveLength(1);
  expect(items[0]).toMatchObject({
    extensionURL: 'https://club.test/arm.js',
    iconURL: 'https://club.test/arm.svg',
    docsURI: undefined
  });
});
