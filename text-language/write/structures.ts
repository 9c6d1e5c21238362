/*
 * Writes the blocks that need more than a row of values: branches, loops over a variable, cases,
 * stops, returns and assignments. The map leads from an opcode to its function, which first checks
 * that its form covers the whole block and returns null if not. Only after these checks is any
 * value or body written. Assignments also share `declared` in the writer's context, so the order
 * in which blocks are written decides which one says `local`.
 */
import type {BlockEntry} from '../../serialization/sb3/format';
import {fieldCount, isBranch, isPlainField} from './block-shapes';
import type {BlockWriter} from './block-text';
import {isIdentifier, quote} from './names';

/** Null when the form cannot say all that the block has. */
type Structure = (writer: BlockWriter, block: BlockEntry, indent: string) => string | null;

/** Blocks whose form is more than a row of values. All others are rows of the tables of words. */
export const structures: ReadonlyMap<string, Structure> = new Map<string, Structure>([
  ['control_if', branching],
  ['control_if_else', branching],
  ['control_for_each', counting],
  ['control_case', (writer, block, indent) => caseText(writer, block, indent, '')],
  ['control_case_fallthrough', (writer, block, indent) => caseText(writer, block, indent, ' fallthrough')],
  ['control_stop', stopping],
  ['procedures_return', answering],
  ['data_setvariableto', assignment],
  ['data_changevariableby', assignment]
]);

/** Whether the block has no inputs, branches and fields but these. */
function hasOnly(
  writer: BlockWriter,
  block: BlockEntry,
  inputs: readonly string[],
  branches: readonly string[],
  fields = 0
): boolean {
  // Inputs and branches may be fewer than those listed, so an `if` without a condition still
  // passes. The number of fields has to match exactly.
  return (
    !block.mutation &&
    fieldCount(block) === fields &&
    writer.inputsOf(block).every(name => inputs.includes(name)) &&
    Object.keys(block.inputs ?? {}).every(name => !isBranch(name) || branches.includes(name))
  );
}

function isBranching(writer: BlockWriter, block: BlockEntry): boolean {
  if (block.opcode === 'control_if') return hasOnly(writer, block, ['CONDITION'], ['SUBSTACK']);
  return block.opcode === 'control_if_else' && hasOnly(writer, block, ['CONDITION'], ['SUBSTACK', 'SUBSTACK2']);
}

function branching(writer: BlockWriter, block: BlockEntry, indent: string): string | null {
  if (!isBranching(writer, block)) return null;
  const text = `if ${writer.value(block, 'CONDITION')}${writer.body(block, 'SUBSTACK', indent)}`;
  if (block.opcode === 'control_if') return text;
  // An else branch that holds a single `if` is written as `else if` instead of a nested block.
  // That inner block is tested with `isBranching` beforehand, so the recursive call does not
  // return null in the middle of a text.
  const next = writer.single(block, 'SUBSTACK2', inner => isBranching(writer, inner));
  return `${text} else${next ? ` ${branching(writer, next, indent)}` : writer.body(block, 'SUBSTACK2', indent)}`;
}

function counting(writer: BlockWriter, block: BlockEntry, indent: string): string | null {
  if (!writer.has(block, ['VALUE'], 1) || !hasOnly(writer, block, ['VALUE'], ['SUBSTACK'], 1)) return null;
  const name = writer.scope.assigned(block)?.text;
  // The loop takes a plain identifier only. A variable that has to be written as `vars["my var"]`
  // makes the form fail.
  if (name === undefined || !isIdentifier(name)) return null;
  return `for ${name} in ${writer.value(block, 'VALUE')}${writer.body(block, 'SUBSTACK', indent)}`;
}

function caseText(writer: BlockWriter, block: BlockEntry, indent: string, mark: string): string | null {
  if (!writer.has(block, ['VALUE']) || !hasOnly(writer, block, ['VALUE'], ['SUBSTACK'])) return null;
  return `case ${writer.value(block, 'VALUE')}${mark}${writer.body(block, 'SUBSTACK', indent)}`;
}

function stopping(writer: BlockWriter, block: BlockEntry): string | null {
  const option = block.fields?.STOP_OPTION;
  if (!isPlainField(option) || !writer.has(block, [], 1)) return null;
  // Stopping this script is written as `return;`. Of the other options, `other scripts in sprite`
  // becomes `stop other_scripts_in_sprite;`, and one without a word of its own is quoted.
  if (option[0] === 'this script') return 'return;';
  const isWord = ['all', 'other scripts in sprite'].includes(option[0]);
  return `stop ${isWord ? option[0].replaceAll(' ', '_') : quote(option[0])};`;
}

function answering(writer: BlockWriter, block: BlockEntry): string | null {
  // A value is required, because `return;` alone is already the form for stopping the script.
  return !block.mutation && writer.has(block, ['VALUE']) ? `return ${writer.value(block, 'VALUE')};` : null;
}

function assignment(writer: BlockWriter, block: BlockEntry): string | null {
  const target = writer.scope.assigned(block);
  if (!target || block.mutation || !writer.has(block, ['VALUE'], 1)) return null;
  const value = writer.value(block, 'VALUE');
  // A change never declares a local, so it leaves `declared` as it is.
  if (block.opcode === 'data_changevariableby') return `${target.text} += ${value};`;
  const {declared} = writer.context;
  // Only the first assignment written for a local gets the word: `local n = 1;` is followed by `n
  // = 2;`. Variables that are not the script's own have no `local` in their target and never get
  // it.
  const isNew = target.local !== undefined && !declared.has(target.local);
  if (isNew) declared.add(target.local!);
  return `${isNew ? 'local ' : ''}${target.text} = ${value};`;
}
