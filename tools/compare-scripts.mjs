// node tools/compare-scripts.mjs [COUNT] [FIRST]: runs so many projects with random scripts, from seed FIRST on,
// interpreted and compiled, and prints each that differs, cut down to the blocks that matter. Ends with 1 when there
// was one.
import {root, setUp} from './setup.mjs';

setUp();
const {runnerImport} = await import('vite');
const [count = 2000, first = 0] = process.argv.slice(2).map(Number);

// The log binds the console when it is loaded, and the compiler has much to say about odd scripts.
const print = console.log;
for (const channel of ['debug', 'log', 'info', 'warn', 'error']) console[channel] = () => {};
const {
  module: {explainDifference}
} = await runnerImport(`${root}/vm/compiler/comparison/shrink.ts`, {root, configFile: false, logLevel: 'error'});

let differences = 0;
const start = performance.now();
for (let seed = first; seed < first + count; seed++) {
  const text = await explainDifference(seed);
  if (!text) continue;
  differences++;
  print(`seed ${seed}: ${text}`);
}
print(`${count} projects, ${differences} differences, ${Math.round((performance.now() - start) / 1000)} s`);
process.exit(differences ? 1 : 0);
