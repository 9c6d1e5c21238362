import {copyFile, mkdir, readdir, readFile, rm, writeFile} from 'node:fs/promises';
import {dirname, join} from 'node:path';
import {root} from '../setup.mjs';

/** Loaded only when there is something to build, which saves each start some time. */
async function build(options) {
  const vite = await import('vite');
  return vite.build({root, configFile: false, publicDir: false, logLevel: 'warn', ...options});
}

/** The main process, its bridge scripts and the small pages: dist/src-*. */
export const shell = {
  name: 'shell',
  inputs: [
    'common',
    'platform/desktop-runtime',
    'src-main',
    'src-bridges',
    'src-renderer',
    'static/icon.png',
    'package.json'
  ],
  output: 'dist/src-main/main.js',
  run: () => Promise.all([buildMain(), buildBridges(), buildSmallPages(), copyIcon()])
};

function buildMain() {
  return build({
    build: {
      ssr: 'src-main/main.ts',
      outDir: 'dist/src-main',
      emptyOutDir: true,
      target: 'node20',
      rolldownOptions: {output: {entryFileNames: 'main.js', chunkFileNames: '[name].js'}}
    },
    // It brings a binary for each system.
    ssr: {noExternal: true, external: ['@napi-rs/keyring']}
  });
}

/** One classic script for each kind of window. Files that only others import are no bridges. */
async function buildBridges() {
  const files = [
    'editor',
    'extension-documentation',
    'file-access',
    'migrate',
    'packager',
    'security-prompt',
    'update'
  ];
  await rm(join(root, 'dist/src-bridges'), {recursive: true, force: true});
  await Promise.all(
    files.map(async name => write(`dist/src-bridges/${name}.js`, await bundle(`src-bridges/${name}.ts`)))
  );
}

/** Each page becomes one file, because its policy lets it load nothing. */
async function buildSmallPages() {
  const pages = (await readdir(join(root, 'src-renderer'), {recursive: true})).filter(name => name.endsWith('.html'));
  await rm(join(root, 'dist/src-renderer'), {recursive: true, force: true});
  await Promise.all(
    pages.map(async name => {
      const path = join('src-renderer', name);
      let html = await readFile(join(root, path), 'utf8');
      const inline = async (pattern, load) => {
        const found = await Promise.all(
          [...html.matchAll(pattern)].map(async ([tag, file]) => [tag, await load(join(dirname(path), file))])
        );
        for (const [tag, content] of found) html = html.replace(tag, () => content);
      };
      await inline(
        /<link rel="stylesheet" href="(.+?)">/g,
        async file => `<style>\n${await readFile(join(root, file), 'utf8')}</style>`
      );
      await inline(
        /<script src="(.+?)"><\/script>/g,
        async file => `<script>${(await bundle(file)).replaceAll('</script', '<\\/script')}</script>`
      );
      await write(`dist/${path}`, html);
    })
  );
}

async function copyIcon() {
  await mkdir(join(root, 'dist'), {recursive: true});
  await copyFile(join(root, 'static/icon.png'), join(root, 'dist/icon.png'));
}

/** The text of one classic script. */
async function bundle(entry) {
  const [{output}] = await build({
    build: {
      write: false,
      target: 'chrome120',
      lib: {entry: join(root, entry), formats: ['iife'], name: 'unused'},
      rolldownOptions: {output: {exports: 'none'}}
    }
  });
  return output[0].code;
}

async function write(path, text) {
  const full = join(root, path);
  await mkdir(dirname(full), {recursive: true});
  await writeFile(full, text);
}
