/*
 * Writes blocks whose text is a fixed word with values, either as a statement or as a call with
 * brackets. Both entry points ask `fittingRow` for the first row of the block's opcode that
 * `fits`, and only then let `partText` write the parts. Checking has to come first, because
 * `partText` takes for granted that the fields and inputs it reads exist. When no row can say
 * everything the block has, the result is null and the caller must find another form.
 */
import type {BlockEntry} from '../../serialization/sb3/format';
import {MESSAGE, TEXT, VARIABLE} from '../slots';
import {functionWords, statementWords, type WordPart, type WordRow} from '../words';
import {activeOf, choiceOf, isBranch, isPlainField} from './block-shapes';
import type {BlockWriter} from './block-text';
import {bareOrQuoted, isFreeName, isIdentifier, isReserved, quote} from './names';

/**
 * Rows of one opcode keep the order of the table. This matters because the first that fits is
 * taken, so a narrower row has to stand ahead of a broader one.
 */
function byOpcode(rows: readonly WordRow[]): ReadonlyMap<string, WordRow[]> {
  const map = new Map<string, WordRow[]>();
  for (const row of rows) if (!row.onlyRead) map.set(row.opcode, [...(map.get(row.opcode) ?? []), row]);
  return map;
}
const statementRows = byOpcode(statementWords);
const functionRows = byOpcode(functionWords);

/** The block as a statement of its own word; null when no row of the table can say all of it. */
export function statementRow(writer: BlockWriter, block: BlockEntry, indent: string): string | null {
  const row = fittingRow(writer, block, statementRows);
  if (!row) return null;
  let text = row.word;
  let separator = ' ';
  for (const part of row.parts) {
    // A branch ends the statement without a semicolon, and parts behind it would not be written.
    // It therefore has to be the last part of its row.
    if (part.kind === 'branch') return text + writer.body(block, part.input, indent);
    // Changes the separator for the next written part only. In `setEffect ghost to 5;` the effect
    // follows a space, then `to` makes the separator ` to ` for the 5. A comma gets no space in
    // front, as in `gotoXY 1, 2;`.
    if (part.kind === 'between') {
      separator = part.text === ',' ? ', ' : ` ${part.text} `;
    } else if (isWritten(part)) {
      text += separator + partText(writer, part, block);
      separator = ' ';
    }
  }
  return `${text};`;
}

/** The block as a word with its values in brackets. */
export function functionRow(writer: BlockWriter, block: BlockEntry): string | null {
  const row = fittingRow(writer, block, functionRows);
  return (
    row &&
    `${row.word}(${row.parts
      .filter(isWritten)
      .map(part => partText(writer, part, block))
      .join(', ')})`
  );
}

type WrittenPart = Exclude<WordPart, {kind: 'between' | 'fixed' | 'chosen' | 'branch'}>;
/**
 * Parts of the kinds `fixed` and `chosen` are compared in `fitsPart` but not written: the row's
 * word already implies their value.
 */
const isWritten = (part: WordPart): part is WrittenPart =>
  part.kind !== 'between' && part.kind !== 'fixed' && part.kind !== 'chosen' && part.kind !== 'branch';

function fittingRow(
  writer: BlockWriter,
  block: BlockEntry,
  rows: ReadonlyMap<string, readonly WordRow[]>
): WordRow | null {
  // No row has words for a mutation, so writing such a block by its row would lose it.
  if (block.mutation) return null;
  return rows.get(block.opcode)?.find(({parts}) => fits(writer, parts, block)) ?? null;
}

/** Whether a row's parts are all that the block has. */
function fits(writer: BlockWriter, parts: readonly WordPart[], block: BlockEntry): boolean {
  // What the row accounts for is collected here and then held against what the block really has. A
  // field or input that no part names must make the row fail, or it would vanish from the text.
  const inputs: string[] = [];
  let fields = 0;
  let hasBranch = false;
  for (const part of parts) {
    if (part.kind === 'between') continue;
    if (!fitsPart(writer, part, block)) return false;
    if (part.kind === 'branch') hasBranch = true;
    else if ('field' in part) fields++;
    // Conditions may be empty.
    else if (part.kind !== 'condition' || writer.holds(block, part.input)) inputs.push(part.input);
  }
  // A row can write one branch, `SUBSTACK`. Any other branch, or a `SUBSTACK` in a row without a
  // branch part, rules the row out.
  const branches = Object.keys(block.inputs ?? {}).filter(isBranch);
  return writer.has(block, inputs, fields) && branches.every(name => hasBranch && name === 'SUBSTACK');
}

function fitsPart(writer: BlockWriter, part: Exclude<WordPart, {kind: 'between'}>, block: BlockEntry): boolean {
  if ('field' in part) {
    const field = block.fields?.[part.field];
    if (!field) return false;
    if (part.kind === 'variable') return writer.scope.isKnown('variables', field[0], field[1]);
    if (part.kind === 'list') return writer.scope.list(block) !== null;
    if (!isPlainField(field)) return false;
    if (part.kind === 'fixed') return field[0] === part.value;
    // The effect is written in lower case with underscores for spaces, so only names that survive
    // the way back are accepted. `GHOST` passes; `Ghost` and `MY_EFFECT` do not, as the latter
    // would look like `MY EFFECT`.
    return part.kind !== 'effect' || (/^[^a-z_]+$/.test(field[0]) && field[0] === field[0].toUpperCase());
  }
  if (part.kind !== 'menu' && part.kind !== 'chosen') return true;
  const active = activeOf(block.inputs?.[part.input]);
  // A choice from a menu is written as quoted text. A text literal in its place would look the
  // same, so it is refused, while other literals are written as values.
  if (Array.isArray(active)) return part.kind === 'menu' && active[0] !== TEXT;
  const inner = writer.find(active);
  // A reporter dropped onto the menu, or nothing at all, can be written as a value. A `chosen`
  // part needs the menu's own shadow block to compare with.
  if (!inner?.shadow) return part.kind === 'menu';
  const choice = inner.opcode === part.menu ? choiceOf(inner, part.input) : null;
  return choice !== null && (part.kind === 'menu' || choice === part.value);
}

function partText(writer: BlockWriter, part: WrittenPart, block: BlockEntry): string {
  switch (part.kind) {
    case 'value':
    case 'condition':
      return writer.value(block, part.input);
    case 'menu': {
      const inner = writer.find(activeOf(block.inputs![part.input]));
      const choice = inner?.shadow ? choiceOf(inner, part.input) : null;
      // The choice is null here only when no shadow block is there, since `fitsPart` has refused
      // shadows without one.
      return choice === null ? writer.value(block, part.input) : quote(choice);
    }
    case 'message':
      return messageText(writer, block, part.input);
    case 'list':
      return writer.scope.list(block)!;
    case 'effect': {
      const [name] = block.fields![part.field];
      const word = name.toLowerCase().replaceAll(' ', '_');
      return isIdentifier(word) ? word : quote(name);
    }
    case 'variable': {
      const [name] = block.fields![part.field];
      return bareOrQuoted(name, isFreeName(name));
    }
    case 'choice':
      return quote(block.fields![part.field][0]);
  }
}

/** Behind `broadcast`, a bare name is the message itself. */
function messageText(writer: BlockWriter, block: BlockEntry, input: string): string {
  const active = activeOf(block.inputs![input]);
  if (Array.isArray(active)) {
    const [code, name, id] = active;
    if (code === MESSAGE) return bareOrQuoted(String(name), isIdentifier(name) && !isReserved(name));
    // The form with `vars` is needed even for a name that could stand bare elsewhere: `broadcast
    // score` would send a message called score, not the variable's value.
    if (code === VARIABLE && writer.scope.isKnown('variables', name, id)) return `vars[${quote(name)}]`;
  }
  const inner = writer.find(active);
  // The opcode is tested before the call of `claim`, so that a block of another kind is left
  // unclaimed for `writer.value`.
  const isArgument = inner?.opcode.startsWith('argument_reporter') && writer.claim(active as string);
  return isArgument ? writer.argument(inner!, true) : writer.value(block, input);
}
