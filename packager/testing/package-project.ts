import {readFileSync} from 'node:fs';
import {fileURLToPath} from 'node:url';
import {installAdapter, pageAdapter} from '../engine/adapter';
import {Packager} from '../engine/packager';
import type {PackagerOptions} from '../options';
import {downloadProject} from '../project/download-project';

const read = (name: string): string =>
  readFileSync(fileURLToPath(new URL(`../../dist/player/${name}`, import.meta.url)), 'utf8');

/**
 * Packages a project file with the built player, without the packager's page. `online` has the scripts of extensions by
 * their addresses.
 */
export async function packageProject(...given: Parameters<typeof preparePackager>): Promise<{data: Uint8Array}> {
  const {data} = await (await preparePackager(...given)).package();
  return {data: new Uint8Array(await data.arrayBuffer())};
}

/** With the project loaded, as when the user is about to click "Package". */
export async function preparePackager(
  file: Uint8Array,
  change: (options: PackagerOptions) => unknown = () => {},
  online: Record<string, string> = {}
): Promise<Packager> {
  globalThis.__ASSETS__ = {
    player: read('player.js'),
    'player-addons': read('player-addons.js'),
    'player-fonts': read('player-fonts.json')
  };
  installAdapter({
    ...pageAdapter,
    readAsURL: async image => `data:${image.type};base64,${Buffer.from(await image.arrayBuffer()).toString('base64')}`,
    fetchExtensionScript: async url => online[url] ?? Promise.reject(new Error('Tests have no network.'))
  });
  const packager = new Packager();
  packager.project = await downloadProject(new Uint8Array(file).buffer);
  packager.options = Packager.DEFAULT_OPTIONS();
  packager.options.extensions = Object.values(packager.project.analysis.extensionURLs);
  change(packager.options);
  return packager;
}
