/*
 * Checks the log through the file it leaves on disk: how it is shortened, and what a crash record
 * says after two heap samples. Each test starts with an empty file.
 */
import {readFileSync, writeFileSync} from 'node:fs';
import {join} from 'node:path';
import {beforeEach, expect, test, vi} from 'vitest';
import {userData} from '../testing/sandbox';
import {FakeWindow, useFakeDesktop} from '../testing/fake-desktop';
import {LOG_FILENAME, log, recordCrash, scheduleRendererHeapSample} from './diagnostics-log';

const path = join(userData, LOG_FILENAME);
/**
 * Without the timestamps, which differ from run to run.
 */
const lines = (): string[] =>
  readFileSync(path, 'utf8')
    .trimEnd()
    .split('\n')
    .map(line => line.replace(/^\[[^\]]+\] /, ''));
beforeEach(() => {
  writeFileSync(path, '');
  vi.spyOn(console, 'log').mockImplementation(() => {});
});

test('a log that has grown too large keeps its newer half', () => {
  // Exactly the limit, which is not yet too large: 'one' is appended without a cut, and 'two' then
  // finds the file over the limit.
  writeFileSync(path, 'x'.repeat(524_288));
  log('one');
  const size = readFileSync(path).length;
  log('two');
  // The 100 bytes leave room for the new line, which takes 38.
  expect(readFileSync(path).length).toBeLessThan(size / 2 + 100);
  expect(lines().at(-1)).toBe('[info] two');
});

test("a crash is recorded with the page's last heap sample, without its secrets", async () => {
  useFakeDesktop();
  const window = new FakeWindow(7, {} as never);
  const MB = 1048576;
  const sample = async (used: number): Promise<void> => {
    Object.assign(window.page, {run: async () => ({limit: 4096 * MB, total: 200 * MB, used: used * MB})});
    scheduleRendererHeapSample(window as never, 0);
    await new Promise(resolve => setTimeout(resolve, 5));
  };
  await sample(100);
  // The second sample adds no line of its own; its 3000 of 4096 MB, 73.2%, show up in the crash
  // record.
  await sample(3000);
  await recordCrash({type: 'Renderer', reason: 'oom', exitCode: 5, url: 'https://a.test/b?token=1', windowId: 7});
  expect(lines()).toEqual([
    '[heap] limit 4096MB | total 200MB | used 100MB | 2.4% of limit',
    expect.stringMatching(/^\[crash\] Renderer process gone \| reason=oom \| exitCode=5 .* url=https:\/\/a\.test\/b$/),
    '[crash] processes: ',
    '[crash] renderer heap at last sample: limit 4096MB | total 200MB | used 3000MB | 73.2% of limit',
    expect.stringContaining('[error] Renderer process ran out of memory.')
  ]);
});
