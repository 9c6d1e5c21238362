/*
 * Drives the provider through a pretended socket and pretended time. The test itself plays the
 * server, by calling the handlers that the provider has set on the socket, and reads what was sent
 * as parsed lines.
 */
import {afterEach, describe, expect, it, vi} from 'vitest';
import {CloudProvider} from './cloud-provider';

afterEach(() => {
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

describe('cloud client', () => {
  class FakeSocket {
    static OPEN = 1;
    static CLOSING = 2;
    static all: FakeSocket[] = [];
    readyState = 0;
    sent: any[] = [];
    onopen!: () => void;
    onmessage!: (event: {data: string}) => void;
    onclose!: (event: {code: number}) => void;
    constructor(readonly url: string) {
      FakeSocket.all.push(this);
    }
    open(): void {
      this.readyState = 1;
      this.onopen();
    }
    send(text: string): void {
      this.sent.push(JSON.parse(text));
    }
    close(): void {}
  }

  it('sends every line in its turn, and of one variable the latest value', () => {
    vi.useFakeTimers();
    vi.stubGlobal('WebSocket', FakeSocket);
    vi.stubGlobal('location', {protocol: 'https:'});
    const posted: unknown[] = [];
    const vm = {postIOData: (_: string, data: unknown) => posted.push(data)};
    const provider = new CloudProvider('cloud.example', vm as never, '@ann', 5);
    const [socket] = FakeSocket.all;
    expect(socket.url).toBe('wss://cloud.example');
    provider.createVariable('early', 0);
    // Dropped, as values set before the socket is open are not kept; the creation above is.
    provider.updateVariable('early', 1);
    socket.open();
    for (const value of [1, 2, 3]) provider.updateVariable('a', value);
    // Stands between the two values of "a" in the queue, so the 4 must not replace the waiting 3,
    // which belongs before the renaming.
    provider.renameVariable('a', 'b');
    provider.updateVariable('a', 4);
    vi.advanceTimersByTime(1000);
    expect(socket.sent.map(({method, name, value}) => [method, name, value])).toEqual([
      ['handshake', undefined, undefined],
      ['create', 'early', 0],
      ['set', 'a', 3],
      ['rename', 'a', undefined],
      ['set', 'a', 4]
    ]);
    expect(socket.sent[0]).toEqual({method: 'handshake', user: 'ann', project_id: 5});

    socket.onmessage({data: '{"method":"set","name":"x","value":1}\n\n{"method":"set","name":"y","value":2}\n'});
    expect(posted).toEqual([{varUpdate: {name: 'x', value: 1}}, {varUpdate: {name: 'y', value: 2}}]);

    // Not a final code. After one attempt the delay is below 1000 ms, so a second socket must
    // exist by then.
    socket.onclose({code: 1006});
    vi.advanceTimersByTime(1000);
    expect(FakeSocket.all).toHaveLength(2);
    // A final code: no third socket may follow.
    FakeSocket.all[1].onclose({code: 4003});
    vi.advanceTimersByTime(60_000);
    expect(FakeSocket.all).toHaveLength(2);
  });
});
