/*
 * Lets the compiler and old addons work together in two steps. While the tree is built,
 * `ScriptTreeGeneratorStub` calls the addon's method and wraps the node it returns into an
 * intermediate node under `oldNode`; when source is written, `JSGeneratorStub` takes that node out
 * again and hands it to the addon's other method. In both steps the addon's method runs with
 * `fakeThis` as `this`, an object with the old members that passes work on to the real generator.
 */
import type {BlockContainer} from '../../project/block-container';
import type {DrawableTarget} from '../../project/drawable-target';
import type {BlockRecord} from '../../project/records';
import type {Runtime} from '../engine/runtime';
import type {Thread} from '../engine/thread';
import {InputType} from './input-type';
import {
  IntermediateInput,
  IntermediateStackBlock,
  type IntermediateScript,
  type IntermediateStack
} from './intermediate';
import type {JSGenerator} from './js/js-generator';
import {InputOpcode as I, StackOpcode as S} from './opcodes';
import {Frame, sanitize, toLiteral, VariablePool} from './source-text';
import type {ScriptTreeGenerator} from './tree/script-tree-generator';

/**
 * Addons written for an older compiler replace methods of the classes here: one turns a block into a node of their own,
 * the other such a node into source text. The compiler asks them first, and carries their nodes along unread.
 */

/** What an addon made of a block. */
export interface OldNode {
  kind: string;
  [member: string]: any;
}

/**
 * The one type that the inputs made in this file claim; it is also exported to addons below.
 */
const TYPE_UNKNOWN = 4;

/** A piece of source text. Nothing is ever assumed about its value. */
class TypedInput {
  /**
   * Set when the constructor got a node in place of a type number; the type is then unknown.
   */
  readonly intermediate: IntermediateInput | null;
  readonly type: number;

  constructor(
    readonly source: string,
    type: number | IntermediateInput
  ) {
    this.intermediate = typeof type === 'number' ? null : type;
    this.type = typeof type === 'number' ? type : TYPE_UNKNOWN;
  }

  /**
   * NaN becomes 0, and so does -0. The plus binds to the first operand alone, so a source such as
   * `a + b` needs its own parentheses.
   */
  asNumber(): string {
    return `(+${this.source} || 0)`;
  }
  asNumberOrNaN(): string {
    return `(+${this.source})`;
  }
  asString(): string {
    return `("" + ${this.source})`;
  }
  asBoolean(): string {
    return `toBoolean(${this.source})`;
  }
  asColor(): string {
    return this.source;
  }
  /**
   * `descendInputFromNewCompiler` calls this on whatever an addon returns, so an addon's own class
   * of inputs needs this method too.
   */
  asSafe(): string {
    return this.source;
  }
  asUnknown(): string {
    return this.source;
  }
  /**
   * False means "not known" in these three methods, so whoever asks has to convert the value.
   */
  isAlwaysNumber(): boolean {
    return false;
  }
  isAlwaysNumberOrNaN(): boolean {
    return false;
  }
  isNeverNumber(): boolean {
    return false;
  }
}

/**
 * Keeps the plain value beside its literal, for addons that calculate with it. The conversions are
 * inherited and still happen at run time.
 */
class ConstantInput extends TypedInput {
  constructor(
    readonly constantValue: string | number | boolean,
    readonly safe: boolean
  ) {
    super(toLiteral(constantValue), TYPE_UNKNOWN);
  }
}

class VariableInput extends TypedInput {
  constructor(source: string) {
    super(source, TYPE_UNKNOWN);
  }
}

class IRGeneratorStub {}

export class ScriptTreeGeneratorStub {
  /** What the replaced methods get as `this`. */
  readonly fakeThis: {
    thread: Thread;
    target: DrawableTarget;
    runtime: Runtime;
    stage: DrawableTarget | null;
    script: IntermediateScript;
    readonly blocks: BlockContainer;
    descendInputOfBlock(block: BlockRecord, name: string): IntermediateInput;
    descendSubstack(block: BlockRecord, name: string): IntermediateStack;
    analyzeLoop(): void;
  };

  constructor(readonly real: ScriptTreeGenerator) {
    const {thread, target, runtime, stage, script} = real;
    this.fakeThis = {
      thread,
      target,
      runtime,
      stage,
      script,
      // Read anew at each access, because `IRGenerator` assigns the real generator's `blocks`
      // after constructing it.
      get blocks() {
        return real.blocks;
      },
      descendInputOfBlock: (block, name) => real.descendInputOfBlock(block, name, true),
      descendSubstack: (block, name) => real.descendSubstack(block, name),
      analyzeLoop() {
        // Marks the whole script as one that may suspend itself; `IRGenerator` then passes this on
        // to the scripts that call it.
        script.yields = true;
      }
    };
  }

  descendInput(_block: BlockRecord): OldNode | null {
    return null;
  }

  descendStackedBlock(_block: BlockRecord): OldNode | null {
    return null;
  }

  /**
   * The method is looked up on this stub, where an addon may have replaced it, but runs on
   * `fakeThis`. Null means that no addon took the block, and is passed on.
   */
  descendInputFromNewCompiler(block: BlockRecord): IntermediateInput | null {
    const oldNode = this.descendInput.call(this.fakeThis as any, block);
    // Nothing is known of the addon's code, so the value may be of any kind and computing it may
    // suspend the script.
    return oldNode && new IntermediateInput(I.OLD_COMPILER_COMPATIBILITY_LAYER, InputType.ANY, {oldNode}, true);
  }

  descendStackedBlockFromNewCompiler(block: BlockRecord): IntermediateStackBlock | null {
    const oldNode = this.descendStackedBlock.call(this.fakeThis as any, block);
    return oldNode && new IntermediateStackBlock(S.OLD_COMPILER_COMPATIBILITY_LAYER, {oldNode}, true);
  }
}

export class JSGeneratorStub {
  static readonly unstable_exports = {
    TYPE_NUMBER: 1,
    TYPE_STRING: 2,
    TYPE_BOOLEAN: 3,
    TYPE_UNKNOWN,
    TYPE_NUMBER_NAN: 5,
    VariablePool,
    TypedInput,
    ConstantInput,
    VariableInput,
    Frame,
    sanitize
  };

  /** What the replaced methods get as `this`. They write statements by appending to `source`. */
  readonly fakeThis: object;

  constructor(readonly real: JSGenerator) {
    const {script, ir, target} = real;
    this.fakeThis = {
      script,
      ir,
      target,
      localVariables: new VariablePool('oldCompilerLocal'),
      get frames() {
        return real.frames;
      },
      get currentFrame() {
        return real.currentFrame;
      },
      get source() {
        return real.source;
      },
      // With the getter above, `this.source += text` in an addon reads and extends the real
      // generator's source. A copied property would lose the text.
      set source(source: string) {
        real.source = source;
      },
      // Constants keep their value within the addon's reach; other nodes arrive as finished source
      // text.
      descendInput: (node: IntermediateInput) =>
        node.opcode === I.CONSTANT
          ? new ConstantInput(node.inputs.value, true)
          : new TypedInput(real.descendInput(node), TYPE_UNKNOWN),
      descendStack: (stack: IntermediateStack, frame: Frame) => real.descendStack(stack, frame),
      yieldLoop: () => real.yieldLoop(),
      yieldNotWarp: () => real.yieldNotWarp(),
      yieldStuckOrNotWarp: () => real.yieldStuckOrNotWarp(),
      yielded: () => real.yielded(),
      requestRedraw: () => real.requestRedraw()
    };
  }

  /**
   * Reached when no replacement handles a node that an addon made earlier.
   */
  descendInput(node: OldNode): TypedInput {
    throw new Error(`Unknown input: ${node.kind}`);
  }

  descendStackedBlock(node: OldNode): void {
    throw new Error(`Unknown stacked block: ${node.kind}`);
  }

  descendInputFromNewCompiler(node: IntermediateInput): string {
    return this.descendInput.call(this.fakeThis as any, node.inputs.oldNode).asSafe();
  }

  descendStackedBlockFromNewCompiler(node: IntermediateStackBlock): void {
    this.descendStackedBlock.call(this.fakeThis as any, node.inputs.oldNode);
  }
}

/** While `enabled` is off, no addon is asked. */
export const extensionPoints = {enabled: false, IRGeneratorStub, ScriptTreeGeneratorStub, TypedInput, JSGeneratorStub};

/** Whether the page's script engine knows the operator "??". */
export const supportsNullishCoalescing = ((): boolean => {
  // The operator is hidden in a text because an engine that doesn't know it would refuse to parse
  // this whole module. Here the syntax error arises at run time and can be caught.
  try {
    return new Function('return undefined ?? 3')() === 3;
  } catch {
    return false;
  }
})();
