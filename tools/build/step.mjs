import {createHash} from 'node:crypto';
import {existsSync, mkdirSync, readFileSync, readdirSync, statSync, writeFileSync} from 'node:fs';
import {join} from 'node:path';
import {root} from '../setup.mjs';

const ignored = new Set(['node_modules', 'dist', '.cache', '.git']);

/**
 * Runs a build step unless its inputs are those of the last run and its output is still there.
 * Inputs are files and folders relative to the repository; test files do not count.
 */
export async function step(name, {inputs, output, run}) {
  const stamp = join(root, '.cache', 'steps', name);
  const digest = digestOf(inputs);
  if (existsSync(join(root, output)) && existsSync(stamp) && readFileSync(stamp, 'utf8') === digest) return false;
  const start = performance.now();
  await run();
  mkdirSync(join(root, '.cache', 'steps'), {recursive: true});
  writeFileSync(stamp, digest);
  console.error(`built ${name} in ${((performance.now() - start) / 1000).toFixed(1)} s`);
  return true;
}

function digestOf(inputs) {
  const hash = createHash('sha256');
  const add = path => {
    const full = join(root, path);
    if (!existsSync(full)) return;
    const info = statSync(full);
    if (info.isDirectory()) {
      for (const entry of readdirSync(full).sort()) if (!ignored.has(entry)) add(join(path, entry));
    } else if (!/\.test\.tsx?$/.test(path)) {
      hash.update(`${path}\0${info.size}\0${info.mtimeMs}\0`);
    }
  };
  for (const input of [...inputs, 'package-lock.json', 'tools/build']) add(input);
  return hash.digest('hex');
}
