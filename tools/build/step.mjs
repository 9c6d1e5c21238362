import {createHash} from 'node:crypto';
import {existsSync, mkdirSync, readFileSync, readdirSync, statSync, writeFileSync} from 'node:fs';
import {join} from 'node:path';
import {root} from '../setup.mjs';

const ignored = new Set(['node_modules', 'dist', '.cache', '.git']);

const stampOf = name => join(root, '.cache', 'steps', name);

/**
 * Whether the inputs are those of the last run and its output is still there.
 * Inputs are files and folders relative to the repository; test files do not count.
 */
export function isCurrent({name, inputs, output}, digest = digestOf(inputs)) {
  const stamp = stampOf(name);
  return existsSync(join(root, output)) && existsSync(stamp) && readFileSync(stamp, 'utf8') === digest;
}

/** Runs a build step unless it is current. */
export async function step({name, inputs, output, run}) {
  const digest = digestOf(inputs);
  if (isCurrent({name, inputs, output}, digest)) return false;
  const start = performance.now();
  await run();
  mkdirSync(join(root, '.cache', 'steps'), {recursive: true});
  writeFileSync(stampOf(name), digest);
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
