/*
 * Checks isNameTaken against one small fake project that holds only the fields the function reads.
 * Each row gives a description, the typed name, the name before editing, whether the block is to
 * be shared, and the expected answer.
 */
import {expect, it} from 'vitest';
import type {VM} from '../../../../vm/virtual-machine';
import {isNameTaken} from './procedure-names';

/** Custom blocks by target: the first is the stage, the second is being edited. Shared ones begin with an asterisk. */
function vmWith(...names: string[][]): VM {
  const targets = names.map(list => ({
    isOriginal: true,
    blocks: {
      _blocks: list.map(name => {
        // '*swim' becomes proccode 'swim' with global 'true', and 'bite' keeps its name with
        // global 'false'.
        const mutation = {proccode: name.replace('*', ''), global: String(name.startsWith('*'))};
        return {opcode: 'procedures_prototype', mutation};
      })
    }
  }));
  // The stage must be the same object here and in the list, since isNameTaken compares targets by
  // identity.
  return {editingTarget: targets[1], runtime: {targets, getTargetForStage: () => targets[0]}} as unknown as VM;
}

it.each([
  ['another of the sprite, in any case', 'Jump %s', '', false, true],
  ['its own old name', 'jump %s', 'JUMP %s', false, false],
  ['one of the stage alone', 'fall', '', false, false],
  ['one that all sprites share', 'swim', '', false, true],
  ['one of another sprite', 'bite', '', false, false],
  ['one of another sprite, when it is to be shared', 'bite', '', true, true],
  ['its own old name, when it is to be shared and the stage has another', 'fall', 'fall', true, true],
  ['its own old name, when it is to be shared and a sprite has another', 'bite', 'bite', true, false],
  ['the same words with other inputs', 'jump %b', '', false, false]
])('knows a custom block by %s', (_, code, oldCode, isGlobal, isTaken) => {
  // 'fall' exists on the stage unshared, so a sprite may use it again, but a shared block may not.
  const vm = vmWith(['fall', '*swim'], ['jump %s'], ['bite']);
  expect(isNameTaken(vm, code, oldCode, isGlobal)).toBe(isTaken);
});
