import {InputType as T} from '../input-type';
import type {IntermediateInput as Value, IntermediateStackBlock as StackBlock} from '../intermediate';
import {InputOpcode as I} from '../opcodes';
import {sanitize, toLiteral} from '../source-text';
import type {JSGenerator} from './js-generator';

/** Blocks that other code runs: the interpreter's functions, addons, extensions, and authors who write source text. */

type Node = Value | StackBlock;

/**
 * The text that runs an interpreted block function. With `useFlags` the loop around it learns that the script waited
 * for a promise; `branchInfo` names the record of a block with branches.
 */
export function generateCompatibilityLayerCall(
  js: JSGenerator,
  {inputs}: Node,
  useFlags: boolean,
  branchInfo: string | null = null
): string {
  const {opcode, id, fields, mutation} = inputs;
  const members = [descendInputRecord(js, inputs.inputs)];
  for (const [name, value] of Object.entries(fields)) members.push(`"${sanitize(name)}":"${sanitize(String(value))}",`);
  if (mutation) members.push(`"mutation":${JSON.stringify(mutation)},`);
  const run = js.evaluateOnce(`runtime.getOpcodeFunction("${sanitize(opcode)}")`);
  return callFunction(js, `{${members.join('')}}`, run, `${useFlags}, "${sanitize(id)}", ${branchInfo}`);
}

export function descendAddonCall(js: JSGenerator, {inputs: {code, arguments: args, blockId}}: Node): string {
  const run = `runtime.getAddonBlock("${sanitize(code)}").callback`;
  return callFunction(js, `{${descendInputRecord(js, args)}}`, run, `false, "${sanitize(blockId)}", null`);
}

function callFunction(js: JSGenerator, args: string, run: string, rest: string): string {
  js.yielded();
  // Custom blocks of the stage run for the stage, whoever calls them.
  const target = js.script.isGlobal ? ', target' : '';
  return `yield* executeInCompatibilityLayer(${args}, ${run}, ${js.isWarp}, ${rest}${target})`;
}

/** The members of an object literal. */
function descendInputRecord(js: JSGenerator, inputs: Record<string, Value>): string {
  return Object.entries(inputs)
    .map(([name, input]) => `"${sanitize(name)}":${js.descendInput(input)},`)
    .join('');
}

/** The text that an extension writes for its own block. */
export function generateExtensionCompilerSource(js: JSGenerator, node: Node): string {
  const {compiler, inputs, fields, mutation} = node.inputs;
  const read =
    (write: (input: Value) => string) =>
    (name: string): string =>
      Object.hasOwn(inputs, name) ? write(inputs[name]) : '""';
  const as = (type: number) => read(input => js.descendInput(input.toType(type)));
  const input = Object.assign(
    read(each => js.descendInput(each)),
    {
      raw: read(each => (each.opcode === I.CONSTANT ? String(each.inputs.value) : js.descendInput(each))),
      number: as(T.NUMBER),
      numberOrNaN: as(T.NUMBER_OR_NAN),
      string: as(T.STRING),
      boolean: as(T.BOOLEAN)
    }
  );
  const field = (name: string): string => toLiteral(String(Object.hasOwn(fields, name) ? fields[name] : ''));
  const names = {runtime: 'runtime', target: 'target', stage: 'stage'};
  const source: unknown = compiler.compile({input, field, mutation, ...names});
  if (typeof source !== 'string') throw new TypeError('Extension compiler must return JavaScript source');
  return source;
}

/** The text that a block's author wrote, with the values of reporters filled in. */
export function generateRawSource(js: JSGenerator, fragments: readonly Value[]): string {
  return fragments
    .map((fragment): string => {
      if (fragment.opcode === I.CONSTANT) return String(fragment.inputs.value);
      if (fragment.opcode === I.RAW_SOURCE) return generateRawSource(js, fragment.inputs.fragments);
      return js.descendInput(fragment);
    })
    .join('');
}

// An author's text runs when its block does, and not before. One that closes the function around it would run as soon
// as the project loads, so only text that is whole by itself gets into a script.

const GeneratorFunction = function* () {}.constructor as FunctionConstructor;

export function isExpression(source: string, inGenerator: boolean): boolean {
  // No text closes both kinds of bracket.
  return isStatements(`return (${source}\n)`, inGenerator) && isStatements(`return [${source}\n]`, inGenerator);
}

export function isStatements(source: string, inGenerator: boolean): boolean {
  try {
    return Boolean(new (inGenerator ? GeneratorFunction : Function)(source));
  } catch {
    return false;
  }
}
