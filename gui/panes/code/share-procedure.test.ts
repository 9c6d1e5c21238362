import {expect, it} from 'vitest';
import type {DrawableTarget} from '../../../project/drawable-target';
import {b, toRecords} from '../../../vm/engine/small-project';
import {VM} from '../../../vm/virtual-machine';
import type {BlocksWorkspace} from './blocks-workspace';
import {shareProcedure} from './share-procedure';

/**
 * Every value is a string, as attributes are: shareProcedure compares global with 'true'. The
 * empty argument list means that no input can take a held block back.
 */
const signature = (proccode: string, global: boolean) => ({
  proccode,
  argumentids: '[]',
  argumentnames: '[]',
  argumentdefaults: '[]',
  warp: 'false',
  global: String(global)
});

/** The blocks that stage and sprite define, after one was edited in the sprite. */
async function edit(
  defined: Record<'stage' | 'sprite', Array<[code: string, global: boolean]>>,
  oldCode: string,
  edited: Record<string, string>
): Promise<string[][]> {
  const vm = new VM();
  const targets = ['Stage', 'Sprite'].map((name, i) => ({isStage: i === 0, name, costumes: [], sounds: []}));
  await vm.loadProject(JSON.stringify({targets, meta: {semver: '3.0.0'}}));
  const [stage, sprite] = vm.runtime.targets;
  // shareProcedure reads the sprite from the VM's editing target, so this has to come before the
  // call.
  vm.setEditingTarget(sprite.id);
  const define = ({blocks}: DrawableTarget, signatures: Array<[code: string, global: boolean]>): void => {
    for (const given of signatures) {
      const prototype = {opcode: 'procedures_prototype', mutation: signature(...given)};
      blocks.createBlocks(toRecords([b('procedures_definition', {custom_block: prototype})]));
    }
  };
  define(stage, defined.stage);
  define(sprite, defined.sprite);
  // Only what shareProcedure and moveScript reach for is here. The cast hides the rest from the
  // type check, so a new access there fails only at run time.
  const area = {
    vm,
    flush() {},
    store: {getState: () => ({scratchGui: {workspaceMetrics: {targets: {}}}, locales: {isRtl: false}})},
    library: {
      Xml: {
        // The argument is ignored: the text comes from the same record that getAttribute reads
        // below, so both agree.
        domToText: () =>
          `<mutation ${Object.entries(edited)
            .map(([name, value]) => `${name}="${value}"`)
            .join(' ')}/>`
      }
    }
  };
  const mutation = {getAttribute: (name: string) => edited[name] ?? null};
  await shareProcedure(area as unknown as BlocksWorkspace, oldCode, mutation as Element);
  return [stage, sprite].map(({blocks}) =>
    Object.values(blocks._blocks).flatMap(block =>
      block.opcode === 'procedures_prototype' ? `${block.mutation!.proccode} ${block.mutation!.global}` : []
    )
  );
}

// Case two, traced: the sprite has no jump, so the stage's definition is updated to false, then
// found under its name and moved over. Case three returns early and leaves both as they were.
it("a block's definition stands on the stage while all sprites share it, and others of its name stay", async () => {
  // Made in the sprite, for all of them.
  expect(await edit({stage: [], sprite: [['jump', true]]}, 'jump', signature('jump', true))).toEqual([
    ['jump true'],
    []
  ]);
  // Shared until now.
  expect(await edit({stage: [['jump', true]], sprite: []}, 'jump', signature('jump', false))).toEqual([
    [],
    ['jump false']
  ]);
  // A copy that the sprite was given, and keeps for itself from now on.
  expect(await edit({stage: [['jump', true]], sprite: [['jump', false]]}, 'jump', signature('jump', false))).toEqual([
    ['jump true'],
    ['jump false']
  ]);
  // The shared one gets the name of the sprite's own.
  expect(await edit({stage: [['hop', true]], sprite: [['jump', false]]}, 'hop', signature('jump', true))).toEqual([
    ['jump true'],
    ['jump false']
  ]);
});
