import {Cast} from '../../common/cast';
import {vmLog} from '../../common/logger';
import {getNumberInputType, InputType} from './input-type';
import {InputOpcode, type StackOpcode} from './opcodes';

/** A variable or list as compiled scripts find it. */
export interface VariableReference {
  scope: 'target' | 'stage';
  id: string;
  name: string;
  isCloud: boolean;
}

const casts = new Map<number, InputOpcode>([
  [InputType.BOOLEAN, InputOpcode.CAST_BOOLEAN],
  [InputType.NUMBER, InputOpcode.CAST_NUMBER],
  [InputType.NUMBER_INDEX, InputOpcode.CAST_NUMBER_INDEX],
  [InputType.NUMBER_OR_NAN, InputOpcode.CAST_NUMBER_OR_NAN],
  [InputType.STRING, InputOpcode.CAST_STRING],
  [InputType.COLOR, InputOpcode.CAST_COLOR]
]);

/** A value: a reporter, a constant or a conversion. */
export class IntermediateInput {
  static readonly getNumberInputType = getNumberInputType;

  /** `yields`: computing the value may suspend the script. */
  constructor(
    public opcode: InputOpcode,
    public type: number,
    public inputs: Record<string, any> = {},
    public yields = false
  ) {}

  isConstant(value: unknown): boolean {
    if (this.opcode !== InputOpcode.CONSTANT) return false;
    return this.inputs.value === value || (typeof value === 'number' && Number(this.inputs.value) === value);
  }

  isAlwaysType(type: number): boolean {
    return (this.type & type) === this.type;
  }

  isSometimesType(type: number): boolean {
    return (this.type & type) !== 0;
  }

  /** The value as one of the types that have a conversion. Constants are converted at once. */
  toType(type: number): IntermediateInput {
    const cast = casts.get(type);
    if (!cast) {
      const message = `Cannot cast to type: ${type}`;
      vmLog.warn(message, this);
      throw new Error(message);
    }
    if (this.isAlwaysType(type)) return this;
    return this.opcode === InputOpcode.CONSTANT
      ? convert(this.inputs.value, type)
      : new IntermediateInput(cast, type, {target: this});
  }
}

function convert(value: unknown, type: number): IntermediateInput {
  const constant = (of: number, converted: unknown): IntermediateInput =>
    new IntermediateInput(InputOpcode.CONSTANT, of, {value: converted});
  switch (type) {
    case InputType.BOOLEAN:
      return constant(type, Cast.toBoolean(value));
    case InputType.STRING:
      return constant(type, Cast.toString(value));
    case InputType.COLOR:
      return constant(type, Cast.toRgbColorList(value));
    default: {
      const number = type === InputType.NUMBER_INDEX ? Math.trunc(Cast.toNumber(value)) : Cast.toNumber(value);
      return constant(getNumberInputType(number), number);
    }
  }
}

/** A statement. */
export class IntermediateStackBlock {
  constructor(
    public opcode: StackOpcode,
    public inputs: Record<string, any> = {},
    public yields = false
  ) {}
}

/** Statements that run one after the other. */
export class IntermediateStack {
  constructor(public blocks: IntermediateStackBlock[] = []) {}
}

/** One script, or one custom block in one of its two variants: with or without screen refresh. */
export class IntermediateScript {
  topBlockId: string | null = null;
  stack: IntermediateStack | null = null;
  isProcedure = false;
  /** "W" (runs without screen refresh) or "Z", and the procedure's code. */
  procedureVariant = '';
  procedureCode = '';
  /** The arguments' names in the order of the function's parameters. */
  arguments: string[] = [];
  /** A custom block of the stage that every sprite may call. It runs for the stage. */
  isGlobal = false;
  isWarp = false;
  /** The function must be able to suspend itself. */
  yields = true;
  /** Without screen refresh, but not for longer than a while. */
  warpTimer = false;
  /** Variants that this script calls. */
  dependedProcedures: string[] = [];
  /** Those at its end that lead back to it, see last-calls.ts. Null until they were looked for. */
  lastCalls: Set<string> | null = null;
  cachedCompileResult: ((thread: any) => (...args: any[]) => any) | null = null;
  /** What is known of the variables when the script ends. */
  cachedAnalysisEndState: any = null;
  /** The script begins by deciding whether its hat fires. */
  executableHat = false;
}

/** A thread's script with every custom block that it reaches. */
export class IntermediateRepresentation {
  constructor(
    readonly entry: IntermediateScript,
    readonly procedures: Record<string, IntermediateScript>
  ) {}

  getProcedure(code: string): IntermediateScript | undefined {
    return Object.values(this.procedures).find(procedure => procedure.procedureCode === code);
  }
}

/** The values directly inside a node, in the order in which they are computed; branches are left out. */
export function operandsOf(inputs: Record<string, any>): IntermediateInput[] {
  const found: IntermediateInput[] = [];
  for (const name of Object.keys(inputs)) {
    const value = inputs[name];
    const isGroup = Array.isArray(value) || name === 'inputs' || name === 'arguments';
    if (value instanceof IntermediateInput) found.push(value);
    else if (isGroup) found.push(...Object.values(value).filter(each => each instanceof IntermediateInput));
  }
  return found;
}

/** The branches directly inside a node. */
export function branchesOf(inputs: Record<string, any>): IntermediateStack[] {
  const values = [...Object.values(inputs), ...Object.values(inputs.substacks ?? {})];
  return values.filter(value => value instanceof IntermediateStack);
}
