/*
 * Runs the account extensions against a games host made up by the test. makeGame puts that host on
 * a bare runtime, answers calls from a table, records them in order and hands events to the
 * subscribed listener through tell. The last test leaves the host out, so the extension has to
 * post messages to the parent window instead.
 */
import {afterEach, expect, it, vi} from 'vitest';
import {EventEmitter} from '../../../common/event-emitter';
import {builtinExtensionLoaders} from '../builtin-table';

afterEach(() => {
  // Done here and not at the end of a test, so that a failed test leaves no fake clock or window
  // to the next.
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

/** The five extensions on a runtime whose games host answers from a table. */
function makeGame(answers: Record<string, any> = {}) {
  const calls: any[] = [];
  let tell: (event: any) => void = () => {};
  const startHats = vi.fn();
  const runtime: any = Object.assign(new EventEmitter(), {
    startHats,
    vantelleGameHost: {
      whenReady: async () => {},
      getUser: () => ({loggedIn: true, username: 'ada', id: 'u1'}),
      call: async (method: string, args: any[]) => {
        calls.push([method, ...args]);
        // An Error in the table makes the call reject, and tests may change the table between
        // calls.
        if (answers[method] instanceof Error) throw answers[method];
        return answers[method];
      },
      subscribe: (listener: any) => {
        tell = listener;
      }
    }
  });
  const make = (id: string): any => new (builtinExtensionLoaders[id]())(runtime);
  // Wrapped, so that an event goes to the listener subscribed by then and not to the empty
  // function from the start.
  return {runtime, make, calls, startHats, tell: (event: any) => tell(event)};
}

it('follows the players of a room', async () => {
  const {make, tell, startHats, calls} = makeGame({
    'multiplayer.connect': {
      connected: true,
      self: 'me',
      players: [{id: 'me'}, {id: 'b', username: 'bob', state: {x: '5'}}]
    }
  });
  const blocks = make('vantelleMultiplayer');
  await blocks.connect({ROOM: ''});
  // An empty room name joins main. The count of 2 includes the player; the text '5' is read as a
  // number, and the missing y gives 0.
  expect([
    calls[0],
    blocks.connected(),
    blocks.playerCount(),
    blocks.playerX({PLAYER: 'b'}),
    blocks.playerY({PLAYER: 'b'})
  ]).toEqual([['multiplayer.connect', 'main'], true, 2, 5, 0]);
  tell({type: 'player_left', player: {id: 'b'}});
  // A player who left is out of the room, but the username can still be asked for.
  expect([
    blocks.playerInRoom({PLAYER: 'b'}),
    blocks.playerUsername({PLAYER: 'b'}),
    blocks.playerAccount({PLAYER: 'b'}),
    blocks.leftPlayer()
  ]).toEqual([false, 'bob', 'b', 'b']);
  tell({type: 'player_state', player: {id: 'b', state: {score: [1]}}});
  // A state event without a username does not erase the known one. The key constructor gives an
  // empty text because only own members count.
  expect([
    blocks.playerUsername({PLAYER: 'b'}),
    blocks.playerValue({KEY: 'score', PLAYER: 'b'}),
    blocks.playerValue({KEY: 'constructor', PLAYER: 'b'})
  ]).toEqual(['bob', '[1]', '']);
  tell({type: 'game_event', name: 'go', value: {a: 1}, sender: {id: 'b'}});
  expect([blocks.eventName(), blocks.eventValue(), blocks.eventSender()]).toEqual(['go', '{"a":1}', 'b']);
  expect(startHats.mock.calls.map(([hat]) => hat.split('_')[1])).toEqual(['whenLeft', 'whenState', 'whenEvent']);
  await blocks.setPosition({X: 1, Y: 'no'});
  await blocks.setValue({KEY: ' score ', VALUE: '0'});
  // The whole state is sent, so the position set before goes along with score, whose key is
  // trimmed and whose '0' becomes a number.
  expect(calls.at(-1)).toEqual(['multiplayer.setState', {x: 1, y: 0, score: 0}]);
  expect(() => blocks.setValue({KEY: '$x', VALUE: 1})).toThrow('State key must be');
  expect(() => blocks.setState({VALUE: '[1]'})).toThrow('State must be a JSON object');
  tell({type: 'disconnected'});
  expect([blocks.connected(), blocks.playerCount()]).toEqual([false, 0]);
});

it('loads and saves, and says what went wrong', async () => {
  const answers: Record<string, any> = {
    'data.load': {value: {level: 3}, revision: 7},
    'data.save': {value: {level: 4}}
  };
  const {runtime, make, calls} = makeGame(answers);
  const data = make('vantelleData');
  await data.load();
  data.set({KEY: 'level', VALUE: '4'});
  await data.save();
  expect([data.get({KEY: 'level'}), data.status(), calls[1][1]]).toMatchObject([
    4,
    'saved',
    {revision: 7, value: {level: 4}}
  ]);
  // The record is handed over before save first waits, so coins is not in what was sent. The
  // answer holds only level, and coins must still be there afterwards.
  const saving = data.save();
  data.set({KEY: 'coins', VALUE: '9'});
  await saving;
  expect(data.all()).toBe('{"level":4,"coins":9}');
  answers['data.save'] = new Error('full');
  await expect(data.save()).rejects.toThrow('full');
  expect(data.status()).toBe('error: full');
  runtime.emit('PROJECT_LOADED');
  expect([data.all(), data.status()]).toEqual(['{}', 'not loaded']);
  const shop = make('vantelleMarketplace');
  await shop.purchase({PRODUCT: 'p'});
  expect([shop.status(), await make('vantellePlayers').username()]).toEqual(['complete', 'ada']);
  answers['marketplace.purchase'] = new Error('refused');
  await expect(shop.purchase({PRODUCT: 'p'})).rejects.toThrow('refused');
  expect(shop.status()).toBe('error: refused');
});

it('speaks to the page around the editor, and gives up when nobody answers', async () => {
  vi.useFakeTimers();
  const posted: any[] = [];
  const listeners: Array<(event: any) => void> = [];
  const parent = {postMessage: (message: any) => posted.push(message)};
  vi.stubGlobal('window', {parent, addEventListener: (_: string, listener: any) => listeners.push(listener)});
  const start = (): any => new (builtinExtensionLoaders.vantelleMarketplace())({startHats: vi.fn()} as any);
  const shop = start();
  const buying = shop.owns({PRODUCT: 'p'});
  expect(posted).toEqual([
    {type: 'vn:games', kind: 'hello'},
    {type: 'vn:games', kind: 'call', id: 1, method: 'marketplace.owns', args: ['p']}
  ]);
  // This answer has the right id but does not come from the parent window, so the call goes on
  // waiting for the next one.
  listeners[0]({source: {}, data: {type: 'vn:games-result', id: 1, ok: true, result: 'forged'}});
  listeners[0]({source: parent, data: {type: 'vn:games-result', id: 1, ok: true, result: true}});
  expect(await buying).toBe(true);
  // The clock is not moved again after this, so the calls below cannot depend on a later timeout:
  // open rejects, while owns answers false.
  vi.advanceTimersByTime(2000);
  await expect(shop.open()).rejects.toThrow('Vantelle Games is unavailable here (marketplace.open)');
  expect(await shop.owns({PRODUCT: 'p'})).toBe(false);
  vi.unstubAllGlobals();
  await expect(start().open()).rejects.toThrow('Vantelle Games is unavailable here (marketplace.open)');
});
