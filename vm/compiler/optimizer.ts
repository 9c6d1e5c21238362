/*
 * Works out which kinds of value each input can have and then takes out casts whose target surely
 * has the wanted type. One TypeState travels through a script in the order of execution and is
 * changed in place; where paths part, a clone takes the other path and is merged back with `or`.
 * Procedures are analysed before the script that depends on them, and leave a cached end state
 * that a call applies to its caller's state. Casts go last, once the types have settled. The
 * representation that was passed in is itself changed.
 */
import {getArithmeticType} from './arithmetic-types';
import {isPure} from './extension-blocks';
import {InputType as T} from './input-type';
import {
  IntermediateInput,
  IntermediateStack,
  operandsOf,
  type IntermediateRepresentation,
  type IntermediateScript,
  type IntermediateStackBlock
} from './intermediate';
import {InputOpcode as I, StackOpcode as S} from './opcodes';
import {TypeState} from './type-state';

/** Casts that do nothing to a value which has their type already. */
const castTypes: Partial<Record<I, number>> = {
  [I.CAST_BOOLEAN]: T.BOOLEAN,
  [I.CAST_NUMBER]: T.NUMBER,
  [I.CAST_NUMBER_INDEX]: T.NUMBER_INDEX,
  [I.CAST_NUMBER_OR_NAN]: T.NUMBER_OR_NAN,
  [I.CAST_STRING]: T.STRING
};

/**
 * Finds out which types the values of a thread's scripts can have, following the variables through each script, and
 * drops the casts that are not needed.
 */
export class IROptimizer {
  /**
   * Variants whose analysis has begun. A variant is added before its own dependencies are
   * followed, so procedures that call each other in a circle come to an end.
   */
  readonly #visited = new Set<string>();
  /** What is known wherever the present script can end. */
  #exit: TypeState | null = null;
  /** For each loop and switch around the present block: what is known where a break leaves it. */
  readonly #breaks: TypeState[][] = [];

  constructor(readonly ir: IntermediateRepresentation) {}

  optimize(): void {
    this.optimizeScript(this.ir.entry);
  }

  private optimizeScript(script: IntermediateScript): void {
    // What it calls comes first. In a recursion the callee is not known yet, and may have changed everything.
    script.cachedAnalysisEndState = null;
    for (const variant of script.dependedProcedures) {
      const procedure = this.ir.procedures[variant];
      if (!procedure || procedure.cachedCompileResult || this.#visited.has(variant)) continue;
      this.#visited.add(variant);
      this.optimizeScript(procedure);
    }
    // Reset after the loop above, because the nested calls use the same field for their own exits.
    this.#exit = null;
    const end = new TypeState();
    if (script.stack) this.analyzeStack(script.stack, end);
    // Falling off the end is an exit like a stop or a return, so `#exit` is set from here on.
    this.addPossibleExitState(end);
    script.cachedAnalysisEndState = this.#exit;
    // Has to wait for the whole analysis: a cast that looks needless in the first round of a loop
    // may be needed once a later round has widened its target's type.
    if (script.stack) dropCasts(script.stack);
  }

  /**
   * The first state is cloned because the caller goes on changing its own.
   */
  private addPossibleExitState(state: TypeState): void {
    if (this.#exit) this.#exit.or(state);
    else this.#exit = state.clone();
  }

  private analyzeStack(stack: IntermediateStack, state: TypeState): void {
    for (const block of stack.blocks) {
      this.analyzeStackBlock(block, state);
      // While the script waits, others may change any variable.
      if (block.yields) state.clear();
    }
  }

  private analyzeStackBlock(block: IntermediateStackBlock, state: TypeState): void {
    const {opcode, inputs} = block;
    switch (opcode) {
      case S.CONTROL_WHILE:
      case S.CONTROL_FOR:
      case S.CONTROL_REPEAT:
        this.analyzeLoop(block, state);
        return;
      // The condition may be computed again after other scripts have run, so its operands must not
      // be typed by what was known before the wait.
      case S.CONTROL_WAIT_UNTIL:
        state.clear();
        break;
      default:
    }
    // Comes before the block's own effect: setting a variable reads the type that this gives to
    // `inputs.value`.
    this.analyzeOperands(inputs, state);
    switch (opcode) {
      case S.VAR_SET:
        state.setVariableType(inputs.variable, inputs.value.type);
        break;
      case S.CONTROL_IF_ELSE: {
        // Cloned before the first branch changes the state. If x is a number and just the true
        // branch sets it to a text, x is a number or a text afterwards.
        const otherwise = state.clone();
        this.analyzeStack(inputs.whenTrue, state);
        this.analyzeStack(inputs.whenFalse, otherwise);
        state.or(otherwise);
        break;
      }
      case S.CONTROL_SWITCH:
        this.analyzeSwitch(inputs.do, state);
        break;
      case S.CONTROL_CASE:
      case S.CONTROL_DEFAULT:
        this.analyzeStack(inputs.do, state);
        break;
      case S.CONTROL_BREAK:
        // A copy, since the analysis goes on with the same state behind the break. The loop or
        // switch that owns the innermost array merges it in when it ends.
        this.#breaks.at(-1)?.push(state.clone());
        break;
      case S.CONTROL_STOP_SCRIPT:
      case S.PROCEDURE_RETURN:
        this.addPossibleExitState(state);
        break;
      case S.PROCEDURE_CALL:
        this.applyProcedure(inputs.variant, state);
        break;
      case S.COMPATIBILITY_LAYER:
        // The block function may choose any branch, and after any other, so no branch starts with
        // knowledge from before it.
        for (const substack of Object.values<IntermediateStack>(inputs.substacks ?? {})) {
          state.clear();
          this.analyzeStack(substack, state);
        }
        state.clear();
        break;
      case S.ADDON_CALL:
      case S.EXTENSION:
      case S.RAW_SOURCE:
      case S.OLD_COMPILER_COMPATIBILITY_LAYER:
        state.clear();
        break;
      default:
    }
  }

  /** Repeats the analysis until nothing new comes back from the end of the body to its start. */
  private analyzeLoop({opcode, inputs, yields}: IntermediateStackBlock, state: TypeState): void {
    // The count of a repeat is computed once, ahead of the loop. The other loops compute their
    // inputs again in each round.
    const countsOnce = opcode === S.CONTROL_REPEAT;
    if (countsOnce) this.analyzeOperands(inputs, state);
    // Between the rounds of a yielding loop, others may change variables. Nothing is known at the
    // start of a round then, so a single pass is enough.
    if (yields) state.clear();
    const breaks: TypeState[] = [];
    this.#breaks.push(breaks);
    let end: TypeState;
    let round: TypeState;
    // Say x is 0 before the loop and the body sets it to a text. The first pass reads x as a
    // number, and merging its end into `state` adds the text. The second pass reads x as either,
    // adds nothing, and so leaves the right types on the nodes.
    do {
      round = state.clone();
      if (!countsOnce) this.analyzeOperands(inputs, round);
      // The loop is left after its inputs are computed and before the body runs, so this is what
      // holds behind it, also after no round at all.
      end = round.clone();
      if (opcode === S.CONTROL_FOR) round.setVariableType(inputs.variable, T.NUMBER_POS_INT);
      this.analyzeStack(inputs.do, round);
    } while (!yields && state.or(round));
    this.#breaks.pop();
    state.become(end);
    for (const left of breaks) state.or(left);
  }

  /** Any label can be the first to run, and each may go on with the next. */
  private analyzeSwitch(body: IntermediateStack, state: TypeState): void {
    const breaks: TypeState[] = [];
    this.#breaks.push(breaks);
    for (const block of body.blocks) {
      // The clone is the path that enters this label, and the unchanged `state` the one that
      // passes it by. Merged, they cover both a jump to the next label and falling into it.
      const entered = state.clone();
      this.analyzeStack(new IntermediateStack([block]), entered);
      state.or(entered);
    }
    this.#breaks.pop();
    for (const left of breaks) state.or(left);
  }

  private applyProcedure(variant: string, state: TypeState): void {
    const procedure = this.ir.procedures[variant];
    const end: TypeState | null | undefined = procedure?.cachedAnalysisEndState;
    // No end state means a callee that is unknown or still being analysed, so nothing can be kept.
    // A callee that yields also lets others change variables that it does not touch itself, hence
    // the separate case.
    if (!end) state.clear();
    else if (procedure.yields) state.overwrite(end);
    else state.after(end);
  }

  private analyzeOperands(inputs: Record<string, any>, state: TypeState): void {
    for (const operand of operandsOf(inputs)) this.analyzeInput(operand, state);
  }

  private analyzeInput(node: IntermediateInput, state: TypeState): void {
    const {opcode, inputs} = node;
    if (opcode === I.OP_AND || opcode === I.OP_OR) {
      // The right side is not always computed.
      this.analyzeInput(inputs.left, state);
      // `state` now holds what is true after the left side alone, and `both` what is true if the
      // right side ran too.
      const both = state.clone();
      this.analyzeInput(inputs.right, both);
      state.or(both);
      return;
    }
    // Operands first, since the type of a node is derived from theirs, and they may change
    // variables before the node is computed.
    this.analyzeOperands(inputs, state);
    node.type = getInputType(node, state);
    if (opcode === I.PROCEDURE_CALL) this.applyProcedure(inputs.variant, state);
    if (node.yields || opcode === I.RAW_SOURCE || (opcode === I.EXTENSION && !isPure(inputs.compiler))) state.clear();
  }
}

/**
 * Where neither a variable, a cast nor arithmetic decides, the type that the node already had
 * stays.
 */
function getInputType({opcode, type, inputs}: IntermediateInput, state: TypeState): number {
  if (opcode === I.VAR_GET) return state.getVariableType(inputs.variable);
  if (castTypes[opcode]) return getCastType(opcode, inputs.target.type);
  return getArithmeticType(opcode, inputs.left?.type, inputs.right?.type) ?? type;
}

/** The kinds that a conversion makes of the kinds that it gets. */
function getCastType(cast: I, from: number): number {
  if (cast === I.CAST_BOOLEAN) return T.BOOLEAN;
  if (cast === I.CAST_STRING) {
    return (
      (from & T.STRING) |
      (from & T.NUMBER ? T.STRING_NUM : 0) |
      (from & T.NUMBER_NAN ? T.STRING_NAN : 0) |
      (from & T.BOOLEAN ? T.STRING_BOOLEAN : 0)
    );
  }
  // Collects the possible results by source. A text such as "12" can give any number, a boolean
  // gives 0 or 1, and what is not a number gives 0, with NaN kept as a possibility for the one
  // cast that lets it through.
  let type = from & T.NUMBER;
  if (from & T.STRING_NUM) type |= T.NUMBER;
  if (from & T.BOOLEAN) type |= T.NUMBER_WHOLE;
  if (from & (T.NUMBER_NAN | T.STRING_NAN | T.STRING_BOOLEAN)) {
    type |= cast === I.CAST_NUMBER_OR_NAN ? T.NUMBER_ZERO | T.NUMBER_NAN : T.NUMBER_ZERO;
  }
  // An index has no fraction: if 2.5 was possible, the fractional kinds are replaced by the whole
  // ones.
  return cast === I.CAST_NUMBER_INDEX && type & T.NUMBER_FRACT ? (type & ~T.NUMBER_FRACT) | T.NUMBER_INT : type;
}

function dropCasts(stack: IntermediateStack): void {
  for (const {inputs} of stack.blocks) dropCastsIn(inputs);
}

function dropCastsIn(record: Record<string, any>): void {
  for (const name of Object.keys(record)) {
    const value = record[name];
    if (value instanceof IntermediateInput) {
      // Inner casts go first. In a number cast around a number cast of a number, the inner one is
      // dropped, and the outer one then finds the number itself as its target and is dropped too.
      dropCastsIn(value.inputs);
      const type = castTypes[value.opcode];
      if (type && value.inputs.target.isAlwaysType(type)) record[name] = value.inputs.target;
    } else if (value instanceof IntermediateStack) {
      dropCasts(value);
    } else if (Array.isArray(value) || name === 'inputs' || name === 'arguments' || name === 'substacks') {
      dropCastsIn(value);
    }
  }
}
