/*
 * Runs the camera code in a real browser page. The whole course, from off to on, off, refused and
 * on again, happens in one evaluate call, which brings back only plain values to compare out here.
 * The order counts, as each step starts from the state that the one before has left.
 */
import {afterAll, beforeAll, expect, test} from 'vitest';
import {startBrowserBench, type BrowserBench} from '../../testing/browser';

declare const window: {bench: typeof import('.')};

let browser: BrowserBench;
beforeAll(async () => {
  browser = await startBrowserBench();
});
afterAll(() => browser.close());

test('the camera gives frames as asked, and nothing while it is off, refused or not there', async () => {
  const page = await browser.open('platform/video/index.ts');
  const seen = await page.evaluate(async () => {
    const {VideoProvider} = window.bench;
    const devices = navigator.mediaDevices,
      streams: MediaStream[] = [],
      ask = devices.getUserMedia.bind(devices);
    // Keeps every stream that is handed out, so that live() can tell whether the provider really
    // stopped its tracks.
    devices.getUserMedia = async request => {
      const stream = await ask(request);
      streams.push(stream);
      return stream;
    };
    const live = (): number =>
      streams.flatMap(stream => stream.getTracks()).filter(track => track.readyState === 'live').length;
    const camera = new VideoProvider(),
      before = camera.getFrame({});
    // Both calls come before the camera has answered and must share one request, hence one stream.
    await Promise.all([camera.enableVideo(), camera.enableVideo()]);
    const once = streams.length;
    while (!camera.videoReady) await new Promise(resolve => setTimeout(resolve, 10));
    const plain = camera.getFrame({mirror: false, cacheTimeout: 60_000}) as ImageData;
    const again = camera.getFrame({mirror: false, cacheTimeout: 60_000}) === plain;
    /** The pretended camera shows a clock, which may move on between the two. */
    const compare = (): number => {
      // A timeout of 0 draws both anew; with the default, a later round could get the same frames
      // again.
      const [forth, back] = [false, true].map(mirror => camera.getFrame({mirror, cacheTimeout: 0}) as ImageData);
      let different = 0;
      for (let y = 0; y < forth.height; y += 7) {
        for (let x = 0; x < forth.width; x += 7) {
          const at = (y * forth.width + x) * 4,
            opposite = (y * forth.width + forth.width - 1 - x) * 4;
          if (Math.abs(forth.data[at + 1] - back.data[opposite + 1]) > 12) different++;
        }
      }
      return different;
    };
    // The best of five rounds, since a tick of the clock between two frames spoils a round. Each
    // looks at 69 by 52 points, 3588 in all, of which fewer than 150 may differ.
    const different = Math.min(...Array.from({length: 5}, compare));
    // The red of every 500th pixel: a blank frame would give a single value.
    const colors = new Set(Array.from({length: 300}, (_, i) => plain.data[i * 2000])).size;
    const canvas = camera.getFrame({dimensions: [100, 50], format: 'canvas'}) as HTMLCanvasElement;
    camera.disableVideo();
    const off = [live(), camera.videoReady, camera.getFrame({})];
    // Switched off before the user has answered.
    const pending = camera.enableVideo();
    // The request still resolves, but its stream is stopped as soon as it arrives.
    camera.disableVideo();
    await pending;
    const unanswered = live();
    devices.getUserMedia = () => Promise.reject(new Error('refused'));
    const refused = await camera.enableVideo().then(
      () => 'on',
      error => error.message
    );
    devices.getUserMedia = ask;
    // Throws, and so fails the test, if the refusal before it had stuck.
    await camera.enableVideo();
    camera.disableVideo();
    return {
      before,
      once,
      size: [plain.width, plain.height],
      again,
      different,
      isPicture: colors > 1,
      canvas: [canvas.width, canvas.height],
      off,
      unanswered,
      refused
    };
  });
  expect(seen).toEqual({
    before: null,
    once: 1,
    size: [480, 360],
    again: true,
    different: expect.any(Number),
    isPicture: true,
    canvas: [100, 50],
    off: [0, false, null],
    unanswered: 0,
    refused: 'There is no camera that this page may use.'
  });
  expect(seen.different).toBeLessThan(150);
});
