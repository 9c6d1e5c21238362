/*
 * Hands decide the same small project before and after one change, and checks whether it answers
 * with a patch or a reload. For a reload the reason is compared, for a patch the script changes of
 * the first target, and an unchanged project must give a patch without targets.
 */
import {expect, it} from 'vitest';
import {smallProject} from '../../../testing/small-project';
import {canonicalJson, decide} from './changes';

/**
 * Having a next block stands for being the top one, which holds because the scripts here are no
 * longer than two blocks.
 */
const block = (opcode: string, next: string | null, more = {}): object => ({
  opcode,
  next,
  inputs: {},
  topLevel: next !== null,
  ...more
});
const blocks = {
  flag: block('event_whenflagclicked', 'move'),
  move: block('motion_movesteps', null, {inputs: {STEPS: [1, [4, '10']]}}),
  click: block('event_whenthisspriteclicked', 'hide'),
  hide: block('looks_hide', null)
};
/**
 * Cloned because the cases change their project in place, while `blocks` is shared by all calls.
 */
const project = (): any =>
  structuredClone(smallProject({variables: {s: ['score', 0]}, sprites: [{name: 'Cat', blocks}, {name: 'Dog'}]}));

it.each<[string, (next: any) => void, unknown]>([
  ['nothing', () => {}, {kind: 'patch', targets: []}],
  [
    'a number in a script',
    next => void (next.targets[1].blocks.move.inputs.STEPS = [1, [4, '20']]),
    {changed: ['flag'], removed: []}
  ],
  [
    'another script',
    next => {
      delete next.targets[1].blocks.click;
      delete next.targets[1].blocks.hide;
      // There is no block x; naming it as next just makes this block a top one, and the search for
      // the script's blocks skips it.
      next.targets[1].blocks.key = block('event_whenkeypressed', 'x');
    },
    {changed: ['key'], removed: ['click']}
  ],
  ['a free comment', next => void (next.targets[1].comments = {c: {text: 'x', blockId: null}}), null],
  ['a place', next => void (next.targets[1].x = 7), 'Cat assets or properties changed'],
  [
    'a variable of the stage',
    next => void (next.targets[0].variables.s = ['score', 1]),
    'stage variables, lists, or broadcasts changed'
  ],
  ['a monitor', next => void (next.monitors = [{id: 's'}]), 'global project metadata changed'],
  ['a further sprite', next => void next.targets.push({...next.targets[2], name: 'Bird'}), 'target list changed']
])('answers a change of %s', (_, change, expected) => {
  const next = project();
  change(next);
  const decision = decide(project(), next);
  if (decision.kind === 'reload') expect(decision.reason).toBe(expected);
  else expect(decision.targets.length ? decision.targets[0].scripts : decision).toEqual(expected);
});

it('compares values, not their order', () => {
  expect(canonicalJson({b: 1, a: [1.0, undefined, null]})).toBe('{"a":[1,?,null],"b":1}');
});
