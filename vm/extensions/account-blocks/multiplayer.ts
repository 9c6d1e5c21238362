/*
 * Lets a project join a room, read the other players and send its own state and events. Commands
 * go to the host as `multiplayer.` requests, while the reporters read the shared games state
 * without waiting. Joining fills in the room's players; who joined, left or changed and the last
 * event are only read here. The player's own state is kept as one object, which every change sends
 * again in full.
 */
import type {BlockArguments} from '../../blocks/block-package';
import type {Runtime} from '../../engine/runtime';
import {byId, getHost, getState, parseJSON, stringify, type GamesState, type Player} from '../games-host';
import {
  boolean,
  category,
  checkKey,
  command,
  event,
  hiddenReporter,
  label,
  member,
  number,
  reporter,
  text,
  toGameValue,
  withMember
} from './describe';

const PLAYER = 'player ID';

export class VantelleMultiplayer {
  constructor(private readonly runtime: Runtime) {}

  getInfo() {
    return category(
      'vantelleMultiplayer',
      'Multiplayer',
      ['#6654d1', '#5343b6', '#443692'],
      [
        label('Room'),
        command('connect', 'join room [ROOM]', {ROOM: 'main'}),
        boolean('connected', 'in a room?'),
        command('disconnect', 'leave room'),
        reporter('myPlayer', 'my player ID'),
        reporter('playerCount', 'player count'),
        reporter('playerIds', 'player IDs as JSON'),
        '---',
        label('Players joining and leaving'),
        event('whenJoined', 'when a player joins'),
        reporter('joinedPlayer', 'player who joined'),
        event('whenLeft', 'when a player leaves'),
        reporter('leftPlayer', 'player who left'),
        boolean('playerInRoom', 'is [PLAYER] still in the room?', {PLAYER}),
        reporter('playerUsername', 'username of [PLAYER]', {PLAYER}),
        reporter('playerAccount', 'account ID of [PLAYER]', {PLAYER}),
        '---',
        label('Player state'),
        command('setPosition', 'send my position x [X] y [Y]', {X: 0, Y: 0}),
        command('setValue', 'set my online [KEY] to [VALUE]', {KEY: 'score', VALUE: '0'}),
        event('whenState', 'when a player moves or changes'),
        reporter('statePlayer', 'player whose state changed'),
        reporter('playerX', 'x position of [PLAYER]', {PLAYER}),
        reporter('playerY', 'y position of [PLAYER]', {PLAYER}),
        reporter('playerValue', '[KEY] of [PLAYER]', {KEY: 'score', PLAYER}),
        '---',
        label('Game events'),
        command('sendEvent', 'send event [NAME] with [VALUE]', {NAME: 'round-started', VALUE: 'value'}),
        command('sendEventTo', 'send event [NAME] with [VALUE] to [PLAYER]', {
          NAME: 'your-turn',
          VALUE: 'value',
          PLAYER
        }),
        event('whenEvent', 'when a game event arrives'),
        reporter('eventName', 'event name'),
        reporter('eventValue', 'event value'),
        reporter('eventSender', 'event sender'),
        '---',
        label('JSON'),
        command('setState', 'send my state JSON [VALUE]', {VALUE: '{"score":0}'}),
        reporter('playerState', 'state JSON for [PLAYER]', {PLAYER}),
        reporter('players', 'all players as JSON'),
        hiddenReporter('changedPlayer', 'player who changed')
      ]
    );
  }

  get #state(): GamesState {
    return getState(this.runtime);
  }

  #call(method: string, ...args: unknown[]): Promise<any> {
    return getHost(this.runtime).call(`multiplayer.${method}`, args);
  }

  // Room

  async connect({ROOM}: BlockArguments): Promise<void> {
    // An empty room name leads to "main", the same room that the block suggests.
    const answer = await this.#call('connect', text(ROOM) || 'main');
    const state = this.#state;
    state.connected = Boolean(answer?.connected);
    state.self = answer?.self ?? '';
    state.players = byId(answer?.players);
    // Adds to those known from before instead of replacing them: with a known and b in the new
    // room, both are known afterwards. For an id in both, the newer entry wins.
    state.knownPlayers = {...state.knownPlayers, ...state.players};
  }

  async disconnect(): Promise<void> {
    await this.#call('disconnect');
    // Reached only once the host has answered, so a failed request leaves the player connected.
    // The list of players is not emptied here.
    this.#state.connected = false;
  }

  connected = (): boolean => this.#state.connected;
  myPlayer = (): string => this.#state.self;
  playerCount = (): number => Object.keys(this.#state.players).length;
  playerIds = (): string => JSON.stringify(Object.keys(this.#state.players));
  joinedPlayer = (): string => this.#state.joinedPlayer;
  leftPlayer = (): string => this.#state.leftPlayer;
  changedPlayer = (): string => this.#state.changedPlayer;
  statePlayer = (): string => this.#state.statePlayer;

  // Players

  #present(id: unknown): Player | undefined {
    return member(this.#state.players, id);
  }

  /**
   * Prefers the entry of a player in the room and falls back to those met earlier, so that a name
   * can still be read in a script that runs after its player has left.
   */
  #known(id: unknown): Player | undefined {
    return this.#present(id) ?? member(this.#state.knownPlayers, id);
  }

  /**
   * Asks `#present` and not `#known`, which would also find players who are gone.
   */
  playerInRoom({PLAYER: id}: BlockArguments): boolean {
    return this.#present(id) !== undefined;
  }

  playerUsername({PLAYER: id}: BlockArguments): string {
    return this.#known(id)?.username ?? '';
  }

  playerAccount({PLAYER: id}: BlockArguments): string {
    // Without an account the given id itself comes back, so the block is not empty for a guest or
    // an unknown player.
    return this.#known(id)?.userId ?? text(id);
  }

  playerX({PLAYER: id}: BlockArguments): number {
    // Position and values are read only of players in the room; the last place of one who left is
    // not reported.
    return number(this.#present(id)?.state?.x);
  }

  playerY({PLAYER: id}: BlockArguments): number {
    return number(this.#present(id)?.state?.y);
  }

  playerValue({KEY, PLAYER: id}: BlockArguments): unknown {
    return stringify(member(this.#present(id)?.state, KEY));
  }

  playerState({PLAYER: id}: BlockArguments): string {
    const player = this.#present(id);
    // An empty text means that the player is not in the room, "{}" that the player is there but
    // has no state yet.
    return player ? JSON.stringify(player.state ?? {}) : '';
  }

  players(): string {
    return JSON.stringify(Object.values(this.#state.players));
  }

  // This player's own state, which is always sent whole

  #share(state: Record<string, any>): Promise<void> {
    // Recorded before the request is answered, so that the next block builds on it: after x 1 and
    // y 2, setting score to 5 at once sends all three. If sending fails the record stays, and the
    // next change carries it along.
    this.#state.myState = state;
    return this.#call('setState', state);
  }

  setPosition({X, Y}: BlockArguments): Promise<void> {
    // A new object each time, so the one sent before is not altered. Other keys, such as a score,
    // stay.
    return this.#share({...this.#state.myState, x: number(X), y: number(Y)});
  }

  setValue({KEY, VALUE}: BlockArguments): Promise<void> {
    // The new state is worked out before `#share` runs, so an error on the way leaves the recorded
    // one as it was.
    return this.#share(withMember(this.#state.myState, checkKey(KEY, 'State'), toGameValue(VALUE)));
  }

  setState({VALUE}: BlockArguments): Promise<void> {
    const state = parseJSON(VALUE);
    // To typeof, null and lists are objects too, so both are ruled out by name. What passes
    // replaces the whole state: an x or y that it lacks is gone from later requests as well.
    if (typeof state !== 'object' || state === null || Array.isArray(state))
      throw new Error('State must be a JSON object');
    return this.#share(state);
  }

  // Game events

  sendEvent({NAME, VALUE}: BlockArguments): Promise<void> {
    return this.#call('sendEvent', {name: text(NAME), value: toGameValue(VALUE)});
  }

  sendEventTo({NAME, VALUE, PLAYER: id}: BlockArguments): Promise<void> {
    // The same request as `sendEvent`, with one more field that names the receiver.
    return this.#call('sendEvent', {name: text(NAME), value: toGameValue(VALUE), to: text(id)});
  }

  eventName = (): string => this.#state.eventName;
  eventValue = (): unknown => this.#state.eventValue;
  eventSender = (): string => this.#state.eventSender;
}
