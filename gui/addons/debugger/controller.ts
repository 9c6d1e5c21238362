import type {Stop} from '../../../common/event-emitter';
import type {BlockRecord} from '../../../project/records';
import type {DrawableTarget} from '../../../project/drawable-target';
import {pageText} from '../../../ui/locales/page-text';
import type {Thread} from '../../../vm/engine/thread';
import type {VM} from '../../lib/vm';
import {openModal} from '../../reducers/modals';
import {AddonHooks} from '../hooks';
import {createBlockLink, createBlockPreview, getTargetInfoById} from './block-link';
import {installDebuggerBlocks, type LogKind} from './blocks';
import {DebuggerLog, type LogRow, type TargetInfo} from './log';
import {createPauseEngine, type PauseEngine} from './pause-engine';
import type {DebuggerTab} from './window/tab';

/** The debugger of one virtual machine, for its window and the controls of the stage. */
export interface DebuggerController {
  readonly vm: VM;
  /**
   * "pause" with `paused`, "log" with the new row in `log`, "clear", "unread" with `unread`, and "show": a breakpoint
   * was hit, and the window is open or opens now.
   */
  readonly events: EventTarget;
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

type Debugged = VM & {__vnDebuggerController?: DebuggerController};

/** The one controller of a virtual machine, made when it is first asked for. */
export function getDebuggerController(vm: VM): DebuggerController {
  return ((vm as Debugged).__vnDebuggerController ??= createController(vm));
}

function createController(vm: VM): DebuggerController {
  const events = new EventTarget();
  const tell = (type: string, fields: object = {}): void =>
    void events.dispatchEvent(Object.assign(new Event(type), fields));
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
      const isInternal = kind === 'internal' || kind === 'internal-warn';
      const row: LogRow = {
        text,
        type: kind === 'internal' ? 'log' : kind === 'internal-warn' ? 'warn' : kind,
        count: 1,
        preview: kind !== 'internal',
        timestamp: Date.now(),
        ...(isInternal && {internal: true})
      };
      if (thread?.target) {
        row.blockId = thread.peekStack() ?? undefined;
        row.targetId = thread.target.id;
        row.targetInfo = controller.getTargetInfoById(thread.target.id);
      }
      rows.push(row);
      tell('log', {log: row});
      if (!isVisible && !isInternal) controller.setHasUnreadMessage(true);
    },
    clearLogs() {
      rows.clear();
      tell('clear');
    },
    addAfterStepCallback: callback => vm.runtime.points.step.after(callback),
    setVisible(visible) {
      isVisible = visible;
      if (visible) controller.setHasUnreadMessage(false);
    },
    isVisible: () => isVisible,
    hasUnread: () => hasUnread,
    setHasUnreadMessage(unread) {
      if (unread === hasUnread) return;
      hasUnread = unread;
      tell('unread', {unread});
    },
    getBlock: (target, blockId) => target.blocks.getBlock(blockId) ?? vm.runtime.flyoutBlocks.getBlock(blockId) ?? null,
    getTargetInfoById: targetId => getTargetInfoById(vm, targetId),
    createBlockLink: (target, blockId) => createBlockLink(vm, target, blockId),
    createBlockPreview: (targetId, blockId) => createBlockPreview(controller, targetId, blockId)
  };

  engine.onPauseChanged(paused => tell('pause', {paused}));
  installDebuggerBlocks(controller, thread => {
    const store = AddonHooks.appStateStore;
    if (store?.getState().scratchGui.mode.isPlayerOnly) {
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
    engine.setPaused(true);
    store?.dispatch(openModal('debuggerModal'));
    tell('show');
  });
  return controller;
}
