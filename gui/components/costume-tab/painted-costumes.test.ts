/*
 * Checks that an id from PaintedCostumes stays with the costume's record wherever that stands in
 * the list, and that it changes only when the picture was replaced by somebody else. A small fake
 * VM edits plain records in place, so the tests can look at them directly.
 */
import {expect, it} from 'vitest';
import type {VM} from '../../../vm/virtual-machine';
import {PaintedCostumes} from './painted-costumes';

const costume = (skinId: number): any => ({name: `costume ${skinId}`, skinId, asset: {}});

function createProject() {
  const costumes = [costume(1), costume(2), costume(3)];
  const vm = {
    runtime: {getTargetById: (id: string) => (id === 'cat' ? {id, getCostumes: () => costumes} : undefined)},
    // An edit brings a new asset object too, so a new asset alone does not show who made the
    // change.
    updateSvg: (index: number, svg: string) => Object.assign(costumes[index], {asset: {}, svg}),
    renameCostume: (index: number, name: string) => Object.assign(costumes[index], {name})
  };
  return {costumes, painted: new PaintedCostumes(vm as unknown as VM)};
}

it('takes edits to the costume that they were made on, wherever it stands', () => {
  const {costumes, painted} = createProject();
  const [first, second] = costumes;
  const id = painted.idOf('cat', second);
  // The list [1, 2, 3] becomes [3, 2]: costume 1 is gone, and the others are in reverse order.
  costumes.reverse();
  costumes.pop();
  painted.idOf('cat', costumes[0]);
  painted.update(true, '<svg/>', 0, 0, id);
  painted.rename(id, 'dancer');
  expect(second).toMatchObject({svg: '<svg/>', name: 'dancer'});

  // This costume has left the list, so its edit must reach none of those that remain.
  const gone = painted.idOf('cat', first);
  painted.update(true, '<svg/>', 0, 0, gone);
  expect(costumes.map(({svg}) => svg)).toEqual([undefined, '<svg/>']);
});

it('names a picture anew when somebody else has changed it, and not after an edit', () => {
  const {
    costumes: [cat],
    painted
  } = createProject();
  const id = painted.idOf('cat', cat);
  painted.update(true, '<svg/>', 0, 0, id);
  expect(painted.idOf('cat', cat)).toBe(id);
  cat.asset = {};
  const changed = painted.idOf('cat', cat);
  expect(changed).not.toBe(id);
  expect(painted.idOf('cat', cat)).toBe(changed);
});
