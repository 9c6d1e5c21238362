/*
 * Measures how long the spotlight needs to answer each typed key on the built page. It waits for
 * the main workspace, opens the search with Control+K and types a query of 19 characters, so there
 * are 19 times, and their median is the result. The page is closed even when a step throws.
 */
import {median, type Benchmark} from '../../../testing/benchmark';
import {startBuiltPage} from '../../testing/built-page';
import {settle} from '../../testing/code-area';

/** From a key until its answer is painted. */
export default [
  {
    name: 'spotlight-key',
    unit: 'ms',
    max: 100,
    async run() {
      const built = await startBuiltPage();
      try {
        const page = await built.open();
        await page.waitForFunction(() => (window as any).ScratchBlocks?.getMainWorkspace());
        await settle(page);
        await page.keyboard.press('Control+k');
        const times = [];
        for (const key of 'say hello for 2 + 3') {
          await page.evaluate(() => {
            const status = document.querySelector('.kq-mcp-container')!;
            const own = window as unknown as {answered: Promise<number>};
            // Kept on the window instead of returned: evaluate would wait for a returned promise,
            // and the key that settles it is pressed only afterwards.
            own.answered = new Promise(resolve => {
              addEventListener(
                'keydown',
                ({timeStamp}) => {
                  const observer = new MutationObserver(() =>
                    requestAnimationFrame(() => {
                      observer.disconnect();
                      // An event's timeStamp and performance.now() count from the same origin.
                      resolve(performance.now() - timeStamp);
                    })
                  );
                  observer.observe(status, {subtree: true, childList: true, characterData: true, attributes: true});
                },
                {once: true, capture: true}
              );
            });
          });
          await page.keyboard.press(key === ' ' ? 'Space' : key);
          times.push(await page.evaluate(() => (window as unknown as {answered: Promise<number>}).answered));
          await page.waitForTimeout(100);
        }
        return median(times);
      } finally {
        await built.close();
      }
    }
  }
] satisfies Benchmark[];
