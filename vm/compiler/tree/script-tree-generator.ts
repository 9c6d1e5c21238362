/*
 * Holds the state for compiling one script and offers the steps that the functions for inputs and
 * stacks share. Those functions receive the generator, call back into it for nested blocks, and so
 * recurse through `descendInputOfBlock` or `walkStack`. What they learn collects in `script`, such
 * as whether it yields. For a custom block, `setProcedureVariant` has to run before the descent,
 * because argument reporters look up their names in `script.arguments`.
 */
import {vmLog} from '../../../common/logger';
import type {BlockContainer} from '../../../project/block-container';
import type {DrawableTarget} from '../../../project/drawable-target';
import type {BlockRecord} from '../../../project/records';
import {Variable} from '../../../project/variable';
import type {Runtime} from '../../engine/runtime';
import type {Thread} from '../../engine/thread';
import {extensionPoints, type ScriptTreeGeneratorStub} from '../extension-points';
import {getNumberInputType, InputType} from '../input-type';
import {
  IntermediateInput,
  IntermediateScript,
  type IntermediateStack,
  type IntermediateStackBlock,
  type VariableReference
} from '../intermediate';
import {assetNames, readLiteral} from '../literal';
import {InputOpcode} from '../opcodes';
import {descendInput} from './inputs';
import {descendStackedBlock, descendVisualReport, generate, walkStack} from './stacks';

const DEEPEST = 500;

/** Turns the blocks of one script, or of one custom block, into an `IntermediateScript`. */
export class ScriptTreeGenerator {
  readonly script = new IntermediateScript();
  blocks: BlockContainer;
  readonly runtime: Runtime;
  readonly stage: DrawableTarget | null;
  readonly oldCompilerStub: ScriptTreeGeneratorStub | null;
  /**
   * Keyed by the id of the variable that was found. A field with an outdated id misses the cache
   * and is resolved by name again.
   */
  readonly variableCache = new Map<string, VariableReference>();
  /** Set by the timer's reporter. */
  usesTimer = false;
  /**
   * How many calls of `deeper` are open at the moment.
   */
  descendDepth = 0;

  /** `target` owns the blocks: the stage for its global custom blocks, else the thread's target. */
  constructor(
    readonly thread: Thread,
    readonly target: DrawableTarget = thread.target!
  ) {
    this.blocks = thread.blockContainer!;
    this.runtime = target.runtime as Runtime;
    this.stage = this.runtime.getTargetForStage() ?? null;
    this.script.warpTimer = this.runtime.compilerOptions.warpTimer;
    // The stub receives this generator, so it is made last, when the blocks, runtime and stage are
    // in place.
    this.oldCompilerStub = extensionPoints.enabled ? new extensionPoints.ScriptTreeGeneratorStub(this) : null;
  }

  generate(topBlockId: string): IntermediateScript {
    return generate(this, topBlockId);
  }

  // Custom blocks

  /** Where they are looked up: a call that is clicked in the palette means the target's. */
  get procedureBlocks(): BlockContainer {
    return this.blocks === this.runtime.flyoutBlocks ? this.target.blocks : this.blocks;
  }

  setProcedureVariant(variant: string): void {
    const {script} = this;
    script.procedureVariant = variant;
    // 'Wjump %s' gives the code 'jump %s'.
    script.procedureCode = variant.slice(1);
    script.isProcedure = true;
    // Starts out false; `descendInputOfBlock` raises it when it meets a reporter that yields.
    script.yields = false;
    const signature = this.blocks.getProcedureParamNamesIdsAndDefaults(script.procedureCode);
    if (!signature) throw new Error(`IR: cannot find procedure: ${variant}`);
    // Takes just the first part of the signature, the parameter names. Their positions are the
    // indexes that argument nodes carry.
    [script.arguments] = signature;
  }

  enableWarp(): void {
    this.script.isWarp = true;
  }

  /** Whether a loop suspends the script after each round. */
  analyzeLoop(): boolean {
    // Outside warp this is always true; inside it, only the warp timer makes it so.
    return !this.script.isWarp || this.script.warpTimer;
  }

  // Blocks

  getBlockById(id: string | null | undefined): BlockRecord | null {
    // The first container that knows the id wins: the script's own, then the stage's, then the
    // palette's.
    return this.blocks.getBlock(id) ?? this.stage?.blocks.getBlock(id) ?? this.runtime.flyoutBlocks.getBlock(id);
  }

  /** The description of an extension's block. */
  getBlockInfo(opcode: string): {blockType?: string} | undefined {
    const end = opcode.indexOf('_');
    // Splits at the first underscore: 'pen_set_size' gives 'pen' and 'set_size'. Without one,
    // `end` is -1, the category is empty and there is no description.
    const [category, name] = [opcode.slice(0, Math.max(end, 0)), opcode.slice(end + 1)];
    if (!category || !name) return undefined;
    return this.runtime._blockInfo.find(({id}) => id === category)?.blocks.find(({info}) => info.opcode === name)?.info;
  }

  /** Goes one level deeper. What is nested too deeply is left to the interpreter. */
  deeper<T>(kind: string, place: string, work: () => T): T {
    // Checked before counting up, so 500 levels can be open and the next one throws.
    if (this.descendDepth >= DEEPEST) throw new Error(`IR: block ${kind} recursion too deep at ${place}`);
    this.descendDepth++;
    try {
      return work();
    } finally {
      // Counts down after an error too, so whoever catches it finds the depth unchanged.
      this.descendDepth--;
    }
  }

  /** The value in one of the block's inputs. An empty slot counts as 0. */
  descendInputOfBlock(block: BlockRecord, name: string, preserveStrings = false): IntermediateInput {
    return this.deeper('graph', `${block.opcode}.${name}`, () => {
      const id = block.inputs[name]?.block;
      const inner = this.getBlockById(id);
      if (!inner) {
        // An id without a block is worth a warning, while a slot without an id is simply empty.
        // Both read as 0.
        if (id) vmLog.warn(`IR: ${block.opcode}: could not find input ${name} with ID ${id}`, block);
        return this.createConstantInput(0);
      }
      const node = this.descendInput(inner, preserveStrings);
      // This is how a reporter's yielding reaches the script: one that yields, however deeply
      // nested, is enough.
      if (node.yields) this.script.yields = true;
      return node;
    });
  }

  descendInput(block: BlockRecord, preserveStrings = false): IntermediateInput {
    return descendInput(this, block, preserveStrings);
  }

  descendStackedBlock(block: BlockRecord): IntermediateStackBlock {
    return descendStackedBlock(this, block);
  }

  descendVisualReport(block: BlockRecord): IntermediateStackBlock | null {
    return descendVisualReport(this, block);
  }

  walkStack(firstId: string | null | undefined): IntermediateStack {
    return walkStack(this, firstId);
  }

  descendSubstack(block: BlockRecord, name: string): IntermediateStack {
    return this.walkStack(block.inputs[name]?.block);
  }

  /** With `preserveStrings`, the name of a costume or sound stays a text. */
  createConstantInput(value: unknown, preserveStrings = false): IntermediateInput {
    if (value === null || value === undefined) throw new Error('IR: Constant cannot have a null value.');
    // The runtime is passed only on request, as the source of the costume and sound names to be
    // kept.
    const literal = readLiteral(value, preserveStrings ? this.runtime : undefined);
    return new IntermediateInput(InputOpcode.CONSTANT, this.#typeOf(literal, preserveStrings), {value: literal});
  }

  #typeOf(literal: string | number, preserveStrings: boolean): number {
    if (typeof literal === 'number') return getNumberInputType(literal);
    // `Number` turns blank text into 0, so without this test '' would be typed as numeric. Text
    // with a tab is exempt: a lone tab counts as the number 0.
    const isBlank = literal.trim() === '' && !literal.includes('\t');
    if (!isBlank && !Number.isNaN(Number(literal))) return InputType.STRING_NUM;
    const isBoolean = literal === 'true' || literal === 'false';
    // 'true' is typed as a boolean text, unless strings are preserved and a costume or sound bears
    // that name.
    return isBoolean && !(preserveStrings && assetNames(this.runtime).has(literal))
      ? InputType.STRING_BOOLEAN
      : InputType.STRING_NAN;
  }

  // Variables

  /** The variable or list that a field names: by its id, else by its name. One that is missing is made. */
  descendVariable(block: BlockRecord, fieldName: string, type: string): VariableReference {
    const {id, value: name} = block.fields[fieldName];
    const cached = id ? this.variableCache.get(id) : undefined;
    if (cached) return cached;
    const found = this.#findVariable(id ?? '', name, type);
    this.variableCache.set(found.id, found);
    return found;
  }

  #findVariable(id: string, name: string, type: string): VariableReference {
    const {target, stage} = this;
    // The scope is relative to `target`: when the stage itself is compiled, its variables have the
    // scope 'target'.
    const refer = (owner: DrawableTarget, variable: Variable): VariableReference => ({
      scope: owner === target ? 'target' : 'stage',
      id: variable.id,
      name: variable.name,
      isCloud: variable.isCloud
    });
    // The target comes first, so its own variable hides one of the same name on the stage.
    const owners = stage && stage !== target ? [target, stage] : [target];
    // All owners are tried by id before any is tried by name, so a match by id on the stage beats
    // a namesake on the target.
    for (const owner of owners) if (Object.hasOwn(owner.variables, id)) return refer(owner, owner.variables[id]);
    for (const owner of owners) {
      const named = owner.lookupVariableByNameAndType(name, type, true);
      if (named) return refer(owner, named);
    }
    const made = target.addMissingVariable(id, name, type);
    // A variable that was made but is not among the target's own is referred to the stage.
    if (!Object.hasOwn(target.variables, made.id)) return refer(stage!, made);
    // Clones hold their own variables, so they need the new one under the same id. A clone that
    // already has it keeps its value.
    for (const clone of target.isStage ? [] : target.sprite.clones) {
      if (!Object.hasOwn(clone.variables, made.id)) clone.variables[made.id] = new Variable(made.id, name, type);
    }
    return refer(target, made);
  }
}
