/*
 * Runs the folder choice against a temporary home with two small start scripts, one naming a snap
 * and one not. Hidden and plain data folders are tried with both kinds of program, and the home is
 * removed at the end.
 */
import {mkdir, mkdtemp, rm, writeFile} from 'node:fs/promises';
import {tmpdir} from 'node:os';
import {join} from 'node:path';
import {expect, test} from 'vitest';
import {profileFolder, sharedFolders} from './profile-folder';

test.runIf(process.platform === 'linux')('a snap keeps its profile where it may write, for good', async () => {
  const home = await mkdtemp(join(tmpdir(), 'ovelt-home-'));
  const [snap, other] = ['chromium-browser', 'google-chrome'].map(name => join(home, name));
  await writeFile(snap, '#!/bin/sh\nexec /snap/bin/chromium "$@"\n');
  await writeFile(other, '#!/bin/sh\nexec /opt/google/chrome/chrome "$@"\n');
  const [hidden, plain] = [join(home, '.config/editor'), join(home, 'editor')];
  const inSnap = join(home, 'snap/chromium/common/editor/web');
  expect(profileFolder(hidden, other, home)).toBe(join(hidden, 'web'));
  expect(profileFolder(plain, snap, home)).toBe(join(plain, 'web'));
  expect(profileFolder(hidden, snap, home)).toBe(inSnap);
  expect(sharedFolders(inSnap, snap)).toEqual({pages: join(inSnap, 'Default/File System'), temporary: inSnap});
  expect(sharedFolders(inSnap, other).temporary).toBe(tmpdir());
  // Once the snap's folder exists it wins for a hidden data folder even with the other browser, so
  // the first expectation above holds only before this step.
  await mkdir(inSnap, {recursive: true});
  expect(profileFolder(hidden, other, home)).toBe(inSnap);
  await rm(home, {recursive: true});
});
