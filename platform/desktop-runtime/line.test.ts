/*
 * Joins two ends of a line in memory, each one's `transmit` calling the other's `receive`, and
 * checks that a failure at one end rejects the call that waits at the other.
 */
import {expect, test} from 'vitest';
import {createLine, type Answers, type Line} from './line';

test('a page, which has the function as text, hears what went wrong and says so itself', async () => {
  // Rebuilt from its text, the function loses its module's scope: using an import there would
  // throw here.
  const makeLine = new Function(`return ${createLine}`)() as typeof createLine;
  const fail = (text: string) => () => {
    throw new Error(text);
  };
  const main: Line = createLine('main', {calls: new Map([['save', fail('full')]]), ports: new Map()}, text =>
    page.receive(text, [])
  );
  const page: Line = makeLine('page', {calls: new Map([['draw', fail('no brush')]]), ports: new Map()}, text =>
    main.receive(text, [])
  );
  await expect(page.call('save', [])).rejects.toThrow('full');
  await expect(main.call('draw', [])).rejects.toThrow('no brush');
});

test('who sends bytes that are lost on the way hears of it', async () => {
  const answers: Answers = {calls: new Map([['save', () => 'saved']]), ports: new Map()};
  const main: Line = createLine('main', answers, (text, bytes) => page.receive(text, bytes));
  // Only messages with byte arrays arrive broken, so the first call passes and the second is
  // answered with the error.
  const page: Line = createLine('page', {calls: new Map(), ports: new Map()}, (text, bytes) =>
    main.receive(text, bytes.length ? new Error('The disk is broken') : bytes)
  );
  expect(await page.call('save', ['text'])).toBe('saved');
  await expect(page.call('save', [new Uint8Array(1)])).rejects.toThrow('The disk is broken');
});
