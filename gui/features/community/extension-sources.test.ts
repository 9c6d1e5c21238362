/*
 * Packs a project that names one extension at its top level and one in a target, and checks that
 * only the address that is also running is fetched.
 */
import {expect, it} from 'vitest';
import {writeZip} from '../../../storage/zip-archive';
import {collectCustomExtensionSources} from './extension-sources';

it('takes the scripts of loaded extensions, and calls no other address', async () => {
  const called: string[] = [];
  const getSource = async (url: string): Promise<string> => {
    called.push(url);
    return 'script';
  };
  const [loaded, refused] = ['https://a.test/loaded.js', 'https://b.test/refused.js'];
  const project = {extensionURLs: {loaded}, targets: [{extensionURLs: {refused}}]};
  const data = new TextEncoder().encode(JSON.stringify(project));
  const sb3 = new Blob([await writeZip([{name: 'project.json', data, compression: 'DEFLATE'}])]);
  // The third address runs but is not in the project, so it must not be fetched either.
  expect(await collectCustomExtensionSources(sb3, {addresses: [loaded, 'https://c.test/other.js'], getSource})).toEqual(
    {[loaded]: 'script'}
  );
  expect(called).toEqual([loaded]);
});
