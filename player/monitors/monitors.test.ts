/*
 * Checks what the variable and list monitors are built from: writing values out, editing lists,
 * choosing modes and labels, reading list files and moving monitors apart. Most cases call one
 * function and compare its result with a table. The list editor works on a small project's runtime
 * whose setter writes straight into the stage's variables.
 */
import {describe, expect, it} from 'vitest';
import {defaultBlockColours} from '../../common/block-colours';
import {createSmallProject} from '../../vm/engine/small-project';
import type {VM} from '../../vm/virtual-machine';
import {readCsv} from './csv';
import {categoryColor, opcodeLabels} from './labels';
import {readListItems} from './list-files';
import {ListEditor} from './list-editor';
import {makeRoom, rectAt} from './monitor-places';
import {availableMonitorModes, displayValue, stringifyMonitorValue} from './monitor-value';

describe('values', () => {
  // Numbers stay numbers and lose their tiny errors, while the text '3.0' keeps its zero. The last
  // text has 5000 characters, of which 1000 are shown.
  it.each<[unknown, unknown]>([
    [0.1 + 0.2, 0.3],
    [1 / 3, 0.333333],
    [1e21, 1e21],
    ['3.0', '3.0'],
    [true, 'true'],
    [null, 'null'],
    [{a: 1}, '{"a":1}'],
    ['long '.repeat(1000), 'long '.repeat(200)]
  ])('%s shows as %s', (value, shown) => expect(displayValue(value)).toBe(shown));

  it('are written out once, also when they hold themselves', () => {
    const inner = {b: 2};
    // The second `inner` is shortened although it makes no circle: an object is written out just
    // the first time.
    const list: unknown[] = [inner, inner];
    list.push(list);
    expect(stringifyMonitorValue(list)).toBe('[{"b":2},"{...}","[...]"]');
  });

  it('are shown also when they have no JSON', () => {
    // JSON.stringify throws for a BigInt and for this toJSON. A failing item shortens the whole
    // list around it to '[...]'.
    const refusing = {
      toJSON() {
        throw new Error('no');
      }
    };
    expect([{n: 5n}, refusing, [refusing]].map(stringifyMonitorValue)).toEqual(['{"n":"5"}', '{...}', '[...]']);
  });
});

it('an item of a list that was only pressed keeps what scripts write into it', () => {
  const {runtime, targets} = createSmallProject([{name: 'Stage', variables: {l: ['a', 'b']}}]);
  const {variables} = targets[0];
  const vm = {
    runtime,
    setVariableValue: (_: string, id: string, value: unknown) => (variables[id].value = value)
  } as unknown as VM;
  const editor = new ListEditor(vm, null, 'l', () => {});
  editor.activate(0);
  // The script writes after the item was activated, so moving on must not bring 'a' back. Without
  // `input`, there is nothing of the user's to store.
  variables.l.value = ['new', 'b'];
  editor.press({key: 'ArrowDown', shiftKey: false, isComposing: false, preventDefault() {}});
  variables.l.value = ['new', 'newer'];
  editor.leave();
  expect(variables.l.value).toEqual(['new', 'newer']);
  editor.activate(1);
  editor.input('typed');
  editor.leave();
  expect(variables.l.value).toEqual(['new', 'typed']);
});

it('modes and labels follow the opcode', () => {
  expect(['data_variable', 'data_listcontents', 'motion_xposition'].map(availableMonitorModes)).toEqual([
    ['default', 'large', 'slider'],
    ['list'],
    ['default', 'large']
  ]);
  expect(opcodeLabels.getLabel('looks_costumenumbername', {NUMBER_NAME: 'number'})).toEqual({
    category: 'looks',
    label: 'costume number'
  });
  expect(opcodeLabels.getLabel('sensing_current', {CURRENTMENU: 'DAYOFWEEK'}).label).toBe('day of week');
  expect(opcodeLabels.getLabel('sensing_current', {CURRENTMENU: 'x'}).label).toBe('');
  expect(opcodeLabels.getLabel('music_tempo')).toEqual({category: 'extension', label: 'music_tempo'});
  expect(categoryColor(defaultBlockColours, 'sound')).toEqual({background: '#CF63CF', text: '#FFFFFF'});
});

// A line break at the end adds no row, but an empty line in between is a row with one empty cell.
it.each<[string, string[][]]>([
  [
    'a,b\r\nc,d',
    [
      ['a', 'b'],
      ['c', 'd']
    ]
  ],
  ['"a, ""b""\nc",d\n', [['a, "b"\nc', 'd']]],
  [
    'a,\n,b',
    [
      ['a', ''],
      ['', 'b']
    ]
  ],
  ['a,', [['a', '']]],
  ['a\n\nb', [['a'], [''], ['b']]],
  ['"open', [['open']]],
  ['', []]
])('the table %j is read', (text, rows) => expect([...readCsv(text)]).toEqual(rows));

// The first case holds a correctly encoded U+FFFD, which is no sign of a wrong encoding. In GBK a
// second byte may be an ASCII letter: 0xe9 0x46 is one character, and so 0xfc 0x67 in 'Züge' could
// be one too.
it.each([
  ['UTF-8', 'zh-cn', [0x4d, 0xc3, 0xbc, 0x0a, 0xef, 0xbf, 0xbd], ['Mü', '\ufffd']],
  ['UTF-16', 'en', [0xff, 0xfe, 0x4d, 0, 0xfc, 0, 0x0a, 0, 0x0f, 0x5c], ['Mü', '小']],
  ['UTF-16, larger bytes first', 'en', [0xfe, 0xff, 0, 0x4d, 0, 0x0a, 0x5c, 0x0f], ['M', '小']],
  ['the former encoding of Windows', 'en', [0x4d, 0xfc, 0x0a, 0xa9], ['Mü', '©']],
  ['that of Windows in China', 'zh-cn', [0xd0, 0xa1, 0xc4, 0xf1, 0x0a, 0x31], ['小鸟', '1']],
  ['that of other countries, in China', 'zh-cn', [0x4d, 0xfc, 0x0a, 0xa9], ['Mü', '©']],
  ['that of other countries, in words', 'zh-cn', [0x5a, 0xfc, 0x67, 0x65, 0x0a, 0xe9, 0x74, 0xe9], ['Züge', 'été']],
  ['that of China, with rare characters', 'zh-cn', [0xd6, 0xec, 0xe9, 0x46, 0xbb, 0xf9, 0xdb, 0x6b], ['朱镕基踜']]
])('lists are read from %s', async (_name, locale, bytes, items) =>
  expect(await readListItems(new Blob([Uint8Array.from(bytes)]), locale, () => null)).toEqual(items)
);

// A comma may separate columns, decimals or thousands. '2,873' stays as it is beside '134', but
// becomes '2.873' beside '1,5', which can only be a decimal. The column may be typed as a
// full-width digit.
it.each([
  ['a.csv', 'Ann;22,32\nBen;-4\n\n', 2, ['22.32', '-4']],
  ['a.CSV', '"Ann; ""A""";22,32', 1, ['Ann; "A"']],
  ['a.tsv', 'Ann, Ben\t"1,5"\nCid, Dora\tx,y', 2, ['1.5', 'x,y']],
  ['a.tsv', 'Rome\t2,873\nBern\t134', 2, ['2,873', '134']],
  ['a.tsv', 'Ann\t2,873\nBen\t1,5', 2, ['2.873', '1.5']],
  ['a.csv', 'a;b,22\nc,32', 2, ['22', '32']],
  ['a.txt', 'Ann;22,32', '２', ['32']]
])('of %s with %j column %i is %j', async (name, text, column, items) =>
  expect(await readListItems(new File([text], name), 'en', () => String(column))).toEqual(items)
);

it('monitors make room for one that grows, each below the other, but do not leave the stage', () => {
  const row = (y: number, height = 22, x = 5) => rectAt({x, y}, 80, height);
  const places = (others: object, grown = row(5, 41)) =>
    Object.fromEntries([...makeRoom({grown, ...others}, 'grown', row(5))].map(([id, {y}]) => [id, y]));
  // The grown monitor now ends at 5 + 41 = 46. The gap of 5 is kept, so `b` goes to 51, ends at
  // 73, and pushes `c` to 78. Monitors that stay put are missing from the result, as is one that
  // overlapped before the growth.
  expect(places({b: row(32), c: row(59), beside: row(32, 22, 200), far: row(200)})).toEqual({b: 51, c: 78});
  expect(places({b: row(32), c: row(59)}, row(5, 65))).toEqual({b: 75, c: 102});
  expect(places({touched: row(20)})).toEqual({});
  expect(places({b: row(32)}, row(5, 300))).toEqual({});
});
