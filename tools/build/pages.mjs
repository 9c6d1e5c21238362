import {execFileSync} from 'node:child_process';
import {cp, readdir, rename} from 'node:fs/promises';
import {root} from '../setup.mjs';
import {player} from './player.mjs';

/** For reports of faults; an unpacked archive has none. */
function findCommit() {
  try {
    return execFileSync('git', ['rev-parse', '--short=7', 'HEAD'], {cwd: root, stdio: ['ignore', 'pipe', 'ignore']})
      .toString()
      .trim();
  } catch {
    return '0000000';
  }
}

/** Fonts may only be handed on together with the texts of their licences. */
async function copyFontLicences() {
  const packages = `${root}/node_modules/@fontsource`;
  const own = `${root}/static/default-assets/fonts`;
  const target = `${root}/dist/editor/assets`;
  const [names, files] = await Promise.all([readdir(packages), readdir(own)]);
  const texts = files.filter(file => file.endsWith('.LICENSE.txt'));
  await Promise.all([
    ...names.map(name => cp(`${packages}/${name}/LICENSE`, `${target}/${name}.LICENSE.txt`)),
    ...texts.map(text => cp(`${own}/${text}`, `${target}/${text}`))
  ]);
}

/** The editor's pages: dist/editor. */
export const pages = {
  name: 'pages',
  inputs: [...player.inputs, 'text-language', 'paint', 'gui', 'settings', 'addons-page', 'static', 'tsconfig.json'],
  output: 'dist/editor',
  // Loaded only when there is something to build, which saves each start some time.
  async run() {
    process.env.VITE_COMMIT ??= findCommit();
    // Set by whoever starts this, such as a benchmark, it would make pages that do not run.
    process.env.NODE_ENV = 'production';
    await (await import('vite')).build({root, configFile: `${root}/vite.config.ts`, logLevel: 'warn'});
    // Stored settings and windows know the page under this address.
    await rename(`${root}/dist/editor/addons-page`, `${root}/dist/editor/addons`);
    // The block editor asks for its pictures and sounds by name.
    await cp(`${root}/static/blocks-media`, `${root}/dist/editor/static/blocks-media`, {recursive: true});
    await copyFontLicences();
  }
};
