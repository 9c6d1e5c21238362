import type {BlockCaches, BlockContainer} from '../../project/block-container';
import type {DrawableTarget} from '../../project/drawable-target';
import type {Thread} from '../engine/thread';
import {IntermediateRepresentation, type IntermediateScript} from './intermediate';
import {findLastCalls} from './last-calls';
import {ScriptTreeGenerator} from './tree/script-tree-generator';

type Definition = ReturnType<BlockContainer['getProcedureDefinitionResolved']>;
interface CachedTree {
  tree: IntermediateScript;
  stage: BlockCaches | undefined;
}

/** The trees of a thread's script and of every custom block that it can reach. */
export class IRGenerator {
  /** By variant key. */
  readonly procedures: Record<string, IntermediateScript> = Object.create(null);
  proceduresToCompile = new Map<string, Definition>();
  usesGlobalProcedures = false;
  readonly #found = new Map<string, Definition>();
  readonly #stage: DrawableTarget | undefined;

  constructor(readonly thread: Thread) {
    this.#stage = thread.target!.runtime.getTargetForStage();
  }

  generate(): IntermediateRepresentation {
    const entry = this.generateScriptTree(new ScriptTreeGenerator(this.thread), this.thread.topBlock);
    while (this.proceduresToCompile.size) {
      const wave = this.proceduresToCompile;
      this.proceduresToCompile = new Map();
      for (const [variant, definition] of wave) {
        if (definition) this.procedures[variant] = this.#getProcedure(variant, definition);
      }
    }
    findLastCalls(this.procedures);
    while (this.analyzeScript(entry, new Set()));
    return new IntermediateRepresentation(entry, this.procedures);
  }

  /** The container keeps the tree for other threads, until its blocks change, or the stage's, which it may call. */
  #getProcedure(variant: string, {definition, blocks}: NonNullable<Definition>): IntermediateScript {
    const cache: Record<string, CachedTree> = blocks._cache.compiledProcedures;
    const stage = this.#stage?.blocks._cache;
    const cached = cache[variant];
    if (cached && cached.stage === stage) {
      this.addProcedureDependencies(cached.tree.dependedProcedures, blocks);
      return cached.tree;
    }
    const isGlobal = blocks === this.#stage?.blocks;
    const generator = new ScriptTreeGenerator(this.thread, isGlobal ? this.#stage : undefined);
    generator.blocks = blocks;
    generator.setProcedureVariant(variant);
    if (variant.startsWith('W')) generator.enableWarp();
    const tree = this.generateScriptTree(generator, definition);
    tree.isGlobal = isGlobal;
    cache[variant] = {tree, stage};
    return tree;
  }

  generateScriptTree(generator: ScriptTreeGenerator, topBlockId: string): IntermediateScript {
    const script = generator.generate(topBlockId);
    this.addProcedureDependencies(script.dependedProcedures, generator.procedureBlocks);
    return script;
  }

  addProcedureDependencies(variants: readonly string[], blocks: BlockContainer): void {
    for (const variant of variants) {
      const definition = blocks.getProcedureDefinitionResolved(variant.slice(1));
      if (this.#found.has(variant)) {
        if (this.#found.get(variant)?.blocks === definition?.blocks) continue;
        // The stage and a sprite may each have a custom block of this name; a compiled script knows only one.
        throw new Error(`IR: two custom blocks are called ${variant.slice(1)}`);
      }
      this.#found.set(variant, definition);
      this.proceduresToCompile.set(variant, definition);
      if (definition && definition.blocks !== this.thread.target!.blocks) this.usesGlobalProcedures = true;
    }
  }

  /** Whoever calls a custom block that suspends itself must be able to do so too. Answers whether that was news. */
  analyzeScript(script: IntermediateScript, analyzed: Set<string>): boolean {
    let changed = false;
    for (const variant of script.dependedProcedures) {
      const procedure = this.procedures[variant];
      if (!procedure) continue;
      if (!analyzed.has(variant)) {
        analyzed.add(variant);
        changed = this.analyzeScript(procedure, analyzed) || changed;
      }
      if (procedure.yields && !script.yields) {
        script.yields = true;
        changed = true;
      }
    }
    return changed;
  }
}
