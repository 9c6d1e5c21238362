/*
 * Feeds a host session and the store of received files far more than they may keep, and checks
 * that old entries go while the newest can still be had. Neither part needs a network or a real
 * project, as the transport sends nothing and the applier does nothing.
 */
import {expect, test} from 'vitest';
import {EventEmitter} from '../../../../common/event-emitter';
import type {VM} from '../../../../vm/virtual-machine';
import {HostSession} from '../sessions/host-session';
import type {PeerTransport} from '../protocol/peer-transport';
import {findCollabAsset, storeCollabAsset} from '../files/received-assets';
import {idleApplier} from './idle-applier';

test('a room in which people paint and record all day does not fill the memory', async () => {
  const transport = Object.assign(new EventEmitter(), {id: 'host', broadcast() {}});
  const session = new HostSession({
    transport: transport as unknown as PeerTransport,
    applier: idleApplier,
    roomId: 'room',
    username: 'Host'
  });
  // A hundred edits of this size would come to 400 million characters if the log kept them all.
  const bitmapData = 'x'.repeat(4_000_000);
  for (let i = 0; i < 100; i++)
    session.submitLocal('costume-update', {targetId: 'a', index: 0, isVector: false, bitmapData});
  expect(session.opLog.length).toBeLessThan(20);
  expect([session.opsSince(1), session.opsSince(100)?.length]).toEqual([null, 1]);

  // Claims 100 million bytes without occupying them. Of the ten stored, five may remain, and the
  // last must be among them.
  const sound = {length: 100_000_000, every: () => true} as unknown as Uint8Array;
  // As if it were built in, for its content has no digest.
  const vm = {assets: [], runtime: {storage: {get: () => ({data: sound})}}} as unknown as VM;
  for (let i = 0; i < 10; i++) storeCollabAsset(vm, `${i}.wav`, sound);
  const found = await Promise.all(Array.from({length: 10}, (_, i) => findCollabAsset(vm, `${i}.wav`)));
  expect(found.filter(Boolean)).toHaveLength(5);
  expect(found.at(-1)).toBe(sound);
});
