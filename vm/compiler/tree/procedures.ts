/*
 * Decides what a call of a custom block compiles to. The signature is read first and the arguments
 * are descended in its order; then an addon's block is preferred to a definition. A found
 * definition is also entered in the script's `dependedProcedures`, once per variant.
 */
import type {BlockRecord} from '../../../project/records';
import type {IntermediateInput} from '../intermediate';
import {InputOpcode} from '../opcodes';
import type {ScriptTreeGenerator} from './script-tree-generator';

export interface ProcedureCall {
  opcode: typeof InputOpcode.PROCEDURE_CALL | typeof InputOpcode.ADDON_CALL | typeof InputOpcode.NOP;
  inputs: Record<string, any>;
  yields: boolean;
}

const nothing: ProcedureCall = {opcode: InputOpcode.NOP, inputs: {}, yields: false};

/** What a call does: run an addon's block, or else a custom block; nothing when neither is there. */
export function getProcedureInfo(tree: ScriptTreeGenerator, call: BlockRecord): ProcedureCall {
  const code: string = call.mutation?.proccode;
  const signature = tree.procedureBlocks.getProcedureParamNamesIdsAndDefaultsResolved(code);
  if (!signature) return nothing;
  const [names, ids, defaults] = signature;
  const args = ids.map((id, i): IntermediateInput =>
    call.inputs[id]?.block
      ? tree.descendInputOfBlock(call, id, true)
      : tree.createConstantInput(defaults[i] ?? '', true)
  );

  if (tree.runtime.getAddonBlock(code)) {
    const inputs = {code, arguments: Object.fromEntries(names.map((name, i) => [name, args[i]])), blockId: call.id};
    return {opcode: InputOpcode.ADDON_CALL, inputs, yields: true};
  }

  const found = tree.procedureBlocks.getProcedureDefinitionResolved(code);
  const definition = found?.blocks.getBlock(found.definition);
  if (!found || !definition) return nothing;
  const {script} = tree;
  // Warp is inherited: called from a warp script, 'jump' becomes 'Wjump' even if its definition is
  // not warp. `setProcedureVariant` cuts the letter off again.
  const variant = (script.isWarp || found.blocks.getProcedureWarp(definition.id) ? 'W' : 'Z') + code;
  if (!script.dependedProcedures.includes(variant)) script.dependedProcedures.push(variant);
  // A procedure that calls itself outside warp yields, so that endless recursion cannot block
  // everything else.
  const yields = !script.isWarp && code === script.procedureCode;
  return {opcode: InputOpcode.PROCEDURE_CALL, inputs: {code, variant, arguments: args}, yields};
}
