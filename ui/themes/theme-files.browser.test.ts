/*
 * Checks in a browser how theme files are read and written when their themes have wallpapers. Both
 * tests open the module on a bench page and hand the library's module into page.evaluate, to see
 * there what readThemeFile has stored. The first goes from file to library and back, the second
 * answers questions about foreign addresses. The bench is closed in a finally block, so that a
 * failed expectation leaves none open.
 */
import {expect, it} from 'vitest';
import {startBrowserBench} from '../../testing/browser';
import type * as themeFiles from './theme-files';
import type * as themeLibrary from './theme-library';

const drawing = Buffer.from('<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 9 9"/>').toString('base64');
const url = `data:image/svg+xml;base64,${drawing}`;
/**
 * Both themes have the same picture, so the first test can see that it is kept just once.
 */
const file = JSON.stringify({
  themes: ['Hills', 'Sea'].map(name => ({name, gui: 'light', blocks: 'three', accent: 'red', wallpaper: {url}}))
});

it('a file of themes carries the wallpaper itself, which the library keeps as a picture', async () => {
  const bench = await startBrowserBench();
  try {
    const page = await bench.open('ui/themes/theme-files.ts');
    const library = await page.evaluateHandle<typeof themeLibrary>("import('/ui/themes/theme-library.ts')");
    const [result, kept, written] = await page.evaluate(
      async ([text, {customThemes}]) => {
        const {readThemeFile, writeThemeFile} = (window as unknown as {bench: typeof themeFiles}).bench;
        const imported = await readThemeFile(text, () => true);
        const themes = customThemes.get();
        const copy = JSON.parse(await (await writeThemeFile(themes)).text());
        const urlsOf = (list: any[]): string[] => list.map(theme => theme.wallpaper.url);
        return [imported, urlsOf(themes), urlsOf(copy.themes)] as const;
      },
      [file, library] as const
    );
    expect(result).toEqual({imported: 2, skipped: 0, errors: []});
    expect(kept[0]).toMatch(/^ov-picture:/);
    expect(kept[1]).toBe(kept[0]);
    // On writing, the key of the kept picture has become the full data URL again.
    expect(written).toEqual([url, url]);
  } finally {
    await bench.close();
  }
});

it("the wallpaper of a stranger's theme is loaded once, and only when the user agrees", async () => {
  const bench = await startBrowserBench();
  try {
    const page = await bench.open('ui/themes/theme-files.ts');
    const called: string[] = [];
    // The route answers in place of the network and notes each address that was loaded.
    await page.route('https://pictures.test/**', route => {
      called.push(route.request().url());
      return route.fulfill({
        contentType: 'image/svg+xml',
        headers: {'access-control-allow-origin': '*'},
        body: Buffer.from(drawing, 'base64')
      });
    });
    const library = await page.evaluateHandle<typeof themeLibrary>("import('/ui/themes/theme-library.ts')");
    const [questions, kept] = await page.evaluate(
      async ([text, {customThemes}]) => {
        const {readThemeFile} = (window as unknown as {bench: typeof themeFiles}).bench;
        const asked: string[] = [];
        await readThemeFile(text, question => {
          asked.push(question);
          // The question is already in the list here: the first finds length 1 and is refused, the
          // second finds 2 and is granted.
          return asked.length > 1;
        });
        return [asked, customThemes.get().map(theme => theme.wallpaper.url)] as const;
      },
      [file.replace(url, 'https://pictures.test/no').replace(url, 'https://pictures.test/yes'), library] as const
    );
    // Replacing a text changes only its first match, so the first theme asks for /no and the
    // second for /yes.
    expect(questions).toHaveLength(2);
    expect(questions[0]).toContain('from pictures.test');
    expect(called).toEqual(['https://pictures.test/yes']);
    // The refused theme is still imported, with an empty wallpaper address.
    expect(kept).toEqual(['', expect.stringMatching(/^ov-picture:/)]);
  } finally {
    await bench.close();
  }
});
