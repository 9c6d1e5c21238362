/*
 * Goes through the blocks of all targets once and gathers the message names in use and, for inputs
 * that slotOf does not know, the box or menu that stands there most often. surveyProject hands
 * such inputs to seen, which has toSlot reduce their parts to slots and counts these by opcode,
 * input and kind. toTable then picks the winners and sorts by name, so that the same blocks in
 * another order give the same table.
 */
import type {BlockEntry, Primitive, ProjectEntry, TargetEntry} from '../../serialization/sb3/format';
import type {Slot, SlotTable} from '../project-rest';
import {MESSAGE, slotOf} from '../slots';
import {blockAt} from './block-shapes';

export interface Survey {
  /** What usually stands in the slots of blocks that the editor does not know. */
  slots: SlotTable;
  /** Messages that scripts send or wait for. */
  messages: ReadonlySet<string>;
}

/** How often each thing was seen. */
class Tally {
  private readonly counts = new Map<string, number>();
  add(key: string): void {
    this.counts.set(key, (this.counts.get(key) ?? 0) + 1);
  }
  /** Of equally frequent things the first by its text, so that the order of blocks does not matter. */
  winner(): string | undefined {
    let best: string | undefined;
    for (const [key, count] of this.counts) {
      // The first key gets a lead of 1 and is taken outright. With b: 2, c: 1, a: 2 the best goes
      // from b to a: c has a lead of -1, and a ties but comes first by its text.
      const lead = best === undefined ? 1 : count - this.counts.get(best)!;
      if (lead > 0 || (lead === 0 && key < best!)) best = key;
    }
    return best;
  }
}

interface Seen {
  kinds: Tally;
  /** By the kind: values under reporters, and choices that are seen. */
  hidden: Map<string, Tally>;
  shown: Map<string, Tally>;
}

/** Looks at all blocks once, for what belongs to the whole project. */
export function surveyProject({targets}: ProjectEntry): Survey {
  const slots = new Map<string, Map<string, Seen>>();
  const messages = new Set<string>();
  const note = (value: unknown): void => {
    if (Array.isArray(value) && value[0] === MESSAGE) messages.add(String(value[1]));
  };
  for (const {blocks} of targets) {
    for (const id in blocks) {
      const block = blocks[id];
      // Variables and lists that lie loose among the blocks are arrays, with neither fields nor
      // inputs.
      if (Array.isArray(block) || !block) continue;
      const message = block.fields?.BROADCAST_OPTION?.[0];
      if (typeof message === 'string') messages.add(message);
      for (const name in block.inputs) {
        const input = block.inputs[name];
        if (!Array.isArray(input)) continue;
        // The first part is what shows. Under a reporter it is the id of a block, so a message
        // that the reporter covers does not count.
        note(input[1] ?? input[2]);
        if (isForeign(block, name)) seen(slots, block.opcode, name, input, blocks);
      }
    }
  }
  return {slots: toTable(slots), messages};
}

const isForeign = ({opcode}: BlockEntry, input: string): boolean =>
  !opcode.startsWith('procedures_') && !input.startsWith('SUBSTACK') && slotOf(opcode, input) === undefined;

function seen(
  slots: Map<string, Map<string, Seen>>,
  opcode: string,
  name: string,
  [, active, under]: readonly unknown[],
  blocks: TargetEntry['blocks']
): void {
  const inputs = slots.get(opcode) ?? new Map<string, Seen>();
  slots.set(opcode, inputs);
  const slot = inputs.get(name) ?? {kinds: new Tally(), hidden: new Map(), shown: new Map()};
  inputs.set(name, slot);
  const add = (value: unknown, values: Map<string, Tally>): void => {
    const box = toSlot(value, name, blocks);
    if (!box) return;
    // With the value blanked, [4, "10"] and [4, "20"] count as one kind. toTable parses this key
    // back into a slot.
    const kind = JSON.stringify({...box, value: ''});
    slot.kinds.add(kind);
    const tally = values.get(kind) ?? new Tally();
    values.set(kind, tally);
    tally.add(box.value);
  };
  if (active !== null && active !== undefined) add(active, slot.shown);
  add(under, slot.hidden);
}

/** A box or the choice of a menu; null for reporters. */
function toSlot(value: unknown, input: string, blocks: TargetEntry['blocks']): Slot | null {
  if (Array.isArray(value)) {
    const [code, text] = value as Primitive;
    return typeof code === 'number' && code < MESSAGE ? {code, value: String(text ?? '')} : null;
  }
  const menu = blockAt(blocks, value);
  const [field, ...more] = Object.entries(menu?.fields ?? {});
  // A slot has room for a single field, so a menu with a second one, with inputs or with a
  // mutation cannot be told by it.
  if (!menu?.shadow || !field || more.length || Object.keys(menu.inputs ?? {}).length || menu.mutation) return null;
  return field[0] === input ? {menu: menu.opcode, field: field[0], value: String(field[1][0])} : null;
}

function toTable(slots: ReadonlyMap<string, ReadonlyMap<string, Seen>>): SlotTable {
  const sorted = <T>(map: ReadonlyMap<string, T>): Array<[string, T]> => [...map].sort(([a], [b]) => (a < b ? -1 : 1));
  return Object.fromEntries(
    sorted(slots).map(([opcode, inputs]) => [
      opcode,
      Object.fromEntries(
        sorted(inputs).map(([name, {kinds, hidden, shown}]) => {
          const kind = kinds.winner();
          if (kind === undefined) return [name, null];
          const slot: Slot = JSON.parse(kind);
          // [3, "id", [4, "10"]] with a reporter on top makes 10 the usual value. A number box
          // that was only seen uncovered, as in [1, [4, "10"]], gets an empty one, while a menu
          // falls back on its most frequent visible choice.
          const usual = hidden.get(kind)?.winner() ?? ('menu' in slot ? shown.get(kind)?.winner() : '');
          return [name, {...slot, value: usual ?? ''}];
        })
      )
    ])
  );
}
