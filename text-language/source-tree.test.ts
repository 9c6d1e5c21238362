/*
 * Checks that targets and folders map to each other both ways, even where names clash or targets
 * come and go.
 */
import {expect, it} from 'vitest';
import {findTargetOfFolder, folderNames} from './source-tree';

const targets = [
  {name: 'Backdrop', isStage: true},
  ...['猫', '狗', 'assets', 'Stage', 'A b', 'A_b', 'a_B', '', '.git'].map(name => ({name, isStage: false}))
];

it('gives every target a folder of its own, and finds it again', () => {
  const folders = folderNames(targets);
  // a_B clashes with A_b when case is ignored, and a_B_2 with A_b_2, which leaves a_B_3.
  expect(folders).toEqual(['Stage', '_', '__2', 'assets_2', 'Stage_2', 'A_b', 'A_b_2', 'a_B_3', 'target', '_git']);
  expect(folders.map(folder => findTargetOfFolder(targets, folder))).toEqual(targets);
  expect(findTargetOfFolder(targets, 'A b')).toBe(targets[5]);
  expect(findTargetOfFolder(targets, 'Nobody')).toBeUndefined();
});

it('leaves targets their folders when others come and go', () => {
  const named = (...names: string[]) => names.map(name => ({name, isStage: false}));
  const former = new Map([
    ['猫', '_'],
    ['狗', '__2'],
    ['A b', 'Other'],
    ['bat', 'bat'],
    ['Bat', 'Bat']
  ]);
  // The newcomer gets __3, since _ and __2 belong to former targets; this holds below too, where 猫
  // is gone.
  expect(folderNames(named('狗', '鸟', 'A b', '猫'), former)).toEqual(['__2', '__3', 'Other', '_']);
  expect(folderNames(named('鸟', '狗'), former)).toEqual(['__3', '__2']);
  expect(folderNames(named('bat', 'Bat'), former)).toEqual(['bat', 'Bat']);
});
