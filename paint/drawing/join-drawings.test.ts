/*
 * Joins small hand-made drawings and compares the outcome, mostly as whole drawings. A join takes
 * a common start, a present picture and a next one: the changes are found between the first and
 * the last, then done to the middle one. The last test sets the module's note of the opened file,
 * which outlives the test.
 */
import {expect, test} from 'vitest';
import {findDrawingChanges, joinDrawings, noteOpened, type Drawing} from './join-drawings';

/**
 * The fill is read as the number 2e3436, which is infinite. Equal ones match by ===, since their
 * difference would be NaN.
 */
const rect = (x: number, more = ''): string => `<path d="M${x},0h10v10h-10z" fill="#2e3436"${more}/>`;
const circle = '<path d="M50,50c5,5 10,5 15,0z" fill="url(#i2-gradient-1)"/>';
const gradient = (colour = ''): string => `<linearGradient id="i2-gradient-1"><stop${colour}/></linearGradient>`;

/** As the paint editor writes it, with the stage's middle as its rotation centre. */
function draw(items: string[], left: number, width: number, definitions = ''): Drawing {
  // Has to fit the pattern in join-drawings.ts, or the drawing counts as one from elsewhere.
  const head = `<svg xmlns="http://www.w3.org/2000/svg" version="1.1" width="${width}" height="60" viewBox="0,0,${width},60">`;
  return {
    svg: `${head}${definitions && `<defs>${definitions}</defs>`}<g transform="translate(${-left},0)"><g stroke="none">${items.join('')}</g></g></svg>`,
    rotationCenterX: 240 - left,
    rotationCenterY: 180
  };
}
const empty: Drawing = {...draw([], 0, 0), rotationCenterX: 0, rotationCenterY: 0};
const join = (before: Drawing, present: Drawing, next: Drawing): Drawing | null =>
  joinDrawings(findDrawingChanges(before, next), present, next);

test('what two have drawn on one picture at once comes together', () => {
  const base = draw([rect(0), rect(20), rect(40)], 0, 50);
  // One has deleted the second and added one on the left, the other has moved the third and added a circle.
  const theirs = draw([rect(0.00001), rect(40), rect(-30)], -30, 80);
  // The circle ends at 50 + 15 = 65. With the others' left edge at -30, the joined width is 65 +
  // 30 = 95.
  const own = draw([rect(0), rect(20), rect(45), `<g>${circle}</g>`], 0, 65, gradient());
  const renamed = (text: string): string => text.replace('i2-', 'i2x-');
  expect(join(base, theirs, own)).toEqual(
    draw([rect(0.00001), rect(45), renamed(`<g>${circle}</g>`), rect(-30)], -30, 95, renamed(gradient()))
  );
  // Without the picture from before, nothing is taken away.
  expect(joinDrawings(undefined, theirs, own)!.svg.match(/<path/g)).toHaveLength(6);
  const foreign = {...theirs, svg: '<svg><path d="M0,0h1"/></svg>'};
  expect(join(base, foreign, own)).toBeNull();
  expect(join(base, theirs, foreign)).toBe(theirs);
});

test('who takes back all that the own picture had takes nothing of the others, and the other way round', () => {
  const [own, theirs] = [draw([rect(0)], 0, 10), draw([rect(0), rect(20)], 0, 30)];
  // The box stays 0 to 30 though only the item at 20 is left: its edges come from the drawings
  // that have items, not from the items.
  expect(join(own, theirs, empty)).toEqual(draw([rect(20)], 0, 30));
  expect(join(own, empty, theirs)).toEqual(draw([rect(20)], 0, 30));
  expect([join(own, own, empty), join(own, empty, own)]).toEqual([empty, empty]);
});

test('another colour in a gradient is a change', () => {
  // The circle's own text is equal in both. Only the gradient's text, which is added to it for
  // comparing, differs.
  const [before, after] = [gradient(), gradient(' offset="1"')].map(one => draw([circle], 0, 65, one));
  const joined = join(before, draw([circle, rect(0)], 0, 65, gradient()), after)!;
  expect(joined.svg.match(/<path[^>]*>/g)).toEqual([circle.replace('i2-', 'i2x-'), rect(0)]);
});

test('a file from elsewhere counts as what the paint editor has read in it', () => {
  const foreign = {svg: '<svg><rect width="10" height="10"/></svg>', rotationCenterX: 0, rotationCenterY: 0};
  const [read, erased] = [draw([rect(0), rect(20)], 0, 30), draw([rect(20)], 20, 10)];
  // Without this note the foreign file has no items to compare, and the changes would be
  // undefined.
  noteOpened(foreign.svg, () => read);
  expect(findDrawingChanges(foreign, erased)).toEqual({added: [], removed: [rect(0)]});
  // As when undo brings it back.
  expect(findDrawingChanges(erased, foreign)).toEqual({added: [0], removed: [], drawing: read});
});
