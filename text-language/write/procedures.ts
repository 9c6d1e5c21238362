import type {BlockEntry, BlockEntries, TargetEntry} from '../../serialization/sb3/format';
import {inFront, type Lookup} from '../lookup';
import {stdlibProcedureIndex} from '../stdlib/packages';
import {firstFree} from '../source-tree';
import {parameterKinds} from '../slots';
import {blockAt} from './block-shapes';
import type {Signature} from './signatures';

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
  /** Null where no name leads to it: two sprites may have one name for different blocks. */
  ident: string | null;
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

function nameAnew(label: string, taken: Set<string>): string {
  const ident = firstFree(toIdentifier(label), candidate => taken.has(candidate));
  taken.add(ident);
  return ident;
}

/** Inputs that the text had keep their names. */
function readParameters(prototype: BlockEntry, former?: Signature): Parameter[] {
  const {proccode, argumentids, argumentnames} = prototype.mutation!;
  const kinds = parameterKinds(String(proccode));
  const names = readTextList(argumentnames);
  const ids = readTextList(argumentids);
  const shown = ids.map((_, k) => names[k] ?? `arg${k}`);
  const kept = new Map(former?.params.map(({name, ident}) => [name, ident]));
  const taken = new Set(shown.flatMap(name => kept.get(name) ?? []));
  return ids.map((id, k) => {
    const name = shown[k];
    const ident = kept.get(name) ?? nameAnew(name, taken);
    // Another input may show the same.
    kept.delete(name);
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

/** The custom blocks that one target defines. */
interface OwnProcedures {
  /** By their texts. Of several definitions with one text, the first counts. */
  prototypes: ReadonlyMap<string, BlockEntry>;
  /** How the target's text had them. */
  former: ReadonlyMap<string, Signature>;
  /** Their names in the text, by their own texts. */
  idents: Map<string, string>;
}

function findOwn({blocks}: TargetEntry, readFormer: () => readonly Signature[]): OwnProcedures {
  const prototypes = new Map<string, BlockEntry>();
  for (const prototype of prototypesIn(blocks)) {
    const {proccode} = prototype.mutation!;
    if (!prototypes.has(proccode)) prototypes.set(proccode, prototype);
  }
  const former = new Map<string, Signature>();
  const taken = new Set<string>();
  for (const signature of prototypes.size ? readFormer() : []) {
    const {ident, proccode} = signature;
    // Of two blocks under one name, calls mean the first. Packages have names of their own.
    const isFree = !taken.has(ident) && !former.has(proccode) && !stdlibProcedureIndex.has(ident);
    if (!isFree || !prototypes.has(proccode)) continue;
    former.set(proccode, signature);
    taken.add(ident);
  }
  return {prototypes, former, idents: new Map(Array.from(former, ([proccode, {ident}]) => [proccode, ident]))};
}

export interface ProcedureTable {
  ofTargets: ReadonlyMap<TargetEntry, OwnProcedures>;
  /** As targets know them that do not define them. */
  shared: ReadonlyMap<string, Procedure>;
  returns: ReadonlyMap<string, string>;
}

/**
 * All custom blocks of the project. Those that `readFormer` finds in a target's text keep their names. The names of all
 * others follow from what the blocks show, whatever the order of sprites.
 */
export function buildProcedureTable(
  targets: readonly TargetEntry[],
  readFormer: (target: TargetEntry) => readonly Signature[] = () => []
): ProcedureTable {
  const ofTargets = new Map(targets.map(target => [target, findOwn(target, () => readFormer(target))]));
  const sides = [...ofTargets.values()];
  const names = new Map(sides.toReversed().flatMap(({idents}) => [...idents]));
  const taken = new Set(sides.flatMap(({idents}) => [...idents.values()]));
  const texts = new Set(sides.flatMap(({prototypes}) => [...prototypes.keys()]));
  for (const proccode of [...texts].sort(byCodeUnits)) {
    if (!names.has(proccode)) names.set(proccode, nameAnew(proccode, taken));
  }
  for (const {prototypes, idents} of sides) {
    const own = new Set(idents.values());
    for (const proccode of prototypes.keys()) {
      if (idents.has(proccode)) continue;
      const name = names.get(proccode)!;
      const ident = own.has(name) ? nameAnew(proccode, taken) : name;
      idents.set(proccode, ident);
      own.add(ident);
    }
  }
  const returns = findReturns(targets);
  return {ofTargets, shared: findShared(sides, returns), returns};
}

function findReturns(targets: readonly TargetEntry[]): Map<string, string> {
  const returns = new Map<string, string>();
  for (const {blocks} of targets) {
    for (const id in blocks) {
      const {opcode, mutation} = blocks[id] as BlockEntry;
      const kind = opcode === 'procedures_call' && mutation?.return;
      if (kind && !returns.has(mutation!.proccode)) returns.set(mutation!.proccode, String(kind));
    }
  }
  return returns;
}

function findShared(sides: readonly OwnProcedures[], returns: ReadonlyMap<string, string>): Map<string, Procedure> {
  const meanings = new Map<string, Set<string>>();
  for (const [proccode, ident] of sides.flatMap(({idents}) => [...idents])) {
    meanings.set(ident, (meanings.get(ident) ?? new Set()).add(proccode));
  }
  const shared = new Map<string, Procedure>();
  for (const {prototypes, former, idents} of sides) {
    for (const [proccode, prototype] of prototypes) {
      const name = idents.get(proccode)!;
      const ident = meanings.get(name)!.size === 1 ? name : null;
      const known = shared.get(proccode);
      if (known) known.ident ??= ident;
      else {
        const parameters = readParameters(prototype, former.get(proccode));
        shared.set(proccode, {ident, proccode, parameters, returns: returns.get(proccode)});
      }
    }
  }
  return shared;
}

/** The custom blocks as one target knows them, by their texts. */
export interface TargetProcedures extends Lookup<Procedure> {
  /** As this definition has them: another sprite may call them something else. */
  parametersOf(prototype: BlockEntry): Parameter[];
}

export function proceduresOf(target: TargetEntry, {ofTargets, shared, returns}: ProcedureTable): TargetProcedures {
  const {prototypes, former, idents} = ofTargets.get(target)!;
  const parametersOf = (prototype: BlockEntry): Parameter[] =>
    readParameters(prototype, former.get(prototype.mutation!.proccode));
  const procedures = Array.from(prototypes, ([proccode, prototype]): [string, Procedure] => [
    proccode,
    {ident: idents.get(proccode)!, proccode, parameters: parametersOf(prototype), returns: returns.get(proccode)}
  ]);
  return {...inFront(new Map(procedures), shared), parametersOf};
}
