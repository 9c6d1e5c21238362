import {afterEach, beforeEach, expect, test, vi} from 'vitest';
import {makePresenceMessage} from '../protocol/envelope';
import {PeerTransport, type CreatePeer} from '../protocol/peer-transport';
import {idleApplier} from '../testing/idle-applier';
import {TestNetwork} from '../testing/test-network';
import {ClientSession} from './client-session';
import {HostSession} from './host-session';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('nobody enters a private room unasked under the id of a member who is cut off, and that one is back at once', async () => {
  const network = new TestNetwork();
  const options = {applier: idleApplier, roomId: 'room'};
  const transport = new PeerTransport(network.createPeer);
  const host = new HostSession({...options, transport, username: 'Host', privacy: 'private'});
  const heard = vi.fn();
  host.on('presence', heard);
  const namesOf = (people: Array<{username: string}>): string[] => people.map(({username}) => username);
  const present = (): string[][] => [namesOf(host.getUsers()), namesOf(host.getPendingJoinRequests())];
  const join = async (username: string, createPeer: CreatePeer): Promise<PeerTransport> => {
    const line = new PeerTransport(createPeer);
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
    expect(present()).toEqual([['Host'], ['Stranger']]);
    stranger.abortReconnect();
    await vi.advanceTimersByTimeAsync(2000);
    stranger.sendToHost(makePresenceMessage('cursor-leave', {}));
    await vi.advanceTimersByTimeAsync(100);
    expect(present()).toEqual([['Host', 'Member'], []]);
  }
  expect(heard).not.toHaveBeenCalled();
});
