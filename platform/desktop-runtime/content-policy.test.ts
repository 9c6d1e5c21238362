/*
 * Pins where a source goes: into the directive itself, else into a new one copied from
 * default-src, else nowhere; 'none' gives way, and comma-separated policies count singly.
 */
import {expect, test} from 'vitest';
import {allowSource} from './content-policy';

test.each([
  ["default-src 'none'; img-src data:", "default-src 'none'; img-src data:; connect-src https://a"],
  ["default-src 'self'; connect-src 'none';", "default-src 'self'; connect-src https://a"],
  ["Connect-Src b, default-src 'self'", "Connect-Src b https://a, default-src 'self'; connect-src 'self' https://a"],
  ["script-src 'self'", "script-src 'self'"]
])('%s', (before, after) => expect(allowSource(before, 'connect-src', 'https://a')).toBe(after));
