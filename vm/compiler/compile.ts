/*
 * Turns a thread's script into functions in three passes: blocks become an intermediate form, this
 * is optimized in place, and then JavaScript is made for the entry and for each variant of a
 * procedure.
 */
import type {CompiledScript} from '../engine/compile-cache';
import type {Thread} from '../engine/thread';
import type {IntermediateScript} from './intermediate';
import {IRGenerator} from './ir-generator';
import {JSGenerator} from './js/js-generator';
import {IROptimizer} from './optimizer';

/** The thread's script and every custom block that it reaches, as functions. Throws on what cannot be compiled. */
export function compileThread(thread: Thread): CompiledScript {
  const generator = new IRGenerator(thread);
  const ir = generator.generate();
  new IROptimizer(ir).optimize();

  const target = thread.target!;
  // The result is kept on the script object, so a second request generates nothing. A global
  // script is generated for the stage, whichever target calls it.
  const compile = (script: IntermediateScript): any =>
    (script.cachedCompileResult ??= new JSGenerator(
      script,
      ir,
      script.isGlobal ? target.runtime.getTargetForStage()! : target
    ).compile());
  const startingFunction = compile(ir.entry);
  const procedures = Object.entries(ir.procedures).map(([variant, script]) => [variant, compile(script)]);
  return {
    startingFunction,
    procedures: Object.fromEntries(procedures),
    executableHat: ir.entry.executableHat,
    usesGlobalProcedures: generator.usesGlobalProcedures
  };
}
