/*
 * Drives a ClientSession through a fake transport and a fake clock, and counts how often it asks
 * for a new copy of the project. Each test first joins a room through the shared helper, then
 * feeds in host messages by hand and moves time past the session's waits. No network or real host
 * takes part.
 */
import {afterEach, beforeEach, expect, test, vi} from 'vitest';
import {EventEmitter} from '../../../../common/event-emitter';
import {ClientSession} from './client-session';
import {makeAssetMessage, makeCtrl, makeOp, makeReject, type Envelope} from '../protocol/envelope';
import type {PeerTransport} from '../protocol/peer-transport';
import {idleApplier} from '../testing/idle-applier';

const FILE = `${'a'.repeat(32)}.wav`;

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** A member whose copy of the project has no edit yet. */
async function join() {
  const transport = Object.assign(new EventEmitter<any>(), {
    id: 'me',
    hostPeerId: 'host',
    join: async () => 'me',
    // True counts as sent, so an own edit gets a send time and is reported as unanswered after 45
    // seconds.
    sendToHost: () => true,
    abortReconnect() {}
  });
  const session = new ClientSession({
    transport: transport as unknown as PeerTransport,
    applier: idleApplier,
    roomId: 'room',
    username: 'Member',
    // Any edit that names files therefore blocks the queue at its turn.
    hasAsset: () => false
  });
  const resyncs = vi.fn();
  session.on('resync-needed', resyncs);
  await session.connect();
  const receive = (message: Envelope): void => void transport.emit('message', 'host', message);
  receive(makeCtrl('join-approved', {hostUsername: 'Host'}));
  // Without a base number, edits from the host would only pile up in the buffer.
  session.setBaseSeq(0);
  const answer = (seq: number): void =>
    receive(makeOp('sprite-delete', {targetId: 'a'}, {seq, clientId: 'me', clientOpId: 1}));
  return {session, transport, resyncs, receive, answer};
}

test('a file may take long, as long as it comes', async () => {
  const {session, resyncs, receive, answer} = await join();
  const payload = {targetId: 'a', sound: {}, assetRefs: [FILE]};
  receive(makeOp('sound-add', payload, {seq: 1, clientId: 'other', clientOpId: 1}));
  session.submitLocal('sprite-delete', {targetId: 'a'});
  // Number 2 stays behind the blocked 1, but its arrival alone stops the 45-second wait for an
  // answer.
  answer(2);
  // Ten chunks take 100 seconds, yet each one starts the 45-second file wait anew.
  for (let index = 0; index < 10; index++) {
    await vi.advanceTimersByTimeAsync(10_000);
    receive(makeAssetMessage('asset-chunk', {md5ext: FILE, index, data: new Uint8Array(9)}));
  }
  expect(resyncs).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(46_000);
  expect(resyncs).toHaveBeenCalledOnce();
});

test('a copy that is on its way is not asked for again for edits that it will have, or will not have', async () => {
  const {session, resyncs, receive, answer} = await join();
  session.submitLocal('sprite-delete', {targetId: 'a'});
  session.submitLocal('sprite-delete', {targetId: 'b'});
  // The first is lost, so this one waits.
  answer(2);
  session.requestSnapshot([]);
  // This 2 is the member's own count, so it refuses the edit of "b"; the 2 above was the host's
  // number.
  receive(makeReject(2, 'no such target'));
  session.setBaseSeq(2);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(session.pendingOps).toEqual([]);
  expect(resyncs).not.toHaveBeenCalled();
  receive(makeCtrl('resync-required', {}));
  expect(resyncs).toHaveBeenCalledOnce();
});

test('whoever waits for a file goes on working while the host is away', async () => {
  const {transport, resyncs, receive} = await join();
  receive(
    makeOp('sound-add', {targetId: 'a', sound: {}, assetRefs: [FILE]}, {seq: 1, clientId: 'other', clientOpId: 1})
  );
  // Five seconds of the file wait are left when the connection goes, which must stop it.
  await vi.advanceTimersByTimeAsync(40_000);
  transport.emit('peer-disconnected', 'host');
  await vi.advanceTimersByTimeAsync(100_000);
  expect(resyncs).not.toHaveBeenCalled();
});
