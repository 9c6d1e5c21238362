/*
 * Forces a garbage collection to check that the module's promise chain lets go of what each read
 * returned.
 */
import {setFlagsFromString} from 'node:v8';
import {runInNewContext} from 'node:vm';
import {expect, it} from 'vitest';
import {whileRepositoryStays} from './restore-repository';

it('what a save has read of the history does not stay in memory', async () => {
  setFlagsFromString('--expose_gc');
  const collect = runInNewContext('gc') as () => void;
  const read = async (): Promise<WeakRef<object>> => new WeakRef(await whileRepositoryStays(async () => ({})));
  const histories = [await read(), await read(), await read()];
  // A WeakRef's target stays alive until the current job ends, so collecting has to wait for
  // another task.
  await new Promise(resolve => setTimeout(resolve));
  collect();
  expect(histories.filter(history => history.deref())).toEqual([]);
});
