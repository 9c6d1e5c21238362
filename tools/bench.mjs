// npm run bench [-- names]: runs the benchmarks whose names begin so, or all, one JSON line each:
// {"name", "value", "unit"} with "max" or "min", the value that it must not pass. Ends with 1 when one does.
//
// A benchmark is an entry of the default export of a *.bench.ts file: {name, unit, max or min, run}, where run answers
// the value. Figures that depend on the machine are ratios of two times taken in the same run.
import {readdirSync} from 'node:fs';
import {join} from 'node:path';
import {setTimeout as sleep} from 'node:timers/promises';
import {load, root, setUp} from './setup.mjs';

setUp();
const wanted = process.argv.slice(2);
const ignored = new Set(['node_modules', 'dist', '.cache', '.git']);
const MOST_MINUTES = 2;
const tooLong = async () => {
  await sleep(MOST_MINUTES * 60_000);
  throw new Error(`it takes longer than ${MOST_MINUTES} minutes`);
};
let passed = true;

for (const file of benchFiles(root)) {
  const module = await load(file);
  for (const {name, unit, max, min, run} of module.default) {
    if (wanted.length && !wanted.some(w => name.startsWith(w))) continue;
    try {
      const value = Number((await Promise.race([run(), tooLong()])).toPrecision(4));
      console.log(JSON.stringify({name, value, unit, max, min}));
      if (value > (max ?? Infinity) || value < (min ?? -Infinity) || Number.isNaN(value)) passed = false;
    } catch (error) {
      passed = false;
      console.error(`${name} failed:`, error);
    }
  }
  await module.close?.();
}
process.exit(passed ? 0 : 1);

function benchFiles(folder) {
  return readdirSync(folder, {withFileTypes: true})
    .flatMap(entry => {
      if (ignored.has(entry.name)) return [];
      const path = join(folder, entry.name);
      if (entry.isDirectory()) return benchFiles(path);
      return entry.name.endsWith('.bench.ts') ? [path] : [];
    })
    .sort();
}
