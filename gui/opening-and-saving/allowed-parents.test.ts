/*
 * Checks which origins may hand a project to the page, including look-alike host names and a port
 * outside the list.
 */
import {expect, it, vi} from 'vitest';
import {isAllowedParentOrigin} from './allowed-parents';

it.each([
  ['https://editor.test', true],
  ['http://localhost:3000', true],
  ['https://127.0.0.1', true],
  ['http://localhost:5000', false],
  ['https://localhost.evil.test', false],
  ['https://editor.test.evil.test', false],
  ['null', false],
  ['nonsense', false]
])('a project from %s is taken: %s', (origin, isTaken) => {
  // With https here, the origin "null" is refused.
  vi.stubGlobal('location', {origin: 'https://editor.test', protocol: 'https:'});
  expect(isAllowedParentOrigin(origin)).toBe(isTaken);
});
