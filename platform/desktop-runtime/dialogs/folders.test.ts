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
      path.includes('hanging') ? new Promise(() => calls.count++) : call(path, ...more);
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
