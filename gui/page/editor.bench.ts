/*
 * Measures the editor in three ways: how long a new page takes to open, how much compressed script
 * and style its HTML names, and how long the main thread is held up while a project runs. The
 * first and last go through withPage, which closes what it started even when a measurement throws.
 * The size benchmark opens no page and only reads the files under dist/editor, so these have to be
 * built first.
 */
import {readFile} from 'node:fs/promises';
import {fileURLToPath} from 'node:url';
import {gzipSync} from 'node:zlib';
import type {Page} from 'playwright-core';
import {median, type Benchmark} from '../../testing/benchmark';
import {startBuiltPage} from '../testing/built-page';

const page = fileURLToPath(new URL('../../dist/editor/gui/gui.html', import.meta.url));

async function withPage<T>(use: (built: Awaited<ReturnType<typeof startBuiltPage>>) => Promise<T>): Promise<T> {
  const built = await startBuiltPage();
  try {
    return await use(built);
  } finally {
    await built.close();
  }
}

/** Makes the sprite of a new project go to and fro for ever. */
async function runMovingSprite(opened: Page): Promise<void> {
  await opened.evaluate(async () => {
    const vm = window.vm!;
    const project = JSON.parse(vm.toJSON());
    // The links between blocks are written by hand in both directions, next and parent, and have
    // to agree. A block without a parent counts as the top of its script.
    const block = (opcode: string, parent: string | null, next: string | null, inputs = {}) => ({
      opcode,
      next,
      parent,
      inputs,
      fields: {},
      shadow: false,
      topLevel: parent === null,
      x: 0,
      y: 0
    });
    // Each pass of the loop moves ten steps and then turns round at an edge, so the sprite's x
    // keeps changing however long the measurement takes.
    project.targets[1].blocks = {
      flag: block('event_whenflagclicked', null, 'loop'),
      loop: block('control_forever', 'flag', null, {SUBSTACK: [2, 'move']}),
      move: block('motion_movesteps', 'loop', 'bounce', {STEPS: [1, [4, '10']]}),
      bounce: block('motion_ifonedgebounce', 'move', null)
    };
    await vm.loadProject(project);
    vm.start();
    vm.greenFlag();
  });
}

export default [
  {
    name: 'gui-start',
    unit: 'ms',
    max: 2000,
    run: () =>
      withPage(async built => {
        const times = [];
        for (let i = 0; i < 5; i++) {
          const opened = await built.open();
          // performance.now() counts from the start of the page's navigation, so this covers the
          // loading and not just the call.
          times.push(await opened.evaluate(() => performance.now()));
          await opened.close();
        }
        return median(times);
      })
  },
  {
    name: 'gui-first-bundle',
    unit: 'MB gzipped',
    max: 1.5,
    async run() {
      const html = await readFile(page, 'utf8');
      // Takes only scripts and styles that the HTML itself names; a chunk fetched later through
      // import() does not count. Paths are resolved against the HTML file, so they have to be
      // relative.
      const files = [...html.matchAll(/(?:src|href)="([^"]+\.(?:js|css))"/g)].map(
        ([, path]) => new URL(path, `file://${page}`)
      );
      // Each file is compressed on its own, as it would be sent. The sum is in decimal megabytes:
      // 1,500,000 bytes give 1.5.
      const sizes = await Promise.all(files.map(async file => gzipSync(await readFile(file)).length));
      return sizes.reduce((sum, size) => sum + size, 0) / 1e6;
    }
  },
  {
    name: 'gui-longest-task-while-running',
    unit: 'ms',
    max: 50,
    run: () =>
      withPage(async built => {
        const opened = await built.open();
        await runMovingSprite(opened);
        // The start of a project is not what is measured.
        await opened.waitForTimeout(1000);
        // The longest of each second; another program may hold up one of them.
        return median(
          await opened.evaluate(async () => {
            const longest: number[] = [];
            new PerformanceObserver(list => {
              // Replaces the last number, that of the current second, by the longest task so far:
              // 0 with tasks of 60 and 80 becomes 80. The loop below pushes its first 0 before any
              // callback can run, so pop() finds a number.
              longest.push(Math.max(longest.pop()!, ...list.getEntries().map(entry => entry.duration)));
            }).observe({type: 'longtask'});
            const places = new Set();
            const stop = window.ReduxStore!.subscribe(() => {
              const {sprites} = window.ReduxStore!.getState().scratchGui.targets;
              for (const {x} of Object.values(sprites)) places.add(x);
            });
            for (let second = 0; second < 5; second++) {
              longest.push(0);
              await new Promise(resolve => setTimeout(resolve, 1000));
            }
            stop();
            // A project that stands still causes hardly any long tasks and would pass with a fine
            // result, so the sprite must have been seen at ten different x at least.
            if (places.size < 10) throw new Error('The sprite did not move');
            return longest;
          })
        );
      })
  }
] satisfies Benchmark[];
