/*
 * Connects the account and multiplayer blocks to whoever can answer them, and keeps what they
 * report on the runtime. getHost picks a host once: an object already on the runtime, else the
 * parent page when framed, else one that refuses calls. Events from the host pass through
 * applyEvent, which updates the state from getState and then starts the matching hats. The state
 * lasts until the next project is loaded, while the host and its subscription stay.
 */
import {Listeners} from '../../common/listeners';
import type {Runtime} from '../engine/runtime';

export interface GamesUser {
  loggedIn: boolean;
  username: string;
  id: string;
}
export interface Player {
  id: string;
  username?: string;
  userId?: string;
  state?: Record<string, any>;
  [further: string]: unknown;
}
/** Who answers the account blocks: the page around the editor, or an object that it put on the runtime. */
export interface GamesHost {
  whenReady(): Promise<void>;
  getUser(): GamesUser;
  call(method: string, args?: unknown[]): Promise<any>;
  subscribe?(listener: (event: any) => void): () => void;
}

const READY_TIMEOUT = 2000;
const nobody: GamesUser = {loggedIn: false, username: '', id: ''};

const unavailable: GamesHost = {
  whenReady: async () => {},
  getUser: () => nobody,
  // Being async, this rejects instead of throwing, so callers handle it like any failed request.
  call: async method => {
    throw new Error(`Vantelle Games is unavailable here (${method})`);
  }
};

function createState() {
  return {
    save: {} as Record<string, any>,
    saveRevision: 0,
    saveStatus: 'not loaded',
    connected: false,
    self: '',
    players: {} as Record<string, Player>,
    knownPlayers: {} as Record<string, Player>,
    myState: {} as Record<string, any>,
    changedPlayer: '',
    joinedPlayer: '',
    leftPlayer: '',
    statePlayer: '',
    eventName: '',
    eventValue: '' as unknown,
    eventSender: '',
    purchaseStatus: '',
    inventory: [] as any[],
    inventoryStatus: 'not loaded'
  };
}
export type GamesState = ReturnType<typeof createState>;
type GamesRuntime = Runtime & {
  _vantelleGamesHost?: GamesHost;
  vantelleGameHost?: GamesHost;
  _vantelleGamesState?: GamesState;
  _vantelleGamesEventsBound?: boolean;
};

/**
 * The choice is cached, so a vantelleGameHost set after the first call has no effect. The bound
 * flag keeps events from being applied twice.
 */
export function getHost(runtime: GamesRuntime): GamesHost {
  if (runtime._vantelleGamesHost) return runtime._vantelleGamesHost;
  const isFramed = typeof window !== 'undefined' && window.parent !== window;
  const host = (runtime._vantelleGamesHost = runtime.vantelleGameHost ?? (isFramed ? connectToParent() : unavailable));
  if (host.subscribe && !runtime._vantelleGamesEventsBound) {
    runtime._vantelleGamesEventsBound = true;
    host.subscribe(event => applyEvent(runtime, event));
  }
  return host;
}

/**
 * Fetch the state anew for each use instead of keeping it: after PROJECT_LOADED the old object is
 * dropped, and the next call creates an empty one with its own listener.
 */
export function getState(runtime: GamesRuntime): GamesState {
  if (!runtime._vantelleGamesState) {
    runtime._vantelleGamesState = createState();
    // Another project would save what belongs to this one.
    runtime.once('PROJECT_LOADED', () => {
      delete runtime._vantelleGamesState;
    });
  }
  return runtime._vantelleGamesState;
}

/**
 * A missing list gives an empty record; if an id occurs twice, the later player wins.
 */
export function byId(players: readonly Player[] | undefined): Record<string, Player> {
  return Object.fromEntries((players ?? []).map(player => [player.id, player]));
}

export function parseJSON(value: unknown): unknown {
  if (typeof value !== 'string') return value;
  try {
    return JSON.parse(value);
  } catch {
    throw new Error('Value must be valid JSON');
  }
}

/**
 * Objects and arrays become JSON text, null and undefined an empty string; numbers, booleans and
 * strings pass unchanged.
 */
export function stringify(value: unknown): unknown {
  if (value === null || value === undefined) return '';
  return typeof value === 'object' ? JSON.stringify(value) : value;
}

export function requestId(): string {
  return `vn_${Date.now().toString(36)}_${Math.random().toString(36).slice(2)}`;
}

/** Speaks to the page that holds the editor in a frame. */
function connectToParent(): GamesHost {
  const {parent} = window;
  const calls = new Map<number, {resolve: (result: any) => void; reject: (error: Error) => void}>();
  const listeners = new Listeners<[event: any]>();
  let user = nobody;
  let hasAnswered = false;
  let isLate = false;
  let lastId = 0;
  const ready = new Promise<void>(resolve => {
    // Ends the wait after two seconds, so ready never rejects. If the parent has answered by then,
    // this resolve does nothing and hasAnswered keeps calls going to the parent.
    setTimeout(() => {
      isLate = true;
      resolve();
    }, READY_TIMEOUT);
    window.addEventListener('message', ({source, data}) => {
      if (source !== parent || !data) return;
      switch (data.type) {
        case 'vn:games-user':
          hasAnswered = true;
          user = data.user ?? user;
          resolve();
          break;
        case 'vn:games-result': {
          // Results are matched to calls by id, so they may arrive in any order; one with an
          // unknown id is ignored.
          const call = calls.get(data.id);
          calls.delete(data.id);
          if (data.ok) call?.resolve(data.result);
          else call?.reject(new Error(data.error || 'Vantelle Games request failed'));
          break;
        }
        case 'vn:games-event':
          listeners.tell(data.event);
          break;
        default:
      }
    });
  });
  // Sent after the listener is in place, since a promise runs its executor at once; the reply
  // cannot be missed.
  parent.postMessage({type: 'vn:games', kind: 'hello'}, '*');
  return {
    whenReady: () => ready,
    getUser: () => user,
    call(method, args = []) {
      // Refuses only once the time is up without an answer. Earlier calls are posted anyway, and a
      // late answer opens the way again.
      if (!hasAnswered && isLate) return unavailable.call(method);
      return new Promise((resolve, reject) => {
        const id = ++lastId;
        calls.set(id, {resolve, reject});
        parent.postMessage({type: 'vn:games', kind: 'call', id, method, args}, '*');
      });
    },
    subscribe: listeners.subscribe
  };
}

/**
 * The fields are set before startHats, so that the started scripts find the player or event that
 * set them off.
 */
function applyEvent(runtime: GamesRuntime, event: any): void {
  const state = getState(runtime);
  const player: Player | undefined = event?.player;
  const know = (record: Player): void => {
    state.knownPlayers = {...state.knownPlayers, [record.id]: record};
  };
  const show = (record: Player): void => {
    know(record);
    state.players = {...state.players, [record.id]: record};
  };
  switch (event?.type) {
    case 'welcome':
      state.connected = true;
      state.self = event.self ?? '';
      state.players = byId(event.players);
      state.knownPlayers = {...state.knownPlayers, ...state.players};
      break;
    case 'player_joined':
      show(player!);
      state.changedPlayer = state.joinedPlayer = player!.id;
      runtime.startHats('vantelleMultiplayer_whenJoined');
      break;
    case 'player_state':
      // An update may hold only some fields, so it is laid over what is known: a username survives
      // an update that brings just state. The state object itself is replaced whole.
      show({...state.knownPlayers[player!.id], ...state.players[player!.id], ...player!});
      state.changedPlayer = state.statePlayer = player!.id;
      runtime.startHats('vantelleMultiplayer_whenState');
      break;
    case 'player_left':
      // Whoever leaves is dropped from players but stays in knownPlayers, so their details can
      // still be looked up.
      know({...state.knownPlayers[player!.id], ...player!});
      state.players = Object.fromEntries(Object.entries(state.players).filter(([id]) => id !== player!.id));
      state.changedPlayer = state.leftPlayer = player!.id;
      runtime.startHats('vantelleMultiplayer_whenLeft');
      break;
    case 'game_event':
      state.eventName = event.name ?? '';
      state.eventValue = stringify(event.value);
      state.eventSender = event.sender?.id ?? '';
      runtime.startHats('vantelleMultiplayer_whenEvent');
      break;
    case 'disconnected':
      state.connected = false;
      state.players = {};
      break;
    default:
  }
}
