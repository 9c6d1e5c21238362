/*
 * Makes two classic scripts and a table of fonts, side by side, in one folder. The packager's step
 * runs this one first, then puts every file of that folder into its page, so whatever lands here
 * travels with the page.
 */
import {mkdir, readdir, readFile, rm, writeFile} from 'node:fs/promises';
import {join} from 'node:path';
import {root} from '../setup.mjs';

/** What packaged projects are made of, for the packager's page: dist/player. */
export const player = {
  name: 'player',
  inputs: [
    'common',
    'platform',
    'project',
    'costume-image',
    'storage',
    'serialization',
    'vm',
    'ui',
    'player',
    'static/default-assets',
    'tools/messages.mjs',
    'vite.config.ts'
  ],
  output: 'dist/player/player.js',
  // Loaded only when there is something to build, which saves each start some time.
  async run() {
    process.env.NODE_ENV = 'production';
    const {build} = await import('vite');
    // Must end before the three writers start, or it could delete what they have just written.
    await rm(join(root, 'dist/player'), {recursive: true, force: true});
    const script = (entry, name, file) =>
      build({
        configFile: join(root, 'player/vite.config.ts'),
        build: {lib: {entry: join(root, entry), formats: ['iife'], name, fileName: () => file}}
      });
    await Promise.all([
      script('player/scaffolding/index.ts', 'Scaffolding', 'player.js'),
      script('player/scaffolding-addons/index.ts', 'ScaffoldingAddons', 'player-addons.js'),
      writeFonts()
    ]);
  }
};

/** File names to data addresses. */
async function writeFonts() {
  const folder = join(root, 'static/default-assets/fonts');
  const files = (await readdir(folder)).filter(file => file.endsWith('.ttf'));
  // Cuts off the four characters of ".ttf", so "Sans.ttf" is listed as "Sans".
  const fonts = await Promise.all(
    files.map(async file => [file.slice(0, -4), `data:font/ttf;base64,${await readFile(join(folder, file), 'base64')}`])
  );
  // The folder was just removed, and the script builds running beside this may not have made it
  // again yet.
  await mkdir(join(root, 'dist/player'), {recursive: true});
  await writeFile(join(root, 'dist/player/player-fonts.json'), JSON.stringify(Object.fromEntries(fonts)));
}
