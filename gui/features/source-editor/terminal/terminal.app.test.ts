/*
 * Drives the built page in a browser: opens the terminal once, types lines on the keyboard and
 * reads the answers from the rendered rows. Both tests share that page, so files and the current
 * folder carry over from line to line. `run` clears the screen before each line to tell its answer
 * from earlier ones.
 */
import type {Page} from 'playwright-core';
import {afterAll, beforeAll, expect, it} from 'vitest';
import {startBuiltPage, type BuiltPage} from '../../../testing/built-page';

let built: BuiltPage;
let page: Page;
beforeAll(async () => {
  built = await startBuiltPage();
  page = await built.open();
  await page.getByRole('button', {name: 'Tools'}).click();
  await page.getByRole('menuitem', {name: 'Terminal'}).click();
  // Keys pressed before the first prompt would be lost, since the screen listens only after
  // drawing it.
  await page.locator('.xterm-rows', {hasText: '/repo $'}).waitFor();
});
afterAll(() => built.close());

const rows = (): Promise<string[]> =>
  page.evaluate(() =>
    [...document.querySelectorAll('.xterm-rows > div')].map(row => row.textContent.trimEnd()).filter(Boolean)
  );

/** What the terminal says to the line. */
async function run(line: string): Promise<string[]> {
  await page.keyboard.insertText('clear');
  await page.keyboard.press('Enter');
  // A single row is the prompt alone. Text typed sooner could be dropped, as the screen ignores
  // input while a line runs.
  await expect.poll(() => rows().then(shown => shown.length)).toBe(1);
  await page.keyboard.insertText(line);
  await page.keyboard.press('Enter');
  // Until the line shows, the last row is the prompt before it.
  await expect
    .poll(async () => {
      const shown = await rows();
      return shown.length > 1 && /^\/\S* \$$/.test(shown.at(-1)!);
    })
    .toBe(true);
  // Cuts off the typed line and the new prompt. A typed line that wraps would leave its further
  // rows in the answer.
  return (await rows()).slice(1, -1);
}

it('works on the files of the project, and commits what the line itself has written', async () => {
  expect(await run('echo "速度 = 1" > 说明.txt; git add . && git commit -m "A note"; git status')).toEqual([
    expect.stringMatching(/^staged \d+ files$/),
    expect.stringMatching(/^\[[0-9a-f]{7}\] A note$/),
    'On branch main',
    'nothing to commit, working tree clean'
  ]);
  expect(await run('cat 说明.txt; rm 说明.txt; git diff')).toEqual(['速度 = 1', ' D 说明.txt']);
  // Letters are letters, not bytes.
  await run('printf "速度 1\\n猫 2\\n" > 词');
  // `速度 1` counts as 4 letters, though it takes 8 bytes in UTF-8.
  expect(await run('while IFS= read -r a; do echo "${#a}$a" | sed s/度/x/; done < 词')).toEqual(['4速x 1', '3猫 2']);
  // `c[1]` is `猫 2` with its line break, thus 4 letters; `read -a` splits `速度 1` into 2 words.
  expect(await run('cat 词 | { mapfile c; read -a d < 词; echo ${#c[1]} ${#d}; }; rm 词')).toEqual(['4 2']);
  expect((await run('git rm ../x; gzip Stage/main.plinken; ls missing')).join('')).toMatch(
    /^git: invalid path: \.\.\/x.*compression commands are not available.*ls: cannot access 'missing': /
  );
});

it('makes the project what the line has made of its files, and keeps the folder for the next line', async () => {
  await run('cd Sprite1 && printf "\\nwhen flag {\\n  move 10;\\n}\\n" >> main.plinken');
  const blocks = (): Promise<number> =>
    page.evaluate(() => Object.keys(window.vm!.runtime.targets[1].blocks._blocks).length);
  // The prompt returns only after the change has been applied, so the blocks can be counted at
  // once.
  expect(await blocks()).toBeGreaterThan(1);
  expect(await run('pwd')).toEqual(['/repo/Sprite1']);
});
