import {mkdirSync, mkdtempSync, rmSync, writeFileSync} from 'node:fs';
import {homedir, tmpdir} from 'node:os';
import {join} from 'node:path';
import {afterAll, expect, test, vi} from 'vitest';
import {list, listNearest} from './folders';

const folder = mkdtempSync(join(tmpdir(), 'ovelt-folders-'));
afterAll(() => rmSync(folder, {recursive: true}));

/** How often a drive that hangs was asked for something. */
const calls = vi.hoisted(() => ({count: 0}));
vi.mock('node:fs/promises', async load => {
  const system = await load<typeof import('node:fs/promises')>();
  const hang =
    (call: (...values: any[]) => Promise<unknown>) =>
    (path: string, ...more: unknown[]) =>
      path.includes('hanging') || (path.includes('mute') && more.length)
        ? new Promise(() => calls.count++)
        : call(path, ...more);
  return {...system, stat: hang(system.stat), readdir: hang(system.readdir)};
});

test('a drive that hangs keeps no window from coming, and does not take all file threads', async () => {
  for (const name of ['a.sb3', 'hanging.sb3']) writeFileSync(join(folder, name), '');
  for (const name of ['b', 'hanging']) mkdirSync(join(folder, name));
  const fits = (name: string): boolean => name.endsWith('.sb3');
  for (let i = 0; i < 2; i++) {
    const nearest = listNearest(join(folder, 'hanging', 'deep'), fits);
    const {entries} = await list(folder, fits);
    expect(entries.map(({name, isFolder, modified}) => [name, isFolder, modified !== undefined])).toEqual([
      ['b', true, true],
      ['hanging', true, false],
      ['a.sb3', false, true],
      ['hanging.sb3', false, false]
    ]);
    expect((await nearest).folder).toBe(homedir());
  }
  expect(calls.count).toBe(3);
});

test('a drive that does not say which entries are folders is listed all the same', async () => {
  const mute = join(folder, 'mute');
  mkdirSync(join(mute, 'games'), {recursive: true});
  writeFileSync(join(mute, 'a.sb3'), '');
  const {folder: shown, entries} = await listNearest(mute);
  expect([shown, entries.map(({name, isFolder}) => [name, isFolder])]).toEqual([
    mute,
    [
      ['games', true],
      ['a.sb3', false]
    ]
  ]);
});
