/** Tests of what comes from other computers, by kind and type of message. Each answers what is wrong, or null. */

import type {
  AssetPayloads,
  BlockEvent,
  CtrlPayloads,
  OpPayloads,
  PresencePayloads,
  RejectPayloads,
  SnapshotPayloads
} from './envelope';

/**
 * The members are of any type because they have not been tested yet; a test has to hold for
 * whatever value it is given.
 */
type Payload = Record<string, any>;
type Check = (payload: Payload) => string | null;
/** One for every type of message, so that the compiler names what is missing. */
type Checks<Payloads> = {readonly [Type in keyof Payloads]: Check};
type Test = (value: any) => boolean;

/** Bytes that one message may carry of a file, as they are or as base64. */
const CHUNK = 262144;
/**
 * Base64 turns 3 bytes into 4 characters, so 262144 bytes become 349528 characters. The factor 1.4
 * allows 367002, which leaves some room above that.
 */
const BASE64_CHUNK = Math.ceil(CHUNK * 1.4);
/**
 * Counted in characters. It bounds the xml of a block event and also a sprite that comes as JSON
 * text.
 */
export const MAX_XML = 1048576;
export const MAX_PICTURE = 8388608;
/**
 * Shared by event types, sprite, costume and sound names, extension ids and digests, so a change
 * here moves the limit of all of these.
 */
export const MAX_TEXT = 1024;
const MAX_TRANSFER = 536870912;
/**
 * A transfer of the largest size needs 2048 full chunks. The higher limit lets a sender use
 * smaller ones, down to 8192 bytes each at that size.
 */
const MAX_CHUNKS = 65536;
/** In one request. */
export const MAX_FILES = 512;
/**
 * Bounds lists of file names, and also the monitors and the blocks of one monitors_added event.
 */
export const MAX_PRESENT = 10_000;
export const MAX_TARGETS = 1000;
export const MAX_EXTENSIONS = 64;
/**
 * Besides extension ids and urls, it bounds the sprite names listed with a snapshot.
 */
export const MAX_ADDRESS = 16384;
export const MAX_MEMBERS = 128;
export const MAX_NAME = 60;
export const MAX_ROOM_CODE = 64;
export const MAX_REASON = 200;
export const MAX_CHAT = 500;

/**
 * Both ends are included and length counts UTF-16 units. An empty string fails unless the caller
 * passes 0 as the least.
 */
const string =
  (most: number, least = 1): Test =>
  value =>
    typeof value === 'string' && value.length >= least && value.length <= most;
/**
 * Lets a member be absent, but null still goes to the test, so optional(count) refuses null. Where
 * null has to pass too, maybe is used.
 */
const optional =
  (test: Test): Test =>
  value =>
    value === undefined || test(value);
/**
 * The length is tested before the entries, so a list that is too long is refused without walking
 * through it.
 */
const list =
  (test: Test, most: number, least = 0): Test =>
  value =>
    Array.isArray(value) && value.length >= least && value.length <= most && value.every(test);
const id = string(128);
const text = string(MAX_TEXT);
const userName = string(MAX_NAME);
const reason = optional(string(MAX_REASON, 0));
const boolean: Test = value => typeof value === 'boolean';
/**
 * Does not convert: the text '5' fails, as do NaN and Infinity.
 */
const finite: Test = Number.isFinite;
/**
 * Zero passes, and so does any larger whole number; size and chunkCount add an upper limit of
 * their own.
 */
export const count: Test = value => Number.isInteger(value) && value >= 0;
const size: Test = value => count(value) && value <= MAX_TRANSFER;
const chunkCount: Test = value => count(value) && value <= MAX_CHUNKS;
/**
 * Arrays and binary data are objects to typeof, so they are ruled out by name. Tests that read
 * members run this first, since reading a member of null would throw.
 */
export const object = (value: unknown): value is Payload =>
  typeof value === 'object' &&
  value !== null &&
  !Array.isArray(value) &&
  !ArrayBuffer.isView(value) &&
  !(value instanceof ArrayBuffer);
/** Of a costume, a sound or another asset. */
export const isFileName: Test = value => typeof value === 'string' && /^[0-9a-f]{32}\.[0-9a-z]{1,10}$/i.test(value);
/**
 * Binary data is measured in bytes, whatever the width of its elements, and text in characters. An
 * empty chunk passes in either form.
 */
const data: Test = value =>
  ArrayBuffer.isView(value) || value instanceof ArrayBuffer
    ? value.byteLength <= CHUNK
    : string(BASE64_CHUNK, 0)(value);
/**
 * The object test comes first so that the member reads after it cannot throw. The handle may be
 * absent or empty, while id and username need at least one character.
 */
const user: Test = value =>
  object(value) &&
  id(value.id) &&
  userName(value.username) &&
  optional(string(MAX_NAME, 0))(value.handle) &&
  boolean(value.isHost);

/** Tests members in this order; the first that fails gives the answer. */
const members =
  (...tests: Array<[name: string, test: Test, wrong: string]>): Check =>
  payload =>
    tests.find(([name, test]) => !test(payload[name]))?.[2] ?? null;
/** Says "type requires name" of what fails. */
const require = (type: string, tests: Record<string, Test>): Check =>
  members(
    ...Object.entries(tests).map(([name, test]): [string, Test, string] => [name, test, `${type} requires ${name}`])
  );
/**
 * The second check runs only when the first finds nothing wrong, so it may rely on what the first
 * established. Swapping the two can make the second throw on a payload of the wrong shape.
 */
const both =
  (first: Check, second: Check): Check =>
  payload =>
    first(payload) ?? second(payload);
const nothing: Check = () => null;
/**
 * Files need not be named at all; if they are, one bad name refuses the whole message.
 */
const needsFiles = members(['assetRefs', optional(list(isFileName, MAX_PRESENT)), 'invalid assetRefs']);

/**
 * Doubles as the list of what a target-update may set: a property without an entry here is
 * refused.
 */
const spriteProps: Record<string, Test> = {
  x: finite,
  y: finite,
  direction: finite,
  size: finite,
  visible: boolean,
  rotationStyle: text,
  draggable: boolean
};

/**
 * Relies on an earlier test that props is an object, because Object.entries throws on undefined.
 * An empty props passes. With {x: 5, size: 'a'}, x passes and the answer is "target-update prop
 * invalid: size".
 */
function checkProps({props}: Payload): string | null {
  for (const [name, value] of Object.entries(props)) {
    // Looks at own members, because a name such as "toString" would otherwise find the function
    // that every plain object inherits and call it as a test.
    if (!Object.hasOwn(spriteProps, name)) return `target-update prop not allowed: ${name}`;
    if (!spriteProps[name](value)) return `target-update prop invalid: ${name}`;
  }
  return null;
}

/**
 * Unlike string(), this takes empty text and sets no limit on length.
 */
const word: Test = value => typeof value === 'string';
/** Numbers and the like are as good as their text. An object may have none, and no project can be saved with it. */
const plain: Test = value => value === null || typeof value !== 'object';
const plainList: Test = value => Array.isArray(value) && value.every(plain);
const ids: Test = value => Array.isArray(value) && value.every(word);
/**
 * Passes null as well as undefined, where optional passes just undefined.
 */
const maybe =
  (test: Test): Test =>
  value =>
    value === undefined || value === null || test(value);
/** An object whose members pass these tests, and all others the last one. */
const record =
  (tests: Record<string, Test>, others: Test = plain): Test =>
  value =>
    object(value) &&
    Object.entries(tests).every(([name, test]) => test(value[name])) &&
    Object.keys(value).every(name => Object.hasOwn(tests, name) || others(value[name]));

/**
 * Children are mutations themselves, to any depth. The reference stands inside a function, so it
 * is read when a value is tested, after this constant has been set.
 */
const mutation: Test = record(
  {
    tagName: maybe(word),
    // Naming the member is what matters: without an entry it would fall to the test for all
    // others, which refuses objects.
    blockInfo: () => true,
    children: maybe(value => Array.isArray(value) && value.every(mutation))
  },
  value => plain(value) || plainList(value)
);
/**
 * Members not named here, such as coordinates, have to be plain values, so an unexpected nested
 * object refuses the block. Inputs and fields must be there but may be empty.
 */
const block = record({
  id: word,
  opcode: word,
  inputs: record({}, record({name: word})),
  fields: record({}, record({name: word})),
  mutation: maybe(mutation),
  obscuredHeadShadows: optional(plainList)
});
const frame = record({blocks: maybe(ids)});
/**
 * Takes a bare list of blocks, or an object that holds blocks and frames, either of which may be
 * absent or null. The object's blocks go through this same test.
 */
const blocks: Test = value =>
  Array.isArray(value)
    ? value.every(block)
    : object(value) && maybe(blocks)(value.blocks) && maybe(list(frame, Infinity))(value.frames);
/** As files have it, in which short blocks are lists. */
const sprite = record(
  {
    blocks: maybe(
      record(
        {},
        value =>
          Array.isArray(value) ||
          record({opcode: word, fields: maybe(record({}, plainList)), mutation: maybe(mutation)}, () => true)(value)
      )
    ),
    frames: maybe(record({}, frame))
  },
  () => true
);
/**
 * The length is tested before parsing, so that text beyond the limit is not parsed at all. Text
 * that parses to something other than an object, such as "null", is refused by sprite.
 */
const spriteText: Test = value => {
  try {
    return string(MAX_XML)(value) && sprite(JSON.parse(value));
  } catch {
    // JSON.parse throws on malformed text; to the caller that is a failed test like any other.
    return false;
  }
};

/** What an edit does not say, it does not change. */
const name = maybe(word);
const inside = maybe(ids);
/** A comment or a frame at no place at all would take the whole code area along. */
const measure = maybe(value => plain(value) && Number.isFinite(Number(value)));
/**
 * Either coordinate may be absent, but one that is given has to be a finite number or convert to
 * one: '12' passes, 'abc' does not.
 */
const point = record({x: measure, y: measure});
const place = maybe(value => word(value) || point(value));
const contents = maybe(record({blockIds: optional(ids)}));
/**
 * The same content may come under either spelling, with or without the underscore, so both are
 * tested.
 */
const changed = {newContents: contents, newContents_: contents};
const moved = {newCoordinate: place, newCoordinate_: place};
/**
 * Stricter than measure: numbers written as text fail here.
 */
const number = maybe(finite);
/**
 * Shared by two events that treat unlisted members differently: monitor_changed refuses them,
 * while monitors_added lets them pass if they are plain.
 */
const monitor = {
  x: number,
  y: number,
  width: number,
  height: number,
  sliderMin: number,
  sliderMax: number,
  isDiscrete: maybe(boolean),
  mode: maybe(value => ['default', 'large', 'slider', 'list'].includes(value))
};
/** What is read of edits in scripts. Those of kinds that are not known here are passed over. */
const events: Readonly<Record<BlockEvent['type'], Record<string, Test>>> = {
  create: {blockId: name, ids: inside},
  change: {blockId: name, newValue: plain},
  move: {blockId: name, newInputName: name, ...moved},
  delete: {blockId: name, ids: inside},
  var_create: {varId: name, varName: name, varType: name},
  var_rename: {varId: name, newName: name},
  var_scope: {varId: name, newScope: maybe(record({name}))},
  var_delete: {varId: name},
  comment_create: {commentId: name, blockId: plain, text: plain, xy: maybe(point), width: measure, height: measure},
  comment_change: {commentId: name, ...changed},
  comment_move: {commentId: name, ...moved},
  comment_delete: {commentId: name},
  frame_create: {frameId: name, xy: point, width: measure, height: measure, blockIds: inside},
  frame_change: {frameId: name, ...changed},
  frame_move: {frameId: name, ...moved},
  frame_delete: {frameId: name},
  ui: {},
  dragOutside: {},
  endDrag: {},
  font_add: {family: name, fallback: name},
  font_delete: {family: name},
  project_file: {name, md5ext: name},
  global_procedure: {oldCode: name, mutation: name},
  variable_value: {varId: name, json: name},
  variable_shown: {varId: name},
  monitor_changed: {monitorId: name, change: record(monitor, () => false)},
  monitors_added: {
    monitors: list(record({...monitor, id: word, opcode: word, params: maybe(record({}))}), MAX_PRESENT),
    blocks: list(block, MAX_PRESENT)
  },
  sprite_layer: {spriteId: name, behind: name}
};

/**
 * Tests the form of the index. Whether the sprite has an item there depends on the project, which
 * is not known here.
 */
const item = {targetId: id, index: count};
const order = {targetId: id, oldIndex: count, newIndex: count};
/**
 * The member is tested twice to give two answers: the costume 'a' gets "costume-add requires
 * costume object", and {name: 5} gets "costume-add invalid costume".
 */
const addition = (kind: 'costume' | 'sound'): Check =>
  both(
    members(
      ['targetId', id, `${kind}-add requires targetId`],
      [kind, object, `${kind}-add requires ${kind} object`],
      [kind, record({name, dataFormat: name}), `${kind}-add invalid ${kind}`]
    ),
    needsFiles
  );
const picture = string(MAX_PICTURE);
const xml = optional(string(MAX_XML, 0));
/**
 * Null or undefined fails at svg, so the two reads after it happen on a real value.
 */
const drawing: Test = value => picture(value?.svg) && finite(value.rotationCenterX) && finite(value.rotationCenterY);
/** No picture has more items or pixels. */
const MAX_CHANGES = 2 ** 26;
/**
 * Takes its argument apart at once, so the caller has to know that it is an object. Both lists are
 * required, though they may be empty.
 */
const drawingChanges: Test = ({added, removed, drawing: drawn}) =>
  list(count, MAX_CHANGES)(added) && list(picture, MAX_CHANGES)(removed) && optional(drawing)(drawn);
/**
 * The corner may have negative coordinates; width and height may be zero but not less.
 */
const pixelChanges: Test = ({x, y, width, height, runs}) =>
  [x, y].every(Number.isInteger) && [width, height].every(count) && list(count, MAX_CHANGES)(runs);

const ops: Checks<OpPayloads> = {
  'block-event': ({event, targetId, ...rest}) => {
    // The order counts: the event has to be an object before its type is read, and the type has to
    // be text before it selects the tests.
    if (!object(event)) return 'block-event requires an event object';
    if (!text(event.type)) return 'block event missing type';
    if (!xml(event.xml)) return 'block event xml too large';
    // A type without an entry gets no tests and goes on to the last step. The own-member test
    // keeps a type such as "constructor" from finding an inherited function.
    const tests = Object.hasOwn(events, event.type) ? events[event.type as BlockEvent['type']] : {};
    // Goes by the members in the table, so absent ones are tested as undefined: a frame_create
    // without xy fails, a create without blockId passes. With blockId 5 the answer is "block event
    // invalid blockId".
    const wrong = Object.keys(tests).find(member => !tests[member](event[member]));
    if (wrong) return `block event invalid ${wrong}`;
    // The target may be absent or empty. What is left of the payload is then tested for its file
    // names.
    return optional(string(128, 0))(targetId) ? needsFiles(rest) : 'invalid targetId';
  },
  'blocks-share': require('blocks-share', {targetId: id, blocks}),
  'target-update': both(
    members(
      ['targetId', id, 'target-update requires targetId'],
      ['props', object, 'target-update requires props object']
    ),
    checkProps
  ),
  'sprite-add': both(
    require('sprite-add', {targetId: id, spriteJson: value => sprite(value) || spriteText(value)}),
    needsFiles
  ),
  'sprite-delete': require('sprite-delete', {targetId: id}),
  'sprite-rename': require('sprite-rename', {targetId: id, name: text}),
  'sprite-reorder': require('sprite-reorder', {targetId: id, newIndex: count}),
  'costume-add': addition('costume'),
  'costume-delete': require('costume-delete', item),
  'costume-rename': require('costume-rename', {...item, name: text}),
  'costume-select': require('costume-select', item),
  'costume-reorder': require('costume-reorder', order),
  'costume-duplicate': require('costume-duplicate', item),
  'costume-update': both(
    both(require('costume-update', {targetId: id, index: count, isVector: boolean}), payload =>
      payload.isVector
        ? require('costume-update', {svg: picture})(payload)
        : require('costume-update', {bitmapData: picture})(payload)
    ),
    both(needsFiles, ({isVector, changes}) =>
      changes === undefined || (object(changes) && (isVector ? drawingChanges : pixelChanges)(changes))
        ? null
        : 'costume-update invalid changes'
    )
  ),
  'sound-add': addition('sound'),
  'sound-delete': require('sound-delete', item),
  'sound-rename': require('sound-rename', {...item, name: text}),
  'sound-reorder': require('sound-reorder', order),
  'sound-duplicate': require('sound-duplicate', item),
  'sound-update': both(
    both(require('sound-update', {targetId: id, index: count, audioData: object}), ({audioData}) =>
      members(
        ['numberOfChannels', value => count(value) && value >= 1 && value <= 8, 'sound-update invalid channel count'],
        ['channels', Array.isArray, 'sound-update requires channels']
      )(audioData)
    ),
    needsFiles
  ),
  'extension-load': require('extension-load', {extensionId: text}),
  'extension-remove': require('extension-remove', {extensionId: text}),
  'extension-reorder': require('extension-reorder', {extensionId: text, newIndex: count})
};

/**
 * Where a member has two entries, as users has, the first must establish the type: users.every
 * would throw on something that is not a list.
 */
const ctrl: Checks<CtrlPayloads> = {
  hello: members(
    ['protocolVersion', count, 'hello requires protocolVersion'],
    ['username', userName, 'hello requires username'],
    ['handle', optional(string(MAX_NAME, 0)), 'hello handle must be a string'],
    ['roomId', string(MAX_ROOM_CODE), 'hello requires roomId'],
    ['lastAppliedSeq', optional(count), 'hello lastAppliedSeq must be a non-negative integer'],
    ['session', optional(id), 'hello invalid session'],
    ['secret', optional(id), 'hello invalid secret']
  ),
  'join-approved': require('join-approved', {
    hostUsername: userName,
    session: optional(id),
    lastOpId: optional(count),
    secret: optional(id)
  }),
  'join-denied': members(['reason', reason, 'join-denied reason too long']),
  'join-cancelled': nothing,
  'users-list': members(
    ['users', value => Array.isArray(value) && value.length <= MAX_MEMBERS, 'users-list requires users array'],
    ['users', users => users.every(user), 'users-list contains invalid user']
  ),
  'user-joined': members(['user', user, 'user-joined requires user info']),
  'user-left': require('user-left', {id}),
  kick: members(['reason', reason, 'kick reason too long']),
  'privacy-changed': members([
    'privacy',
    value => value === 'public' || value === 'private',
    'privacy-changed requires public|private'
  ]),
  'ops-request': require('ops-request', {fromSeq: count}),
  'resync-required': nothing,
  'edits-held': nothing,
  'edits-released': nothing,
  'session-ready': members(
    ['seq', optional(count), 'session-ready invalid seq'],
    ['digest', optional(text), 'session-ready invalid digest']
  ),
  ping: nothing,
  pong: nothing
};

const address = string(MAX_ADDRESS);
/**
 * Absent passes both tests. The first makes sure of a list within its limit, so that the second
 * can walk it: 65 extensions give "snapshot-begin invalid extensions", one without an id gives
 * "snapshot-begin invalid extensions entry".
 */
const entries = (type: string, name: string, most: number, entry: Test): Check =>
  members(
    [name, optional(value => Array.isArray(value) && value.length <= most), `${type} invalid ${name}`],
    [name, optional(value => value.every(entry)), `${type} invalid ${name} entry`]
  );
const targetIds = (type: string): Check =>
  entries(
    type,
    'targetIds',
    MAX_TARGETS,
    // Projects of other editors may have sprites without a name, or with a very long one.
    entry => object(entry) && id(entry.id) && string(MAX_ADDRESS, 0)(entry.name) && boolean(entry.isStage)
  );
/**
 * Announces a transfer; `name` is the member that identifies it, a transferId for snapshots and an
 * md5ext for files.
 */
const transfer = (type: string, name: string, test: Test): Check =>
  members(
    [name, test, `${type} requires ${name}`],
    ['totalBytes', size, `${type} invalid totalBytes`],
    ['chunkCount', chunkCount, `${type} invalid chunkCount`]
  );
/**
 * Identity and index are tested before the data. One message is seen by itself, so whether the
 * index fits the announced count cannot be told here.
 */
const chunk = (type: string, name: string, test: Test): Check =>
  both(require(type, {[name]: test, index: count}), members(['data', data, `${type} invalid data`]));

/**
 * The nested pairs run from left to right, so a snapshot-begin with a bad transferId and bad
 * extensions is answered for the transferId.
 */
const snapshots: Checks<SnapshotPayloads> = {
  'snapshot-request': members(['present', optional(list(isFileName, MAX_PRESENT)), 'snapshot-request invalid present']),
  'snapshot-begin': both(
    both(
      transfer('snapshot-begin', 'transferId', id),
      require('snapshot-begin', {atSeq: count, projectId: optional(id)})
    ),
    both(
      targetIds('snapshot-begin'),
      entries(
        'snapshot-begin',
        'extensions',
        MAX_EXTENSIONS,
        entry => object(entry) && address(entry.id) && optional(string(MAX_ADDRESS, 0))(entry.url)
      )
    )
  ),
  'snapshot-chunk': chunk('snapshot-chunk', 'transferId', id),
  'snapshot-ack': require('snapshot-ack', {transferId: id, index: count}),
  'snapshot-complete': require('snapshot-complete', {transferId: id}),
  'snapshot-push': both(transfer('snapshot-push', 'transferId', id), targetIds('snapshot-push')),
  'snapshot-push-complete': require('snapshot-push-complete', {transferId: id})
};

/**
 * From 1 to 512 names; unlike assetRefs, the list may be neither absent nor empty.
 */
const fileList = (type: string): Check =>
  members(
    [
      'md5exts',
      value => Array.isArray(value) && value.length > 0 && value.length <= MAX_FILES,
      `${type} requires md5exts array`
    ],
    ['md5exts', value => value.every(isFileName), `${type} contains invalid md5ext`]
  );
const assets: Checks<AssetPayloads> = {
  'asset-request': fileList('asset-request'),
  'asset-begin': transfer('asset-begin', 'md5ext', isFileName),
  'asset-chunk': chunk('asset-chunk', 'md5ext', isFileName),
  'asset-unavailable': fileList('asset-unavailable')
};

/**
 * All members of editing-target are optional, so an empty payload passes. A cursor needs both
 * coordinates and gives one answer for either.
 */
const presence: Checks<PresencePayloads> = {
  cursor: members(
    ['x', finite, 'cursor requires x/y'],
    ['y', finite, 'cursor requires x/y'],
    ['targetId', optional(string(128, 0)), 'cursor invalid targetId'],
    ['targetName', optional(string(MAX_TEXT, 0)), 'cursor invalid targetName']
  ),
  'cursor-leave': nothing,
  'cursor-chat': members(['text', optional(string(MAX_CHAT, 0)), 'cursor-chat text too long']),
  'editing-target': members(
    ['targetId', optional(string(128, 0)), 'editing-target invalid targetId'],
    ['tab', optional(count), 'editing-target invalid tab'],
    ['assetIndex', optional(count), 'editing-target invalid assetIndex']
  )
};

/**
 * The number is required, as it tells which edit is refused; the reason may be absent or empty.
 */
const rejects: Checks<RejectPayloads> = {
  'op-reject': both(require('op-reject', {clientOpId: count}), members(['reason', reason, 'op-reject reason too long']))
};

/**
 * Looked up by kind, then by type, as in PAYLOAD_CHECKS.ops['sprite-add'](payload). The caller has
 * to know that the payload is an object, since checks read its members right away.
 */
export const PAYLOAD_CHECKS = {ops, rejects, ctrl, snapshots, assets, presence};
