/*
 * Mirrors a live collaboration session for the interface: the room, its members, the connection,
 * the loader and what the others work on. Each action sets its own part, and few touch a second
 * one. Leaving a room therefore takes several actions, because losing the connection clears
 * neither the room, nor the users, nor their activity.
 */
import type {Activity, Member, Privacy} from '../rooms/collaboration';
import {reducerTable, without} from './reducer-table';

/** What another member works on. */
export interface MemberActivity extends Activity {
  userId: string;
  username: string;
  handle: string | null;
  targetId: string;
}

/** What the editor shows of live collaboration. Only the collaboration manager writes it. */
export interface CollaborationState {
  modalVisible: boolean;
  /** This editor is a member of a room: its host has let it in, or it is the host. */
  isConnected: boolean;
  isReconnecting: boolean;
  roomId: string | null;
  roomPrivacy: Privacy;
  connectedUsers: readonly Member[];
  connectionError: string | null;
  /** The loader covers the editor. */
  isCollabLoading: boolean;
  /** Its title, if it has one of its own. */
  collabLoadingMessage: string | null;
  /** In percent. */
  hostLoadingProgress: number;
  /** By the member's id. */
  activity: Readonly<Record<string, MemberActivity>>;
}
export const collaborationInitialState: CollaborationState = {
  modalVisible: false,
  isConnected: false,
  isReconnecting: false,
  roomId: null,
  roomPrivacy: 'public',
  connectedUsers: [],
  connectionError: null,
  isCollabLoading: false,
  collabLoadingMessage: null,
  hostLoadingProgress: 0,
  activity: {}
};
const PREFIX = 'scratch-gui/collaboration/';

export const collaborationReducer = reducerTable<CollaborationState>(collaborationInitialState, {
  // An error from an earlier attempt should not greet the user when the window opens again.
  [`${PREFIX}OPEN_COLLABORATION_MODAL`]: state => ({...state, modalVisible: true, connectionError: null}),
  [`${PREFIX}CLOSE_COLLABORATION_MODAL`]: state => ({...state, modalVisible: false}),
  // Success clears the old error. A lost connection keeps it, so that it can still be shown, but
  // ends the reconnecting state. On success `isReconnecting` stays as it was and needs its own
  // action.
  [`${PREFIX}SET_COLLABORATION_CONNECTED`]: (state, {connected}) => ({
    ...state,
    isConnected: connected,
    ...(connected ? {connectionError: null} : {isReconnecting: false})
  }),
  [`${PREFIX}SET_RECONNECTING`]: (state, {isReconnecting}) => ({...state, isReconnecting}),
  // A call without a list empties it.
  [`${PREFIX}SET_COLLABORATION_USERS`]: (state, {users}) => ({...state, connectedUsers: users ?? []}),
  [`${PREFIX}SET_COLLABORATION_ERROR`]: (state, {error}) => ({...state, connectionError: error}),
  [`${PREFIX}SET_COLLABORATION_ROOM_ID`]: (state, {roomId}) => ({...state, roomId}),
  [`${PREFIX}SET_COLLABORATION_ROOM_PRIVACY`]: (state, {privacy}) => ({...state, roomPrivacy: privacy}),
  // An empty message counts as none. Progress survives while loading goes on, so a new title does
  // not throw it back: at 40 percent, another call with `isLoading` true leaves 40, and one with
  // false sets 0 for the next time.
  [`${PREFIX}SET_COLLABORATION_LOADING`]: (state, {isLoading, message}) => ({
    ...state,
    isCollabLoading: isLoading,
    collabLoadingMessage: message || null,
    hostLoadingProgress: isLoading ? state.hostLoadingProgress : 0
  }),
  [`${PREFIX}SET_HOST_LOADING_PROGRESS`]: (state, {progress}) => ({...state, hostLoadingProgress: progress}),
  // Replaces the member's whole entry, so the sender must pass every field each time. The copy of
  // the map lets subscribers notice the change.
  [`${PREFIX}SET_USER_ACTIVITY`]: (state, {userId, username, handle, targetId, tab, assetIndex}) => ({
    ...state,
    activity: {...state.activity, [userId]: {userId, username, handle: handle || null, targetId, tab, assetIndex}}
  }),
  // For a member without an entry the same state comes back, which spares subscribers an update.
  // `Object.hasOwn` keeps inherited names from passing for ids.
  [`${PREFIX}REMOVE_USER_ACTIVITY`]: (state, {userId}) =>
    Object.hasOwn(state.activity, userId) ? {...state, activity: without(state.activity, userId)} : state
});

export const openCollaborationModal = () => ({type: `${PREFIX}OPEN_COLLABORATION_MODAL`});
export const closeCollaborationModal = () => ({type: `${PREFIX}CLOSE_COLLABORATION_MODAL`});
export const setCollaborationConnected = (connected: boolean) => ({
  type: `${PREFIX}SET_COLLABORATION_CONNECTED`,
  connected
});
export const setCollaborationUsers = (users?: readonly Member[]) => ({
  type: `${PREFIX}SET_COLLABORATION_USERS`,
  users
});
export const setCollaborationError = (error: string | null) => ({type: `${PREFIX}SET_COLLABORATION_ERROR`, error});
export const setCollaborationRoomId = (roomId: string | null) => ({
  type: `${PREFIX}SET_COLLABORATION_ROOM_ID`,
  roomId
});
export const setCollaborationRoomPrivacy = (privacy: Privacy) => ({
  type: `${PREFIX}SET_COLLABORATION_ROOM_PRIVACY`,
  privacy
});
export const setCollaborationLoading = (isLoading: boolean, message: string | null = null) => ({
  type: `${PREFIX}SET_COLLABORATION_LOADING`,
  isLoading,
  message
});
export const setHostLoadingProgress = (progress: number) => ({type: `${PREFIX}SET_HOST_LOADING_PROGRESS`, progress});
export const setReconnecting = (isReconnecting: boolean) => ({type: `${PREFIX}SET_RECONNECTING`, isReconnecting});
/**
 * Picks the fields one by one, so that nothing else the given object carries gets into the action.
 */
export const setUserActivity = ({userId, username, handle, targetId, tab, assetIndex}: MemberActivity) => ({
  type: `${PREFIX}SET_USER_ACTIVITY`,
  userId,
  username,
  handle,
  targetId,
  tab,
  assetIndex
});
export const removeUserActivity = (userId: string) => ({type: `${PREFIX}REMOVE_USER_ACTIVITY`, userId});
