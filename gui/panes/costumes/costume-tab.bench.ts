/*
 * Measures how long the costume tab takes to open with several hundred costumes in the sprite.
 * `run` starts a built page, adds the pictures inside it and then opens the tab five times, going
 * back to the first tab after each round. The page is closed even when a step throws.
 */
import {median, type Benchmark} from '../../../testing/benchmark';
import {startBuiltPage} from '../../testing/built-page';

const COSTUMES = 500;

/** From the press on the tab until the tiles are painted, with the pictures of those in view. */
export default [
  {
    name: 'costume-tab-500',
    unit: 'ms',
    max: 500,
    async run() {
      const built = await startBuiltPage();
      try {
        const page = await built.open();
        await page.evaluate(async count => {
          const vm = window.vm!;
          const {storage} = vm.runtime;
          const canvas = new OffscreenCanvas(320, 240);
          const context = canvas.getContext('2d')!;
          // Hue and height depend on `i`, so the pictures differ and each gets an asset id of its
          // own. For i = 1 and n = 2 the hue is 83 and the rectangle stands at 106, 143.
          for (let i = 0; i < count; i++) {
            for (let n = 0; n < 60; n++) {
              context.fillStyle = `hsl(${(i * 37 + n * 23) % 360} 80% 60%)`;
              context.fillRect((n * 53) % 320, (i + n * 71) % 240, 60, 40);
            }
            const png = new Uint8Array(await (await canvas.convertToBlob()).arrayBuffer());
            const asset = storage!.createAsset(storage!.AssetType.ImageBitmap, 'png', png, null, true);
            const md5 = `${asset.assetId}.png`;
            await vm.addCostume(md5, {name: `costume ${i}`, dataFormat: 'png', asset, md5, assetId: asset.assetId});
          }
        }, COSTUMES);
        await page.waitForTimeout(500);
        // The result is the larger of the first time and the median: 400, 90, 100, 95 and 110 give
        // 400.
        const times: number[] = [];
        for (let i = 0; i < 5; i++) {
          times.push(
            await page.evaluate(async count => {
              const [code, costumes] = document.querySelectorAll<HTMLElement>('[role="tab"]');
              const start = performance.now();
              costumes.click();
              const items = (): Element[] => [...document.querySelectorAll('[class^="asset-panel_item_"]')];
              const isSeen = (element: Element): boolean => {
                const {top, bottom} = element.getBoundingClientRect();
                return bottom > 0 && top < innerHeight;
              };
              const isShown = (): boolean =>
                items().length > count &&
                items()
                  .filter(isSeen)
                  .every(item => item.querySelector('img')?.complete);
              // Waits for a frame before each check, so at least one is part of the time.
              do await new Promise(requestAnimationFrame);
              while (!isShown());
              const time = performance.now() - start;
              code.click();
              // Lets the tab close down before the next round; the time was already taken.
              await new Promise(resolve => setTimeout(resolve, 300));
              return time;
            }, COSTUMES)
          );
        }
        // The first time everything is new.
        return Math.max(times[0], median(times));
      } finally {
        await built.close();
      }
    }
  }
] satisfies Benchmark[];
