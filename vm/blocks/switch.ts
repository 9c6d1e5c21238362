import {Cast} from '../../common/cast';
import type {BlockUtility} from '../engine/block-utility';
import type {Thread} from '../engine/thread';
import type {BlockArguments} from './block-package';

/**
 * The switch family. A switch looks at its labels in order and goes on at the first that fits, else at its default.
 * A case leaves the switch at its end; a fall-through label and the default go on with what follows them.
 */
interface Switch {
  value: string;
  /** Labels still to be tried. */
  cases: string[];
  fallback: string | undefined;
  /** A label fitted: blocks now run one after the other. */
  entered: boolean;
}

const loops = new Set([
  'control_repeat',
  'control_repeat_until',
  'control_while',
  'control_for_each',
  'control_forever'
]);

export function enterSwitch(args: BlockArguments, util: BlockUtility): void {
  const {thread} = util;
  const id = thread.peekStack()!;
  const blocks = thread.getBlocksForId(id)!;
  const labels: Switch = {value: Cast.toString(args.VALUE), cases: [], fallback: undefined, entered: false};
  for (let label = blocks.getBranch(id, 1); label; label = blocks.getNextBlock(label)) {
    const opcode = blocks.getBlock(label)?.opcode;
    if (opcode === 'control_case' || opcode === 'control_case_fallthrough') labels.cases.push(label);
    else if (opcode === 'control_default') labels.fallback ??= label;
  }
  util.stackFrame.switch = labels;
  const first = nextLabel(labels);
  if (first) thread.pushStack(first);
}

export function enterCase(args: BlockArguments, util: BlockUtility): void {
  if (!fits(args, util)) return;
  const {thread} = util;
  const id = thread.peekStack()!;
  // The body takes the case's own place, so that its end is the end of the switch.
  replaceTop(thread, thread.getBlocksForId(id)!.getBranch(id, 1));
}

export function passLabel(args: BlockArguments, util: BlockUtility): void {
  fits(args, util);
}

export function enterDefault(args: BlockArguments, util: BlockUtility): void {
  util.startBranch(1, false);
}

/** Leaves the innermost switch or loop of the script or procedure. */
export function breakOut(args: BlockArguments, {thread}: BlockUtility): void {
  const opcodeAt = (depth: number): string | undefined => {
    const id = thread.stack[depth];
    return id ? thread.getBlocksForId(id)?.getBlock(id)?.opcode : undefined;
  };
  for (let depth = thread.stack.length - 2; depth >= 0; depth--) {
    const opcode = opcodeAt(depth);
    if (opcode === 'procedures_call') return;
    if (opcode === 'control_switch' || (opcode && loops.has(opcode)) || thread.stackFrames[depth].isLoop) {
      while (thread.stack.length > depth + 1) thread.popStack();
      thread.goToNextBlock();
      return;
    }
  }
}

/** Whether the label that runs now is entered. If not, the thread moves on to the switch's next label. */
function fits(args: BlockArguments, {thread}: BlockUtility): boolean {
  const labels: Switch | undefined = thread.peekParentStackFrame()?.executionContext?.switch;
  if (!labels) return false;
  labels.entered ||= Cast.toString(args.VALUE) === labels.value;
  if (labels.entered) return true;
  replaceTop(thread, nextLabel(labels));
  return false;
}

function nextLabel(labels: Switch): string | null {
  const label = labels.cases.shift();
  if (label) return label;
  labels.entered = true;
  return labels.fallback ?? null;
}

function replaceTop(thread: Thread, id: string | null): void {
  thread.popStack();
  thread.pushStack(id);
}
