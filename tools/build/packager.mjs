import {readdir, readFile, writeFile} from 'node:fs/promises';
import {parse} from 'node:path';
import {root} from '../setup.mjs';
import {player} from './player.mjs';
import {step} from './step.mjs';

const output = `${root}/dist/packager`;

/** The packager's page, apart from the editor's because it has an origin of its own: dist/packager. */
export const packager = {
  name: 'packager',
  inputs: [...player.inputs, 'packager'],
  output: 'dist/packager/standalone.html',
  async run() {
    await Promise.all([buildPage(), step(player)]);
    await addPlayer();
  }
};

async function buildPage() {
  process.env.NODE_ENV = 'production';
  // Loaded only when there is something to build, which saves each start some time.
  const vite = await import('vite');
  const {config} = await vite.loadConfigFromFile({command: 'build', mode: 'production'}, `${root}/vite.config.ts`);
  await vite.build({
    ...config,
    configFile: false,
    root: `${root}/packager`,
    logLevel: 'warn',
    build: {...config.build, outDir: output, rolldownOptions: {input: `${root}/packager/standalone.html`}}
  });
}

/** What packages are made of travels in the page's document, from which the page takes it. */
async function addPlayer() {
  const folder = `${root}/dist/player`;
  const scripts = (await readdir(folder)).map(async file => {
    const text = await readFile(`${folder}/${file}`, 'utf8');
    if (/<\/script/i.test(text)) throw new Error(`${file} would end the script element that holds it`);
    return `<script type="p4-standalone-asset" data-name="${parse(file).name}">${text}</script>\n`;
  });
  const page = await readFile(`${output}/standalone.html`, 'utf8');
  const assets = (await Promise.all(scripts)).join('');
  await writeFile(
    `${output}/standalone.html`,
    page.replace('<div id="app">', start => assets + start)
  );
}
