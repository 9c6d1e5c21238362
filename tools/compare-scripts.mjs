// node tools/compare-scripts.mjs [COUNT] [FIRST]: runs so many projects with random scripts, from seed FIRST on,
// interpreted and compiled, and prints each that differs, cut down to the blocks that matter. Each also runs again after
// it was written as text and built from it. Ends with 1 when there was a difference.
import {isDeepStrictEqual} from 'node:util';
import {load, setUp} from './setup.mjs';

setUp();
const [count = 2000, first = 0] = process.argv.slice(2).map(Number);

// The log binds the console when it is loaded, and the compiler has much to say about odd scripts.
const print = console.log;
for (const channel of ['debug', 'log', 'info', 'warn', 'error']) console[channel] = () => {};
const {explainDifference} = await load('vm/compiler/comparison/shrink.ts');
const {RandomProject} = await load('vm/compiler/comparison/random-project.ts');
const {run} = await load('vm/compiler/comparison/compare.ts');
const {fromProjectFile, toProjectFile} = await load('vm/compiler/comparison/project-file.ts');
const {throughText} = await load('text-language/soak.ts');

async function runsDifferentlyFromText(seed) {
  const plain = value => JSON.parse(JSON.stringify(value));
  const project = plain(toProjectFile(new RandomProject(seed).create()));
  const results = [];
  for (const version of [project, await throughText(project)]) {
    results.push(plain(await run(fromProjectFile(version), {compiler: true})));
  }
  return !isDeepStrictEqual(...results);
}

let differences = 0;
const start = performance.now();
for (let seed = first; seed < first + count; seed++) {
  const text =
    (await explainDifference(seed)) ??
    ((await runsDifferentlyFromText(seed)) && 'runs differently after it was written as text');
  if (!text) continue;
  differences++;
  print(`seed ${seed}: ${text}`);
}
print(`${count} projects, ${differences} differences, ${Math.round((performance.now() - start) / 1000)} s`);
process.exit(differences ? 1 : 0);
