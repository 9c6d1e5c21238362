import {Cast} from '../../common/cast';
import {setOwn} from '../../common/empty-record';
import {vmLog} from '../../common/logger';
import type {BlockContainer} from '../../project/block-container';
import {getCached, type CachedBlock} from '../../project/execute-cache';
import type {BlockField, BlockInput, BlockMutation} from '../../project/records';
import {variadicItemCount} from '../../project/variadic-items';
import type {BlockFunction} from '../blocks/block-package';
import {readLiteral} from '../compiler/literal';
import {BlockUtility} from './block-utility';
import {Profiler, type ProfilerFrame} from './profiler';
import type {Runtime} from './runtime';
import type {Sequencer} from './sequencer';
import {Thread, type StackFrame} from './thread';

/** The second argument of every interpreted block function. */
export const blockUtility = new BlockUtility();

/** Stands for a value that arrived late and was nothing, so that its operation does not run again. */
const NOTHING = Symbol('nothing');
const variableFields = new Set(['VARIABLE', 'LIST', 'BROADCAST_OPTION']);
/** What makes the operands after it needless. */
const decisiveValues: Record<string, boolean | undefined> = {operator_and: false, operator_or: true};
/** Blocks that keep what was typed into them. It has the same form as in a compiled script. */
const keepers = new Set([
  'data_setvariableto',
  'data_addtolist',
  'data_insertatlist',
  'data_replaceitemoflist',
  'procedures_call',
  'procedures_return'
]);
let functionProfilerId = -1;

/**
 * A block ready to run: the reporters in its inputs and itself as one flat list of operations, each with a record of
 * arguments that the operations before it fill in.
 */
export class PreparedBlock {
  readonly id: string;
  readonly opcode: string;
  readonly fields: Record<string, BlockField>;
  readonly inputs: Record<string, BlockInput>;
  readonly mutation: BlockMutation | undefined;
  readonly _isHat: boolean;
  readonly _blockFunction: BlockFunction | null;
  readonly _definedBlockFunction: boolean;
  readonly _isConditional: boolean;
  readonly _isLoop: boolean;
  /** A constant: a number, a text or a menu. */
  readonly _isShadowBlock: boolean;
  readonly _shadowValue: any = null;
  readonly _inputs: Record<string, BlockInput>;
  readonly _argValues: Record<string, any>;
  readonly _ops: PreparedBlock[] = [];
  /** Where the value goes: an argument of the block around this one. */
  _parentKey: string | null = null;
  _parentValues: Record<string, any> | null = null;
  /** Of an operand of "and" or "or": the operations that its value can save. */
  _spares: {when: boolean; count: number} | null = null;
  _opsIndexMap: Map<string, number> | null = null;
  _profiler: Profiler | null = null;
  _profilerFrame: ProfilerFrame | null = null;

  constructor(blocks: BlockContainer, {id, opcode, fields, inputs, mutation}: CachedBlock) {
    this.id = id;
    this.opcode = opcode;
    this.fields = fields;
    this.inputs = inputs;
    this.mutation = mutation;
    const {runtime} = blockUtility;
    this._isHat = runtime.getIsHat(opcode);
    this._blockFunction = runtime.getOpcodeFunction(opcode) ?? null;
    this._definedBlockFunction = this._blockFunction !== null;
    const flow = runtime._flowing[opcode];
    this._isConditional = Boolean(flow?.conditional);
    this._isLoop = Boolean(flow?.loop);
    const ownFields = Object.values(fields);
    this._isShadowBlock = !this._definedBlockFunction && ownFields.length === 1 && Object.keys(inputs).length === 0;
    if (this._isShadowBlock) this._shadowValue = ownFields[0].value;

    this._argValues = {mutation};
    for (const [name, field] of Object.entries(fields)) {
      this._argValues[name] = variableFields.has(name) ? {id: field.id, name: field.value} : field.value;
    }
    const evaluated = {...inputs};
    // The signature inside a custom block's definition.
    delete evaluated.custom_block;
    this._inputs = evaluated;
    const message = evaluated.BROADCAST_INPUT;
    if (message) {
      const option = {id: null as string | null, name: null as string | null};
      this._argValues.BROADCAST_OPTION = option;
      if (message.block === message.shadow) {
        // Usually that of a menu of messages, but a text names one too.
        const [field] = Object.values(blocks.getBlock(message.shadow)?.fields ?? {});
        option.id = field?.id ?? null;
        option.name = field?.value ?? null;
        delete evaluated.BROADCAST_INPUT;
      }
    }
    const decisive = decisiveValues[opcode];
    const operands: Array<[operand: PreparedBlock, end: number]> = [];
    for (const name of decisive === undefined ? Object.keys(evaluated) : operandNames({mutation})) {
      const inner = evaluated[name]?.block ? getCached(blocks, evaluated[name].block!, PreparedBlock) : null;
      if (inner && !inner._isHat) {
        this._ops.push(...inner._ops);
        operands.push([inner, this._ops.length]);
        inner._parentKey = name;
        inner._parentValues = this._argValues;
        // Later assignments then fill the argument of this name, not the record's prototype.
        if (name === '__proto__') setOwn(this._argValues, name, undefined);
        if (inner._isShadowBlock) {
          this._argValues[name] = keepers.has(opcode) ? readLiteral(inner._shadowValue, runtime) : inner._shadowValue;
        }
      }
      if (!inner?._definedBlockFunction && Cast.toBoolean(this._argValues[name]) === decisive) break;
    }
    if (decisive !== undefined)
      for (const [operand, end] of operands) operand._spares = {when: decisive, count: this._ops.length - end};
    if (this._definedBlockFunction) this._ops.push(this);
  }
}

const operandNames = (block: {mutation?: BlockMutation}): string[] =>
  Array.from({length: variadicItemCount(block)}, (_, i) => `OPERAND${i + 1}`);

/** The operations that need not run now that this one has its value. */
function countSpared({_spares}: PreparedBlock, value: unknown): number {
  return _spares && Cast.toBoolean(value) === _spares.when ? _spares.count : 0;
}

/**
 * Runs the block on top of the thread's stack with all reporters in its inputs. A block that runs again, because it waits
 * or counts, keeps the values of its inputs; only conditions are computed anew.
 */
export function execute(sequencer: Sequencer, thread: Thread): void {
  const {runtime} = sequencer;
  const blockId = thread.peekStack();
  const frame = thread.peekStackFrame();
  const blocks = thread.getBlocksForId(blockId);
  blockUtility.sequencer = sequencer;
  blockUtility.thread = thread;
  const stage = runtime.getTargetForStage();
  blockUtility.targetOverride = stage && blocks === stage.blocks && thread.target !== stage ? stage : null;
  const prepared = blocks && getCached(blocks, blockId!, PreparedBlock);
  if (!prepared || !frame) {
    sequencer.retireThread(thread);
    return;
  }

  const ops = prepared._ops;
  const last = ops.length - 1;
  const isCounting = frame.executionContext?.loopCounter !== undefined;
  const start = frame.reported ? resume(prepared, thread, frame) : isCounting ? last : 0;
  let i = start;
  for (; i <= last; i++) {
    const op = ops[i];
    frame.op = op;
    if (!blocks.forceNoGlow) thread.requestScriptGlowInFrame = true;
    const value = op._blockFunction!(op._argValues, blockUtility);
    const isPending = typeof value === 'object' && value !== null && typeof value.then === 'function';
    const hasYielded = thread.status === Thread.STATUS_YIELD || thread.status === Thread.STATUS_YIELD_TICK;
    if (isPending || frame.waitingReporter || (hasYielded && (i < last || op.opcode !== 'control_wait_until'))) {
      if (isPending) awaitValue(value, sequencer, thread, op, i === last);
      thread.justReported = null;
      frame.reporting = op.id;
      frame.reported = ops.slice(0, i).map(done => ({opCached: done.id, inputValue: storedValue(done)}));
      break;
    }
    if (thread.status === Thread.STATUS_RUNNING) {
      if (i === last) {
        report(value, sequencer, thread, op);
      } else {
        store(op, value);
        i += countSpared(op, value);
      }
    }
    if (thread.status === Thread.STATUS_DONE) break;
  }
  if (runtime.profiler) countCalls(prepared, runtime.profiler, start, Math.min(i, last));
}

function store(op: PreparedBlock, value: any): void {
  if (!op._parentValues) return;
  if (op._parentKey === 'BROADCAST_INPUT') {
    op._parentValues.BROADCAST_OPTION.id = null;
    op._parentValues.BROADCAST_OPTION.name = Cast.toString(value);
  } else {
    op._parentValues[op._parentKey!] = value;
  }
}

function storedValue(op: PreparedBlock): any {
  return op._parentKey === 'BROADCAST_INPUT'
    ? op._parentValues!.BROADCAST_OPTION.name
    : op._parentValues?.[op._parentKey!];
}

/**
 * Writes back what the thread had computed in this block: the arguments are shared by all threads that run it. Answers
 * the position of the operation to go on with.
 */
function resume(prepared: PreparedBlock, thread: Thread, frame: StackFrame): number {
  const ops = prepared._ops;
  const positions = (prepared._opsIndexMap ??= new Map(ops.map((op, i) => [op.id, i])));
  let start = 0;
  for (const {opCached, inputValue} of frame.reported!) {
    const position = positions.get(opCached);
    if (position === undefined) continue;
    store(ops[position], inputValue);
    start = position + 1;
  }
  if (thread.justReported !== null && ops[start]?.id === frame.reporting) {
    const value = thread.justReported === NOTHING ? undefined : thread.justReported;
    store(ops[start], value);
    thread.justReported = null;
    start += 1 + countSpared(ops[start], value);
  }
  frame.reporting = null;
  frame.reported = null;
  frame.waitingReporter = false;
  return start;
}

/** What becomes of a block's own value. */
function report(value: any, sequencer: Sequencer, thread: Thread, op: PreparedBlock): void {
  const {runtime} = sequencer;
  if (op._isHat) {
    if (thread.stackClick || hatFires(value, thread, op)) {
      thread.status = Thread.STATUS_RUNNING;
      if (thread.isHatPending) noteHatFired(thread);
    } else {
      sequencer.retireThread(thread);
    }
    return;
  }
  if (value !== undefined && (op._isConditional || op._isLoop)) {
    // 0 chooses none.
    const branch = Cast.toNumber(value);
    if (branch) sequencer.stepToBranch(thread, branch, op._isLoop);
    return;
  }
  if (value !== undefined && thread.atStackTop()) {
    if (thread.stackClick) runtime.visualReport(thread.target!, op.id, value);
    if (thread.updateMonitor) {
      const targetId = runtime.monitorBlocks.getBlock(op.id)?.targetId ?? null;
      const target = targetId ? runtime.getTargetById(targetId) : null;
      if (targetId && !target) {
        sequencer.retireThread(thread);
        return;
      }
      runtime.requestUpdateMonitor({id: op.id, spriteName: target ? target.getName() : null, value});
    }
  }
  thread.status = Thread.STATUS_RUNNING;
}

function hatFires(value: any, thread: Thread, op: PreparedBlock): boolean {
  const target = thread.target!;
  // The answer may have come between two steps, where the shared utility belongs to no thread.
  if (!(target.runtime as Runtime).getIsEdgeActivatedHat(op.opcode)) return Boolean(value);
  const wasKnown = target.hasEdgeActivatedValue(op.id);
  const before = target.updateEdgeActivatedValue(op.id, value);
  return Boolean(value) && !(wasKnown && before);
}

/** From now on the script counts as running, and ends the one that it replaces. */
export function noteHatFired(thread: Thread): void {
  thread.isHatPending = false;
  const {replaces} = thread;
  thread.replaces = null;
  if (replaces?.inThreadList && replaces.getId() === thread.getId())
    (thread.target!.runtime as Runtime)._stopThread(replaces);
}

/** Lets the thread wait for a promise and go on with its value. */
function awaitValue(
  promise: PromiseLike<any>,
  sequencer: Sequencer,
  thread: Thread,
  op: PreparedBlock,
  isLast: boolean
): void {
  const {acquisition} = thread;
  if (thread.status === Thread.STATUS_RUNNING) thread.status = Thread.STATUS_PROMISE_WAIT;
  const goOn = (value: any): void => {
    // By now the thread may have been stopped, or run another script.
    if (thread.acquisition !== acquisition || thread.status === Thread.STATUS_DONE || !thread.target) return;
    if (!isLast) {
      thread.pushReportedValue(value ?? NOTHING);
      thread.status = Thread.STATUS_RUNNING;
      return;
    }
    const depth = thread.stack.length;
    const frame = thread.peekStackFrame();
    if (frame) frame.reported = null;
    report(value, sequencer, thread, op);
    // A hat that does not fire has emptied the stack, and a value that chose a branch has moved the thread already.
    if (thread.stack.length === 0) return;
    thread.status = Thread.STATUS_RUNNING;
    // An empty branch has ended already.
    if (thread.stack.length === depth || thread.peekStack() === null) moveOn(thread);
  };
  promise.then(goOn, (reason: unknown) => {
    vmLog.warn('Primitive rejected promise: ', reason);
    goOn(String(reason));
  });
}

/** Past the block that has ended and the blocks around it that end with it, up to a loop, which runs again. */
function moveOn(thread: Thread): void {
  thread.goToNextBlock();
  while (thread.peekStack() === null && thread.stack.length > 1) {
    const around = thread.peekParentStackFrame()!;
    if (around.isLoop || around.waitingReporter) return;
    thread.popStack();
    thread.goToNextBlock();
  }
}

function countCalls(prepared: PreparedBlock, profiler: Profiler, start: number, end: number): void {
  if (functionProfilerId < 0) functionProfilerId = Profiler.idByName('blockFunction');
  if (prepared._profiler !== profiler) {
    prepared._profiler = profiler;
    for (const op of prepared._ops) op._profilerFrame = profiler.frame(functionProfilerId, op.opcode);
  }
  for (let i = start; i <= end; i++) prepared._ops[i]._profilerFrame!.count++;
}
