import type {BlockEntry, FieldArray, InputArray} from '../../serialization/sb3/format';
import {procedureSlots} from '../slots';
import {stdlibPackageInfo, stdlibProcedureIndex} from '../stdlib/packages';
import {fieldKeys} from '../words';
import {activeOf, fieldCount, isBranch} from './block-shapes';
import type {BlockWriter} from './block-text';
import {keyText, quote} from './names';
import {readTextList, type Procedure} from './procedures';

/** A call of a custom block by its name: `@jump(10)`, or `json.get(…)` for those of packages. */
export function procedureCall(writer: BlockWriter, block: BlockEntry, isStatement: boolean): string | null {
  const {proccode, return: kind} = block.mutation ?? {proccode: undefined, return: undefined};
  const procedure = writer.context.procedures.get(proccode);
  const isReporter = Boolean(kind) && kind !== '0' && kind !== 'false';
  if (!procedure?.ident || isReporter === isStatement || fieldCount(block)) return null;
  if (isReporter && (String(kind) === '2') !== (procedure.returns === '2')) return null;
  const slots = procedureSlots(proccode);
  const values = argumentKeys(block, procedure).map((key, i) => writer.value(block, key, slots[i]));
  return `${nameOf(writer, procedure.ident)}(${values.join(', ')})`;
}

function nameOf({context}: BlockWriter, ident: string): string {
  const ofPackage = stdlibProcedureIndex.get(ident);
  const isImported = ofPackage && [...context.packages].some(id => stdlibPackageInfo.get(id)!.defs.has(ident));
  return isImported ? `${ofPackage.namespace}.${ofPackage.method}` : `@${ident}`;
}

/** The inputs that hold a call's arguments: calls may have older ids than the definition. */
function argumentKeys(block: BlockEntry, {parameters}: Procedure): string[] {
  const ids = readTextList(block.mutation?.argumentids);
  const isSame = ids.length === parameters.length;
  return parameters.map(({id}, i) => (isSame && Object.hasOwn(block.inputs ?? {}, ids[i]) ? ids[i] : id));
}

/** The form for blocks without words of their own: a call that names everything the block has. */
export function genericCall(writer: BlockWriter, given: BlockEntry, indent: string, isStatement: boolean): string {
  const block = given.opcode === 'procedures_call' ? withSourceNames(writer, given) : given;
  const {opcode, mutation} = block;
  const args = positionalArguments(writer, block, isStatement) ?? [
    ...writer.inputsOf(block).map(name => keyedInput(writer, block, name)),
    // These two are buttons.
    ...Object.entries(block.fields ?? {})
      .filter(([name]) => name !== 'PLUS' && name !== 'MINUS')
      .map(([name, field]) => keyedField(writer, name, field)),
    ...(mutation ? [`mutation: ${JSON.stringify(mutation)}`] : [])
  ];
  const callee = writer.scope.callee(opcode);
  const text = callee ? `${callee}(${args.join(', ')})` : `raw(${[quote(opcode), ...args].join(', ')})`;
  if (!isStatement) return text;
  const branches = branchesOf(block);
  return branches.length ? text + branches.map(name => writer.body(block, name, indent)).join('') : `${text};`;
}

/** The names of all branches up to the last that has blocks: the reader counts them. */
function branchesOf(block: BlockEntry): string[] {
  const numbers = Object.keys(block.inputs ?? {})
    .filter(isBranch)
    .map(name => Number(name.slice('SUBSTACK'.length) || 1));
  const last = Math.max(0, ...numbers.filter(Number.isInteger));
  return Array.from({length: last}, (_, i) => (i ? `SUBSTACK${i + 1}` : 'SUBSTACK'));
}

/** Blocks whose inputs are called A, B, C and so on, and that have nothing else, need no names. */
function positionalArguments(writer: BlockWriter, block: BlockEntry, isStatement: boolean): string[] | null {
  const names = writer.inputsOf(block);
  const isInOrder = names.length <= 26 && names.every((name, i) => name === String.fromCharCode(65 + i));
  if (!names.length || !isInOrder || block.mutation || fieldCount(block)) return null;
  const values = names.map(name => writer.value(block, name));
  // A reporter with one text is a choice of a menu.
  const isLikeMenu =
    names.length === 1 && (values[0].startsWith('"') || writer.find(activeOf(block.inputs!.A))?.shadow);
  return isLikeMenu && !isStatement ? [`A: ${values[0]}`] : values;
}

function keyedInput(writer: BlockWriter, block: BlockEntry, name: string): string {
  const text = writer.value(block, name);
  // Behind a colon, these would fill a field.
  const isLikeField =
    (fieldKeys.has(name) && /^[[{]/.test(text)) ||
    (name === 'VARIABLE' && /^vars?[[(]/.test(text)) ||
    (name === 'LIST' && /^lists?[[(]/.test(text)) ||
    (name === 'BROADCAST_OPTION' && text.startsWith('broadcast('));
  return `${keyText(name)}${isLikeField ? '= ' : ': '}${text}`;
}

function keyedField({scope}: BlockWriter, name: string, field: FieldArray): string {
  const key = keyText(name);
  const [value, id] = Array.isArray(field) ? field : [field];
  if (typeof value !== 'string') return `field ${key}: ${JSON.stringify(field)}`;
  const withId = (kind: 'variables' | 'lists'): string =>
    quote(value) + (scope.isKnown(kind, value, id) ? '' : `, ${quote(String(id))}`);
  if (name === 'VARIABLE') return `${key}: var(${withId('variables')})`;
  if (name === 'LIST') return `${key}: list(${withId('lists')})`;
  if (name === 'BROADCAST_OPTION') return `${key}: broadcast(${quote(value)})`;
  return `field ${key}: ${id === undefined || id === null ? quote(value) : JSON.stringify(field)}`;
}

/** A call of a custom block whose arguments have the names that its definition gets. */
function withSourceNames({context}: BlockWriter, block: BlockEntry): BlockEntry {
  const procedure = context.procedures.get(block.mutation?.proccode);
  if (!procedure) return block;
  const inputs: Record<string, InputArray> = {};
  argumentKeys(block, procedure).forEach((key, i) => {
    const input = block.inputs?.[key];
    if (input) inputs[procedure.parameters[i].ident] = input;
  });
  const argumentids = JSON.stringify(procedure.parameters.map(({ident}) => ident));
  return {...block, inputs, mutation: {...block.mutation!, argumentids}};
}
