/*
 * Turns one script into text, choosing its frame by the first block: `when` for a known hat, `def`
 * for a definition and `script` for everything else, loose variables and lists included. The frame
 * and its comments are written here, while the blocks inside come from a `BlockWriter` made for
 * this script. The writer's context carries the script's locals and parameters, so names are
 * resolved per script.
 */
import type {BlockEntry, CommentEntry, Primitive} from '../../serialization/sb3/format';
import {defaultProccode} from '../emit/emit-script';
import {LIST} from '../slots';
import {hatWords} from '../words';
import {BlockWriter} from './block-text';
import {commentLine, isSimple, lineComment, stepText} from './comments';
import type {ScriptContext, TargetContext} from './context';
import type {LocalVariables} from './locals';
import {bareOrQuoted, isIdentifier, quote} from './names';
import {prototypeOf, type Parameter} from './procedures';

const INDENT = '  ';
const noLocals: LocalVariables = new Map();

/** One script of a target, from its first block on. The last line has no line break. */
export function scriptToText(
  topId: string,
  target: TargetContext,
  localVariables: ReadonlyMap<string, LocalVariables>
): string {
  const locals = localVariables.get(topId) ?? noLocals;
  // `ownNames` and `declared` are made anew for each script. Sharing `declared` between scripts
  // would leave out `local` where a later script first assigns a variable of the same name.
  const context: ScriptContext = {
    ...target,
    locals,
    ownNames: new Set(locals.values()),
    declared: new Set(),
    parameters: []
  };
  const entry = target.blocks[topId];
  const comment = target.comments.get(topId);
  if (Array.isArray(entry)) return looseValue(entry, comment, new BlockWriter(context));
  if (entry.opcode === 'procedures_definition') return definition(topId, entry, comment, context);
  const writer = new BlockWriter(context);
  const hat = hatText(entry, writer);
  // The chain starts at the first block itself here, since the header says nothing of it but its
  // place.
  if (hat === null) return `script${place(entry)} {\n${writer.chain(topId, INDENT)}}`;
  // The hat is written as part of the header and the chain starts behind it, so it is claimed
  // here.
  writer.claim(topId);
  // A line comment in the body would belong to the next block.
  const above = comment && isSimple(comment) ? `${lineComment(comment)}\n` : '';
  const inside = comment && !isSimple(comment) ? `${INDENT}${commentLine(comment)}\n` : '';
  const body = inside + writer.chain(entry.next ?? null, INDENT);
  // An empty body still gets a blank line between the braces, whereas an empty definition ends in
  // `{}`.
  return `${above}when ${hat}${place(entry)} {\n${body || '\n'}}`;
}

const place = ({x, y}: BlockEntry): string => ` at ${round(x)},${round(y)}`;
const round = (value: unknown): number => Math.round(Number(value)) || 0;

/** A variable or list that lies on the workspace by itself. */
function looseValue([code, name, id, x, y]: Primitive, comment: CommentEntry | undefined, writer: BlockWriter): string {
  // A loose entry is an array and not a block. It is dressed up as a reporter with one field so
  // that `writer.statement` can write it like any other step.
  const [opcode, field] = code === LIST ? ['data_listcontents', 'LIST'] : ['data_variable', 'VARIABLE'];
  const block: BlockEntry = {opcode, fields: {[field]: [name, id]}};
  const text = stepText(comment, writer.statement(block, INDENT), INDENT);
  return `script at ${round(x)},${round(y)} {\n${text}}`;
}

function definition(
  topId: string,
  entry: BlockEntry,
  comment: CommentEntry | undefined,
  context: ScriptContext
): string {
  const prototype = prototypeOf(context.blocks, entry);
  const parameters = prototype ? context.procedures.parametersOf(prototype) : [];
  // The context came with an empty list of parameters, so the writer needs one that has them.
  // Otherwise names in the body would not be checked against the parameters.
  const writer = new BlockWriter({...context, parameters});
  writer.claim(topId);
  const header = prototype ? signature(prototype, parameters, context) : 'def @proc()';
  // Put first in the body, where a line comment belongs to the definition, unlike with a hat.
  const own = comment ? `${INDENT}${isSimple(comment) ? lineComment(comment) : commentLine(comment)}\n` : '';
  const body = own + firstOfDefinition(entry.next ?? null, writer);
  return `${header}${place(entry)} {${body && `\n${body}`}}`;
}

/** Comments in front of the first block belong to the definition, so that the block's own stands behind it. */
function firstOfDefinition(first: string | null, writer: BlockWriter): string {
  const comment = first === null ? undefined : writer.context.comments.get(first);
  if (!comment || !isSimple(comment)) return writer.chain(first, INDENT);
  const block = writer.claim(first!);
  if (!block) return '';
  // The comment goes behind the statement, as in `changeY h; // of the first block`. In front, it
  // would be taken for the definition's. Only the first block needs this, so the chain goes on
  // from the next one.
  const text = `${INDENT}${writer.statement(block, INDENT)} ${lineComment(comment)}\n`;
  return text + writer.chain(block.next ?? null, INDENT);
}

function signature(prototype: BlockEntry, parameters: readonly Parameter[], {procedures}: ScriptContext): string {
  const {proccode, warp, global, customcolor} = prototype.mutation!;
  const {ident, returns} = procedures.get(proccode)!;
  const hasPlainNames = parameters.every(({name, ident: own}) => name === own);
  // The proccode is left out only if a reader can rebuild it from the name and the number of
  // parameters. A block that shows `jump %s fast %b` under the name `jump_fast` has to quote it.
  const isDefault = hasPlainNames && proccode === defaultProccode(ident!, parameters.length);
  // A parameter whose name cannot serve as its identifier is written with both, as in `speed("my
  // speed")`.
  const names = parameters.map(({name, ident: own}) => (name === own ? own : `${own}(${quote(name)})`));
  return [
    `def @${ident}(${names.join(', ')})`,
    ...(isDefault ? [] : [quote(proccode)]),
    ...(String(warp) === 'true' ? ['warp'] : []),
    ...(String(global) === 'true' ? ['global'] : []),
    ...(returns === '2' ? ['returns=2'] : []),
    ...(customcolor ? [`color=${quote(String(customcolor))}`] : [])
  ].join(' ');
}

/** What stands behind `when`; null for blocks without such a word. */
function hatText(block: BlockEntry, writer: BlockWriter): string | null {
  if (block.mutation) return null;
  const {opcode, fields = {}} = block;
  if (opcode === 'event_whengreaterthan') {
    const menu = fields.WHENGREATERTHANMENU?.[0];
    const isKnown = (menu === 'LOUDNESS' || menu === 'TIMER') && writer.has(block, ['VALUE'], 1);
    // With the menu at `LOUDNESS` and a value of 10 this gives `loudness > 10`.
    return isKnown ? `${menu.toLowerCase()} > ${writer.value(block, 'VALUE')}` : null;
  }
  const row = hatWords.find(hat => hat.opcode === opcode);
  if (!row || !writer.has(block, [], row.field ? 1 : 0)) return null;
  if (!row.field) return row.word;
  const name = fields[row.field]?.[0];
  // A bare `at` would look like the start of the script's place, so it is quoted.
  return typeof name === 'string' ? `${row.word} ${bareOrQuoted(name, isIdentifier(name) && name !== 'at')}` : null;
}
