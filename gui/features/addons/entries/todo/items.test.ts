/*
 * Checks that entries without a text are dropped, a missing isDone means open, and an unreadable
 * or foreign comment gives null.
 */
import {expect, it} from 'vitest';
import {readItems} from './items';

it.each([
  ['TODO_LIST:[{"text":"a","isDone":true},{"text":"b"},7,{"text":7}]', 'a✓ b'],
  ['TODO_LIST:[]', ''],
  ['TODO_LIST:{"text":"a"}', null],
  ['TODO_LIST:[{"text":', null],
  ['to do: [] ', null]
])('reads %s', (text, items) => {
  expect(
    readItems(text)
      ?.map(({text: one, isDone}) => one + (isDone ? '✓' : ''))
      .join(' ') ?? null
  ).toBe(items);
});
