/*
 * Measures how long each sound effect takes on a minute of sound in the built page. The sound is
 * set once in the VM; every effect is then pressed in turn, timed, stopped and taken back, so that
 * all begin with the same samples. The slowest time is returned.
 */
import type {Benchmark} from '../../../testing/benchmark';
import {startBuiltPage} from '../../testing/built-page';

const SECONDS = 60;
const RATE = 48000;
const effects = ['Faster', 'Slower', 'Louder', 'Softer', 'Fade in', 'Fade out', 'Reverse', 'Robot', 'Echo'];

/** From the press on the button until the changed sound plays; the slowest of all effects. */
export default [
  {
    name: 'sound-effect-on-a-minute',
    unit: 'ms',
    max: 1000,
    async run() {
      const built = await startBuiltPage();
      try {
        const page = await built.open();
        // 60 seconds at 48000 are 2,880,000 samples.
        await page.evaluate(
          ([seconds, rate]) => {
            const buffer = new AudioBuffer({length: seconds * rate, sampleRate: rate, numberOfChannels: 1});
            buffer.copyToChannel(
              buffer.getChannelData(0).map((_, i) => Math.sin(i / 20 + Math.sin(i / 3000)) / 3),
              0
            );
            window.vm!.updateSoundBuffer(0, buffer);
          },
          [SECONDS, RATE] as const
        );
        await page.getByRole('tab', {name: 'Sounds'}).click();
        const times: number[] = [];
        for (const effect of effects) {
          const button = page.getByRole('button', {name: effect, exact: true});
          // The clock runs inside the page, so messages between the benchmark and the browser are
          // not counted.
          times.push(
            await button.evaluate(async (element: HTMLElement) => {
              const stop = () =>
                document.querySelector<HTMLElement>('[class^="sound-editor_round-button"][title="Stop"]');
              const start = performance.now();
              element.click();
              // Looks once per frame, so a time is exact to about one frame. The stop button
              // exists only while the sound plays.
              do await new Promise(requestAnimationFrame);
              while (!stop());
              const time = performance.now() - start;
              stop()!.click();
              return time;
            })
          );
          // Takes the effect back and gives the page time to settle before the next one; Escape
          // then clears the selection, so the next effect is for the whole sound.
          await page.keyboard.press('Control+z');
          await page.waitForTimeout(500);
          await page.keyboard.press('Escape');
        }
        return Math.max(...times);
      } finally {
        await built.close();
      }
    }
  }
] satisfies Benchmark[];
