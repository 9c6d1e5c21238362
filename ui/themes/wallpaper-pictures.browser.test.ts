/*
 * Runs the picture code in a real browser, since it needs real image decoding, canvases and the
 * picture store. Three pictures wider than the limit are kept, loaded back by their addresses and
 * measured.
 */
import {expect, it} from 'vitest';
import {startBrowserBench} from '../../testing/browser';
import type * as wallpaperPictures from './wallpaper-pictures';

const animation =
  'R0lGODlhuAsBAPAAAP8AAAAAACH5BAAKAAAAIf8LTkVUU0NBUEUyLjADAQAAACwAAAAAuAsBAAACOYSPqcvtD6OctNqLs968+w+G4kiW5omm6sq27gvH8kzX9o3n+s73/g8MCofEovGITCqXzKbzCXUWAAAh+QQACgAAACwAAAAAuAsBAIAAAP8AAAACOYSPqcvtD6OctNqLs968+w+G4kiW5omm6sq27gvH8kzX9o3n+s73/g8MCofEovGITCqXzKbzCXUWAAA7';

it('keeps photos no larger than a screen, and drawings and animations as they are', async () => {
  const bench = await startBrowserBench();
  try {
    const page = await bench.open('ui/themes/wallpaper-pictures.ts');
    const kept = await page.evaluate(async gif => {
      const {addressOf, keepPicture} = (window as unknown as {bench: typeof wallpaperPictures}).bench;
      const drawing = '<svg xmlns="http://www.w3.org/2000/svg" width="3000" height="30"/>';
      const photo = new OffscreenCanvas(4000, 2000);
      // A canvas that never had a context cannot be converted to a blob.
      photo.getContext('2d');
      const files = [
        await photo.convertToBlob({type: 'image/jpeg'}),
        new Blob([drawing], {type: 'image/svg+xml'}),
        await (await fetch(`data:image/gif;base64,${gif}`)).blob()
      ];
      return Promise.all(
        files.map(async file => {
          // Decoding must finish before the size is read, or it could still be 0.
          const image = new Image();
          image.src = await addressOf(await keepPicture(file));
          await image.decode();
          return [image.width, image.height];
        })
      );
    }, animation);
    // The photo shrinks by 2560 / 4000 = 0.64, so 2000 becomes 1280. The other two are also wider
    // than 2560 but keep their 3000.
    expect(kept).toEqual([
      [2560, 1280],
      [3000, 30],
      [3000, 1]
    ]);
  } finally {
    await bench.close();
  }
});
