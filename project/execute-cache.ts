import type {BlockContainer} from './block-container';
import type {BlockField, BlockInput, BlockMutation} from './records';

/** What running a block needs of its record; `inputs` leaves the branches out. */
export interface CachedBlock {
  id: string;
  opcode: string;
  fields: Record<string, BlockField>;
  inputs: Record<string, BlockInput>;
  mutation: BlockMutation | undefined;
}

/** A script that a hat starts. Field values are in upper case, as the texts that they are compared with. */
export interface HatScript {
  blockId: string;
  fieldsOfInputs: Record<string, {value: string}>;
}

/** The container's prepared form of a block, made by `Prepared` on first use; null when there is no such block. */
export function getCached<T = CachedBlock>(
  container: BlockContainer,
  id: string,
  Prepared?: new (container: BlockContainer, block: CachedBlock) => T
): T | null {
  const cache = container._cache._executeCached;
  const present = cache[id];
  if (present !== undefined) return present;
  const block = container.getBlock(id);
  if (!block) return null;
  const record: CachedBlock = {
    id,
    opcode: block.opcode,
    fields: block.fields,
    inputs: container.getInputs(block)!,
    mutation: block.mutation
  };
  // In damaged projects a block can hold itself; the entry ends that circle.
  cache[id] = null;
  const made = Prepared ? new Prepared(container, record) : (record as T);
  cache[id] = made;
  return made;
}

/** The scripts whose top block has this opcode, in the order of the container's scripts. */
export function getScripts(container: BlockContainer, opcode: string): readonly HatScript[] {
  return (container._cache.scripts[opcode] ??= findScripts(container, opcode));
}

/** By itself: the functions inside would cost every call of `getScripts` some memory. */
function findScripts(container: BlockContainer, opcode: string): HatScript[] {
  return container._scripts
    .filter(id => container._blocks[id]?.opcode === opcode)
    .map(id => new _RuntimeScriptCache(container, id));
}

export class _RuntimeScriptCache implements HatScript {
  readonly fieldsOfInputs: Record<string, {value: string}> = {};

  constructor(
    container: BlockContainer,
    readonly blockId: string
  ) {
    const hat = container.getBlock(blockId)!;
    let fields = Object.entries(hat.fields);
    if (fields.length === 0) {
      // Hats with a menu that accepts reporters have their field in the menu's block.
      fields = Object.values(hat.inputs).flatMap(input =>
        Object.entries(container.getBlock(input.block)?.fields ?? {})
      );
    }
    for (const [name, field] of fields)
      this.fieldsOfInputs[name] = {...field, value: String(field.value).toUpperCase()};
  }
}
