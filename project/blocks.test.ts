import {beforeEach, describe, expect, it, vi} from 'vitest';
import {vmLog} from '../common/logger';
import {BlockContainer} from './block-container';
import {BlockFrame} from './block-frame';
import {eventToBlocks, xmlToMutation} from './block-xml';
import {Comment} from './comment';
import {assignFreshBlockIds} from './fresh-block-ids';
import type {BlockRecord} from './records';

/**
 * Counts reports of a changed project. It is cleared before each test, so the counts below start
 * at 0.
 */
const changed = vi.fn();
/** What blocks ask of a runtime when they are edited. */
const runtime: any = {
  emitProjectChanged: changed,
  // Without a stage or an editing target, lookups stay in the container under test. The custom
  // block test replaces this member to add a stage.
  getTargetForStage: () => undefined,
  getEditingTarget: () => null,
  getAddonBlock: () => null,
  quietGlow: vi.fn(),
  toggleScript: vi.fn(),
  emitBlockDragUpdate: vi.fn(),
  emitBlockEndDrag: vi.fn(),
  requestUpdateMonitor: vi.fn()
};
/**
 * A lone block that is not top level; a test names only the members that matter to it.
 */
const block = (id: string, more: Partial<BlockRecord> = {}): BlockRecord => ({
  id,
  opcode: 'looks_say',
  next: null,
  parent: null,
  inputs: {},
  fields: {},
  shadow: false,
  topLevel: false,
  ...more
});
const input = (name: string, held: string | null, shadow: string | null = null): BlockRecord['inputs'] => ({
  [name]: {name, block: held, shadow}
});

let blocks: BlockContainer;
// The container is new each time, but of the runtime's mocks just changed is cleared. The drop
// test can read call 0 of emitBlockEndDrag because no other test causes one. The logger is
// silenced since damaged blocks make it speak.
beforeEach(() => {
  blocks = new BlockContainer(runtime);
  changed.mockClear();
  vi.spyOn(vmLog, 'warn').mockImplementation(() => {});
  vi.spyOn(vmLog, 'error').mockImplementation(() => {});
});

/**
 * One script with each kind of link: block a has a comment, an input where v covers the shadow s,
 * and a successor f that holds h in a branch. The text mixes a named and a numeric entity, so 'a
 * &lt; &#98;' must be read as 'a < b'.
 */
const xml = `<block type="looks_say" id="a" x="10" y="-5.5"><comment id="c" w="1" h="1">x</comment>
  <value name="MESSAGE"><shadow type="text" id="s"><field name="TEXT">a &lt; &#98;</field></shadow>
    <block type="data_variable" id="v"><field name="VARIABLE" id="id" variabletype="">score</field></block></value>
  <next><block type="control_forever" id="f"><statement name="SUBSTACK"><block type="looks_hide" id="h"/></statement></block></next></block>`;

describe('edits of the workspace', () => {
  it('create, move and delete blocks', () => {
    blocks.blocklyListen({type: 'create', blockId: 'a', xml});
    expect(blocks.getScripts()).toEqual(['a']);
    expect(blocks.getBlock('a')).toMatchObject({
      x: 10,
      y: -5.5,
      next: 'f',
      comment: 'c',
      inputs: {MESSAGE: {block: 'v', shadow: 's'}}
    });
    expect(blocks.getBlock('s')!.fields.TEXT.value).toBe('a < b');
    // From f down to the first block of its branch, and from h up through f to the top of the
    // script.
    expect([blocks.getBranch('f'), blocks.getTopLevelScript('h')]).toEqual(['h', 'a']);

    blocks.blocklyListen({
      type: 'move',
      blockId: 'v',
      oldParentId: 'a',
      oldInputName: 'MESSAGE',
      newCoordinate: {x: 1, y: 2}
    });
    // Pulling v out makes it a second script and uncovers the shadow: the input keeps 's' and its
    // block becomes null.
    expect([blocks.getScripts(), blocks.getBlock('a')!.inputs.MESSAGE]).toEqual([
      ['a', 'v'],
      {name: 'MESSAGE', block: null, shadow: 's'}
    ]);
    expect(blocks.toXML()).toContain('<value name="MESSAGE"><shadow');
    blocks.blocklyListen({type: 'move', blockId: 'v', newParentId: 'a', newInputName: 'MESSAGE'});
    expect(blocks.getBlock('a')!.inputs.MESSAGE).toEqual({name: 'MESSAGE', block: 'v', shadow: 's'});

    // Cleared so that the count covers just the next two edits, neither of which may report
    // anything: a field that does not exist and the deletion of a shadow.
    changed.mockClear();
    blocks.blocklyListen({type: 'change', blockId: 'a', element: 'field', name: 'NO_SUCH', newValue: 1});
    blocks.blocklyListen({type: 'delete', blockId: 's'});
    expect([changed.mock.calls.length, blocks.getBlock('s')?.id]).toEqual([0, 's']);
    blocks.blocklyListen({type: 'delete', blockId: 'a'});
    // Deleting the top block takes its inputs, its successor and the branch along, so none of the
    // five blocks is left.
    expect([Object.keys(blocks._blocks), blocks.getScripts()]).toEqual([[], []]);
  });

  it('report blocks that are dropped outside', () => {
    blocks.blocklyListen({type: 'endDrag', blockId: 'a', isOutside: true, xml, frame: {id: 'fr'}, frameId: 'fr'});
    // The frame makes the payload an object instead of a bare array. The order is that of reading:
    // a block, its shadow, the block over it, then the successor with its branch.
    expect(runtime.emitBlockEndDrag.mock.calls[0][0]).toMatchObject({
      blocks: [{id: 'a'}, {id: 's'}, {id: 'v'}, {id: 'f'}, {id: 'h'}],
      frames: [{id: 'fr'}]
    });
    expect(runtime.emitBlockEndDrag.mock.calls[0][1]).toBe('fr');
  });

  it('leave no trace of a mutation that was taken back', () => {
    blocks.createBlock(block('a'));
    // The first value stores a mutation and the second, with no attributes or children, removes
    // it. The block must then equal a fresh one.
    for (const newValue of ['<mutation itemcount="3"/>', '<mutation/>'])
      blocks.blocklyListen({type: 'change', blockId: 'a', element: 'mutation', newValue});
    expect(blocks.getBlock('a')).toEqual(block('a'));
  });

  it('never make a script of a shadow, nor replace a block', () => {
    blocks.createBlock(block('s', {shadow: true, topLevel: true}));
    blocks.createBlock(block('s', {opcode: 'other'}));
    // The second block with id 's' is ignored, so the old opcode stays and the count of changes is
    // 1, not 2.
    expect([blocks.getScripts(), blocks.getBlock('s')!.opcode, changed.mock.calls.length]).toEqual([
      [],
      'looks_say',
      1
    ]);
    // A container made with true as its second argument does not report new blocks, so the count
    // stays at 1.
    const palette = new BlockContainer(runtime, true);
    palette.createBlock(block('p'));
    expect(changed.mock.calls.length).toBe(1);
  });
});

describe('damaged blocks', () => {
  it('that go round in circles end everywhere', () => {
    // Each block is both the successor and the parent of the other, so a walk up or down would not
    // end by itself. The XML must hold each of them once, which makes two opening tags.
    blocks.createBlocks([block('a', {next: 'b', parent: 'b', topLevel: true}), block('b', {next: 'a', parent: 'a'})]);
    expect(blocks.getTopLevelScript('a')).toBeTruthy();
    expect(blocks.toXML().match(/<block/g)).toHaveLength(2);
    blocks.deleteBlock('a');
    expect(Object.keys(blocks._blocks)).toEqual([]);
  });

  it('with names of inherited members are ordinary blocks', () => {
    expect(blocks.getBlock('constructor')).toBeNull();
    // On an ordinary object this key would reach the prototype instead of storing an entry.
    blocks.createBlock(block('__proto__', {topLevel: true}));
    expect(blocks.getBlock('__proto__')!.opcode).toBe('looks_say');
  });
});

describe('block XML', () => {
  it('reads back as it was written', () => {
    const records = eventToBlocks({xml});
    // toXML is called without comments below, so the link could not come back and would spoil the
    // comparison.
    delete records[0].comment;
    records[0].mutation = {
      tagName: 'mutation',
      children: [{tagName: 'arg', children: [], name: '"<&\''}],
      proccode: 'a "b" %s',
      blockInfo: {text: '<x>'}
    };
    blocks.createBlocks(records);
    const written = blocks.toXML();
    expect(eventToBlocks({xml: written})).toEqual(records);
    // The line with nothing but spaces is where the boolean-toggle attribute would stand.
    expect(written).toMatch(/^<block\n {16}id="a"\n {16}type="looks_say"\n {16}x="10" y="-5.5"\n {16}\n {12}>/);
  });

  it('escapes what a file says and leaves out names that are none', () => {
    // Markup is put in each place a file can fill: the id, a coordinate, a tag name and an
    // attribute name. The coordinate is not a number and so becomes 0, while the two names are
    // dropped.
    blocks.createBlock(
      block('"><script>', {
        topLevel: true,
        x: '1"><b' as never,
        mutation: {tagName: 'mutation', children: [{tagName: 'a><b', children: []}], 'x onload=': '1'}
      })
    );
    expect(blocks.toXML()).not.toMatch(/<script|<b>|<b |onload/);
    expect(blocks.toXML()).toContain('x="0"');
  });

  it('goes no deeper than a hundred mutations and reads extension data', () => {
    let mutation: any = {tagName: 'deepest', children: []};
    // A hundred wrappers push the innermost record to level 101, one past the limit.
    for (let i = 0; i < 100; i++) mutation = {tagName: 'm', children: [mutation]};
    expect(blocks.mutationToXML(mutation)).not.toContain('deepest');
    // The lower-case attribute comes back as blockInfo with its JSON parsed, xmlns is gone, and n
    // stays the text '2'.
    expect(xmlToMutation('<mutation xmlns="x" blockinfo="{&quot;a&quot;:1}" n="2"/>')).toEqual({
      tagName: 'mutation',
      children: [],
      blockInfo: {a: 1},
      n: '2'
    });
  });

  it('joins two scripts with one comma', () => {
    blocks.createBlocks([block('a', {topLevel: true}), block('b', {topLevel: true})]);
    // Nothing in these blocks contains a comma, so two parts mean exactly one separator.
    expect(blocks.toXML().split(',')).toHaveLength(2);
  });
});

it('finds own custom blocks before global ones', () => {
  // A definition block and the prototype in its input. The prototype's mutation carries what
  // lookups need, with the argument lists as JSON text.
  const definition = (id: string, global: boolean): BlockRecord[] => [
    block(id, {opcode: 'procedures_definition', topLevel: true, inputs: input('custom_block', `${id}p`)}),
    block(`${id}p`, {
      opcode: 'procedures_prototype',
      parent: id,
      mutation: {
        tagName: 'mutation',
        children: [],
        proccode: 'x %s',
        global,
        argumentnames: '["n"]',
        argumentids: '["i"]',
        argumentdefaults: '[""]',
        warp: 'true'
      }
    })
  ];
  const stage = new BlockContainer(runtime);
  stage.createBlocks(definition('s', true));
  // This container is still empty, so the first lookups must find the stage's global definition
  // and name the stage's container as its place.
  const withStage = new BlockContainer({...runtime, getTargetForStage: () => ({blocks: stage})});
  expect(withStage.getProcedureDefinitionResolved('x %s')).toEqual({definition: 's', blocks: stage});
  expect(withStage.getProcedureParamNamesIdsAndDefaultsResolved('x %s')).toEqual([['n'], ['i'], ['']]);
  withStage.createBlocks(definition('own', false));
  // The same code now resolves to the container's own definition, although the earlier lookup had
  // answered with the stage's.
  expect(withStage.getProcedureDefinitionResolved('x %s')).toEqual({definition: 'own', blocks: withStage});
  expect(withStage.getProcedureWarp('own')).toBe(true);
});

it('gives copied blocks new ids and keeps their links', () => {
  const records = [
    block('a', {next: 'b', inputs: input('X', 'c', 'd')}),
    block('b', {parent: 'a', obscuredHeadShadows: ['d', null]}),
    block('c', {parent: 'a'}),
    block('d', {parent: 'outside'})
  ];
  // The records are renamed in place, so these references show the new ids afterwards.
  const [a, b, c, d] = records;
  assignFreshBlockIds(records);
  expect(a).toMatchObject({next: b.id, inputs: {X: {block: c.id, shadow: d.id}}});
  // Links inside the copied set follow the new ids, and a null entry stays null. The parent
  // 'outside' was not copied, so that link becomes null. New ids have 20 characters.
  expect([b.obscuredHeadShadows, d.parent, records.some(({id}) => id.length !== 20)]).toEqual([
    [d.id, null],
    null,
    false
  ]);
});

it('writes comments and frames for the block editor', () => {
  // The width of 5 is raised to 20 while 300 stays, and a missing coordinate is written as the
  // word null.
  expect(new Comment('c', '"a" & b', 1, null, 5, 300).toXML()).toBe(
    '<comment id="c" x="1" y="null" w="20" h="300" pinned="false" minimized="false">&quot;a&quot; &amp; b</comment>'
  );
  // Both sizes lie below the minimum and are raised. The frame is folded, so its members are
  // listed.
  expect(new BlockFrame('f', '<t>', 0, 0, 40, 10, true, ['a', 'b']).toXML()).toBe(
    '<frame id="f" x="0" y="0" w="100" h="54" collapsed="true" blocks="a,b">&lt;t&gt;</frame>'
  );
});
