import {branchesOf, type IntermediateScript, type IntermediateStack} from './intermediate';
import {StackOpcode as S} from './opcodes';

/**
 * Custom blocks that call each other at their ends may be a game's endless loop: each then leaves its last call to whoever
 * has called it, instead of waiting for it. Notes which calls these are. Such blocks can always pause, as those that call
 * themselves do. Without screen refresh they would never let go of the page, and stay as they are.
 */
export function findLastCalls(procedures: Readonly<Record<string, IntermediateScript>>): void {
  for (const script of Object.values(procedures)) {
    if (script.lastCalls) continue;
    script.lastCalls = new Set();
    if (script.isWarp || !script.stack || mayAnswer(script.stack)) continue;
    for (const variant of endsOf(script.stack))
      if (leadsTo(script.procedureVariant, variant, procedures)) script.lastCalls.add(variant);
    if (script.lastCalls.size) script.yields = true;
  }
}

/** The custom blocks that may be the last thing in a stack. */
function endsOf({blocks}: IntermediateStack): string[] {
  const {opcode, inputs = {}} = blocks.at(-1) ?? {};
  if (opcode === S.PROCEDURE_CALL) return [inputs.variant];
  return opcode === S.CONTROL_IF_ELSE ? branchesOf(inputs).flatMap(endsOf) : [];
}

function leadsTo(goal: string, start: string, procedures: Readonly<Record<string, IntermediateScript>>): boolean {
  const reached = new Set([start]);
  for (const each of reached) for (const next of procedures[each]?.dependedProcedures ?? []) reached.add(next);
  return reached.has(goal);
}

/** Whoever calls the block gets the answer of that call, not of one within. */
export const mayAnswer = ({blocks}: IntermediateStack): boolean =>
  blocks.some(({opcode, inputs}) => answering.has(opcode) || branchesOf(inputs).some(mayAnswer));

/** Among them what others write as text. */
const answering = new Set<S>([S.PROCEDURE_RETURN, S.RAW_SOURCE, S.EXTENSION, S.OLD_COMPILER_COMPATIBILITY_LAYER]);
