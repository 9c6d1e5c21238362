import {extensionsOf} from '../../serialization/sb3/block-encoding';
import {compileThread} from '../compiler/compile';
import type {BlockContainer, CompileOutcome} from '../../project/block-container';
import type {Runtime} from './runtime';
import type {Thread} from './thread';

/** What the compiler makes of a thread's script. */
export interface CompiledScript {
  /** Made for a thread, then called: the entry script as a generator. */
  startingFunction: (thread: Thread) => () => Iterator<unknown>;
  /** Variant key to the custom block's function, likewise made for a thread. */
  procedures: Record<string, (thread: Thread) => (...args: any[]) => any>;
  /** The hat decides in the compiled code whether the script runs. */
  executableHat: boolean;
  /** Calls custom blocks that another container holds. */
  usesGlobalProcedures: boolean;
}

/** The thread's compiled script, from its container's cache when it is there; null when it does not compile. */
export function compileFor(thread: Thread): CompiledScript | null {
  const outcome = cachedOutcome(thread) ?? compile(thread);
  if (outcome.success) return outcome.value;
  if (!outcome.reported) {
    outcome.reported = true;
    (thread.target!.runtime as Runtime).emitCompileError(thread.target!, outcome.value);
  }
  return null;
}

export function isCompiled(blocks: BlockContainer, topBlockId: string): boolean {
  return isCurrent(blocks.getCachedCompileResult(topBlockId), blocks);
}

/** Scripts whose calls went deeper than the page's engine allows, also after their blocks have changed. */
const tooDeep = new WeakMap<BlockContainer, Set<string>>();

/** The interpreter has room for more: from its next start on, the script is left to it. */
export function noteTooDeep({blockContainer: blocks, topBlock, target}: Thread): void {
  if (!blocks) return;
  // What stands in blocks as text runs only when it is compiled.
  const {blocks: stageBlocks = blocks} = target?.runtime.getTargetForStage() ?? {};
  const hasText = [blocks, stageBlocks].some(({_blocks}) => extensionsOf(_blocks).includes('patching'));
  if (hasText) return;
  tooDeep.set(blocks, (tooDeep.get(blocks) ?? new Set()).add(topBlock));
  delete blocks._cache.compiledScripts[topBlock];
}

/** Compiles and remembers the outcome, without telling anybody of a failure. */
export function compile(thread: Thread): CompileOutcome {
  const blocks = thread.blockContainer!;
  const cached = blocks._cache;
  let outcome: CompileOutcome;
  if (tooDeep.get(blocks)?.has(thread.topBlock)) return {success: false, value: null, reported: true};
  try {
    outcome = {success: true, value: compileThread(thread)};
    if (outcome.value.usesGlobalProcedures) outcome.stage = thread.target!.runtime.getTargetForStage()?.blocks._cache;
  } catch (error) {
    outcome = {success: false, value: error};
  }
  if (!thread.stackClick && blocks._cache === cached) cached.compiledScripts[thread.topBlock] = outcome;
  return outcome;
}

function cachedOutcome(thread: Thread): CompileOutcome | null {
  // A click runs a script whatever its hat says, and shows what its last reporter answers.
  if (thread.stackClick) return null;
  const outcome = thread.blockContainer!.getCachedCompileResult(thread.topBlock);
  return isCurrent(outcome, thread.blockContainer!) ? outcome : null;
}

/** A script that calls custom blocks of the stage is out of date as soon as something changes there. */
function isCurrent(outcome: CompileOutcome | null, blocks: BlockContainer): boolean {
  return outcome !== null && (!outcome.stage || outcome.stage === blocks.runtime.getTargetForStage()?.blocks._cache);
}
