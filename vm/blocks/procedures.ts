/*
 * Runs custom blocks for the interpreter. A call binds its arguments, starts the procedure and
 * leaves a flag in its stack frame; when the same block runs again, that flag makes it hand over
 * the answer instead. The return block puts the answer into the caller's frame, and the argument
 * reporters read what the call has bound.
 */
import {readLiteral} from '../compiler/literal';
import type {BlockUtility} from '../engine/block-utility';
import type {Runtime} from '../engine/runtime';
import {Thread} from '../engine/thread';
import type {BlockArguments, BlockFunction, BlockPackage} from './block-package';

/** Custom blocks: their calls, their answers and their arguments. */
export class ProcedureBlocks implements BlockPackage {
  constructor(private readonly runtime: Runtime) {}

  getPrimitives(): Record<string, BlockFunction> {
    return {
      procedures_definition: this.definition,
      procedures_call: this.call,
      procedures_return: this.return,
      argument_reporter_string_number: this.argumentReporterStringNumber,
      argument_reporter_boolean: this.argumentReporterBoolean
    };
  }

  definition(): void {}

  /** Runs a second time when the procedure has ended. */
  call(args: BlockArguments, util: BlockUtility): unknown {
    const {stackFrame: frame, thread} = util;
    const {proccode: code, return: reports} = args.mutation;
    // Both marks are removed, so that the same block can call afresh in the next round of a loop.
    if (frame.executed) {
      const answer = frame.returnValue;
      delete frame.returnValue;
      delete frame.executed;
      if (!reports) return undefined;
      thread.peekStackFrame()!.params = null;
      return answer;
    }
    // An unknown procedure is skipped; a reporter then answers with an empty text.
    const signature = util.getProcedureParamNamesIdsAndDefaults(code);
    if (!signature) return reports ? '' : undefined;

    const [names, ids, defaults] = signature;
    util.initParams();
    names.forEach((name, i) =>
      util.pushParam(name, Object.hasOwn(args, ids[i]) ? args[ids[i]] : readLiteral(defaults[i] ?? '', this.runtime))
    );

    const addonBlock = this.runtime.getAddonBlock(code);
    if (addonBlock) {
      const callFrame = thread.peekStackFrame()!;
      const answer = addonBlock.callback(thread.getAllparams(), util);
      // The frame's other inputs may read arguments of the procedure around it.
      callFrame.params = null;
      // While the callback's promise is pending, the flag keeps the next run from calling it
      // again.
      if (thread.status === Thread.STATUS_PROMISE_WAIT) frame.executed = true;
      return answer;
    }

    frame.executed = true;
    if (reports) {
      thread.peekStackFrame()!.waitingReporter = true;
      // Stays the answer if the procedure ends without a return block.
      frame.returnValue = '';
    }
    util.startProcedure(code);
    return undefined;
  }

  return(args: BlockArguments, util: BlockUtility): void {
    // Must come first: it unwinds the stack, so that the top frame is then the caller's.
    util.stopThisScript();
    // The frame of the call, if there was one.
    if (util.thread.peekStackFrame()) util.stackFrame.returnValue = args.VALUE;
  }

  argumentReporterStringNumber(args: BlockArguments, util: BlockUtility): unknown {
    const value = util.getParam(args.VALUE);
    // Only null means that there is no such argument; 0, false and an empty text are real values.
    if (value !== null) return value;
    return String(args.VALUE).toLowerCase() === 'last key pressed' ? util.ioQuery('keyboard', 'getLastKeyPressed') : 0;
  }

  argumentReporterBoolean(args: BlockArguments, util: BlockUtility): unknown {
    const value = util.getParam(args.VALUE);
    if (value !== null) return value;
    const name = String(args.VALUE).toLowerCase().trim().replace(/\s+/g, ' ').replace(/\?$/, '').trim();
    return name === 'is ovelt' || (name === 'is compiled' && this.runtime.compilerOptions.enabled) || 0;
  }
}
