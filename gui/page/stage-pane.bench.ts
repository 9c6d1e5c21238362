/*
 * Measures how many animation frames a second the built page delivers while a project changes its
 * variables and moves its sprites without pause. A run opens the page, loads a generated project,
 * presses Go, lets it get going and then counts frames inside the page itself. The page is shut
 * down whether the run returns a figure or throws.
 */
import type {Benchmark} from '../../testing/benchmark';
import {startBuiltPage} from '../testing/built-page';
import {forever, loadSmallProject, variableMonitor} from '../testing/small-project';

const MONITORS = 50;
const SPRITES = 100;
const MEASURED = 4000;

export default [
  {
    name: 'stage-busy-frames',
    unit: 'frames a second, with 50 changing monitors and 100 moving sprites',
    min: 30,
    async run() {
      const built = await startBuiltPage();
      try {
        const page = await built.open();
        const ids = Array.from({length: MONITORS}, (_, i) => `value ${i}`);
        const number = (value: number) => [1, [4, String(value)]];
        await loadSmallProject(page, {
          variables: Object.fromEntries(ids.map(id => [id, [id, 0]])),
          monitors: ids.map((id, i) => variableMonitor(id, id, {x: 5 + (i % 5) * 95, y: 5 + Math.floor(i / 5) * 30})),
          blocks: forever(
            ...ids.map((id): [string, object, object] => [
              'data_changevariableby',
              {VALUE: number(1.37)},
              {VARIABLE: [id, id]}
            ]),
            ['control_wait', {DURATION: number(0)}]
          ),
          sprites: Array.from({length: SPRITES}, (_, i) => ({
            name: `Sprite ${i}`,
            x: (i % 20) * 20 - 200,
            y: Math.floor(i / 20) * 40 - 100,
            direction: ((i * 37) % 360) - 180,
            blocks: forever(
              ['motion_movesteps', {STEPS: number(4)}],
              ['motion_turnright', {DEGREES: number(3)}],
              ['motion_ifonedgebounce']
            )
          }))
        });
        await page.getByRole('button', {name: 'Go', exact: true}).click();
        // The start of a project is not what is measured.
        await page.waitForTimeout(1500);
        // This function runs in the browser and sees nothing of this module, so the duration has
        // to be handed over as an argument.
        return await page.evaluate(async milliseconds => {
          const shown = () => document.querySelector('.monitor-overlay')!.textContent;
          const before = shown();
          let frames = 0;
          const end = performance.now() + milliseconds;
          while (performance.now() < end) {
            await new Promise(requestAnimationFrame);
            frames++;
          }
          // A project that has stopped would leave the page idle and give a high but meaningless
          // rate, so the monitors must show other text than at the beginning.
          if (shown() === before) throw new Error('The monitors stand still');
          // With 4000 milliseconds, 120 frames give 30, which is the lowest rate named above.
          return (frames / milliseconds) * 1000;
        }, MEASURED);
      } finally {
        await built.close();
      }
    }
  }
] satisfies Benchmark[];
