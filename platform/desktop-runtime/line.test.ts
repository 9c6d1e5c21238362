import {expect, test} from 'vitest';
import {createLine, type Answers, type Line} from './line';

test('who sends bytes that are lost on the way hears of it', async () => {
  const answers: Answers = {calls: new Map([['save', () => 'saved']]), ports: new Map()};
  const main: Line = createLine('main', answers, (text, bytes) => page.receive(text, bytes));
  const page: Line = createLine('page', {calls: new Map(), ports: new Map()}, (text, bytes) =>
    main.receive(text, bytes.length ? new Error('The disk is broken') : bytes)
  );
  expect(await page.call('save', ['text'])).toBe('saved');
  await expect(page.call('save', [new Uint8Array(1)])).rejects.toThrow('The disk is broken');
});
