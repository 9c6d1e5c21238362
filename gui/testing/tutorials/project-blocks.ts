/*
 * Turns the scripts of a tutorial into the flat table of blocks that a project file holds, as they
 * stand at one step. `chain` walks a stack and `put` writes one block; they call each other for
 * what is nested, and share the table and the counter.
 */
import type {StepBlock} from './scripts';

type Blocks = Record<string, any>;

/** With those inside others. */
const countOf = (script: readonly StepBlock[]): number =>
  script.reduce(
    (count, {inputs}) =>
      count + 1 + countOf(Object.values(inputs ?? {}).flatMap(input => (Array.isArray(input) ? input : []))),
    0
  );

/** The scripts as project files hold them, without the blocks of later steps. Ids of those of the step have "new". */
export function projectBlocks(
  scripts: readonly StepBlock[][],
  step: number,
  variables: Record<string, string>
): Blocks {
  const blocks: Blocks = {};
  let count = 0;

  const put = (block: StepBlock, parent: string | null): string => {
    // Menus use the same counter, so ids stay unique within a result: `new0`, `new1`, `menu2`.
    const id = `${block.since === step ? 'new' : 'old'}${count++}`;
    const fields = Object.entries(block.fields ?? {}).map(([name, value]) => [
      name,
      name === 'VARIABLE' ? [value, variables[value]] : [value, null]
    ]);
    blocks[id] = {
      opcode: block.opcode,
      parent,
      next: null,
      inputs: {},
      fields: Object.fromEntries(fields),
      shadow: false,
      topLevel: parent === null,
      ...(parent === null && {x: 40, y: 60})
    };
    for (const [name, value] of Object.entries(block.inputs ?? {})) {
      // Arrays, numbers and texts are handled before the menus and single blocks, because `in`
      // throws on a plain number or string.
      if (Array.isArray(value)) {
        // A stack with nothing in it at this step gives null, and the input is left out.
        const first = chain(value, id);
        if (first) blocks[id].inputs[name] = [2, first];
      } else if (typeof value === 'number') blocks[id].inputs[name] = [1, [4, String(value)]];
      else if (typeof value === 'string') blocks[id].inputs[name] = [1, [10, value]];
      else if ('opcode' in value) blocks[id].inputs[name] = [3, put(value, id), [10, '']];
      else {
        const menuId = `menu${count++}`;
        blocks[menuId] = {
          opcode: value.menu,
          parent: id,
          next: null,
          inputs: {},
          shadow: true,
          topLevel: false,
          fields: {[value.field]: [value.value, null]}
        };
        blocks[id].inputs[name] = [1, menuId];
      }
    }
    return id;
  };
  const chain = (script: readonly StepBlock[], parent: string | null): string | null => {
    let last = parent;
    let first: string | null = null;
    for (const block of script.filter(({since}) => since <= step)) {
      const id = put(block, last);
      // Only blocks after the first are linked here. Before that, `last` is the enclosing block,
      // whose `next` must not point into its own inside.
      if (first) blocks[last!].next = id;
      first ??= id;
      last = id;
    }
    return first;
  };
  let y = 60;
  for (const script of scripts) {
    const first = chain(script, null);
    if (!first) continue;
    blocks[first].y = y;
    // Blocks of later steps count too, so a script does not push down those below it as it grows.
    // Three scripts of two blocks each stand at 60, 250 and 440.
    y += 70 + 60 * countOf(script);
  }
  return blocks;
}
