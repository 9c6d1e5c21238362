/*
 * Plays the hardware bridge from both sides of the socket. The session tests replace the socket
 * with an object that records what is sent and keeps the session's handlers, which the tests call
 * as the bridge would. The socket tests replace the global `WebSocket` and decide which address
 * answers or fails. Fake timers let the 15 second limits pass without waiting.
 */
import {afterEach, beforeEach, describe, expect, it, vi} from 'vitest';
import {EventEmitter} from '../../common/event-emitter';
import {BLESession} from './ble-session';
import {ScratchLinkWebSocket} from './scratch-link-web-socket';

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
  // Takes back the `WebSocket` that `openSocket` puts in place.
  vi.unstubAllGlobals();
});

/** A session whose bridge is played by the test. */
function makeSession() {
  const sent: any[] = [];
  const handlers: Record<string, (data?: any) => void> = {};
  let open = false;
  const socket = {
    setOnOpen: (f: any) => {
      handlers.open = f;
    },
    setOnClose: (f: any) => {
      handlers.close = f;
    },
    setOnError: (f: any) => {
      handlers.error = f;
    },
    setHandleMessage: (f: any) => {
      handlers.message = f;
    },
    open: () => {
      // Only sets the flag. The open handler runs when a test calls it, so a test decides when the
      // search begins.
      open = true;
    },
    isOpen: () => open,
    sendMessage: (message: any) => sent.push(message),
    close: () => {
      open = false;
      // Runs the close handler within `close`, the strictest case for `disconnect`, which must
      // have updated its state by then.
      handlers.close();
    }
  };
  const events: string[] = [];
  // A real emitter, so that the recorded events pass through the same `emit` and `on` as in use,
  // plus the one method the session's constructor calls.
  const runtime: any = Object.assign(new EventEmitter(), {getScratchLinkSocket: () => socket});
  for (const event of [
    'LIST_UPDATE',
    'CONNECTED',
    'DISCONNECTED',
    'REQUEST_ERROR',
    'CONNECTION_LOST_ERROR',
    'SCAN_TIMEOUT'
  ]) {
    // Recorded without the common prefix: `PERIPHERAL_CONNECTED` shows up as `CONNECTED`.
    runtime.on(`PERIPHERAL_${event}`, () => events.push(event));
  }
  const reset = vi.fn();
  const connected = vi.fn();
  const session = new BLESession(runtime, 'microbit', {filters: []}, connected, reset);
  const answer = async (id: number, reply: object = {result: null}): Promise<void> => {
    handlers.message({jsonrpc: '2.0', id, ...reply});
    // Moves no time, but lets waiting promise callbacks run, so their events and replies are there
    // for the next expectation.
    await vi.advanceTimersByTimeAsync(0);
  };
  const call = async (method: string, params?: object, id?: number): Promise<void> => {
    handlers.message({jsonrpc: '2.0', method, params, id});
    await vi.advanceTimersByTimeAsync(0);
  };
  // Uses up ids 0 for discover and 1 for connect, so the first request of a test after this has id
  // 2. Both records are emptied, leaving only what the test itself causes.
  const connect = async (): Promise<void> => {
    handlers.open();
    await answer(0);
    await call('didDiscoverPeripheral', {peripheralId: 7});
    session.connectPeripheral(7);
    await answer(1);
    events.length = 0;
    sent.length = 0;
  };
  return {session, sent, events, handlers, answer, call, connect, connected, reset};
}

describe('a Bluetooth session', () => {
  it('finds, connects, reads and writes', async () => {
    const {session, sent, events, handlers, answer, call, connected} = makeSession();
    handlers.open();
    expect(sent).toEqual([{jsonrpc: '2.0', method: 'discover', params: {filters: []}, id: 0}]);
    await call('didDiscoverPeripheral', {peripheralId: 7, name: 'one', rssi: -50});
    // Four times the search limit. No `SCAN_TIMEOUT` may follow, because the found device has
    // stopped the timer.
    await vi.advanceTimersByTimeAsync(60_000);
    session.connectPeripheral(7);
    await answer(1);
    expect(events).toEqual(['LIST_UPDATE', 'CONNECTED']);
    expect([connected.mock.calls.length, session.isConnected()]).toEqual([1, true]);
    const changed = vi.fn();
    // Neither of these two requests is answered; the test looks at what they send.
    void session.read(1, 2, true, changed);
    void session.write(1, 2, 'AQ==', 'base64', false);
    // Skips discover and connect, the first two messages.
    expect(sent.slice(2).map(message => message.params)).toEqual([
      {serviceId: 1, characteristicId: 2, startNotifications: true},
      {serviceId: 1, characteristicId: 2, message: 'AQ==', encoding: 'base64', withResponse: false}
    ]);
    // Sent without an id, so it must cause no reply. The check of the replies below would show
    // one.
    await call('characteristicDidChange', {message: 'x'});
    expect(changed).toHaveBeenCalledWith('x');
    await call('ping', undefined, 9);
    await call('somethingElse', undefined, 10);
    // Four requests came before: discover, connect, read and write. What follows are the replies
    // to the two calls with an id, the unknown one answered with null.
    expect(sent.slice(4)).toEqual([
      {jsonrpc: '2.0', id: 9, result: 42},
      {jsonrpc: '2.0', id: 10, result: null}
    ]);
  });

  it('reports a scan without devices, and no own disconnect as a loss', async () => {
    const {session, events, handlers} = makeSession();
    handlers.open();
    await vi.advanceTimersByTimeAsync(15_000);
    // `splice(0)` empties the record while reading it, so the last expectation sees only what
    // `disconnect` causes.
    expect(events.splice(0)).toEqual(['SCAN_TIMEOUT']);
    session.disconnect();
    // Discover was never answered, so closing rejects it. This gives that rejection time to run
    // and shows that it adds no `REQUEST_ERROR`.
    await vi.advanceTimersByTimeAsync(0);
    expect(events).toEqual(['DISCONNECTED']);
  });

  it('says so when the bridge ends during a search', async () => {
    const {events, handlers, answer, call} = makeSession();
    handlers.open();
    // With discover answered, no request is left that could fail, so the error has to come from
    // the close handler itself.
    await answer(0);
    await call('didDiscoverPeripheral', {peripheralId: 7});
    handlers.close();
    await vi.advanceTimersByTimeAsync(0);
    expect(events).toEqual(['LIST_UPDATE', 'REQUEST_ERROR']);
  });

  it.each(['a failed request', 'a closed socket'])(
    '%s loses the device, and no caller waits for ever',
    async reason => {
      const {session, events, handlers, answer, connect, reset} = makeSession();
      await connect();
      const reading = session.read(1, 2);
      // The fake still counts as open here, so `disconnect` closes it and the close handler runs a
      // second time inside the first. The single reset expected below shows that the loss is
      // reported once.
      if (reason === 'a closed socket') handlers.close();
      else await answer(2, {error: {message: 'gone'}});
      // The read ends without a value instead of rejecting, so a waiting block can go on.
      expect(await reading).toBeUndefined();
      expect(events).toEqual(['DISCONNECTED', 'CONNECTION_LOST_ERROR']);
      expect(reset).toHaveBeenCalledTimes(1);
    }
  );
});

describe('the bridge socket', () => {
  class FakeWebSocket {
    static readonly OPEN = 1;
    /**
     * In order of creation: the unencrypted attempt first, then the encrypted one.
     */
    static made: FakeWebSocket[] = [];
    readyState = 0;
    onopen: ((event: any) => void) | null = null;
    onerror: ((event: any) => void) | null = null;
    onclose: ((event: any) => void) | null = null;
    onmessage: ((event: any) => void) | null = null;
    close = vi.fn();
    constructor(readonly url: string) {
      FakeWebSocket.made.push(this);
    }

    answer(): void {
      this.readyState = 1;
      // The handler may be gone: the socket that lost the race has had it removed, and its late
      // answer then does nothing.
      this.onopen?.({from: this.url});
    }
  }

  function openSocket() {
    FakeWebSocket.made = [];
    vi.stubGlobal('WebSocket', FakeWebSocket);
    ScratchLinkWebSocket.deviceManagerHost = 'bridge.test';
    const events: string[] = [];
    const socket = new ScratchLinkWebSocket('BT');
    // No handlers are set yet, so this throws before a connection is made and `made` stays empty
    // for the real `open` below.
    expect(() => socket.open()).toThrow('Must set open');
    socket.setOnOpen(() => events.push('open'));
    socket.setOnClose(() => events.push('close'));
    socket.setOnError(event => events.push(event.type));
    socket.setHandleMessage(message => events.push(message));
    socket.open();
    const [local, secure] = FakeWebSocket.made;
    return {socket, events, local, secure};
  }

  it('keeps the address that answers first', () => {
    const {socket, events, local, secure} = openSocket();
    expect([local.url, secure.url]).toEqual(['ws://127.0.0.1:20111/scratch/bt', 'wss://bridge.test:20110/scratch/bt']);
    // One failure out of two is not reported, since the other address may still answer.
    local.onerror!({type: 'refused'});
    secure.answer();
    local.answer();
    secure.onmessage!({data: '"hello"'});
    // Unreadable text is dropped with a warning, so the record ends at `hello`.
    secure.onmessage!({data: 'no JSON'});
    expect(events).toEqual(['open', 'hello']);
    expect([local.close.mock.calls.length, socket.isOpen()]).toEqual([1, true]);
    // Past the connection limit, to show that choosing a socket has stopped its timer.
    vi.advanceTimersByTime(20_000);
    expect(events.length).toBe(2);
  });

  it('reports one failure when neither answers, at once or after a while', () => {
    const refused = openSocket();
    // The encrypted attempt fails first and is not reported; the one event comes from the
    // unencrypted attempt.
    refused.secure.onerror!({type: 'secure refused'});
    refused.local.onerror!({type: 'refused'});
    const silent = openSocket();
    vi.advanceTimersByTime(15_000);
    expect([refused.events, silent.events]).toEqual([['refused'], ['timeout']]);
    // The handlers are already set on this socket, so `open` gets as far as checking the type.
    expect(() => Object.assign(silent.socket, {_type: 'USB'}).open()).toThrow('Unknown ScratchLink socket Type: USB');
  });
});
