import {vmLog} from '../../../common/logger';
import type {DrawableTarget} from '../../../project/drawable-target';
import type {Runtime} from '../../engine/runtime';
import {extensionPoints, type JSGeneratorStub} from '../extension-points';
import type {
  IntermediateInput,
  IntermediateRepresentation,
  IntermediateScript,
  IntermediateStack,
  IntermediateStackBlock,
  VariableReference
} from '../intermediate';
import {scopedEval} from '../run/jsexecute';
import {Frame, PEN_EXT, PEN_STATE, sanitize, VariablePool} from '../source-text';
import {descendInput} from './inputs';
import {createScriptFactory, getScriptName, namePools} from './script-factory';
import {descendStack, descendStackedBlock} from './stacks';

/** A loop or switch that is being written, which others can leave by its label. */
export interface Enclosure {
  label: string;
  isLoop: boolean;
  isLabelUsed: boolean;
}
/** A variable whose value stands in a local while a loop runs that nobody can look into. */
export interface HeldVariable {
  local: string;
  isWritten: boolean;
}

/** Writes one script as a function of the page's script language. */
export class JSGenerator {
  /** For addons. */
  static readonly unstable_exports = {...namePools, VariablePool, PEN_EXT, PEN_STATE, Frame, sanitize};
  /** Is told of every compiled script. */
  static testingApparatus: {report: (generator: JSGenerator, factorySource: string) => void} | null = null;

  /** The statements written so far. */
  source = '';
  readonly isWarp: boolean;
  readonly isProcedure: boolean;
  readonly warpTimer: boolean;
  readonly scriptName: string;
  readonly frames: Frame[] = [];
  readonly enclosures: Enclosure[] = [];
  /** By the name of the variable's object. */
  heldVariables: ReadonlyMap<string, HeldVariable> = new Map();
  readonly localVariables = new VariablePool('a');
  readonly _setupVariablesPool = new VariablePool('b');
  /** Expression to the name of its value, which is computed once when a thread starts. */
  readonly _setupVariables: Record<string, string> = Object.create(null);
  /** Locals that expressions assign on the way. */
  readonly expressionTempVariables: string[] = [];
  /** Of the whole body, when it can start anew. */
  #bodyLabel = '';
  /** Leaves its last call to whoever has called it. */
  handsOver = false;
  descendedIntoModulo = false;
  isInHat = false;
  readonly debug: boolean;
  readonly oldCompilerStub: JSGeneratorStub = new extensionPoints.JSGeneratorStub(this);

  constructor(
    readonly script: IntermediateScript,
    readonly ir: IntermediateRepresentation,
    readonly target: DrawableTarget
  ) {
    this.isWarp = script.isWarp;
    this.isProcedure = script.isProcedure;
    this.warpTimer = script.warpTimer;
    this.scriptName = getScriptName(script);
    this.debug = (target.runtime as Runtime).debug;
  }

  get currentFrame(): Frame | null {
    return this.frames.at(-1) ?? null;
  }

  /** The function that makes the script's function for a thread. */
  compile(): (thread: any) => (...args: any[]) => any {
    const {script} = this;
    if (script.stack) this.descendStack(script.stack, new Frame(false, this.isProcedure));
    this.stopScript();
    if (this.#bodyLabel) this.source = `${this.#bodyLabel}: for (;;) {\n${this.source}}\n`;
    const factory = createScriptFactory(this);
    const compiled = scopedEval(factory);
    if (this.debug) vmLog.info(`JS: ${this.target.getName()}: compiled ${script.procedureCode || 'script'}`, factory);
    JSGenerator.testingApparatus?.report(this, factory);
    return compiled;
  }

  descendInput(node: IntermediateInput): string {
    return descendInput(this, node);
  }

  descendStack(stack: IntermediateStack, frame: Frame): void {
    descendStack(this, stack, frame);
  }

  descendStackedBlock(node: IntermediateStackBlock): void {
    descendStackedBlock(this, node);
  }

  // Names

  evaluateOnce(expression: string): string {
    return (this._setupVariables[expression] ??= this._setupVariablesPool.next());
  }

  /** The object of a variable, or of a list. */
  referenceVariable({scope, id, name}: VariableReference, type: 'Variable' | 'List' = 'Variable'): string {
    return this.evaluateOnce(`${scope}.lookupOrCreate${type}("${sanitize(id)}", "${sanitize(name)}")`);
  }

  readVariable(variable: VariableReference): string {
    const object = this.referenceVariable(variable);
    return this.heldVariables.get(object)?.local ?? `${object}.value`;
  }

  // Statements

  /** Writes a loop or a switch; `head` comes before its braces. */
  enclose(head: string, isLoop: boolean, writeBody: () => void): void {
    const enclosure: Enclosure = {label: this.localVariables.next(), isLoop, isLabelUsed: false};
    const before = this.source;
    this.source = '';
    this.enclosures.push(enclosure);
    writeBody();
    this.enclosures.pop();
    this.source = `${before}${enclosure.isLabelUsed ? `${enclosure.label}: ` : ''}${head} {\n${this.source}}\n`;
  }

  /** A statement that leaves or repeats the innermost enclosure of the kind; nothing outside of one. */
  jump(keyword: 'break' | 'continue', isLoop = false): void {
    const enclosure = this.enclosures.findLast(each => each.isLoop || !isLoop);
    if (!enclosure) return;
    enclosure.isLabelUsed = true;
    this.source += `${keyword} ${enclosure.label};\n`;
  }

  /** Runs the custom block from its start with other arguments. */
  startAnew(args: readonly string[]): void {
    this.#bodyLabel ||= this.localVariables.next();
    const parameters = this.script.arguments.map((_, i) => `p${i}`);
    if (parameters.length) this.source += `[${parameters.join(', ')}] = [${args.join(', ')}];\n`;
    this.yieldNotWarp();
    this.source += `continue ${this.#bodyLabel};\n`;
  }

  /** Ends the custom block with a call that its caller runs in its place. */
  handOver(name: string, args: readonly string[]): void {
    this.handsOver = true;
    this.source += `globalState.lastCall = {callee: ${name}, run: (${name}.body ?? ${name})(${args.join(',')})};
return "";\n`;
  }

  yielded(): void {
    if (!this.script.yields) throw new Error('Script yielded but is not marked as yielding.');
  }

  yieldNotWarp(): void {
    if (this.isWarp) return;
    this.source += 'yield;\n';
    this.yielded();
  }

  yieldStuckOrNotWarp(): void {
    this.source += this.isWarp ? 'if (isStuck()) yield;\n' : 'yield;\n';
    this.yielded();
  }

  yieldLoop(): void {
    if (this.warpTimer) this.yieldStuckOrNotWarp();
    else this.yieldNotWarp();
  }

  requestRedraw(): void {
    this.source += 'runtime.requestRedraw();\n';
  }

  retire(): void {
    this.source += `retire();\n${this.isProcedure ? 'yield' : 'return'};\n`;
  }

  stopScript(): void {
    this.stopScriptAndReturn('""');
  }

  stopScriptAndReturn(value: string): void {
    if (this.isProcedure) this.source += `return ${value};\n`;
    else this.retire();
  }
}
