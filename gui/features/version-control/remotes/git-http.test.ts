/*
 * Checks that a login goes to another server only after a question. A stubbed window stands in for
 * the desktop bridge: it answers with a bodiless 401, notes the Authorization header it was sent,
 * and reports one server as moved to another. The steps share the record of moves, so the first
 * request has to come before the callback that depends on it.
 */
import {expect, it, vi} from 'vitest';
import type {GitAnswer, StartGitRequestMessage} from '../../../../common/desktop-bridge';
import {showConfirm} from '../../../base/dialogs/simple-dialogs';
import {createGitAuthCallback} from './credentials';
import {gitHttp} from './git-http';

vi.mock('../../../base/dialogs/simple-dialogs', () => ({showConfirm: vi.fn()}));
const asked = vi.mocked(showConfirm);

const sent: Array<{url: string; login?: string}> = [];
/** Where a server sends people on to. */
const moves: Record<string, string> = {'https://games.test': 'https://other.test'};
vi.stubGlobal('location', {origin: 'https://editor.test'});
vi.stubGlobal('localStorage', {getItem: () => '["https://games.test"]', setItem() {}});
vi.stubGlobal('window', {
  EditorPreload: {},
  dispatchEvent() {},
  postMessage({ipcGitRequest: {url, headers}}: StartGitRequestMessage, _: string, [port]: MessagePort[]) {
    sent.push({url, login: headers.Authorization});
    const {origin} = new URL(url);
    const head: GitAnswer = {
      status: 401,
      statusText: '',
      headers: {},
      url: url.replace(origin, moves[origin] ?? origin)
    };
    port.postMessage(head);
    port.postMessage({end: true});
  }
});

it('asks before a login goes to another server, also where a known one sends it', async () => {
  const repository = 'https://games.test/maze.git';
  const url = `${repository}/info/refs?service=git-upload-pack`;
  await gitHttp.request({url, headers: {}});
  asked.mockResolvedValue(false);
  expect(await createGitAuthCallback({token: 'secret'})!(repository)).toEqual({cancel: true});
  expect(asked.mock.lastCall![1]).toContain('to https://other.test?');
  // A login that was typed for the first address.
  await expect(gitHttp.request({url, headers: {Authorization: 'secret'}})).rejects.toThrow('Given up');
  expect(sent.filter(({login}) => login)).toEqual([]);
  asked.mockClear();

  // The known server covers another path, but a different scheme, port or host name costs one
  // question.
  for (const [address, questions] of [
    ['https://games.test/another.git', 0],
    ['http://games.test/another.git', 1],
    ['https://games.test:8443/another.git', 1],
    ['https://games.test.evil.test/another.git', 1]
  ] as const) {
    await createGitAuthCallback({token: 'secret'})!(address);
    expect(asked, address).toHaveBeenCalledTimes(questions);
    // Clearing drops the counted calls but keeps the refusal, so no round adds a known server for
    // the next.
    asked.mockClear();
  }
});
