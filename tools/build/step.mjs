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
  const facts = [];
  const addFile = path => {
    if (/\.test\.tsx?$/.test(path)) return;
    const {size, mtimeMs} = statSync(`${root}/${path}`);
    facts.push(`${path}\0${size}\0${mtimeMs}`);
  };
  const addFolder = path => {
    for (const entry of readdirSync(`${root}/${path}`, {withFileTypes: true})) {
      if (ignored.has(entry.name)) continue;
      if (entry.isDirectory()) addFolder(`${path}/${entry.name}`);
      else addFile(`${path}/${entry.name}`);
    }
  };
  for (const input of [...inputs, 'package-lock.json', 'tools/build']) {
    const info = statSync(join(root, input), {throwIfNoEntry: false});
    if (info?.isDirectory()) addFolder(input);
    else if (info) addFile(input);
  }
  return createHash('sha256').update(facts.sort().join('\0')).digest('hex');
}
