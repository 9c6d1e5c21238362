import type {BlockEntries} from '../../serialization/sb3/format';

/** What leads to each block. The links that blocks themselves have to their parents may be old. */
export class BlockLinks {
  private readonly links = new Map<string, {parent: string; isStatement: boolean}>();
  private readonly covered = new Set<string>();
  /** How many inputs have lost the reporter that lay over their value. */
  uncovered = 0;

  constructor(private readonly blocks: BlockEntries) {
    for (const parent of Object.keys(blocks)) {
      const block = blocks[parent];
      if (Array.isArray(block)) continue;
      if (block.next) this.links.set(block.next, {parent, isStatement: true});
      for (const name in block.inputs) {
        const input = block.inputs[name];
        if (!Array.isArray(input)) continue;
        const [, active, under] = input;
        const link = {parent, isStatement: name.startsWith('SUBSTACK')};
        if (typeof active === 'string') this.links.set(active, link);
        if (typeof under !== 'string') continue;
        this.links.set(under, link);
        if (active) this.covered.add(under);
        else this.uncovered++;
      }
    }
  }

  isHeld(id: string): boolean {
    return this.links.has(id);
  }

  /** Whether a block lies under a reporter. */
  isCovered(id: string): boolean {
    return this.covered.has(id);
  }

  /** The statement that a block belongs to. */
  statementOf(id: string): string | null {
    return this.climb(id, true);
  }

  /** The first block of the block's script. */
  topOf(id: string): string | null {
    return this.climb(id, false);
  }

  private climb(id: string, toStatement: boolean): string | null {
    const passed = new Set<string>();
    while (Object.hasOwn(this.blocks, id) && !passed.has(id)) {
      passed.add(id);
      const link = this.links.get(id);
      if (!link || (toStatement && link.isStatement)) return id;
      id = link.parent;
    }
    return null;
  }
}
