/*
 * Measures how long the breakdown page of the project details takes to appear for a heavy project.
 * It enlarges a small loaded project inside the page, then opens and closes the window five times
 * through the store and reports the median, which a single slow run cannot shift much.
 */
import {median, type Benchmark} from '../../../testing/benchmark';
import {startBuiltPage} from '../../testing/built-page';
import {loadSmallProject} from '../../testing/small-project';

export default [
  {
    name: 'project-details-large',
    unit: 'ms until the details of 1,000 costumes and a list of a million items are shown',
    max: 300,
    async run() {
      const built = await startBuiltPage();
      try {
        const page = await built.open();
        await loadSmallProject(page, {sprites: [{name: 'Disc'}]});
        await page.evaluate(() => {
          const [stage, sprite] = window.vm!.runtime.targets;
          const [costume] = sprite.getCostumes();
          // Starts at 1 because the sprite's own costume is the first. Each copy gets its own
          // assetId, since the size report counts assets with the same id and format once.
          for (let i = 1; i < 1000; i++) {
            sprite.getCostumes().push({...costume, name: `disc${i}`, asset: {...costume.asset!, assetId: String(i)}});
          }
          stage.createVariable('list', 'list', 'list', false);
          stage.variables.list.value = Array.from({length: 1e6}, (_, i) => `item ${i}`);
        });
        const open = () =>
          page.evaluate(async () => {
            const {dispatch} = window.ReduxStore!;
            const start = performance.now();
            dispatch({type: 'scratch-gui/modals/OPEN_MODAL', modal: 'projectMetadataModal', view: 'breakdown'});
            while (!document.body.textContent!.includes('Largest parts')) await new Promise(requestAnimationFrame);
            const time = performance.now() - start;
            dispatch({type: 'scratch-gui/modals/CLOSE_MODAL', modal: 'projectMetadataModal'});
            // Outside the measured time. The text has to be gone before the next run, or that
            // run's loop would end at once.
            await new Promise(resolve => setTimeout(resolve, 500));
            return time;
          });
        const times = [];
        for (let i = 0; i < 5; i++) times.push(await open());
        return median(times);
      } finally {
        await built.close();
      }
    }
  }
] satisfies Benchmark[];
