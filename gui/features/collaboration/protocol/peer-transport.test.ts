/*
 * Runs hosts and clients on a simulated network with a faked clock, so that waits of many seconds
 * pass at once. Most tests open a room, then disturb the network and look at error codes, events
 * or return values. Work is started first, then the clock is advanced, and the promise is awaited
 * last: awaited earlier, it would hang, as nothing would move the timers.
 */
import {afterEach, beforeEach, expect, test, vi} from 'vitest';
import {makeCtrl} from './envelope';
import {PeerTransport} from './peer-transport';
import {TestNetwork} from '../testing/test-network';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/**
 * The client joins once the host is registered, since it would find no room before.
 */
async function openRoom(): Promise<{network: TestNetwork; host: PeerTransport; client: PeerTransport}> {
  const network = new TestNetwork();
  const host = new PeerTransport(network.createPeer);
  const client = new PeerTransport(network.createPeer);
  const opening = host.host('room').then(() => client.join('room'));
  await vi.advanceTimersByTimeAsync(200);
  await opening;
  return {network, host, client};
}

test('a room that nobody hosts, one that is taken and one that does not answer are told apart', async () => {
  const {network} = await openRoom();
  const codeOf = async (work: Promise<unknown>, milliseconds = 200): Promise<unknown> => {
    // The catch is attached before the clock moves, so that a rejection on the way does not count
    // as unhandled.
    const result = work.catch((error: {collabCode?: string}) => error.collabCode);
    await vi.advanceTimersByTimeAsync(milliseconds);
    return result;
  };
  const transport = (): PeerTransport => new PeerTransport(network.createPeer);
  expect(await codeOf(transport().join('other'))).toBe('ROOM_NOT_FOUND');
  // The open room is 'room', so this also shows that capitals do not make another room.
  expect(await codeOf(transport().host('ROOM'))).toBe('ROOM_TAKEN');
  network.isServerThere = false;
  expect(await codeOf(transport().join('room'))).toBe('SERVER_UNREACHABLE');
  network.isServerThere = true;
  network.peers.get('Ovelt-collab-room-host')!.emit = () => true;
  for (const line of network.lines) line.begin = () => {};
  const late = transport().join('room');
  network.delay = () => 20_000;
  // Registration, the call and its one repetition wait at most 15 seconds each, 45 in all.
  expect(await codeOf(late, 51_000)).toBe('DIAL_TIMEOUT');
});

test('while the server is silent, an attempt ends when it is given up, and else by itself', async () => {
  const network = new TestNetwork();
  // Far beyond the 15 seconds after which an attempt ends by itself.
  network.delay = () => 300_000;
  const [given, waiting] = [new PeerTransport(network.createPeer), new PeerTransport(network.createPeer)];
  const results = [given.join('room'), waiting.join('room')].map(joining => joining.catch(String));
  await vi.advanceTimersByTimeAsync(1000);
  given.destroy();
  expect(await results[0]).toContain('given up');
  await vi.advanceTimersByTimeAsync(15_000);
  expect(await results[1]).toContain('cannot be reached');
});

test('a call that gets lost is made once more', async () => {
  const {network} = await openRoom();
  const client = new PeerTransport(id => {
    const peer = network.createPeer(id);
    const connect = peer.connect.bind(peer);
    // Just the first call gets a line that does not begin; the second goes through.
    vi.spyOn(peer, 'connect').mockImplementationOnce((...given) => Object.assign(connect(...given)!, {begin() {}}));
    return peer;
  });
  const joining = client.join('room');
  // The first call takes 15 seconds to fail, which leaves one for the second.
  await vi.advanceTimersByTimeAsync(16_000);
  expect(await joining).toBe(client.id);
  expect(client.sendToHost(makeCtrl('ops-request', {fromSeq: 1}))).toBe(true);
});

test('a member comes back after its line was cut, waiting longer each time', async () => {
  const {network, host, client} = await openRoom();
  const pauses: number[] = [];
  const back = vi.fn();
  const failed = vi.fn();
  client.on('reconnecting', ({delayMs}) => pauses.push(delayMs));
  client.on('reconnected', back);
  client.on('fatal', failed);
  network.cut(client.id!);
  await vi.advanceTimersByTimeAsync(1500);
  expect(pauses).toEqual([1000]);
  expect(back).toHaveBeenCalledOnce();

  host.destroy();
  await vi.advanceTimersByTimeAsync(200_000);
  // Success has reset the count, so the pauses start at 1000 again. The ten add up to 111 seconds,
  // within the 200 given.
  expect(pauses.slice(1)).toEqual([1000, 2000, 4000, 8000, ...Array(6).fill(16_000)]);
  expect(failed).toHaveBeenCalledOnce();
});

test('a silent member is given up, and messages that are wrong reach nobody', async () => {
  const {host, client, network} = await openRoom();
  const heard = vi.fn();
  const gone = vi.fn();
  host.on('message', heard);
  host.on('peer-disconnected', gone);
  client.sendToHost(makeCtrl('ops-request', {fromSeq: 1}));
  // A negative number is no valid position, so one message is heard, not two.
  client.sendToHost(makeCtrl('ops-request', {fromSeq: -1}));
  await vi.advanceTimersByTimeAsync(100);
  expect(heard).toHaveBeenCalledOnce();
  await vi.advanceTimersByTimeAsync(60_000);
  expect(gone).not.toHaveBeenCalled();
  for (const line of network.lines) line.send = () => {};
  // Silence may last 30 seconds and is looked at every 10, so the end comes after about 40 at the
  // latest.
  await vi.advanceTimersByTimeAsync(41_000);
  expect(gone).toHaveBeenCalledWith(client.id);
});
