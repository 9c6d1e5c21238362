/*
 * Runs a page end and worker ends of the dispatch against each other in one thread, over pairs of
 * fake channels that copy each message and deliver it later, as real ones do. The first test
 * follows names, calls and refusals between the page and two workers; the second removes a worker
 * with a call still open, then adds it again and has it terminate.
 */
import {expect, it, vi} from 'vitest';
import {CentralDispatch} from './central-dispatch';
import type {Channel} from './shared-dispatch';
import {WorkerDispatch} from './worker-dispatch';

/** The page's end of a channel to a worker end that lives in this thread. */
function connect(page: CentralDispatch) {
  const pageEnd: Channel = {onmessage: null, postMessage: data => deliver(workerEnd, data)};
  const workerEnd: Channel = {onmessage: null, postMessage: data => deliver(pageEnd, data)};
  const deliver = (to: Channel, data: unknown): void => {
    // A function in the message makes this throw inside `postMessage`, as a real channel would, so
    // the call with `util` and `func` below succeeds only because `request` drops them.
    const copy = structuredClone(data);
    queueMicrotask(() => to.onmessage?.({data: copy} as MessageEvent));
  };
  const end = vi.fn();
  const worker = new WorkerDispatch(workerEnd, end);
  return {worker, pageEnd, end, add: () => page.addWorker(pageEnd)};
}

it('carries calls to a worker, between workers, and to the services that are open to workers', async () => {
  const page = new CentralDispatch();
  const one = connect(page);
  const two = connect(page);
  const registered = one.worker.setService('one', {
    add: (a: number, b: number) => a + b,
    fail: () => {
      throw new Error('no');
    }
  });
  // The name waits in the worker until `add` brings the handshake, so the page does not know it
  // yet.
  await expect(page.call('one', 'add', 1, 2)).rejects.toThrow('Service not found: one');
  one.add();
  two.add();
  await registered;
  expect(await page.call('one', 'add', 1, 2)).toBe(3);
  expect(await two.worker.call('one', 'add', 3, 4)).toBe(7);
  // Errors cross the channel as text, hence a string here and an `Error` above, where the page
  // itself refused.
  await expect(page.call('one', 'fail')).rejects.toBe('Error: no');
  await expect(page.call('one', 'divide')).rejects.toBe("Error: Method not found on service 'one': divide");
  // A block's call ends in two objects that no other thread can have.
  expect(await page.call('one', 'add', 'a', 'b', {util: () => {}}, {func: () => {}})).toBe('ab');
  expect(() => page.callSync('one', 'add')).toThrow("Cannot use 'callSync' on remote provider for service one.");

  page.setServiceSync('secrets', {read: () => 'secret'});
  page.openService('help', {ask: () => 42});
  expect([await one.worker.call('help', 'ask'), page.callSync('secrets', 'read')]).toEqual([42, 'secret']);
  await expect(one.worker.call('secrets', 'read')).rejects.toBe('Error: Service not found: secrets');
  await expect(one.worker.call('help', 'hasOwnProperty', 'x')).rejects.toContain('Method not found');
  for (const name of ['secrets', 'one']) {
    await expect(two.worker.setService(name, {})).rejects.toBe(`Error: Service name is taken: ${name}`);
  }
});

it('ends a worker, after its answer or at once', async () => {
  const page = new CentralDispatch();
  const {worker, pageEnd, add, end} = connect(page);
  add();
  await worker.setService('slow', {wait: () => new Promise(() => {})});
  const waiting = page.call('slow', 'wait');
  page.setServiceSync('direct', pageEnd);
  page.removeWorker(pageEnd, new Error('removed'));
  await expect(waiting).rejects.toThrow('removed');
  await expect(page.call('slow', 'wait')).rejects.toThrow('Service not found: slow');
  page.addWorker(pageEnd);
  // With the channel registered as "dispatch", the call goes out under that name, which the worker
  // end handles itself.
  page.setServiceSync('dispatch', pageEnd);
  await page.call('dispatch', 'terminate');
  await expect.poll(() => end).toHaveBeenCalled();
});
