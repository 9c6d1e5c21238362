/*
 * Checks that reusing kept texts never shows in the result. A project is changed at random behind
 * the writer's back, and after every change the text must equal a plain JSON.stringify of the
 * serialized project. A second test covers a save that fails.
 */
import {expect, it, vi} from 'vitest';
import {vmLog} from '../../common/logger';
import {makeArchive, openArchive} from '../soak';
import {Random} from '../test-project';
import {prepareProjectText, serialize, writeProjectText} from './write-project';

/** A value of the project that anybody could change, however deep it lies. */
function changeAnything(record: any, random: Random): void {
  // Strings that link blocks, and opcodes, stay as they are, while other values change in place
  // without any event.
  const keys = Object.keys(record).filter(key => !['id', 'runtime', 'tagName', 'children'].includes(key));
  if (!keys.length) return;
  const key = random.pick(keys);
  const value = record[key];
  if (typeof value === 'object' && value !== null) changeAnything(value, random);
  else if (typeof value === 'number') record[key] = value + 1;
  else if (typeof value === 'boolean') record[key] = !value;
  else if (typeof value === 'string' && !/^(parent|next|block|shadow|opcode)$/.test(key)) record[key] = `${value}!`;
}

it('a text that takes over what was written before says the same as one that is new', async () => {
  vi.spyOn(vmLog, 'warn').mockImplementation(() => {});
  for (let seed = 0; seed < 20; seed++) {
    const opened = await openArchive(await makeArchive(seed, false));
    const runtime = opened.asInterface();
    const random = new Random(seed);
    const [list] = opened.targets
      .flatMap(({variables}) => Object.values(variables))
      .filter(({type}) => type === 'list');
    // 2000 items exceed the 1000 from which writeList keeps a text.
    if (list) list.value = Array.from({length: 2000}, (_, i) => (i % 3 ? i : `item ${i}`));
    for (let i = 0; i < 60; i++) {
      const {blocks, comments, variables} = random.pick(opened.targets);
      changeAnything(random.pick([blocks._blocks, blocks._blocks, comments, variables]), random);
      const ids = Object.keys(blocks._blocks);
      if (ids.length && i % 10 === 0) blocks.deleteBlock(random.pick(ids));
      // Every seventh round appends, the others replace an item. Every fifth puts in an array,
      // which keeps the list from being savable as it is.
      if (list) list.value[i % 7 ? i : list.value.length] = i % 5 ? `${seed} ${i}` : [i];
      // Gives a new array without those records, so that the list can be kept again and is
      // compared by its items.
      if (list && i % 4 === 0) list.value = list.value.filter((item: unknown) => !Array.isArray(item));
      // Only some rounds prepare ahead, so that the writer meets both fresh and outdated texts.
      if (i % 3 === 0) await prepareProjectText(runtime);
      expect(writeProjectText(runtime)).toBe(JSON.stringify(serialize(runtime)));
    }
    const {id} = opened.targets.at(-1)!;
    expect(writeProjectText(runtime, id)).toBe(JSON.stringify(serialize(runtime, id)));
    expect(writeProjectText(runtime, null, {wholeBlocks: true})).toBe(
      JSON.stringify(serialize(runtime, null, {wholeBlocks: true}))
    );
  }
});

it('scripts that cannot be written do not become those of the save before', async () => {
  const opened = await openArchive(await makeArchive(1, false));
  const runtime = opened.asInterface();
  writeProjectText(runtime);
  const [block] = opened.targets.flatMap(({blocks}) => Object.values(blocks._blocks));
  block.mutation = {tagName: 'mutation', children: [], count: 1n};
  // Asked twice on purpose: the first failure has already noted the new values, so the second walk
  // would find no change and return the old text if the kept scripts had not been dropped.
  expect(() => writeProjectText(runtime)).toThrow('BigInt');
  expect(() => writeProjectText(runtime)).toThrow('BigInt');
});
