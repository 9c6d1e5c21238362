import {afterEach, expect, it, vi} from 'vitest';
import {writeZip} from '../../../storage/zip-archive';
import {collectCustomExtensionSources} from './extension-sources';

afterEach(() => vi.unstubAllGlobals());

it('reads the scripts of loaded extensions once more, and calls no other address', async () => {
  const called: string[] = [];
  vi.stubGlobal('fetch', async (url: string) => {
    called.push(url);
    return new Response('script');
  });
  const [loaded, refused] = ['https://a.test/loaded.js', 'https://b.test/refused.js'];
  const project = {extensionURLs: {loaded}, targets: [{extensionURLs: {refused}}]};
  const data = new TextEncoder().encode(JSON.stringify(project));
  const sb3 = new Blob([await writeZip([{name: 'project.json', data, compression: 'DEFLATE'}])]);
  expect(await collectCustomExtensionSources(sb3, [loaded, 'https://c.test/other.js'])).toEqual({[loaded]: 'script'});
  expect(called).toEqual([loaded]);
});
