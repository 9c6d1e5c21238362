/*
 * Checks HostSession from outside, through its transport, its lists of people and its log. The
 * first test runs real client sessions over an in-memory network on fake timers, so each step
 * takes effect only once the clock is advanced. The second replaces the transport with a bare
 * emitter and feeds messages straight in, on real timers, to fix the order in which edits get
 * their numbers.
 */
import {afterEach, expect, test, vi} from 'vitest';
import {EventEmitter} from '../../../../common/event-emitter';
import {makeCtrl, makePresenceMessage, makeProposal, type Envelope} from '../protocol/envelope';
import {PeerTransport, type CreatePeer} from '../protocol/peer-transport';
import {idleApplier} from '../testing/idle-applier';
import {TestNetwork} from '../testing/test-network';
import {ClientSession} from './client-session';
import {HostSession} from './host-session';

// Fake timers left on would stall the second test, whose picture join waits for a real
// `setTimeout`.
afterEach(() => void vi.useRealTimers());

test('nobody enters a private room unasked under the id of a member who is cut off, and that one is back at once', async () => {
  vi.useFakeTimers();
  const network = new TestNetwork();
  const options = {applier: idleApplier, roomId: 'room'};
  const transport = new PeerTransport(network.createPeer);
  const host = new HostSession({...options, transport, username: 'Host', privacy: 'private'});
  const heard = vi.fn();
  host.on('presence', heard);
  const asked = vi.fn();
  host.on('join-request-received', asked);
  const namesOf = (people: Array<{username: string}>): string[] => people.map(({username}) => username);
  const present = (): string[][] => [namesOf(host.getUsers()), namesOf(host.getPendingJoinRequests())];
  const join = async (username: string, createPeer: CreatePeer): Promise<PeerTransport> => {
    const line = new PeerTransport(createPeer);
    // Not awaited, since a private room answers only after approval and the clock moves only on
    // the next line.
    void new ClientSession({...options, transport: line, username}).connect();
    await vi.advanceTimersByTimeAsync(200);
    return line;
  };
  void host.start();
  await vi.advanceTimersByTimeAsync(100);
  const id = (await join('Member', network.createPeer)).id!;
  host.approveJoinRequest(id);
  await vi.advanceTimersByTimeAsync(100);

  // The host may not have noticed yet that the member's line is dead. What was asked once holds for every return.
  for (const isNoticed of [true, false, true]) {
    if (isNoticed) network.cut(id);
    network.peers.delete(id);
    const stranger = await join('Stranger', () => network.createPeer(id));
    // Whoever asks again and again is one who waits.
    stranger.sendToHost(makeCtrl('hello', {protocolVersion: 1, username: 'Friend', roomId: 'room'}));
    await vi.advanceTimersByTimeAsync(100);
    expect(present()).toEqual([['Host'], ['Stranger']]);
    stranger.abortReconnect();
    await vi.advanceTimersByTimeAsync(2000);
    // The id may be the member's again by now, so the check by id in `#receive` would not stop
    // this message if it got there.
    stranger.sendToHost(makePresenceMessage('cursor-leave', {}));
    await vi.advanceTimersByTimeAsync(100);
    // Nobody approves here: the member's hello carries the secret from its first admission, and
    // `#isKnown` accepts that.
    expect(present()).toEqual([['Host', 'Member'], []]);
  }
  expect(heard).not.toHaveBeenCalled();
  // One request from the member and one from each of three strangers; the repeated hellos add
  // none.
  expect(asked).toHaveBeenCalledTimes(4);
});

test('what comes while two bitmaps are joined keeps its place behind them', async () => {
  const transport = Object.assign(new EventEmitter<any>(), {
    id: 'host',
    host: async () => 'host',
    send: () => true,
    broadcast() {}
  });
  const session = new HostSession({
    transport: transport as unknown as PeerTransport,
    applier: {
      ...idleApplier,
      async joinPictures(present, next) {
        await new Promise(resolve => setTimeout(resolve));
        return {...next, bitmapData: `${present.bitmapData} ${next.bitmapData}`};
      }
    },
    roomId: 'room',
    username: 'Host'
  });
  await session.start();
  const receive = (from: string, message: Envelope): void => void transport.emit('message', from, message);
  // Without `privacy` the room is public, so both enter at once. Having applied 0 of 0 edits, they
  // miss none and need no snapshot.
  for (const id of ['ann', 'ben'])
    receive(id, makeCtrl('hello', {protocolVersion: 1, username: id, roomId: 'room', lastAppliedSeq: 0}));
  const paint = (bitmapData: string, item = 'cat') => ({targetId: 'a', index: 0, item, isVector: false, bitmapData});

  receive('ann', makeProposal('costume-update', paint('ann'), 1, 0));
  receive('ben', makeProposal('costume-update', paint('ben'), 1, 0));
  receive('ben', makeProposal('costume-update', paint('and'), 2, 0));
  receive('ann', makeProposal('sprite-delete', {targetId: 'b'}, 2, 0));
  // The host goes on at once, also with the same costume.
  session.submitLocal('costume-rename', {...paint(''), name: 'dog'});
  // The rename is numbered at once, as 2, while this picture goes through `#receive` and queues
  // behind the join.
  session.submitLocal('costume-update', paint('host', 'dog'));
  await expect.poll(() => session.seq).toBe(6);
  // Ben's first picture had not seen edit 1, so it is joined and becomes 3, under the new name
  // "dog". His second needs another join and becomes 4; the deletion and the host's picture wait
  // again, for 5 and 6.
  expect(
    session.opLog.map(({clientId, payload}) => {
      const {item = '', bitmapData = ''} = payload as Partial<ReturnType<typeof paint>>;
      return [clientId, item, bitmapData].join(' ');
    })
  ).toEqual([
    'ann cat ann',
    'host cat ',
    'ben dog ann ben',
    'ben dog ann ben and',
    'ann  ',
    'host dog ann ben and host'
  ]);
});
