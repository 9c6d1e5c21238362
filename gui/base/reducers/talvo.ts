/*
 * Holds the signed-in account together with the progress of signing in. Handlers set `status` and
 * `error` together, so a message does not outlive the failure: it goes with a new user or with any
 * status but 'error'.
 */
import {reducerTable} from './reducer-table';

/** The account as the editor's components see it. */
export interface TalvoState {
  status: 'idle' | 'restoring' | 'logging-in' | 'ready' | 'error';
  username: string | null;
  id: string | null;
  avatarUrl: string | null;
  bio: string | null;
  /** Shown in place of the account's own name. */
  usernameOverride: string | null;
  error: string | null;
}
export const initialState: TalvoState = {
  status: 'idle',
  username: null,
  id: null,
  avatarUrl: null,
  bio: null,
  usernameOverride: null,
  error: null
};
const PREFIX = 'scratch-gui/talvo/';

export default reducerTable<TalvoState>(initialState, {
  [`${PREFIX}SET_STATUS`]: (state, {status}) => ({...state, status, error: status === 'error' ? state.error : null}),
  // `usernameOverride` is left alone, so it outlasts a change of user; only `CLEAR` or an empty
  // override removes it.
  [`${PREFIX}SET_USER`]: (state, {username, id, avatarUrl, bio}) => ({
    ...state,
    status: 'ready' as const,
    username,
    id: id ?? null,
    avatarUrl,
    bio: bio ?? null,
    error: null
  }),
  // An empty name becomes null, which means no override.
  [`${PREFIX}SET_USERNAME_OVERRIDE`]: (state, {username}) => ({...state, usernameOverride: username || null}),
  [`${PREFIX}SET_ERROR`]: (state, {error}) => ({...state, status: 'error', error}),
  [`${PREFIX}CLEAR`]: () => initialState
});

export const setTalvoStatus = (status: TalvoState['status']) => ({type: `${PREFIX}SET_STATUS`, status});
export const setTalvoUser = (user: {username: string; id?: string; avatarUrl: string | null; bio?: string}) => ({
  type: `${PREFIX}SET_USER`,
  ...user
});
export const setTalvoUsernameOverride = (username: string) => ({type: `${PREFIX}SET_USERNAME_OVERRIDE`, username});
/**
 * Turns whatever was thrown into text: `new Error('offline')` gives "Error: offline", null or
 * undefined gives "Unknown error".
 */
export const setTalvoError = (error?: unknown) => ({
  type: `${PREFIX}SET_ERROR`,
  error: error == null ? 'Unknown error' : String(error)
});
export const clearTalvo = () => ({type: `${PREFIX}CLEAR`});
