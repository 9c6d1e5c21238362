/*
 * Runs the log view in a real browser, since scrolling, layout and wheel movement cannot be judged
 * without one. A row arrives every 10 milliseconds while the test first watches the view follow
 * the end, then scrolls up to read, then returns to the end.
 */
import {afterAll, beforeAll, expect, it} from 'vitest';
import {startBrowserBench, type BrowserBench} from '../../../../../testing/browser';

let bench: BrowserBench;
beforeAll(async () => {
  bench = await startBrowserBench();
});
afterAll(() => bench.close());

it('follows a flood of rows, and leaves somebody who reads where they are', async () => {
  const page = await bench.open('gui/features/addons/debugger/window/log-view.ts');
  /** For each new row the oldest goes. */
  await page.evaluate(() => {
    const {DebuggerLogView} = (window as any).bench;
    const view = new DebuggerLogView({
      generateRow: ({text}: {text: string}) => {
        const root = document.createElement('div');
        root.className = 'kq-debugger-log';
        root.textContent = text;
        return root;
      }
    });
    view.outerElement.style.height = '240px';
    document.body.append(view.outerElement);
    let count = 1000;
    let rows = Array.from({length: count}, (_, i) => ({text: `row ${i + 1}`}));
    // Reads rows anew at each access, because the timer replaces the array.
    const log = {
      get length() {
        return rows.length;
      },
      at: (place: number) => rows[place],
      dropped: 0
    };
    view.setRows(log);
    view.show();
    setInterval(() => {
      rows = [...rows.slice(1), {text: `row ${++count}`}];
      // Raised before grow, because the view shifts its position by the rows dropped since its
      // last layout.
      log.dropped++;
      view.grow();
    }, 10);
  });
  const read = () =>
    page.evaluate(() => {
      const list = document.querySelector('.kq-debugger-log-inner')!;
      const {x, bottom} = list.getBoundingClientRect();
      // Twelve pixels up is the middle of the lowest visible row; the list's last element could be
      // one laid out beyond the view.
      const last = document.elementFromPoint(x + 20, bottom - 12)!;
      return {
        last: Number(last.textContent!.replace('row ', '')),
        isAtEnd: list.scrollTop + 5 >= list.scrollHeight - list.clientHeight,
        elements: list.querySelectorAll('.kq-debugger-log').length
      };
    });
  await expect.poll(async () => (await read()).last).toBeGreaterThan(1020);
  const {isAtEnd, elements} = await read();
  expect(isAtEnd).toBe(true);
  // 240 pixels show 10 rows of 24, and at most 5 spare ones lie on either side: about 20 elements
  // for 1,000 rows.
  expect(elements).toBeLessThan(25);

  await page.mouse.move(100, 100);
  // This is 400 rows up. Some 590 stay above, enough for about six seconds of dropping one every
  // 10 milliseconds.
  await page.mouse.wheel(0, -9600);
  await expect.poll(async () => (await read()).isAtEnd).toBe(false);
  // Until the wheel's own movement has ended.
  let before = 0;
  await expect
    .poll(async () => {
      // Two equal readings in a row count as rest. The first can't match, as no row has the number
      // 0.
      const [seen, {last}] = [before, await read()];
      before = last;
      return last === seen;
    })
    .toBe(true);
  // About 30 rows come and go meanwhile, yet the same row must stay in place.
  await page.waitForTimeout(300);
  expect((await read()).last).toBe(before);

  await page.mouse.wheel(0, 100_000);
  await expect.poll(async () => (await read()).isAtEnd).toBe(true);
  await page.waitForTimeout(300);
  expect((await read()).isAtEnd).toBe(true);
  await page.close();
});
