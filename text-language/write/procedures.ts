import type {BlockEntry, BlockEntries, TargetEntry} from '../../serialization/sb3/format';
import {inFront, type Lookup} from '../lookup';
import {firstFree} from '../source-tree';
import {parameterKinds} from '../slots';
import {blockAt} from './block-shapes';

export interface Parameter {
  /** Under which calls fill the argument. */
  id: string;
  /** Its name in the source. */
  ident: string;
  /** As the block shows it. */
  name: string;
  kind: 'b' | 'n' | 's';
}

/** A custom block, which several sprites may define. */
export interface Procedure {
  ident: string;
  proccode: string;
  parameters: Parameter[];
  /** "2" when its calls are conditions. */
  returns?: string;
}

/** A list in a mutation, which holds it as JSON text. */
export function readTextList(text: unknown): string[] {
  try {
    const value: unknown = typeof text === 'string' ? JSON.parse(text) : text;
    return Array.isArray(value) ? value.map(item => String(item ?? '')) : [];
  } catch {
    return [];
  }
}

/** A text as a name of the language: "jump %s height %n" becomes jump_height. */
export function toIdentifier(label: string): string {
  const name = label
    .replace(/%[snb]/g, ' ')
    .replace(/[^A-Za-z0-9]+/g, '_')
    .replace(/^_+|_+$/g, '');
  return /^\d/.test(name) ? `_${name}` : name || 'proc';
}

/** The parameters as this definition has them: another sprite may call them something else. */
export function readParameters(prototype: BlockEntry): Parameter[] {
  const {proccode, argumentids, argumentnames} = prototype.mutation!;
  const kinds = parameterKinds(String(proccode));
  const names = readTextList(argumentnames);
  const taken = new Set<string>();
  return readTextList(argumentids).map((id, k) => {
    const name = names[k] ?? `arg${k}`;
    const ident = firstFree(toIdentifier(name), candidate => taken.has(candidate));
    taken.add(ident);
    return {id, ident, name, kind: kinds[k] ?? 's'};
  });
}

/** The signature of a definition that has one. */
export function prototypeOf(blocks: TargetEntry['blocks'], definition: unknown): BlockEntry | null {
  const prototype = blockAt(blocks, (definition as BlockEntry).inputs?.custom_block?.[1]);
  const isPrototype = prototype?.opcode === 'procedures_prototype' && typeof prototype.mutation?.proccode === 'string';
  return isPrototype ? prototype : null;
}

/** Without those that a damaged project has lost the definition of: the text has no place for them. */
function prototypesIn(blocks: BlockEntries): BlockEntry[] {
  const found: BlockEntry[] = [];
  for (const id in blocks) {
    const block = blocks[id];
    const prototype = (block as BlockEntry).opcode === 'procedures_definition' && prototypeOf(blocks, block);
    if (prototype) found.push(prototype);
  }
  return found;
}

const byCodeUnits = (a: string, b: string): number => (a < b ? -1 : a > b ? 1 : 0);

/** All custom blocks of the project by their text. Their names follow from the texts, whatever the order of sprites. */
export function buildProcedureTable(targets: readonly TargetEntry[]): Map<string, Procedure> {
  const prototypes = new Map<string, BlockEntry>();
  const returns = new Map<string, string>();
  for (const {blocks} of targets) {
    for (const prototype of prototypesIn(blocks)) {
      const {proccode} = prototype.mutation!;
      if (!prototypes.has(proccode)) prototypes.set(proccode, prototype);
    }
    for (const id in blocks) {
      const {opcode, mutation} = blocks[id] as BlockEntry;
      const kind = opcode === 'procedures_call' && mutation?.return;
      if (kind && !returns.has(mutation!.proccode)) returns.set(mutation!.proccode, String(kind));
    }
  }
  const taken = new Set<string>();
  const table = new Map<string, Procedure>();
  for (const proccode of [...prototypes.keys()].sort(byCodeUnits)) {
    const ident = firstFree(toIdentifier(proccode), candidate => taken.has(candidate));
    taken.add(ident);
    const parameters = readParameters(prototypes.get(proccode)!);
    table.set(proccode, {ident, proccode, parameters, returns: returns.get(proccode)});
  }
  return table;
}

/** The custom blocks as one target knows them: its own definitions name their arguments. */
export function proceduresOf(target: TargetEntry, table: ReadonlyMap<string, Procedure>): Lookup<Procedure> {
  const own = new Map<string, Procedure>();
  for (const prototype of prototypesIn(target.blocks)) {
    const {proccode} = prototype.mutation!;
    if (!own.has(proccode)) own.set(proccode, {...table.get(proccode)!, parameters: readParameters(prototype)});
  }
  return inFront(own, table);
}
