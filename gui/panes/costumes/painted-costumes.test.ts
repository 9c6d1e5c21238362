import {expect, it} from 'vitest';
import type {VM} from '../../../vm/virtual-machine';
import {PaintedCostumes} from './painted-costumes';

const costume = (skinId: number): any => ({name: `costume ${skinId}`, skinId, asset: {}});

function createProject() {
  const costumes = [costume(1), costume(2), costume(3)];
  const vm = {
    runtime: {getTargetById: (id: string) => (id === 'cat' ? {id, getCostumes: () => costumes} : undefined)},
    // A new asset object matters here: ids go by the identity of the asset, so an update has to
    // look like a real change of picture.
    updateSvg: (index: number, svg: string) => Object.assign(costumes[index], {asset: {}, svg}),
    renameCostume: (index: number, name: string) => Object.assign(costumes[index], {name})
  };
  return {costumes, painted: new PaintedCostumes(vm as unknown as VM)};
}

it('takes edits to the costume that they were made on, wherever it stands', () => {
  const {costumes, painted} = createProject();
  const [first, second] = costumes;
  const id = painted.idOf('cat', second);
  costumes.reverse();
  costumes.pop();
  // Another costume gets its id in between, so the later edits can't simply go to the one asked
  // for last.
  painted.idOf('cat', costumes[0]);
  painted.update(true, '<svg/>', 0, 0, id);
  painted.rename(id, 'dancer');
  expect(second).toMatchObject({svg: '<svg/>', name: 'dancer'});

  // This costume has left the list, so its skin is found nowhere and the update has no effect.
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
  // Equal content is not enough: another object in this place counts as a change by somebody else.
  cat.asset = {};
  const changed = painted.idOf('cat', cat);
  expect(changed).not.toBe(id);
  expect(painted.idOf('cat', cat)).toBe(changed);
});

it('joins what was drawn here with what somebody else has drawn, also when that was already shown', () => {
  const {
    costumes: [cat],
    painted
  } = createProject();
  const draw = (...places: number[]): string => {
    const items = places.map(x => `<path d="M${x},0h5v5h-5z"/>`).join('');
    return `<svg width="50" height="5" viewBox="0,0,50,5"><g transform="translate(0,0)"><g>${items}</g></g></svg>`;
  };
  const give = (svg: string): void => void (cat.asset = {data: new TextEncoder().encode(svg)});
  for (const isShown of [false, true]) {
    give(draw(0));
    const id = painted.idOf('cat', cat);
    give(draw(0, 10));
    if (isShown) painted.idOf('cat', cat);
    painted.update(true, draw(0, 20), 0, 0, id);
    // The shared square at 0 stays, the edit adds 20, and the other's 10 is drawn after it.
    expect(cat.svg).toBe(draw(0, 20, 10));
  }
});
