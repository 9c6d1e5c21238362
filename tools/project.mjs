// npm run --silent project -- [options] FILE…: opens each project as the editor does, clicks the flag, runs it until
// nothing runs any more, and prints one line of JSON for it. The project's clock moves by one step time a step, so waits
// take no real time.
//
//   --steps N          at most so many steps (900)
//   --compiler off     interprets the scripts
//   --warp-timer off   lets scripts without screen refresh run as long as they like
//   --no-flag          does not click the flag
//   --answer TEXT      for the next question; may be given several times
//   --seed N           for random numbers
//   --save DIR         saves each project there afterwards, under its own name
import {createServer} from 'node:http';
import {existsSync, mkdirSync, readFileSync, renameSync, writeFileSync} from 'node:fs';
import {basename, extname, join, resolve} from 'node:path';
import {parseArgs} from 'node:util';
import {load, root, setUp} from './setup.mjs';

const TIMEOUT = 120_000;
const {values, positionals: files} = readArguments();
setUp();
const {step} = await import('./build/step.mjs');
const script = join(root, '.cache/project/runner.js');
await buildRunner();

const runOptions = {
  steps: Number(values.steps ?? 900),
  compiler: values.compiler !== 'off',
  warpTimer: values['warp-timer'] !== 'off',
  flag: !values['no-flag'],
  answers: values.answer ?? [],
  seed: values.seed === undefined ? null : Number(values.seed),
  save: values.save !== undefined
};
const folder = process.env.INIT_CWD ?? process.cwd();
const server = await serve();
const {chromium} = await import('playwright-core');
const {findBrowser} = await load('platform/desktop-runtime/find-browser.ts');
const browser = await chromium.launch({
  executablePath: await findBrowser(),
  args: [
    '--enable-unsafe-swiftshader',
    '--disable-background-networking',
    '--disable-component-update',
    '--disable-sync'
  ]
});
let page = null;
let failed = false;
try {
  for (const [number, file] of files.entries()) {
    const result = await runFile(file, number).catch(error => {
      failed = true;
      return {ok: false, error: error.message.replace(/^page\.evaluate: (Error: )?/, '').split('\n')[0]};
    });
    process.stdout.write(`${JSON.stringify({file, ...result})}\n`);
  }
} finally {
  await browser.close();
  server.close();
}
process.exitCode = failed ? 1 : 0;

async function runFile(file, number) {
  if (!existsSync(resolve(folder, file))) throw new Error(`There is no file ${file}`);
  page ??= await openPage();
  let timer;
  const timeout = new Promise((_, reject) => {
    timer = setTimeout(() => reject(new Error(`The project did not end within ${TIMEOUT / 1000} s`)), TIMEOUT);
  });
  const work = page.evaluate(
    async ([name, options]) => {
      const bytes = await (await fetch(name)).arrayBuffer();
      const {report, saved} = await window.projectRunner.runProject(bytes, options);
      if (saved) await fetch(name, {method: 'POST', body: saved});
      return report;
    },
    [`/file/${number}`, runOptions]
  );
  try {
    return {ok: true, ...(await Promise.race([work, timeout]))};
  } catch (error) {
    // The next project gets a page without traces of this one.
    work.catch(() => {});
    await page.close({runBeforeUnload: false}).catch(() => {});
    page = null;
    throw error;
  } finally {
    clearTimeout(timer);
  }
}

async function openPage() {
  const opened = await browser.newPage();
  if (process.env.PROJECT_LOG) opened.on('console', message => console.error(message.text()));
  await opened.goto(`http://localhost:${server.address().port}/`);
  return opened;
}

/** Serves the page, the projects, and takes the saved ones. */
async function serve() {
  const made = createServer((request, response) => {
    const [, kind, number] = request.url.split('/');
    if (kind === 'runner.js') {
      response.setHeader('content-type', 'text/javascript');
      response.end(readFileSync(script));
    } else if (kind === 'file' && request.method === 'GET') {
      response.end(readFileSync(resolve(folder, files[Number(number)])));
    } else if (kind === 'file') {
      const chunks = [];
      request.on('data', chunk => chunks.push(chunk));
      request.on('end', () => {
        const target = resolve(folder, values.save);
        mkdirSync(target, {recursive: true});
        const name = basename(files[Number(number)]);
        writeFileSync(join(target, `${name.slice(0, name.length - extname(name).length)}.sb3`), Buffer.concat(chunks));
        response.end();
      });
    } else {
      response.setHeader('content-type', 'text/html');
      response.end('<!doctype html><meta charset="utf-8"><body><script src="/runner.js"></script>');
    }
  });
  await new Promise(ready => made.listen(0, 'localhost', ready));
  return made;
}

function buildRunner() {
  return step({
    name: 'project-runner',
    inputs: [
      'common',
      'platform/renderer',
      'project',
      'costume-image',
      'storage',
      'serialization',
      'vm',
      'tools/project'
    ],
    output: '.cache/project/runner.js',
    run: async () => {
      const {build} = await import('vite');
      const {bundledText} = await load('tools/build/bundled-text.ts');
      const [
        {
          output: [bundle]
        }
      ] = await build({
        root,
        configFile: false,
        publicDir: false,
        logLevel: 'error',
        plugins: [bundledText()],
        build: {
          lib: {entry: 'tools/project/runner.ts', name: 'projectRunner', formats: ['iife']},
          write: false,
          minify: false
        }
      });
      // In one move: other runs may be reading the file.
      mkdirSync(join(root, '.cache/project'), {recursive: true});
      writeFileSync(`${script}.${process.pid}`, bundle.code);
      renameSync(`${script}.${process.pid}`, script);
    }
  });
}

function readArguments() {
  try {
    const given = parseArgs({
      allowPositionals: true,
      options: {
        steps: {type: 'string'},
        compiler: {type: 'string'},
        'warp-timer': {type: 'string'},
        'no-flag': {type: 'boolean'},
        answer: {type: 'string', multiple: true},
        seed: {type: 'string'},
        save: {type: 'string'}
      }
    });
    const {steps = 0, seed = 0} = given.values;
    if (!(steps >= 0) || Number.isNaN(Number(seed))) console.error('--steps and --seed take numbers');
    else if (given.positionals.length) return given;
    else console.error('Which project? npm run --silent project -- [options] FILE…');
  } catch (error) {
    console.error(error.message);
  }
  process.exit(2);
}
