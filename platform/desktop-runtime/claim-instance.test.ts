/*
 * Claims the same user-data folder several times within one process and checks that only one claim
 * holds. The winner's socket keeps listening, so later attempts connect to it and hand over their
 * arguments. Folders differ per case, since a claim lasts until the process exits.
 */
import {execFile} from 'node:child_process';
import {mkdtemp, rm, stat} from 'node:fs/promises';
import {tmpdir} from 'node:os';
import {join} from 'node:path';
import {promisify} from 'node:util';
import {afterAll, beforeAll, expect, test} from 'vitest';
import {claimInstance} from './claim-instance';

let folder: string;
beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'ovelt-claim-'));
});
afterAll(() => rm(folder, {recursive: true, force: true}));

// The second name has 12 times 12 characters, so its socket path exceeds the 100 bytes that
// withShortPath allows.
test.each(['short', 'a long name '.repeat(12)])('the second start hands over to the first: %s', async name => {
  const userData = join(folder, name);
  const received: unknown[] = [];
  expect(await claimInstance(userData, (...start) => received.push(start))).toBe(true);
  expect(
    await claimInstance(userData, () => {
      throw new Error('not this one');
    })
  ).toBe(false);
  expect(received).toEqual([[process.argv, process.cwd()]]);
  // Where nobody else writes.
  expect((await stat(join(userData, 'instance.sock'))).isSocket()).toBe(true);
});

test('a start after a kill takes the claim, and only one of several', async () => {
  const userData = join(folder, 'killed');
  const socket = join(userData, 'instance.sock');
  const left = `require('fs').mkdirSync(${JSON.stringify(userData)});
    require('net').createServer().listen(${JSON.stringify(socket)}, () => process.kill(process.pid, 'SIGKILL'))`;
  // The child kills itself while listening, so execFile rejects; its socket file stays.
  await promisify(execFile)(process.execPath, ['-e', left]).catch(() => {});
  expect((await stat(socket)).isSocket()).toBe(true);
  const claims = await Promise.all([1, 2, 3].map(() => claimInstance(userData, () => {})));
  // Sorting puts false first, whichever attempt won.
  expect(claims.sort()).toEqual([false, false, true]);
  expect((await stat(socket)).mode & 0o077).toBe(0);
});
