/*
 * Runs the real overlay in a browser page, with stubs for the workspace, the presence channel and
 * the service. One key is pressed twice: first while an editable element has the focus, then after
 * it has lost it.
 */
import {expect, it} from 'vitest';
import {startBrowserBench} from '../../../../testing/browser';
import type * as cursorOverlay from './cursor-overlay';

it('the key of the chat types where somebody writes, in a code editor too', async () => {
  const bench = await startBrowserBench();
  try {
    const page = await bench.open('gui/features/collaboration/presence/cursor-overlay.ts');
    await page.evaluate(() => {
      const area = document.body.appendChild(document.createElement('div'));
      area.style.cssText = 'position: fixed; inset: 0';
      const workspace = {
        getInjectionDiv: () => area,
        addChangeListener() {},
        getOriginOffsetInPixels: () => ({x: 0, y: 0})
      };
      // Moving the mouse makes the overlay send a cursor, so these methods must exist, though they
      // do nothing.
      const presence = {listen() {}, sendCursor() {}, sendCursorChat() {}};
      const service = {translations: {}, customShortcuts: {}};
      const {CursorOverlay} = (window as unknown as {bench: typeof cursorOverlay}).bench;
      new CursorOverlay(workspace as never, presence as never, service as never);
      const code = area.appendChild(document.createElement('div'));
      code.tabIndex = 0;
      // An element with an `EditContext` receives typed text without being an input or
      // `contenteditable`.
      Object.assign(code, {editContext: new (window as any).EditContext()});
      code.focus();
    });
    // The overlay opens its chat only once it knows a pointer position within the area.
    await page.mouse.move(100, 100);
    await page.keyboard.press('/');
    const written = (): Promise<string> => page.evaluate(() => (document.activeElement as any).editContext?.text);
    expect(await written()).toBe('/');
    // Without the blur the second key would be typed into the same element again.
    await page.evaluate(() => (document.activeElement as HTMLElement).blur());
    await page.keyboard.press('/');
    expect(await page.evaluate(() => document.activeElement!.className)).toContain('chat-input');
  } finally {
    await bench.close();
  }
});
