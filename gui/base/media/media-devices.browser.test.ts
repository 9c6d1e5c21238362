/*
 * Checks in a real browser that a capture after the installation uses the chosen microphone.
 */
import {expect, it} from 'vitest';
import {startBrowserBench} from '../../../testing/browser';
import type * as mediaDevices from './media-devices';

it('a recording uses the microphone that the user chose for the application', async () => {
  const bench = await startBrowserBench();
  try {
    const page = await bench.open('gui/base/media/media-devices.ts');
    const [chosen, used] = await page.evaluate(async () => {
      // Until a capture is granted, browsers withhold the ids and labels of devices.
      await navigator.mediaDevices.getUserMedia({audio: true});
      const devices = await navigator.mediaDevices.enumerateDevices();
      const {deviceId: microphone, label} = devices.findLast(({kind}) => kind === 'audioinput')!;
      // Must precede the installation, which does nothing without `EditorPreload`.
      Object.assign(window, {EditorPreload: {getPreferredMediaDevices: async () => ({microphone, camera: null})}});
      (window as unknown as {bench: typeof mediaDevices}).bench.installPreferredMediaDevices();
      const stream = await navigator.mediaDevices.getUserMedia({audio: true});
      return [label, stream.getTracks()[0].label];
    });
    // If the choice were the default device, the next check would pass without any preference at
    // work.
    expect(chosen).not.toContain('Default');
    expect(used).toBe(chosen);
  } finally {
    await bench.close();
  }
});
