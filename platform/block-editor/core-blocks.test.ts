/*
 * Holds the table of core blocks against what depends on it: the opcodes the virtual machine runs,
 * the texts in two languages and the XML of the palette. A last test feeds recorded editor events
 * through `readEventRecord` into a real block container, with a bare object for the target. The
 * comparisons collect offending opcodes and expect an empty list, so a failure names the blocks at
 * fault.
 */
import {describe, expect, test} from 'vitest';
import {coreBlocks, messageKey} from './core-blocks';
import {en} from './messages/en';
import {zhCn} from './messages/zh-cn';
import {readEventRecord} from './script-edits';
import {buildToolboxXml} from './toolbox-xml';

// Taken by address: what runs the blocks stands above this folder, and yet both must know the same ones.
const load = (path: string): Promise<any> => import(/* @vite-ignore */ path);

describe('core blocks', () => {
  test('are those that the virtual machine runs', async () => {
    const {Runtime} = await load('../../vm/engine/runtime.ts');
    const runtime = new Runtime();
    const run = new Set([...Object.keys(runtime._primitives), ...Object.keys(runtime._hats)]);
    const known = new Set(coreBlocks.map(({opcode}) => opcode));
    // Custom blocks and their arguments are not rows of the table, apart from `procedures_return`.
    const isCustom = (opcode: string): boolean => /^(procedures|argument)_/.test(opcode);
    expect([...run].filter(opcode => !known.has(opcode) && !isCustom(opcode))).toEqual([]);
    // The others are menus, branches of "switch" and the values of variables, which are read in place.
    expect(
      coreBlocks
        .filter(({opcode, shape}) => shape !== 'menu' && !run.has(opcode))
        .map(({opcode}) => opcode)
        .toSorted()
    ).toEqual([]);
  });

  test.each([
    ['English', en],
    ['Chinese', zhCn]
  ] as const)('have a text with all their parts in %s', (_, texts: Record<string, string>) => {
    const wrong = coreBlocks.filter(({opcode, shape, parts}) => {
      // Menus show only their field, and variable blocks the name of the variable, so neither
      // needs a text.
      if (shape === 'menu' || /^data_(variable|listcontents)$/.test(opcode)) return false;
      const text = texts[messageKey(opcode)] ?? '';
      // Placeholders must match the parts exactly: two parts need "%1" and "%2" and must not have
      // "%3".
      return !text || parts.some((_part, i) => !text.includes(`%${i + 1}`)) || text.includes(`%${parts.length + 1}`);
    });
    expect(wrong.map(({opcode}) => opcode)).toEqual([]);
    const choices = coreBlocks.flatMap(({parts}) =>
      parts.flatMap(part => (part.kind === 'field' ? (part.choices?.map(([key]) => key) ?? []) : []))
    );
    // Only keys with a capital prefix and an underscore are messages. The beats "1" to "4" show
    // themselves.
    expect(choices.filter(key => /^[A-Z]+_/.test(key) && !texts[key])).toEqual([]);
  });

  test('stand in the palette by target and by what plain Scratch knows', () => {
    // Matches blocks but not shadows, and relies on `type` being the first attribute.
    const opcodes = (xml: string): string[] => [...xml.matchAll(/<block type="(\w+)"/g)].map(([, opcode]) => opcode);
    const all = opcodes(buildToolboxXml({targetId: 'cat & dog'}));
    const plain = opcodes(buildToolboxXml({vanilla: true}));
    const stage = buildToolboxXml({isStage: true});
    expect(all).toEqual(expect.arrayContaining(['motion_movesteps', 'control_while', 'operator_trim']));
    expect(plain.filter(opcode => /control_while|operator_trim|assets_|control_switch/.test(opcode))).toEqual([]);
    expect(opcodes(stage).filter(opcode => /^motion_|looks_say|thissprite/.test(opcode))).toEqual([]);
    expect(stage).toContain('MOTION_STAGE_SELECTED');
    expect(stage).not.toContain('_myself_');
    // The target's id goes into an attribute, so its "&" has to be escaped.
    expect(buildToolboxXml({targetId: 'cat & dog'})).toContain('type="motion_xposition" id="cat &amp; dog_xposition"');
  });
});

test('an event record changes blocks without the library', async () => {
  const {BlockContainer} = await load('../../project/block-container.ts');
  const target = {variables: {}, comments: {note: {id: 'note', x: 0, y: 0}}};
  const blocks = new BlockContainer({emitProjectChanged() {}, getEditingTarget: () => target, quietGlow() {}});
  // "b" starts below "a". Its move names no new parent, so it must end as a script of its own at
  // 30, -40.
  const events: Array<Parameters<typeof readEventRecord>[0]> = [
    {
      type: 'create',
      blockId: 'a',
      ids: ['a'],
      xml: '<block type="looks_show" id="a" x="1" y="2"><next><block type="looks_hide" id="b"/></next></block>'
    },
    {type: 'move', blockId: 'b', oldParentId: 'a', newCoordinate: '30, -40'},
    {type: 'comment_move', commentId: 'note', newCoordinate_: '5, 6'}
  ];
  for (const event of events) blocks.blocklyListen(readEventRecord(event));
  expect(blocks.getScripts()).toEqual(['a', 'b']);
  expect(blocks.getBlock('b')).toMatchObject({x: 30, y: -40, parent: null});
  expect(target.comments.note).toMatchObject({x: 5, y: 6});
});
