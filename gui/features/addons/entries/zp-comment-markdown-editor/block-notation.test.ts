/*
 * Checks the script reader against the real English messages, from plain stacks to custom blocks.
 * The XML is boiled down to opcodes and typed values before comparing, so the expected strings
 * stay short and don't depend on field names.
 */
import {expect, it} from 'vitest';
import {en} from '../../../../../platform/block-editor/messages/en';
import {makeScriptReader} from './block-notation';

const read = makeScriptReader(en);
/** Opcodes, and what is typed. */
const short = (xml: string): string =>
  xml
    .replace(/<shadow type="[^"]*"><field[^>]*><\/field><\/shadow>/g, '')
    .replace(/<(block|shadow) type="(\w+)"/g, '{$2')
    .replace(/<[^>]*>/g, ' ')
    .replace(/\s*>\s*/g, ' ')
    .replace(/\s+/g, ' ')
    .trim();

// Both effect rows have the same words and differ in the menu choice alone, which has to pick
// between looks and sound. The last row matches no core block and so must become a call. A null
// stands for the row that is checked by its opcodes.
it.each([
  [
    'when green flag clicked\nsay [Wave!] for (2) seconds',
    '{event_whenflagclicked {looks_sayforsecs {text Wave! {math_number 2'
  ],
  ['if <(x position) > (50)> then\nhide\nelse\nshow\nend\nstop [all v]', null],
  ['set [score v] to ((lives) + (1))', '{data_setvariableto score {operator_add {data_variable lives {math_number 1'],
  ['change [ghost v] effect by (25)', '{looks_changeeffectby GHOST {math_number 25'],
  ['change [pitch v] effect by (10)', '{sound_changeeffectby PITCH {math_number 10'],
  ['turn right (15) degrees', '{motion_turnright {math_number 15'],
  ['jump (3) times', '{procedures_call {text 3']
])('reads %j', (text, blocks) => {
  // A text without empty lines has to give exactly one script.
  const [script, ...others] = read(text);
  expect(others).toEqual([]);
  if (blocks) expect(short(script)).toBe(blocks);
  else
    expect([...script.matchAll(/block type="(\w+)"/g)].map(([, opcode]) => opcode)).toEqual([
      'control_if_else',
      'operator_gt',
      'motion_xposition',
      'looks_hide',
      'looks_show',
      'control_stop'
    ]);
});

// Callers rely on the throw to fall back to showing the text.
it('does not read what is left open', () => {
  expect(() => read('say [Hello')).toThrow();
});
