/*
 * Runs a real `PageLine` on a fake protocol, lets the page call `getFile`, and captures what is
 * handed to the page's `take`. Each answer is too large to go inline at first, so files are tried
 * and fail, and the tests look at what follows.
 */
import {tmpdir} from 'node:os';
import {expect, it, vi} from 'vitest';
import {FileBytes} from './file-bytes';
import {PageLine} from './page-line';
import type {Protocol} from './protocol';

/** What the page gets in the end for a call with this answer. It can read no files. */
async function answerWith(
  answer: Uint8Array | FileBytes,
  temporary = tmpdir()
): Promise<{text: string; bytes: string[]}> {
  const taken: any[] = [];
  const send = async (method: string, parameters: any) => {
    if (method !== 'Runtime.callFunctionOn') return {result: {objectId: 'input'}};
    // Three arguments are an offer of files; `false` says that the page could not read them.
    if (parameters.arguments.length === 3) return {result: {value: false}};
    taken.push(parameters.arguments);
    return {result: {}};
  };
  const line = new PageLine({send} as unknown as Protocol, 'entry', {pages: '', temporary});
  // Without `begin` there is no context and the answer is dropped; until `ready` it is held back.
  line.begin({session: 's', id: 1, frameId: 'f'});
  line.ready();
  line.answers.calls.set('getFile', () => answer);
  line.receive(`m;${JSON.stringify({do: 'call', id: 7, name: 'getFile', values: []})}`);
  await expect.poll(() => taken).toHaveLength(1);
  const [[text, bytes]] = taken;
  return {text: text.value, bytes: bytes.value};
}

it.each([
  ['there is no room for files', '/there/is/none', 'ENOENT'],
  ['the browser cannot read them', tmpdir(), 'cannot read']
])('a page gets its answer although %s', async (_, folder, problem) => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const small = await answerWith(new Uint8Array(2 ** 20), folder);
  expect(JSON.parse(small.text)).toMatchObject({do: 'value', id: 7});
  expect(Buffer.from(small.bytes[0], 'base64')).toHaveLength(2 ** 20);
  // 128 MiB is above the 64 MiB that may still go inline, so an error takes the answer's place.
  const large = await answerWith(new Uint8Array(2 ** 27), folder);
  expect(JSON.parse(large.text)).toMatchObject({do: 'error', id: 7, error: expect.stringContaining(problem)});
});

// The small file fails to be copied and again to be read for an inline answer; the large one is
// refused after the copy.
it.each([2 ** 20, 2 ** 27])('a page hears that a file of %d bytes has gone, but not where it was', async length => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const {text} = await answerWith(new FileBytes('/there/is/none.sb3', length));
  expect(JSON.parse(text)).toEqual({do: 'error', id: 7, error: 'ENOENT: no such file or directory'});
});
