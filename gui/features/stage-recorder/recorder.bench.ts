/*
 * Measures how much of its frame rate a running project keeps while the stage is recorded. One
 * page counts frames for five seconds before and again during the recording, so the result is a
 * ratio that does not hang on the speed of the machine alone.
 */
import type {Benchmark} from '../../../testing/benchmark';
import {startBuiltPage} from '../../testing/built-page';
import {forever, loadSmallProject} from '../../testing/small-project';

export default [
  {
    name: 'recorder-framerate',
    unit: 'of its frames that a project keeps while it is recorded',
    min: 0.9,
    async run() {
      const built = await startBuiltPage();
      try {
        const page = await built.open({before: () => localStorage.setItem('vn:menu-bar:show_media_recorder', 'true')});
        const steps = forever(['motion_movesteps', {STEPS: [1, [4, '10']]}], ['motion_ifonedgebounce']);
        const sprites = Array.from({length: 10}, (_, i) => ({name: `Disc${i}`, y: 15 * i, blocks: steps}));
        await loadSmallProject(page, {sprites});
        await page.getByRole('button', {name: 'Go', exact: true}).click();
        const framesInFiveSeconds = () =>
          page.evaluate(async () => {
            let frames = 0;
            const stop = window.vm!.runtime.listen('BEFORE_EXECUTE', () => {
              frames++;
            });
            await new Promise(resolve => setTimeout(resolve, 5000));
            stop();
            return frames;
          });
        const before = await framesInFiveSeconds();
        await page.getByRole('button', {name: 'Record', exact: true}).click();
        // Takes the tick away: the recorder waits for the flag by default, and "Start recording"
        // would then begin nothing yet.
        await page.getByLabel('Wait for the green flag').click();
        await page.getByRole('button', {name: 'Start recording'}).click();
        await page.getByText('Recording the stage').waitFor();
        // With 300 frames before and 270 now this gives 0.9, which just reaches min.
        return (await framesInFiveSeconds()) / before;
      } finally {
        await built.close();
      }
    }
  }
] satisfies Benchmark[];
