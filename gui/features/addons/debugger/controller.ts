/*
 * Holds the state of one debugger and ties its parts together: the pause engine, the list of rows,
 * the blocks and the events that the window listens to. A logged value becomes a row in addLog, is
 * stored, is announced, and may mark the log as unread while the window is hidden. A breakpoint
 * pauses the engine and then asks for the window, except in the player, where it leaves an error
 * row instead. The controller is kept on the virtual machine itself, so all callers share the same
 * rows and flags.
 */
import {EventEmitter, type Stop} from '../../../../common/event-emitter';
import type {BlockRecord} from '../../../../project/records';
import type {DrawableTarget} from '../../../../project/drawable-target';
import {pageText} from '../../../../ui/locales/page-text';
import type {Thread} from '../../../../vm/engine/thread';
import type {VM} from '../../../../vm/virtual-machine';
import {openModal} from '../../../base/reducers/modals';
import {AddonHooks} from '../../../base/addon-hooks';
import {createBlockLink, createBlockPreview, getTargetInfoById} from './block-link';
import {installDebuggerBlocks, type LogKind} from './blocks';
import {DebuggerLog, type LogRow, type TargetInfo} from './log';
import {createPauseEngine, type PauseEngine} from '../../../../player/pause-engine';
import type {DebuggerTab} from './window/tab';

interface DebuggerEvents {
  pause: [paused: boolean];
  log: [row: LogRow];
  clear: [];
  unread: [unread: boolean];
  /** A breakpoint was hit: the window is open, or opens now. */
  show: [];
}

/** The debugger of one virtual machine, for its window and the controls of the stage. */
export interface DebuggerController {
  readonly vm: VM;
  readonly events: EventEmitter<DebuggerEvents>;
  readonly engine: PauseEngine;
  readonly rows: DebuggerLog;
  /** Made by the window when it first opens. */
  tabs?: {readonly locale: string; readonly list: readonly DebuggerTab[]};

  addLog(text: unknown, thread: Thread | null, kind: LogKind): void;
  clearLogs(): void;
  addAfterStepCallback(callback: () => void): Stop;

  /** The window tells whether it is shown. */
  setVisible(isVisible: boolean): void;
  isVisible(): boolean;
  hasUnread(): boolean;
  setHasUnreadMessage(hasUnread: boolean): void;

  getBlock(target: DrawableTarget, blockId: string): BlockRecord | null;
  getTargetInfoById(targetId: string): TargetInfo;
  /** Names the sprite, and leads to the block. */
  createBlockLink(target: TargetInfo, blockId: string): HTMLElement;
  /** The block's text in its colour; null when the block or the block editor is not there. */
  createBlockPreview(targetId: string, blockId: string): HTMLElement | null;
}

/**
 * What a kind means for its row. Both internal kinds are marked as such, but only 'internal-warn'
 * shows the block beside the text, as it does for a failed clone.
 */
const kinds: Record<LogKind, Pick<LogRow, 'type' | 'preview' | 'internal'>> = {
  log: {type: 'log', preview: true},
  warn: {type: 'warn', preview: true},
  error: {type: 'error', preview: true},
  internal: {type: 'log', preview: false, internal: true},
  'internal-warn': {type: 'warn', preview: true, internal: true}
};

type Debugged = VM & {__vnDebuggerController?: DebuggerController};

/** The one controller of a virtual machine, made when it is first asked for. */
export function getDebuggerController(vm: VM): DebuggerController {
  return ((vm as Debugged).__vnDebuggerController ??= createController(vm));
}

function createController(vm: VM): DebuggerController {
  const events = new EventEmitter<DebuggerEvents>();
  const engine = createPauseEngine(vm);
  const rows = new DebuggerLog();
  let isVisible = false;
  let hasUnread = false;
  let hasWarnedPlayer = false;

  const controller: DebuggerController = {
    vm,
    events,
    engine,
    rows,
    addLog(text, thread, kind) {
      const {type, preview, internal} = kinds[kind];
      // Without a thread, as for the green flag, the row names neither sprite nor block. Otherwise
      // the block is the one on top of the thread's stack at this moment, and the sprite's details
      // are taken now because the clone may be gone later.
      const target = thread?.target;
      // All rows have the same members: thousands may come in each step.
      const row: LogRow = {
        text,
        type,
        count: 1,
        preview,
        timestamp: Date.now(),
        blockId: (target && thread.peekStack()) ?? undefined,
        targetId: target?.id,
        targetInfo: target ? controller.getTargetInfoById(target.id) : undefined,
        internal
      };
      // The row is stored before it is announced, so a listener that reads the rows finds it
      // there.
      rows.push(row);
      events.emit('log', row);
      if (!isVisible && !internal) controller.setHasUnreadMessage(true);
    },
    clearLogs() {
      rows.clear();
      events.emit('clear');
    },
    addAfterStepCallback: callback => vm.runtime.points.step.after(callback),
    setVisible(visible) {
      // Hiding the window leaves the unread mark as it is; only showing it takes the mark away.
      isVisible = visible;
      if (visible) controller.setHasUnreadMessage(false);
    },
    isVisible: () => isVisible,
    hasUnread: () => hasUnread,
    setHasUnreadMessage(unread) {
      // Only a change is announced: 1,000 rows logged while the window is hidden emit 'unread'
      // once.
      if (unread === hasUnread) return;
      hasUnread = unread;
      events.emit('unread', unread);
    },
    getBlock: (target, blockId) => target.blocks.getBlock(blockId) ?? vm.runtime.flyoutBlocks.getBlock(blockId) ?? null,
    // The call inside goes to the imported function of the same name, not to this member. The same
    // holds for the two below.
    getTargetInfoById: targetId => getTargetInfoById(vm, targetId),
    createBlockLink: (target, blockId) => createBlockLink(vm, target, blockId),
    createBlockPreview: (targetId, blockId) => createBlockPreview(controller, targetId, blockId)
  };

  engine.onPauseChanged(paused => void events.emit('pause', paused));
  // This comes after the controller is complete, because the blocks and hooks take its members and
  // may call them from now on.
  installDebuggerBlocks(controller, thread => {
    const store = AddonHooks.appStateStore;
    if (store?.getState().scratchGui.mode.isPlayerOnly) {
      // The message is written once for each controller, however often a breakpoint is hit, and
      // clearing the log does not bring it back.
      if (!hasWarnedPlayer) {
        const text = pageText({
          id: 'debugger/cannot-pause-player',
          defaultMessage: 'Cannot pause when the editor is not open'
        });
        controller.addLog(text, thread, 'error');
      }
      hasWarnedPlayer = true;
      return;
    }
    // The engine is paused first, so the project already stands still when the window opens. This
    // also works without a store.
    engine.setPaused(true);
    store?.dispatch(openModal('debuggerModal'));
    events.emit('show');
  });
  return controller;
}
