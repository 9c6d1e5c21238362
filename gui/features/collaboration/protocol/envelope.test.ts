/*
 * Checks the message format from both ends: what the validator accepts or refuses, and what the
 * makers leave out. Small builders produce mostly valid messages, and each row of the table then
 * breaks one thing or sits right at a limit. The last test covers how room codes become peer ids
 * and which codes are refused.
 */
import {expect, test} from 'vitest';
import {makeOp, makeProposal, validateEnvelope, type OpPayloads, type OpType} from './envelope';
import {checkRoomCode, clientPeerIdFor, hostPeerIdFor} from './room-code';

/**
 * Sixteen times "0a" gives the 32 hexadecimal digits that a file name needs.
 */
const FILE = `${'0a'.repeat(16)}.svg`;
const ctrl = (type: string, payload: object): object => ({v: 1, kind: 'ctrl', type, ts: 0, payload});
/**
 * The casts let the table pass payloads that the types forbid, as a foreign sender could.
 */
const propose = (type: string, payload: object): object => makeProposal(type as OpType, payload as never, 1);
/**
 * Has no `ts`, and still passes: the validator does not look at the time.
 */
const chunk = (data: unknown): object => ({
  v: 1,
  kind: 'asset',
  type: 'asset-chunk',
  payload: {md5ext: FILE, index: 0, data}
});
const user = {id: 'a', username: 'A', isHost: false};
/**
 * The list of channels stays empty on purpose, so the rows test the channel count alone: 0 and 9
 * are refused, 2 passes.
 */
const sound = (numberOfChannels: number): object => ({
  targetId: 't',
  index: 0,
  audioData: {numberOfChannels, channels: []}
});
/**
 * Vector and bitmap costumes describe their changes differently, and `isVector` decides which form
 * is expected. A bitmap with `added` and `removed` is therefore refused.
 */
const drawn = (isVector: boolean, changes: object): object => ({
  targetId: 't',
  index: 0,
  isVector,
  ...(isVector ? {svg: '<svg/>'} : {bitmapData: 'data:'}),
  changes
});

// Each row holds a message and the exact complaint, or null if it passes. The kind "constructor"
// is there because a plain object inherits a property of that name, which must not count as a
// known kind. Limits come in pairs: 128 users pass and 129 do not; base64 text may have
// ceil(262144 * 1.4) = 367002 characters, and one more is refused. Block events of an unknown type
// pass, so that later versions can add some.
test.each<[unknown, string | null]>([
  [null, 'envelope is not an object'],
  [{...ctrl('ping', {}), v: 2}, 'unsupported protocol version: 2'],
  [{...ctrl('ping', {}), kind: 'constructor'}, 'unknown kind: constructor'],
  [{...ctrl('hello', {}), kind: 'op'}, 'unknown type for op: hello'],
  [{...ctrl('ping', {}), payload: []}, 'payload is not an object'],
  [{...propose('sprite-delete', {targetId: 'a'}), clientOpId: -1}, 'propose requires clientOpId'],
  [propose('sprite-delete', {}), 'sprite-delete requires targetId'],
  [propose('target-update', {targetId: 'a', props: {color: 1}}), 'target-update prop not allowed: color'],
  [propose('target-update', {targetId: 'a', props: {visible: 'yes'}}), 'target-update prop invalid: visible'],
  [propose('target-update', {targetId: 'a', props: {x: 1, visible: true}}), null],
  [propose('block-event', {event: {type: 'create', xml: 'x'.repeat(1048577)}}), 'block event xml too large'],
  [propose('block-event', {event: {type: 'move'}, targetId: null}), 'invalid targetId'],
  [
    propose('block-event', {event: {type: 'frame_change', newContents: {blockIds: null}}}),
    'block event invalid newContents'
  ],
  [propose('block-event', {event: {type: 'frame_create', xy: {x: 'a', y: 1}}}), 'block event invalid xy'],
  [propose('block-event', {event: {type: 'comment_create', xy: null, width: 200}}), null],
  [propose('block-event', {event: {type: 'of a later version', newContents: 1}}), null],
  [propose('sprite-add', {targetId: 'a', spriteJson: {blocks: {b: {opcode: 1}}}}), 'sprite-add requires spriteJson'],
  [propose('sprite-add', {targetId: 'a', spriteJson: '{"blocks": {"b": [12, "x", "y"]}}'}), null],
  [propose('costume-add', {targetId: 'a', costume: {}, assetRefs: ['../x.svg']}), 'invalid assetRefs'],
  [propose('costume-add', {targetId: 'a', costume: {}, assetRefs: [FILE]}), null],
  [propose('costume-update', {targetId: 'a', index: 0, isVector: true}), 'costume-update requires svg'],
  [propose('costume-update', drawn(true, {added: [0], removed: ['<path/>']})), null],
  [propose('costume-update', drawn(true, {added: [-1], removed: []})), 'costume-update invalid changes'],
  [propose('costume-update', drawn(false, {x: -1, y: 0, width: 2, height: 2, runs: [1, 2]})), null],
  [propose('costume-update', drawn(false, {added: [], removed: []})), 'costume-update invalid changes'],
  [propose('sound-update', sound(0)), 'sound-update invalid channel count'],
  [propose('sound-update', sound(9)), 'sound-update invalid channel count'],
  [propose('sound-update', sound(2)), null],
  [propose('extension-load', {extensionId: 'x'.repeat(1025)}), 'extension-load requires extensionId'],
  [ctrl('hello', {protocolVersion: 1, username: 'A', roomId: 'r', lastAppliedSeq: 0}), null],
  [
    ctrl('hello', {protocolVersion: 1, username: 'A', roomId: 'r', lastAppliedSeq: -1}),
    'hello lastAppliedSeq must be a non-negative integer'
  ],
  [ctrl('users-list', {users: Array(128).fill(user)}), null],
  [ctrl('users-list', {users: Array(129).fill(user)}), 'users-list requires users array'],
  [ctrl('users-list', {users: [{...user, id: ''}]}), 'users-list contains invalid user'],
  [chunk('A'.repeat(Math.ceil(262144 * 1.4))), null],
  [chunk('A'.repeat(Math.ceil(262144 * 1.4) + 1)), 'asset-chunk invalid data'],
  [chunk(new Uint8Array(262144)), null],
  [chunk(new Uint8Array(262145)), 'asset-chunk invalid data']
])('a message is acted on only when all of it is right (%#)', (message, wrong) => {
  // Compares the whole text, so a reworded complaint needs its row changed too. As checks run in
  // order and stop at the first failure, a row must be right in everything checked before its
  // fault.
  expect(validateEnvelope(message)).toBe(wrong);
});

test('what is undefined is left out, for it would arrive as null', () => {
  // One undefined value lies at the top and one inside `event`, since the maker has to clear
  // nested objects too.
  const payload: OpPayloads['block-event'] = {event: {type: 'move', newParentId: undefined}, targetId: undefined};
  const op = makeOp('block-event', payload, {seq: 1, clientId: 'a', clientOpId: 1});
  // `toStrictEqual` tells a missing key from one that is undefined; `toEqual` would pass either
  // way.
  expect(op.payload).toStrictEqual({event: {type: 'move'}});
});

test('rooms are told apart by letters and digits', () => {
  // Case, spaces and punctuation do not count: "Room 42!" and "room-42" both become "room42", and
  // so lead to the same host.
  expect(hostPeerIdFor('Room 42!')).toBe('Ovelt-collab-room42-host');
  // Digits and a further part follow the room, so the test can match only the pattern.
  expect(clientPeerIdFor('room-42')).toMatch(/^Ovelt-collab-room42-user-\d+-\w+$/);
  // A valid code yields no error, hence the leading undefined. The other four are refused: no
  // letter or digit at all, characters outside a to z even beside a digit (two cases), and 65
  // characters, which is too long.
  expect(['Room 42!', '...', '一班5', 'é1', 'a'.repeat(65)].map(code => checkRoomCode(code)?.collabCode)).toEqual([
    undefined,
    ...Array(4).fill('INVALID_ROOM')
  ]);
});
