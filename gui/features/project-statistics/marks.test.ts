/*
 * Builds small fake projects and checks the marks that markProject gives them. Each row of the
 * table holds a title, the targets and the marks it expects, and target turns short opcode lists
 * into the linked block records that the marking code reads. A row names just the skills it is
 * about, because toMatchObject ignores the others.
 */
import {expect, it} from 'vitest';
import type {DrawableTarget} from '../../../project/drawable-target';
import {markProject, type Marks} from './marks';

/** A target whose scripts are lists of opcodes; "event:value" has that value in a field. */
function target(id: string, ...scripts: string[][]): DrawableTarget {
  // Keys have the form script-position, so the second block of the first script is "0-1". The last
  // block of a script gets a null next.
  const blocks: Record<string, object> = {};
  const tops = scripts.map((script, s) => {
    for (const [i, text] of script.entries()) {
      const [opcode, value] = text.split(':');
      const next = script[i + 1] ? `${s}-${i + 1}` : null;
      blocks[`${s}-${i}`] = {opcode, next, shadow: false, fields: value ? {FIELD: {value}} : {}};
    }
    return `${s}-0`;
  });
  // Holds no more than readCode and markProject touch, hence the cast through unknown.
  return {id, isOriginal: true, blocks: {_blocks: blocks, getScripts: () => tops}} as unknown as DrawableTarget;
}

it.each<[string, DrawableTarget[], Partial<Marks>]>([
  ['an empty project', [target('a')], {abstraction: 0, parallelism: 0, flow: 0, data: 0}],
  [
    'a first game',
    [target('a', ['event_whenflagclicked', 'control_forever', 'motion_movesteps']), target('b', ['control_wait'])],
    {abstraction: 1, parallelism: 0, flow: 2, synchronization: 1, interactivity: 1, data: 1}
  ],
  [
    'messages that start several scripts',
    [target('a', ['event_whenbroadcastreceived:go']), target('b', ['event_whenbroadcastreceived:go'])],
    {parallelism: 3, synchronization: 2}
  ],
  [
    'clicks on different sprites',
    [target('a', ['event_whenthisspriteclicked']), target('b', ['event_whenthisspriteclicked'])],
    {parallelism: 0, interactivity: 2}
  ]
])('marks %s', (_, targets, marks) => expect(markProject(targets)).toMatchObject(marks));
