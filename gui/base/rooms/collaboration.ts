import type {EventEmitter} from '../../../common/event-emitter';
import type {CodeWorkspace} from '../../../platform/block-editor';
import type {VM} from '../../../vm/virtual-machine';

/** In a private room, the host lets everybody in by hand. */
export type Privacy = 'public' | 'private';

export interface Member {
  id: string;
  username: string;
  /** The name of an account. Nothing proves it yet, so none is sent or shown. */
  handle?: string;
  isHost: boolean;
}
export interface JoinRequest {
  id: string;
  username: string;
  handle: string | null;
}
/** What somebody works on: a target, a tab (0 code, 1 costumes, 2 sounds) and the item that is selected there. */
export interface Activity {
  targetId: string | null;
  tab: number;
  assetIndex: number;
}

/** Why a room cannot be entered, for those who offer a way out. Errors carry it as `collabCode`. */
export type CollabErrorCode =
  | 'NO_SERVER'
  | 'SERVER_UNREACHABLE'
  | 'INVALID_ROOM'
  | 'ROOM_NOT_FOUND'
  | 'ROOM_TAKEN'
  | 'DIAL_TIMEOUT';
export interface CollabError extends Error {
  collabCode?: CollabErrorCode;
}

export interface CollabEvents {
  /** The room is open, or its host has let us in. */
  'connected-to-host': [];
  /** The connection is lost for good, and "disconnected" follows. */
  'connection-failed': [failure: {error: string}];
  disconnected: [];
  'user-joined': [user: Member];
  'user-left': [user: Member];
  'users-updated': [list: {users: Member[]}];
  'room-privacy-changed': [privacy: Privacy];
  /** Everybody in the room has its project. */
  'session-ready': [];
  'presence-editing-changed': [
    change: {userId: string; username: string; handle: string | null; activity: (Activity & {targetId: string}) | null}
  ];
  /** Around the loading of a project that came from the room. */
  'project-sync-apply-start': [];
  'project-sync-apply-complete': [];
  'request-workspace-reattach': [];

  // On the host
  'join-request-received': [request: {requesterId: string; requesterUsername: string}];
  /** The host has answered, or whoever asked has gone. */
  'join-request-ended': [requesterId: string];

  // On everybody else
  'awaiting-approval': [];
  'approval-resolved': [];
  'join-approved': [];
  'join-denied': [reason: string];
  /** "disconnected" follows it, and "host-left" too. */
  'kicked-from-room': [nothing: object];
  'host-left': [];
  reconnecting: [attempt: {attempt: number; delayMs: number}];
  reconnected: [];
  'project-sync-download-start': [size: {totalBytes: number}];
  /** `progress` is in percent. */
  'project-sync-download-progress': [state: {loaded: number; total: number; progress: number}];
  'project-sync-download-complete': [];
  'project-sync-download-error': [failure: {error: unknown}];
  /** The host did without an edit of ours, or an edit cannot travel: what the user should know. */
  notice: [notice: CollabNotice];
}
export type CollabNotice =
  /** For the host: a member has put another project in the place of the room's. */
  | {kind: 'project-opened'; name: string}
  /** Somebody else has deleted what was open here. */
  | {kind: 'deleted'; name: string; item: string}
  /** Others could not load this extension from the address that we have. */
  | {kind: 'extension-not-shared'; name: string}
  /** Unsaved work made room for the room's project. */
  | {kind: 'work-kept'}
  /** The room goes on with another project, which is shown now. */
  | {kind: 'project-left'}
  /** It goes on without what was done here last. */
  | {kind: 'edits-lost'}
  /** The host has come back with a project that has nothing of what was done here since. */
  | {kind: 'room-restarted'};

/** What the rest of the editor sees of live collaboration. `getInstance` of `current.ts` gives the page's one. */
export interface Collaboration extends EventEmitter<CollabEvents> {
  readonly vm: VM | null;
  readonly isConnected: boolean;
  readonly isHost: boolean;
  /** The room's code as the user wrote it. */
  readonly roomId: string | null;
  readonly username: string | null;
  readonly handle: string | null;
  /** For the pointers of others: texts in the page's language, and keys by command. */
  readonly translations: {chatPlaceholder?: string};
  readonly customShortcuts: Record<string, string>;
  setWording(translations: Collaboration['translations'], customShortcuts: Record<string, string>): void;

  init(vm: VM): void;
  /** Opens or enters a room; resolves with our id in it. Rejects with a `CollabError` whose message is for the user. */
  connectToRoom(
    roomId: string,
    username?: string,
    isHost?: boolean,
    privacy?: Privacy,
    handle?: string | null
  ): Promise<string>;
  disconnect(): void;

  /** For the host: does something that needs the project to stay as it is. The members send what they have done, and wait. */
  holdEdits<T>(work: () => Promise<T>): Promise<T>;

  attachToWorkspace(workspace: CodeWorkspace): void;
  detachFromWorkspace(): void;

  /** Tells the others what we work on. What is not given stays, but for the item of another target or tab. */
  setActivity(change: Partial<Activity>): void;

  getCurrentUserId(): string | null;
  getConnectedUsers(): Member[];
  isCurrentUserHost(): boolean;
  getRoomPrivacy(): Privacy;

  // For the host
  getPendingJoinRequests(): JoinRequest[];
  kickUser(id: string): boolean;
  approveJoinRequest(id: string): boolean;
  denyJoinRequest(id: string, reason?: string): boolean;
  changeRoomPrivacy(privacy: Privacy): void;

  cancelJoinRequest(): void;
}
