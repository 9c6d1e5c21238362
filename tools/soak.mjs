// node tools/soak.mjs [COUNT] [FIRST]: opens and saves so many random projects, whole and damaged, from seed FIRST on.
// node tools/soak.mjs FILE…: opens and saves these projects, and compares blocks, comments, monitors, order and files.
// Either way the saved projects are also written as text and built again, and so are projects with all kinds of blocks.
// Names every seed that hangs, crashes or changes on its second save, and ends with 1 when there was one.
import {readFileSync} from 'node:fs';
import {load} from './setup.mjs';

const args = process.argv.slice(2);
const [count = 2000, first = 0] = args.map(Number);
const LIMIT = 10_000;

// The log binds the console when it is loaded, and has a line for everything odd in every project.
const print = console.log;
for (const channel of ['debug', 'log', 'info', 'warn', 'error']) console[channel] = () => {};
const {checkFile, checkSeed} = await load('serialization/soak.ts');
const {checkScriptsOfSeed, checkTextOfFile, checkTextOfSeed} = await load('text-language/soak.ts');

let faults = 0;
if (Number.isNaN(count)) {
  for (const file of args) {
    try {
      const bytes = readFileSync(file);
      print(`${file}: ${await checkFile(bytes)}, ${await checkTextOfFile(bytes)}`);
    } catch (error) {
      faults++;
      print(`${file}: ${error.stack ?? error}`);
    }
  }
  process.exit(faults ? 1 : 0);
}
for (const isDamaged of [false, true]) {
  const start = performance.now();
  let opened = 0;
  for (let seed = first; seed < first + count; seed++) {
    let timer;
    const late = new Promise((_, reject) => {
      timer = setTimeout(() => reject(new Error('took too long')), LIMIT);
    });
    try {
      if (!(await Promise.race([checkSeed(seed, isDamaged), late]))) continue;
      opened++;
      await Promise.race([checkTextOfSeed(seed, isDamaged), late]);
      if (!isDamaged) await Promise.race([checkScriptsOfSeed(seed), late]);
    } catch (error) {
      faults++;
      print(`seed ${seed}${isDamaged ? ', damaged' : ''}: ${error.stack ?? error}`);
    }
    clearTimeout(timer);
  }
  const seconds = ((performance.now() - start) / 1000).toFixed(1);
  print(`${count} ${isDamaged ? 'damaged' : 'valid'} projects: ${opened} opened and saved, ${seconds} s`);
}
print(`${faults} faults`);
process.exit(faults ? 1 : 0);
