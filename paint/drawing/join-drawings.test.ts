import {expect, test} from 'vitest';
import {joinDrawings, type Drawing} from './join-drawings';

const rect = (x: number, more = ''): string => `<path d="M${x},0h10v10h-10z" fill="#ff0000"${more}/>`;
const circle = '<path d="M50,50c5,5 10,5 15,0z" fill="url(#i2-gradient-1)"/>';

/** As the paint editor writes it, with the stage's middle as its rotation centre. */
function draw(items: string[], left: number, width: number, definitions = ''): Drawing {
  const head = `<svg xmlns="http://www.w3.org/2000/svg" version="1.1" width="${width}" height="60" viewBox="0,0,${width},60">`;
  return {
    svg: `${head}${definitions && `<defs>${definitions}</defs>`}<g transform="translate(${-left},0)"><g stroke="none">${items.join('')}</g></g></svg>`,
    rotationCenterX: 240 - left,
    rotationCenterY: 180
  };
}

test('what two have drawn on one picture at once comes together', () => {
  const base = draw([rect(0), rect(20), rect(40)], 0, 50);
  // One has deleted the second and added one on the left, the other has moved the third and added a circle.
  const theirs = draw([rect(0.00001), rect(40), rect(-30)], -30, 80);
  const gradient = '<linearGradient id="i2-gradient-1"><stop/></linearGradient>';
  const own = draw([rect(0), rect(20), rect(45), `<g>${circle}</g>`], 0, 65, gradient);
  const renamed = (text: string): string => text.replace('i2-', 'i2x-');
  expect(joinDrawings(base, theirs, own)).toEqual(
    draw([rect(0.00001), rect(45), renamed(`<g>${circle}</g>`), rect(-30)], -30, 95, renamed(gradient))
  );
  // Without the picture from before, nothing is taken away.
  expect(joinDrawings(null, theirs, own)!.svg.match(/<path/g)).toHaveLength(6);
  const foreign = {...theirs, svg: '<svg><path d="M0,0h1"/></svg>'};
  expect(joinDrawings(base, foreign, own)).toBeNull();
  expect(joinDrawings(base, theirs, foreign)).toBe(theirs);
});
