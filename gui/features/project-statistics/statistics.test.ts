/*
 * Checks collectProjectStatistics against hand-made runtimes: a small nested script with known
 * totals, and a very long one. The helpers build just the parts of blocks and targets that the
 * statistics read.
 */
import {expect, it} from 'vitest';
import type {BlockRecord} from '../../../project/records';
import type {VM} from '../../../vm/virtual-machine';
import {collectProjectStatistics} from './statistics';

type Blocks = Record<string, Partial<BlockRecord>>;

/**
 * Takes inputs as a name and the id of the block inside, and wraps them in the form that
 * measureScript walks.
 */
function block(
  opcode: string,
  next: string | null,
  inputs: Record<string, string> = {},
  shadow = false
): Partial<BlockRecord> {
  const entries = Object.entries(inputs).map(([name, id]) => [name, {name, block: id, shadow: null}]);
  return {opcode, next, shadow, inputs: Object.fromEntries(entries)};
}

/**
 * Each target has one costume and no sound, which makes the media counts easy to predict.
 */
function runtime(...targets: Array<{blocks: Blocks; isStage?: boolean; isOriginal?: boolean}>): VM['runtime'] {
  return {
    targets: targets.map(({blocks, isStage = false, isOriginal = true}, i) => ({
      id: `t${i}`,
      isStage,
      isOriginal,
      getName: () => `target ${i}`,
      getCostumes: () => [{}],
      getSounds: () => [],
      blocks: {
        _blocks: Object.fromEntries(Object.entries(blocks).map(([id, one]) => [id, {id, ...one}])),
        // The first key is the only script, so the top block must be written first.
        getScripts: () => Object.keys(blocks).slice(0, 1)
      }
    }))
  } as unknown as VM['runtime'];
}

/**
 * The depths are 0 for flag and loop, 1 for if and mouse, and 2 for move. The number is a shadow
 * and does not count.
 */
const script: Blocks = {
  flag: block('event_whenflagclicked', 'loop'),
  loop: block('control_forever', null, {SUBSTACK: 'if'}),
  if: block('control_if', null, {CONDITION: 'mouse', SUBSTACK: 'move'}),
  mouse: block('sensing_mousedown', null),
  move: block('motion_movesteps', null, {STEPS: 'number'}),
  number: block('math_number', null, {}, true)
};

it('measures scripts, not their default values and not clones', () => {
  const found = collectProjectStatistics(
    runtime({blocks: {}, isStage: true}, {blocks: script}, {blocks: script, isOriginal: false})
  );
  // The score of 9 is 1 for control, from (2 * 1 + 1) / 3, and 8 for nesting, from 3 * 2 + 2. The
  // other parts round to 0. The two costumes belong to the stage and the original sprite.
  expect(found).toMatchObject({
    blockCount: 5,
    scriptCount: 1,
    spriteCount: 1,
    costumeCount: 2,
    loopCount: 1,
    conditionalCount: 1,
    complexityScore: 9,
    recommendations: []
  });
  // The script's own score is 5 + 4 * 2 + 8 * 2 = 29.
  expect(found.scripts).toMatchObject([{length: 5, controlCount: 2, maxDepth: 2, score: 29}]);
});

it('measures scripts of any length, and recommends to split them', () => {
  // The last block names a next that does not exist, which ends the script.
  const long = Object.fromEntries(Array.from({length: 30_000}, (_, i) => [`b${i}`, block('looks_show', `b${i + 1}`)]));
  const found = collectProjectStatistics(runtime({blocks: long}));
  // Size reaches its limit of 25 and length its limit of 15; together they make 40.
  expect(found).toMatchObject({longestScript: 30_000, complexityScore: 40});
  expect(found.recommendations.map(({id}) => id)).toEqual(['length', 'custom-blocks']);
});
