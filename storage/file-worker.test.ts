/*
 * Runs the worker's module inside the test: stubs stand for the two globals it talks through, and
 * orders go straight to the handler that the import installs.
 */
import {afterAll, expect, it, vi} from 'vitest';
import type {Answer, Order} from './file-worker';

afterAll(() => vi.unstubAllGlobals());

it('answers for every file, also behind one that cannot be read', async () => {
  const answers: Answer[] = [];
  vi.stubGlobal('postMessage', (some: Answer[]) => answers.push(...some));
  vi.stubGlobal('onmessage', null);
  await import('./file-worker');
  const receive = onmessage as unknown as (event: {data: Order[]}) => void;
  const ask = (order: Omit<Order, 'buffer'>): void => receive({data: [{...order, buffer: new ArrayBuffer(4)}]});
  // Five bytes of a buffer of four make the worker's view throw, so only the id and buffer return.
  ask({id: 1, length: 5, packed: {size: 5, isDeflated: false}});
  ask({id: 2, length: 4, packed: {size: 4, isDeflated: false}});
  await expect.poll(() => answers).toHaveLength(2);
  expect(answers.map(({id, bytes}) => [id, bytes?.length])).toEqual([
    [1, undefined],
    [2, 4]
  ]);
});
