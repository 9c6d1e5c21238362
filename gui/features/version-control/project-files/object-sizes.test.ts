/*
 * Builds Git repositories in memory, as maps from path to bytes, and checks by them which sizes
 * the limits let through. Loose objects hold real deflated blanks, while packed ones only state a
 * large length in front of a few bytes. A pack and its index have to agree on places and ids, for
 * packed objects are found through the index.
 */
import {deflateSync} from 'node:zlib';
import {expect, it} from 'vitest';
import {hasSoundSizes, isOversized} from './object-sizes';

const MB = 2 ** 20;
const blanks = (megabytes: number): Buffer => Buffer.alloc(megabytes * MB, ' ');
const loose = (type: string, megabytes: number, stated = megabytes * MB): Buffer =>
  deflateSync(Buffer.concat([Buffer.from(`${type} ${stated}\0`), blanks(megabytes)]), {level: 1});

/** As packs state lengths: seven bits in each byte, the lowest first. */
function lengthBytes(length: number): number[] {
  // 300 gives 172 and 2: its lowest seven bits, 44, with 128 added because more follows, then 300
  // / 128 rounded down.
  return length < 128 ? [length] : [(length % 128) + 128, ...lengthBytes(Math.floor(length / 128))];
}
function packed(kind: number, length: number, content: Uint8Array, base: number[] = []): Buffer {
  // The first byte has room for only four bits of the length: a blob of 11 MB begins with 176,
  // then 128, 128, 44.
  const more = Math.floor(length / 16);
  const start = [(more ? 128 : 0) + kind * 16 + (length % 16), ...(more ? lengthBytes(more) : []), ...base];
  return Buffer.concat([Buffer.from(start), deflateSync(content)]);
}
/** A pack, and its index, in which the objects have the ids 00…, 01… and so on. */
function pack(...entries: Buffer[]): ReadonlyMap<string, Uint8Array> {
  const number = (value: number): Buffer => Buffer.from(Uint32Array.of(value).buffer).reverse();
  let at = 12;
  // Where each entry begins, not ends: 12, then 12 plus the first length.
  const places = entries.map(({length}) => number((at += length) - length));
  const ids = entries.map((_, i) => Buffer.alloc(20, i));
  // For two objects 1, 2, 2 and so on; the last is read as their number.
  const counts = Array.from({length: 256}, (_, i) => number(Math.min(i + 1, entries.length)));
  const sums = Buffer.alloc(entries.length * 4);
  const index = Buffer.concat([Buffer.from('ff744f6300000002', 'hex'), ...counts, ...ids, sums, ...places]);
  return new Map([
    ['.git/objects/pack/a.pack', Buffer.concat([Buffer.alloc(12), ...entries, Buffer.alloc(20)])],
    ['.git/objects/pack/a.idx', Buffer.concat([index, Buffer.alloc(40)])]
  ]);
}
const [commit, blob, toPlace, toId] = [1, 3, 6, 7];
const small = new Uint8Array(5);
const difference = (megabytes: number): Uint8Array =>
  Uint8Array.from([...lengthBytes(5), ...lengthBytes(megabytes * MB), 1, 2, 3]);
const one = (content: Buffer): ReadonlyMap<string, Uint8Array> => new Map([['.git/objects/01/23', content]]);

// 11 MB lies between the limits for messages and for files, so the type decides. A difference
// takes its type from its base, which toId names by id, here the zeros of the first object, and
// toPlace by the distance back from its own start.
it.each([
  ['a large file', one(loose('blob', 11)), true],
  ['a file beyond all limits', one(loose('blob', 201)), false],
  ['a large message', one(loose('commit', 11)), false],
  ['a message that states another length', one(loose('commit', 11, 5)), false],
  ['what is no object', one(Buffer.alloc(20_000)), true],
  ['packed files', pack(packed(blob, 11 * MB, small), packed(commit, 5, small)), true],
  ['a packed file beyond all limits', pack(packed(blob, 201 * MB, small)), false],
  ['a packed message', pack(packed(blob, 5, small), packed(commit, 11 * MB, small)), false],
  [
    'a file that differs from another',
    pack(packed(blob, 5, small), packed(toId, 9, difference(11), Array(20).fill(0))),
    true
  ],
  [
    'a message that differs from another',
    pack(packed(commit, 5, small), packed(toPlace, 9, difference(11), [14])),
    false
  ]
])('tells whether %s can be read', async (_, files, isSound) => {
  expect(await hasSoundSizes(files)).toBe(isSound);
});

it('knows which files of a repository are too large', () => {
  expect([isOversized('Cat/assets/a.wav', 150 * MB), isOversized('Cat/assets/a.wav', 201 * MB)]).toEqual([false, true]);
  // Objects pass at any size here, for hasSoundSizes looks into them.
  expect([isOversized('.git/HEAD', 11 * MB), isOversized('.git/objects/pack/a.pack', 500 * MB)]).toEqual([true, false]);
});
