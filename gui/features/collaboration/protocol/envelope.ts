import type {ScriptEditType} from '../../../../platform/block-editor';
import type {DrawingChanges} from '../../../../paint/drawing/join-drawings';
import type {PixelChanges} from '../../../../paint/drawing/join-pixels';
import type {Activity, Member, Privacy} from '../../../base/rooms/collaboration';
import {count as isCount, object as isObject, PAYLOAD_CHECKS} from './payload-checks';

/** What an edit of scripts looks like on its way: the block editor's own record, and what only projects have. */
export interface BlockEvent {
  type:
    | ScriptEditType
    | 'font_add'
    | 'font_delete'
    | 'project_file'
    | 'global_procedure'
    | 'variable_value'
    | 'variable_shown'
    | 'monitor_changed'
    | 'monitors_added'
    | 'sprite_layer';
  [member: string]: unknown;
}
/**
 * An item of a list. Its name decides where `index` has become another's. One that its author has just added may get
 * another name from the host: `madeBy` is the author's edit that added it.
 */
type Item = {targetId: string; index: number; item?: string; madeBy?: number};
/** Names of files (32 hexadecimal digits, a dot, an ending) that an edit needs. */
type Files = {assetRefs?: string[]};

export interface OpPayloads {
  'block-event': {event: BlockEvent; targetId?: string} & Files;
  'blocks-share': {targetId: string; blocks: object};
  'target-update': {targetId: string; props: Record<string, unknown>};
  'sprite-add': {targetId: string; spriteJson: object | string} & Files;
  'sprite-delete': {targetId: string};
  'sprite-rename': {targetId: string; name: string};
  'sprite-reorder': {targetId: string; newIndex: number};
  /** `index` is where it goes. */
  'costume-add': {targetId: string; costume: Record<string, unknown>; index?: number} & Files;
  'costume-delete': Item;
  'costume-rename': Item & {name: string};
  'costume-select': Item;
  'costume-reorder': {targetId: string; oldIndex: number; newIndex: number; item?: string};
  'costume-duplicate': Item;
  /** A picture that is too large for a message comes as a file, whose name then stands in its place. */
  'costume-update': Item & {
    isVector: boolean;
    svg?: string;
    bitmapData?: string;
    bitmapResolution?: number;
    rotationCenterX?: number;
    rotationCenterY?: number;
    /** What of the picture is new. The host puts it onto a picture that its author had not seen, and keeps it. */
    changes?: DrawingChanges | PixelChanges;
  } & Files;
  'sound-add': {targetId: string; sound: Record<string, unknown>; index?: number} & Files;
  'sound-delete': Item;
  'sound-rename': Item & {name: string};
  'sound-reorder': {targetId: string; oldIndex: number; newIndex: number; item?: string};
  'sound-duplicate': Item;
  /** The samples come as a file if there is one, and else in `channels`. */
  'sound-update': Item & {
    audioData: {numberOfChannels: number; length: number; sampleRate: number; channels: number[][]};
  } & Files;
  'extension-load': {extensionId: string};
  'extension-remove': {extensionId: string};
  'extension-reorder': {extensionId: string; newIndex: number};
}
export interface RejectPayloads {
  'op-reject': {clientOpId: number; reason?: string};
}
export interface CtrlPayloads {
  /** `session` is that of the room in which `lastAppliedSeq` was counted. Whoever comes back repeats the `secret`. */
  hello: {
    protocolVersion: number;
    username: string;
    handle?: string;
    roomId: string;
    lastAppliedSeq?: number;
    session?: string;
    secret?: string;
  };
  /** `lastOpId` counts the member's edits that the host has had. Nobody else may learn the `secret`. */
  'join-approved': {hostUsername: string; session?: string; lastOpId?: number; secret?: string};
  'join-denied': {reason?: string};
  'join-cancelled': object;
  'users-list': {users: Member[]};
  'user-joined': {user: Member};
  'user-left': {id: string};
  kick: {reason?: string};
  'privacy-changed': {privacy: Privacy};
  'ops-request': {fromSeq: number};
  'resync-required': object;
  /** The host needs the project as it is. Members answer with the same, behind all that they have done, and wait. */
  'edits-held': object;
  /** They go on, and nothing has changed. */
  'edits-released': object;
  /** `digest` tells the host's project as it was after the edit with the number `seq`. */
  'session-ready': {seq?: number; digest?: string};
  ping: object;
  pong: object;
}
interface TargetId {
  id: string;
  name: string;
  isStage: boolean;
}
export interface SnapshotPayloads {
  'snapshot-request': {present?: string[]};
  'snapshot-begin': {
    transferId: string;
    totalBytes: number;
    chunkCount: number;
    /** Copies of one project have the same. */
    projectId?: string;
    atSeq: number;
    targetIds?: TargetId[];
    extensions?: Array<{id: string; url?: string}>;
  };
  'snapshot-chunk': {transferId: string; index: number; data: string | Uint8Array};
  'snapshot-ack': {transferId: string; index: number};
  'snapshot-complete': {transferId: string};
  'snapshot-push': {transferId: string; totalBytes: number; chunkCount: number; targetIds?: TargetId[]};
  'snapshot-push-complete': {transferId: string};
}
export interface AssetPayloads {
  'asset-request': {md5exts: string[]};
  'asset-begin': {md5ext: string; totalBytes: number; chunkCount: number};
  'asset-chunk': {md5ext: string; index: number; data: string | Uint8Array};
  'asset-unavailable': {md5exts: string[]};
}
/** The host puts the member's id into `userId`, whatever the member says. */
export interface PresencePayloads {
  cursor: {x: number; y: number; targetId?: string; targetName?: string; isStage: boolean; userId?: string};
  'cursor-leave': {userId?: string};
  'cursor-chat': {text?: string; userId?: string};
  'editing-target': {[K in keyof Activity]?: NonNullable<Activity[K]>} & {userId?: string};
}

type Message<Kind, Payloads, More = object> = {
  [Type in keyof Payloads]: {v: 1; ts: number; kind: Kind; type: Type; payload: Payloads[Type]} & More;
}[keyof Payloads];

export type OpType = keyof OpPayloads;
/** An edit in the host's order. */
export type Op = Message<'op', OpPayloads, {seq: number; clientId: string; clientOpId: number}>;
/** An edit that a client would like to have ordered; it had those of others up to the number `seen`. */
export type Proposal = Message<'propose', OpPayloads, {clientOpId: number; seen?: number}>;
export type Reject = Message<'reject', RejectPayloads>;
export type Ctrl = Message<'ctrl', CtrlPayloads>;
export type SnapshotMessage = Message<'snapshot', SnapshotPayloads>;
export type AssetMessage = Message<'asset', AssetPayloads>;
export type PresenceMessage = Message<'presence', PresencePayloads>;
export type Envelope = Op | Proposal | Reject | Ctrl | SnapshotMessage | AssetMessage | PresenceMessage;

export const PROTOCOL_VERSION = 1;
/** Why an edit is refused that was made to a project which the room has left. */
export const OTHER_PROJECT = 'the room has another project';

function makeEnvelope(kind: Envelope['kind'], type: string, payload: object, extras?: object): any {
  return {v: PROTOCOL_VERSION, kind, type, ts: Date.now(), payload: defined(payload), ...extras};
}

/** What is undefined would arrive as null, which stands for something else. */
function defined<T>(value: T): T {
  if (Array.isArray(value)) return value.map(defined) as T;
  if (typeof value !== 'object' || value === null || ArrayBuffer.isView(value)) return value;
  return Object.fromEntries(
    Object.entries(value).flatMap(([key, inner]) => (inner === undefined ? [] : [[key, defined(inner)]]))
  ) as T;
}

type Maker<Payloads, M> = <Type extends keyof Payloads>(type: Type, payload: Payloads[Type]) => M;
export const makeCtrl: Maker<CtrlPayloads, Ctrl> = (type, payload) => makeEnvelope('ctrl', type, payload);
export const makeSnapshotMessage: Maker<SnapshotPayloads, SnapshotMessage> = (type, payload) =>
  makeEnvelope('snapshot', type, payload);
export const makeAssetMessage: Maker<AssetPayloads, AssetMessage> = (type, payload) =>
  makeEnvelope('asset', type, payload);
export const makePresenceMessage: Maker<PresencePayloads, PresenceMessage> = (type, payload) =>
  makeEnvelope('presence', type, payload);
export const makeProposal = <Type extends OpType>(
  type: Type,
  payload: OpPayloads[Type],
  clientOpId: number,
  seen?: number | null
): Proposal => makeEnvelope('propose', type, payload, {clientOpId, ...(typeof seen === 'number' && {seen})});
export const makeOp = <Type extends OpType>(
  type: Type,
  payload: OpPayloads[Type],
  order: {seq: number; clientId: string; clientOpId: number}
): Op => makeEnvelope('op', type, payload, order);
export const makeReject = (clientOpId: number, reason?: string): Reject =>
  makeEnvelope('reject', 'op-reject', {clientOpId, reason});

/** What is wrong with a message, or null. Nothing may be done with one that has not passed. */
export function validateEnvelope(value: unknown): string | null {
  if (!isObject(value)) return 'envelope is not an object';
  const {v, kind, type, payload, seq, clientId, clientOpId, seen = 0} = value;
  if (v !== PROTOCOL_VERSION) return `unsupported protocol version: ${v}`;
  const checksOf: Record<string, keyof typeof PAYLOAD_CHECKS> = {
    op: 'ops',
    propose: 'ops',
    reject: 'rejects',
    ctrl: 'ctrl',
    snapshot: 'snapshots',
    asset: 'assets',
    presence: 'presence'
  };
  if (!Object.hasOwn(checksOf, kind as string)) return `unknown kind: ${kind}`;
  const checks: Record<string, (payload: any) => string | null> = PAYLOAD_CHECKS[checksOf[kind as string]];
  if (!Object.hasOwn(checks, type as string)) return `unknown type for ${kind}: ${type}`;
  if (!isObject(payload)) return 'payload is not an object';
  if (kind === 'op') {
    if (!isCount(seq)) return 'op requires seq';
    if (typeof clientId !== 'string' || !clientId || clientId.length > 128) return 'op requires clientId';
  }
  if ((kind === 'op' || kind === 'propose') && !isCount(clientOpId)) return `${kind} requires clientOpId`;
  if (!isCount(seen)) return 'invalid seen';
  return checks[type as string](payload);
}
