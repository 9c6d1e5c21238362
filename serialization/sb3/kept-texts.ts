import type {TakeTurns} from '../../common/turns';
import type {BlockCaches, BlockContainer} from '../../project/block-container';
import type {Variable} from '../../project/variable';
import {serializeBlocks, type BlockMap} from './block-encoding';
import type {BlockEntries} from './format';
import {savableList} from './savable';

/** The JSON texts of parts of a project that is being written, by those parts. */
export type Texts = Map<object, string>;

/** All values that a walk over something meets. The next walk tells whether one of them has changed since. */
class Trace {
  readonly #values: unknown[] = [];
  #at = 0;
  #isSame = true;

  note(value: unknown): void {
    if (this.#values[this.#at] !== value) {
      this.#isSame = false;
      this.#values[this.#at] = value;
    }
    this.#at++;
  }

  noteWhole(value: any): void {
    if (typeof value !== 'object' || value === null) {
      this.note(value);
      return;
    }
    for (const key in value) {
      this.note(key);
      this.noteWhole(value[key]);
    }
    this.note(Trace);
  }

  finish(): boolean {
    const isSame = this.#isSame && this.#at === this.#values.length;
    this.#values.length = this.#at;
    this.#at = 0;
    this.#isSame = true;
    return isSame;
  }
}

export interface WrittenScripts {
  entries: BlockEntries;
  text: string;
  extensionIds: string[];
  specialOperators: Set<string>;
}

const scripts = new WeakMap<BlockContainer, {trace: Trace; written: WrittenScripts; caches: BlockCaches}>();

/**
 * A large project has changed in few of its sprites since it was last written, and comparing takes a tenth of the time.
 * No event is asked: plugins change blocks without one.
 */
export function writeScripts(container: BlockContainer, blocks: BlockMap): WrittenScripts {
  const kept = scripts.get(container);
  const trace = kept?.trace ?? new Trace();
  noteBlocks(blocks, trace);
  if (trace.finish() && kept) {
    kept.caches = container._cache;
    return kept.written;
  }
  // Blocks that cannot be written must not pass for the old ones next time.
  scripts.delete(container);
  const specialOperators = new Set<string>();
  const [entries, extensionIds] = serializeBlocks(blocks, specialOperators);
  const written = {entries, text: JSON.stringify(entries), extensionIds, specialOperators};
  scripts.set(container, {trace, written, caches: container._cache});
  return written;
}

/** Whether it is worth it to write them ahead. What plugins have changed without an edit is seen when they are written. */
export const haveScriptsChanged = (container: BlockContainer): boolean =>
  scripts.get(container)?.caches !== container._cache;

/** Everything that files say of blocks. */
function noteBlocks(blocks: BlockMap, trace: Trace): void {
  for (const id in blocks) {
    const block = blocks[id];
    trace.note(id);
    trace.note(block?.opcode);
    if (!block) continue;
    const {inputs, fields, mutation, obscuredHeadShadows} = block;
    trace.note(block.next);
    trace.note(block.parent);
    trace.note(block.shadow);
    trace.note(block.topLevel);
    trace.note(block.x);
    trace.note(block.y);
    trace.note(block.comment);
    if (mutation) trace.noteWhole(mutation);
    if (obscuredHeadShadows) trace.noteWhole(obscuredHeadShadows);
    for (const name in inputs) {
      const input = inputs[name];
      trace.note(name);
      trace.note(input.block);
      trace.note(input.shadow);
    }
    for (const name in fields) {
      const field = fields[name];
      trace.note(name);
      trace.noteWhole(field.value);
      trace.note(field.id);
    }
  }
}

/** Shorter lists are written faster than they are compared. */
const LONG = 1000;
const lists = new WeakMap<Variable, {items: unknown[]; text: string}>();

/** The items as files hold them. Of long lists the text joins the others. */
export function writeList(variable: Variable, texts: Texts): unknown[] {
  const {value} = variable;
  const items = savableList(value);
  // Others hold records, which may change inside.
  if (items !== value || items.length < LONG) return items;
  let kept = lists.get(variable);
  if (!kept || !haveSameItems(kept.items, items)) {
    kept = {items: items.slice(), text: JSON.stringify(items)};
    lists.set(variable, kept);
  }
  texts.set(items, kept.text);
  return items;
}

/** Writes a long list ahead, which takes a tenth of a second for hundreds of thousands of items. */
export async function prepareList(variable: Variable, turn: TakeTurns): Promise<void> {
  const {value} = variable;
  const kept = lists.get(variable);
  if (savableList(value) !== value || value.length < LONG || (kept && haveSameItems(kept.items, value))) return;
  const items = value.slice();
  const texts: string[] = [];
  for (let at = 0; at < items.length; at += LONG) {
    texts.push(JSON.stringify(items.slice(at, at + LONG)).slice(1, -1));
    await turn();
  }
  lists.set(variable, {items, text: `[${texts.join()}]`});
}

function haveSameItems(a: unknown[], b: unknown[]): boolean {
  if (a.length !== b.length) return false;
  for (let i = 0; i < a.length; i++) if (a[i] !== b[i]) return false;
  return true;
}
