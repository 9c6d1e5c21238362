/*
 * Turns a seed for which the interpreter and the compiler disagree into a short report: the first
 * differences, and a project cut down as far as they persist. Possible cuts come from one numbered
 * walk over scripts, blocks and inputs, and each is judged by comparing again with the same seed.
 * What is left is compared once more for its values and printed as calls of b.
 */
import {isRecord} from '../../../common/empty-record';
import type {SmallBlock, SmallTarget} from '../../engine/small-project';
import {toLiteral} from '../source-text';
import {createProject, findDifference} from './compare';

/** How the random project of this seed differs, in few blocks; nothing when it does not. */
export async function explainDifference(seed: number): Promise<string | null> {
  const project = createProject(seed);
  if (!(await findDifference(project, seed))) return null;
  const smallest = await shrink(project, async smaller => Boolean(await findDifference(smaller, seed)));
  // The result is there as long as the comparison is repeatable: shrinking begins with a project
  // that differs and accepts nothing but others that do.
  const {way, interpreted, compiled} = (await findDifference(smallest, seed))!;
  return `${way}: ${differences(interpreted, compiled).slice(0, 3).join('; ')}\n${print(smallest)}`;
}

function differences(interpreted: any, compiled: any, path = ''): string[] {
  // Unlike ===, this takes NaN as equal to NaN and tells 0 from -0.
  if (Object.is(interpreted, compiled)) return [];
  if (![interpreted, compiled].every(value => value instanceof Object)) {
    return [`${path} ${show(interpreted)}, compiled ${show(compiled)}`];
  }
  return Object.keys({...interpreted, ...compiled}).flatMap(name =>
    differences(interpreted[name], compiled[name], `${path}/${name}`)
  );
}

/**
 * JSON would write NaN and Infinity as null and -0 as 0, which could hide the difference.
 */
const show = (value: unknown): string => (typeof value === 'number' ? toLiteral(value) : JSON.stringify(value));

/** The smallest project that can be had from this one by leaving things out, and that still fails. */
async function shrink(
  targets: SmallTarget[],
  fails: (smaller: SmallTarget[]) => Promise<boolean>
): Promise<SmallTarget[]> {
  let smallest = targets;
  for (let i = 0; ;) {
    const candidate = simplify(smallest, i);
    if (!candidate) return smallest;
    // After a success the index stays, because that number now belongs to the next possible cut of
    // the smaller project.
    if (await fails(candidate)) smallest = candidate;
    else i++;
  }
}

/** A copy with its step number `step` towards less taken; nothing when there is none. */
function simplify(targets: SmallTarget[], step: number): SmallTarget[] | null {
  const copy = structuredClone(targets);
  // Shared by the nested functions: each possible cut counts it down, and the one that finds it at
  // 0 is made. With step 2, two cuts are passed over and the third is made. The true has to end
  // the loops at once, since they walk arrays that have just changed.
  let left = step;
  const takes = (change: () => void): boolean => {
    if (left-- > 0) return false;
    change();
    return true;
  };
  const inStack = (stack: SmallBlock[], start: number): boolean => {
    for (let i = start; i < stack.length; i++) {
      if (isGuard(stack[i])) continue;
      if (
        takes(() => {
          stack.splice(i, 1);
        })
      )
        return true;
      for (const [name, inner] of Object.entries(stack[i].inputs ?? {})) {
        if (!Array.isArray(inner) || !name.startsWith('SUBSTACK')) continue;
        if (
          takes(() => {
            stack.splice(i, 1, ...inner);
          })
        )
          return true;
      }
      if (inBlock(stack[i])) return true;
    }
    return false;
  };
  const inBlock = (block: SmallBlock): boolean => {
    const inputs = block.inputs ?? {};
    for (const [name, value] of Object.entries(inputs)) {
      if (Array.isArray(value)) {
        if (name.startsWith('SUBSTACK') && inStack(value, 0)) return true;
      } else if (typeof value === 'object') {
        if (
          !guards(value) &&
          name !== 'BROADCAST_INPUT' &&
          takes(() => {
            inputs[name] = '1';
          })
        )
          return true;
        // The number of rounds stays small.
        const isWhole = ['control_repeat', 'control_for_each', 'event_broadcast'].includes(block.opcode);
        for (const inner of isWhole ? [] : Object.values(value.inputs ?? {})) {
          // Where the block contains "burn", an operand may take its place only if it contains
          // that, too.
          if (Array.isArray(inner) || guards(inner) !== guards(value)) continue;
          if (
            takes(() => {
              inputs[name] = inner;
            })
          )
            return true;
        }
        if (inBlock(value)) return true;
      }
    }
    return false;
  };
  for (const target of copy) {
    const {scripts = []} = target;
    for (let i = 0; i < scripts.length; i++) {
      // The walk starts at 1 because a script's first block can go only together with the whole
      // script.
      if (
        takes(() => {
          scripts.splice(i, 1);
        }) ||
        inStack(scripts[i], 1)
      )
        return copy;
    }
  }
  return null;
}

/** What ends a loop or a recursion has to stay. */
const guards = (value: unknown): boolean => JSON.stringify(value).includes('"burn"');
/**
 * JSON.stringify(undefined) is not a string, and includes would throw on it, so null stands in for
 * a missing condition.
 */
const isGuard = ({opcode, inputs}: SmallBlock): boolean => opcode === 'control_if' && guards(inputs?.CONDITION ?? null);

/** The project as one writes it in a test. */
function print(targets: SmallTarget[]): string {
  const input = (value: unknown): string =>
    Array.isArray(value)
      ? `[${value.map(block).join(', ')}]`
      : isRecord(value)
        ? block(value as unknown as SmallBlock)
        : JSON.stringify(value);
  const block = ({opcode, inputs = {}, fields = {}, mutation}: SmallBlock): string => {
    const args = [
      JSON.stringify(opcode),
      record(inputs, input),
      record(fields, value => JSON.stringify(value)),
      mutation ? `{mutation: ${JSON.stringify(mutation)}}` : ''
    ];
    // Empty arguments are cut from the end only; one in the middle has to stay, or later arguments
    // would move into its place.
    while (args.length > 1 && ['', '{}'].includes(args.at(-1)!)) args.pop();
    return `b(${args.join(', ')})`;
  };
  return targets
    .map(
      ({name, scripts = [], variables = {}}) =>
        `${name} ${JSON.stringify(variables)}\n${scripts
          .map(script => `  [${script.map(block).join(',\n    ')}]`)
          .join('\n')}`
    )
    .join('\n');
}

function record<T>(values: Record<string, T>, write: (value: T) => string): string {
  return `{${Object.entries(values)
    .map(([name, value]) => `${name}: ${write(value)}`)
    .join(', ')}}`;
}
