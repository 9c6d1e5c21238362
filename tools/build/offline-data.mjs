/*
 * Fills one folder in dist for the library and one for each folder in static/galleries. Contents
 * pass through memory as pairs of path and content, so generated files and files read from disk
 * are written the same way. The library is made first because the sample project is built from it.
 */
import {mkdir, readdir, readFile, rm, writeFile} from 'node:fs/promises';
import {dirname, join} from 'node:path';
import {promisify} from 'node:util';
import {brotliCompress} from 'node:zlib';
import {root} from '../setup.mjs';

const compress = promisify(brotliCompress);

/** The asset library and the extension galleries, every file compressed: dist/dist-*. */
export const offlineData = {
  name: 'offline data',
  inputs: ['static/library', 'static/galleries'],
  output: 'dist/dist-library-files',
  async run() {
    const {createLibrary} = await import('../../static/library/library.mjs');
    const {createSeaClock} = await import('../../static/galleries/sea-clock.mjs');
    const library = createLibrary();
    await writeFolder('dist-library-files', library.assets);
    for (const entry of await readdir(join(root, 'static/galleries'), {withFileTypes: true})) {
      if (!entry.isDirectory()) continue;
      const files = await readFolder(join(root, 'static/galleries', entry.name));
      // Joins the files read from disk before they are written, and would replace one of the same
      // path.
      if (entry.name === 'ovelt') files.set('samples/Sea Clock.sb3', await createSeaClock(library));
      await writeFolder(`dist-${entry.name}-extensions`, files);
    }
  }
};

async function readFolder(folder) {
  const entries = await readdir(folder, {recursive: true, withFileTypes: true});
  const paths = entries.filter(entry => entry.isFile()).map(entry => join(entry.parentPath, entry.name));
  // Keys are relative to the folder: with "/r/ovelt", "/r/ovelt/a/b.js" becomes "a/b.js".
  return new Map(await Promise.all(paths.map(async path => [path.slice(folder.length + 1), await readFile(path)])));
}

async function writeFolder(name, files) {
  const folder = join(root, 'dist', name);
  // Without this, files that have left the sources would stay in dist.
  await rm(folder, {recursive: true, force: true});
  await Promise.all(
    [...files].map(async ([path, content]) => {
      const target = join(folder, `${path}.br`);
      await mkdir(dirname(target), {recursive: true});
      await writeFile(target, await compress(content));
    })
  );
}
