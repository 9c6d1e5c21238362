/*
 * Measures the longest task on the page while a project runs with the window open on a long,
 * growing list. Many blocks and many items together put load on both costly parts: counting uses
 * and comparing values.
 */
import type {Benchmark} from '../../../testing/benchmark';
import {startBuiltPage} from '../../testing/built-page';
import {longestTask} from '../../testing/longest-task';
import {block, forever, loadSmallProject} from '../../testing/small-project';

const BLOCKS = 20_000;
const ITEMS = 200_000;

/** While a project runs, with a long list open in the window. */
export default [
  {
    name: 'variable-manager-open',
    unit: 'ms, longest task',
    max: 30,
    async run() {
      const built = await startBuiltPage();
      try {
        const page = await built.open();
        // These blocks hang under no hat, so the green flag does not start them. They are there to
        // be counted, each as a use of 'score'.
        const blocks = Object.fromEntries(
          Array.from({length: BLOCKS}, (_, i) => [
            `b${i}`,
            block('data_setvariableto', null, null, {VALUE: [1, [10, '1']]}, {VARIABLE: ['score', 'v1']})
          ])
        );
        await loadSmallProject(page, {
          variables: {v1: ['score', 0]},
          lists: {l1: ['log', Array.from({length: ITEMS}, (_, i) => `item ${i}`)]},
          blocks: forever(
            ['data_addtolist', {ITEM: [1, [10, 'more']]}, {LIST: ['log', 'l1']}],
            ['control_wait', {DURATION: [1, [5, '0.05']]}]
          ),
          sprites: [
            {name: 'Big', blocks},
            {name: 'Cat', blocks: forever(['motion_movesteps', {STEPS: [1, [4, '3']]}])}
          ]
        });
        await page.evaluate(() => {
          const vm = window.vm!;
          vm.setEditingTarget(vm.runtime.getSpriteTargetByName('Cat')!.id);
          vm.greenFlag();
        });
        await page.keyboard.press('Control+Shift+V');
        await page.locator('.addon-window').getByRole('option', {name: 'log'}).click();
        // Lets loading and opening settle first, so that the three seconds measured next hold only
        // the steady work.
        await page.waitForTimeout(2000);
        return await longestTask(page, () => page.waitForTimeout(3000));
      } finally {
        // Closes the page also when a step above fails.
        await built.close();
      }
    }
  }
] satisfies Benchmark[];
