/*
 * Checks that followSizes measures a target again when its number of blocks changes, although
 * another target is the edited one. Timers stand in for idle callbacks, and the test polls what
 * the callback was told last.
 */
import {afterEach, expect, test, vi} from 'vitest';
import {EventEmitter} from '../../../../../common/event-emitter';
import type {VM} from '../../../../../vm/virtual-machine';
import {followSizes} from './measure';

afterEach(() => vi.unstubAllGlobals());

test('a sprite that gets a script while another one is edited is measured again', async () => {
  vi.stubGlobal('window', globalThis);
  // With `didTimeout` set, the measuring takes its full slice and does not ask for
  // `timeRemaining`, which this deadline lacks.
  vi.stubGlobal('requestIdleCallback', (go: IdleRequestCallback) => setTimeout(go, 0, {didTimeout: true}));
  vi.stubGlobal('cancelIdleCallback', clearTimeout);
  const show = {id: 'a', opcode: 'looks_show', inputs: {}, fields: {}, next: null, parent: null, topLevel: true};
  const sprite = (id: string) => ({
    id,
    isOriginal: true,
    variables: {},
    comments: {},
    blocks: {_blocks: {} as Record<string, object>},
    getCostumes: () => [],
    getSounds: () => []
  });
  const [edited, other] = [sprite('edited'), sprite('other')];
  const runtime = Object.assign(new EventEmitter(), {targets: [edited, other]});
  let blocks: (number | undefined)[] = [];
  const stop = followSizes({runtime, editingTarget: edited} as unknown as VM, sizes => {
    blocks = ['edited', 'other'].map(id => sizes.get(id)?.blocks);
  });
  await expect.poll(() => blocks).toEqual([0, 0]);
  // The part counts of this sprite go from "0,0,0" to "1,0,0", which is what gets it measured
  // again.
  other.blocks._blocks.a = show;
  runtime.emit('PROJECT_CHANGED');
  await expect.poll(() => blocks).toEqual([0, 1]);
  stop();
});
