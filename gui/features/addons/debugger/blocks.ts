/*
 * Gives projects a breakpoint block and three logging blocks, and writes rows about flags,
 * broadcasts and clones without any block. A block's callback hands its value and thread to the
 * controller's addLog, or the thread to the onBreakpoint function that the caller supplies. The
 * blocks are registered once at the start and again when the editor's language changes, under
 * codes that stay the same. The automatic rows come from hooks on the runtime, and the settings
 * decide which of them are written.
 */
import {pageText} from '../../../../ui/locales/page-text';
import type {Thread} from '../../../../vm/engine/thread';
import type {VM} from '../../../../vm/virtual-machine';
import {AddonHooks} from '../../../base/addon-hooks';
import type {DebuggerController} from './controller';
import {getDebuggerSetting, whileOn} from './settings';

/** The debugger's own messages are internal: they never count as unread. */
export type LogKind = 'log' | 'warn' | 'error' | 'internal' | 'internal-warn';
type Run = (value: unknown, thread: Thread) => void;

/** Two spaces without width: no custom block of a user has them in its name. */
const MARK = '\u200b\u200b';
const CATEGORY = 'a-b';

const labels = {
  breakpoint: {id: 'debugger/block-breakpoint', defaultMessage: 'breakpoint'},
  log: {id: 'debugger/block-log', defaultMessage: 'log %s'},
  warn: {id: 'debugger/block-warn', defaultMessage: 'warn %s'},
  error: {id: 'debugger/block-error', defaultMessage: 'error %s'}
};

/** Adds the debugger's blocks, and what it logs by itself. */
export function installDebuggerBlocks(controller: DebuggerController, onBreakpoint: (thread: Thread) => void): void {
  const {vm, addLog} = controller;
  const blocks: Record<keyof typeof labels, Run> = {
    breakpoint: (_value, thread) => onBreakpoint(thread),
    log: (value, thread) => addLog(value, thread, 'log'),
    warn: (value, thread) => addLog(value, thread, 'warn'),
    error: (value, thread) => addLog(value, thread, 'error')
  };
  registerBlocks(vm, blocks);
  const store = AddonHooks.appStateStore;
  let locale = store?.getState().locales.locale;
  store?.subscribe(() => {
    // The store reports each change of state, so the language is compared first. Otherwise
    // unrelated actions would register the blocks again too.
    const now = store.getState().locales.locale;
    if (now === locale) return;
    locale = now;
    registerBlocks(vm, blocks);
    if (vm.editingTarget) vm.emitWorkspaceUpdate();
  });
  logRuns(controller);
}

/** In the page's language, also when they are there already. The project holds the same codes in every language. */
function registerBlocks(vm: VM, blocks: Record<keyof typeof labels, Run>): void {
  const content = pageText({id: 'debugger/argument-content', defaultMessage: 'value'});
  for (const [word, run] of Object.entries(blocks)) {
    const hasValue = word !== 'breakpoint';
    // The code is built from the key in labels and only the shown name is translated. The key
    // 'log' becomes the word between two marks plus ' %s'; 'breakpoint' takes no input and gets no
    // placeholder.
    vm.addAddonBlock({
      procedureCode: `${MARK}${word}${MARK}${hasValue ? ' %s' : ''}`,
      arguments: hasValue ? [content] : [],
      displayName: pageText(labels[word as keyof typeof labels]),
      // The value is taken by place and not by name, since the argument's name is translated text.
      // Without arguments this gives undefined, which the breakpoint ignores.
      callback: (values, {thread}) => run(Object.values(values ?? {})[0], thread)
    });
  }
  const category = vm.runtime._blockInfo.find(({id}) => id === CATEGORY);
  if (!category) return;
  category.name = pageText({id: 'zp.blocks.addons', defaultMessage: 'Addons'});
  vm.runtime.emit('BLOCKSINFO_UPDATE', category);
}

function logRuns({vm: {runtime}, addLog, clearLogs}: DebuggerController): void {
  const {points, sequencer} = runtime;
  // Clearing comes before the message, so that with both settings on the new row stays in the
  // emptied log.
  points.greenFlag.before(() => {
    if (getDebuggerSetting('log_clear_greenflag')) clearLogs();
    if (!getDebuggerSetting('log_greenflag')) return;
    addLog(pageText({id: 'debugger/log-msg-flag-clicked', defaultMessage: 'Green flag clicked'}), null, 'internal');
  });

  whileOn('log_broadcasts', () =>
    points.startHats.before((opcode, fields) => {
      if (opcode !== 'event_whenbroadcastreceived') return;
      const text = pageText(
        {id: 'debugger/log-msg-broadcasted', defaultMessage: "Broadcasted '{broadcast}'."},
        {broadcast: fields?.BROADCAST_OPTION}
      );
      addLog(text, sequencer.activeThread, 'internal');
    })
  );

  // A loop at the limit tries thousands of times in a frame.
  const warned = new Set<unknown>();
  let warnedAt = 0;
  points.makeClone.before(source => {
    if (runtime.clonesAvailable() || !getDebuggerSetting('log_failed_clone_creation')) return;
    // While currentMSecs stays the same, a sprite gets one row: 1,000 failed attempts to clone Bee
    // add a single warning, and the next one can come once the time has changed.
    if (warnedAt !== runtime.currentMSecs) warned.clear();
    warnedAt = runtime.currentMSecs;
    if (warned.has(source.sprite)) return;
    warned.add(source.sprite);
    const text = pageText(
      {
        id: 'debugger/log-msg-clone-cap',
        defaultMessage: "Failed to create clone of '{sprite}', cannot create over 300 clones."
      },
      {sprite: source.getName()}
    );
    addLog(text, sequencer.activeThread, 'internal-warn');
  });
  points.makeClone.after((clone, source) => {
    // Without a clone the attempt has failed, which the hook above reports.
    if (!clone || !getDebuggerSetting('log_clone_create')) return;
    const text = pageText(
      {id: 'debugger/log-msg-clone-created', defaultMessage: "Created clone of '{sprite}'."},
      {sprite: source.getName()}
    );
    addLog(text, sequencer.activeThread, 'internal');
  });
}
