/*
 * Checks, on one small project, how paths become nested nodes in order, which files a move takes
 * along and which target folders are refused.
 */
import {expect, it} from 'vitest';
import {buildTree, moves, pathInFolder, type TreeNode} from './tree';

/**
 * A folder becomes an array that starts with its name; a file is its bare name.
 */
const names = (nodes: TreeNode[]): unknown[] =>
  nodes.map(node => (node.type === 'file' ? node.name : [node.name, ...names(node.children)]));

const files = [
  '.gitignore',
  'Cat/assets/a.svg',
  'Cat/main.plinken',
  'Cat2/main.plinken',
  'README.md',
  'Stage/main.plinken'
];

it('shows folders before files', () => {
  expect(names(buildTree(files))).toEqual([
    ['Cat', ['assets', 'a.svg'], 'main.plinken'],
    ['Cat2', 'main.plinken'],
    ['Stage', 'main.plinken'],
    '.gitignore',
    'README.md'
  ]);
});

it('moves a folder with its files, but not into itself', () => {
  const cat = {type: 'folder', path: 'Cat'} as const;
  expect(moves(cat, 'Stage/Cat', files)).toEqual([
    ['Cat/assets/a.svg', 'Stage/Cat/assets/a.svg'],
    ['Cat/main.plinken', 'Stage/Cat/main.plinken']
  ]);
  // Cat is already at the top, and the next two lie within Cat itself. Cat2 merely begins with the
  // same letters, so it is a valid target.
  expect(['', 'Cat', 'Cat/assets', 'Cat2'].map(folder => pathInFolder(cat, folder))).toEqual([
    null,
    null,
    null,
    'Cat2/Cat'
  ]);
  expect(pathInFolder({type: 'file', path: 'Cat/main.plinken'}, '')).toBe('main.plinken');
});
