/*
 * Runs loops, waits, branches, stops, clones and a project-wide counter for scripts. A loop method
 * holds no loop itself: it starts its branch with `true` and is called again after the pass, so
 * whatever must outlast a pass lives in the stack frame. The waits get the same effect by yielding
 * until they are over. Only the counter is kept on the instance, and it returns to 0 when the
 * runtime is disposed.
 */
import {Cast} from '../../common/cast';
import type {DrawableTarget} from '../../project/drawable-target';
import {hasItsTimeInterpreted} from '../compiler/tree/inputs';
import type {BlockUtility} from '../engine/block-utility';
import type {Runtime} from '../engine/runtime';
import type {BlockArguments, BlockFunction, BlockPackage, HatInfo} from './block-package';
import {breakOut, enterCase, enterDefault, enterSwitch, passLabel} from './switch';

export class ControlBlocks implements BlockPackage {
  /** Shared by the whole project. */
  _counter = 0;

  constructor(private readonly runtime: Runtime) {
    runtime.on('RUNTIME_DISPOSED', () => {
      this._counter = 0;
    });
  }

  /**
   * The methods go out unbound, and some of them read `this.runtime`, so the caller has to invoke
   * them with this instance as `this`. The arrow functions carry it with them.
   */
  getPrimitives(): Record<string, BlockFunction> {
    return {
      control_repeat: this.repeat,
      control_repeat_until: this.repeatUntil,
      control_while: this.repeatWhile,
      control_for_each: this.forEach,
      control_forever: (args, util) => util.startBranch(1, true),
      control_wait: this.wait,
      control_wait_until: this.waitUntil,
      control_if: this.if,
      control_if_else: this.ifElse,
      control_all_at_once: (args, util) => util.startBranch(1, false),
      control_stop: this.stop,
      control_create_clone_of: this.createClone,
      control_delete_this_clone: this.deleteClone,
      control_get_counter: () => this._counter,
      control_incr_counter: () => {
        this._counter++;
      },
      control_clear_counter: () => {
        this._counter = 0;
      },
      control_switch: enterSwitch,
      control_case: enterCase,
      control_case_fallthrough: passLabel,
      control_default: enterDefault,
      control_break: breakOut
    };
  }

  getHats(): Record<string, HatInfo> {
    return {control_start_as_clone: {restartExistingThreads: false}};
  }

  repeat(args: BlockArguments, util: BlockUtility): void {
    const frame = util.stackFrame;
    // TIMES is read on the first pass only, so a changing input can't alter a running loop. 2.5
    // rounds to 3, and the test below then sees 3, 2, 1 and 0: three passes. Zero or less gives
    // none.
    frame.loopCounter ??= Math.round(Cast.toNumber(args.TIMES));
    if (frame.loopCounter-- > 0) util.startBranch(1, true);
  }

  repeatUntil(args: BlockArguments, util: BlockUtility): void {
    if (!Cast.toBoolean(args.CONDITION)) util.startBranch(1, true);
  }

  repeatWhile(args: BlockArguments, util: BlockUtility): void {
    if (Cast.toBoolean(args.CONDITION)) util.startBranch(1, true);
  }

  forEach(args: BlockArguments, util: BlockUtility): void {
    const frame = util.stackFrame;
    // The index outlives each pass in the frame, while VALUE is read anew each time. With VALUE 3
    // the variable becomes 1, 2, 3; a script that sets the variable itself doesn't disturb the
    // count.
    frame.index ??= 0;
    if (frame.index >= Cast.toNumber(args.VALUE)) return;
    util.target.lookupOrCreateVariable(args.VARIABLE.id, args.VARIABLE.name).value = ++frame.index;
    util.startBranch(1, true);
  }

  wait(args: BlockArguments, util: BlockUtility): void {
    if (util.stackTimerNeedsInit()) {
      // The first call yields without a look at the timer, so even a duration of 0 or less gives
      // up one turn.
      util.startStackTimer(Math.max(0, 1000 * Cast.toNumber(args.DURATION)));
      this.runtime.requestRedraw();
      util.yield();
    } else if (!util.stackTimerFinished()) {
      util.yield();
    }
  }

  waitUntil(args: BlockArguments, util: BlockUtility): void {
    if (Cast.toBoolean(args.CONDITION)) return;
    const {stackFrame, thread} = util;
    // Worked out once per frame. `undefined` means not yet examined, which is why the other
    // outcome is stored as null.
    if (stackFrame.condition === undefined) {
      const id = thread.peekStack()!;
      const blocks = thread.getBlocksForId(id)!;
      const condition = blocks.getBlock(id)?.inputs.CONDITION?.block ?? null;
      // Each look at a random number may be the last one, so that a script which looks again does not only wait.
      stackFrame.condition = hasItsTimeInterpreted(this.runtime, blocks, condition) ? null : {};
    }
    util.yield();
  }

  if(args: BlockArguments, util: BlockUtility): void {
    if (Cast.toBoolean(args.CONDITION)) util.startBranch(1, false);
  }

  ifElse(args: BlockArguments, util: BlockUtility): void {
    util.startBranch(Cast.toBoolean(args.CONDITION) ? 1 : 2, false);
  }

  stop(args: BlockArguments, util: BlockUtility): void {
    switch (args.STOP_OPTION) {
      case 'all':
        return util.stopAll();
      case 'other scripts in sprite':
      case 'other scripts in stage':
        return util.stopOtherTargetThreads();
      case 'this script':
        return util.stopThisScript();
      default:
    }
  }

  createClone(args: BlockArguments, util: BlockUtility): void {
    this._createClone(Cast.toString(args.CLONE_OPTION), util.target);
  }

  _createClone(option: string, target: DrawableTarget): void {
    const source = option === '_myself_' ? target : this.runtime.getSpriteTargetByName(option);
    const clone = source && this.runtime.points.makeClone.run(source);
    // An unknown sprite name or a clone that wasn't made ends here, before anything is added.
    if (!source || !clone) return;
    this.runtime.addTarget(clone);
    clone.goBehindOther(source);
  }

  deleteClone(args: BlockArguments, util: BlockUtility): void {
    const {target} = util;
    // Only clones can be deleted; for an original the block does nothing and its script goes on.
    if (target.isOriginal) return;
    this.runtime.disposeTarget(target);
    this.runtime.stopForTarget(target);
  }
}
