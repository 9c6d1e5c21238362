// npm test: types, lint, build, unit tests, then everything that needs a real browser.
import {spawn} from 'node:child_process';
import {join} from 'node:path';
import {root, setUp} from './setup.mjs';

setUp();
const bin = name => join(root, 'node_modules', '.bin', name);

const MOST_MINUTES = 30;

/** Each check's output is shown in one piece, that of failed ones at the very end, where it is looked for. */
function check(name, command, args) {
  const start = performance.now();
  return new Promise(resolve => {
    const child = spawn(command, args, {cwd: root, env: {...process.env, FORCE_COLOR: '0'}});
    const output = [];
    // A test that never yields cannot be ended by its runner.
    const limit = setTimeout(() => {
      output.push(Buffer.from('\nStopped: it took too long.'));
      child.kill('SIGKILL');
    }, MOST_MINUTES * 60_000);
    child.stdout.on('data', chunk => output.push(chunk));
    child.stderr.on('data', chunk => output.push(chunk));
    child.on('close', code => {
      clearTimeout(limit);
      const text = Buffer.concat(output).toString().trim();
      console.log(
        `\n=== ${name}: ${code === 0 ? 'passed' : 'FAILED'} in ${((performance.now() - start) / 1000).toFixed(1)} s`
      );
      if (text && code === 0) console.log(text);
      resolve({name, passed: code === 0, text});
    });
  });
}

const vitest = project => check(`${project} tests`, bin('vitest'), ['run', '--project', project]);
const results = await Promise.all([
  check('types', bin('tsc'), ['-p', '.']),
  check('lint', bin('oxlint'), ['-c', 'oxlint.config.mjs', '--quiet']),
  check('format', bin('oxfmt'), ['--check', '.']),
  check('build', process.execPath, ['tools/build.mjs']),
  vitest('unit')
]);
if (results.find(r => r.name === 'build').passed) {
  results.push(...(await Promise.all([vitest('browser'), vitest('app')])));
}

const failed = results.filter(r => !r.passed);
const unsteady = results.flatMap(({text}) => text.match(/^Only at the second try.*/gm) ?? []);
if (unsteady.length) console.log(`\n${unsteady.join('\n')}`);
for (const {name, text} of failed) console.log(`\n=== ${name}: FAILED\n${text}`);
console.log(`\n${results.length - failed.length} passed, ${failed.length} failed`);
process.exit(failed.length ? 1 : 0);
