/*
 * Lists the running threads with their blocks and makes the running one glow in the workspace. The
 * rows are asked for again after each step, on pausing or resuming and on a single step, but only
 * while the view is visible. The glow follows each step even when the tab is hidden. A single step
 * also scrolls to the running block, which needs the rows that `rebuild` has just stored.
 */
import {ListTree} from 'lucide-react';
import {createElement} from 'react';
import {EmptyState} from '../../../../../ui/controls/empty-state';
import {pageText} from '../../../../../ui/locales/page-text';
import type {DebuggerController} from '../controller';
import {BlockGlower} from '../glow';
import {element} from './element';
import {DebuggerLogView} from './log-view';
import type {DebuggerTab} from './tab';
import {createThreadRows, type ThreadRow} from './thread-rows';

export function createThreadsTab(controller: DebuggerController): DebuggerTab {
  const {engine, addAfterStepCallback} = controller;
  const listRows = createThreadRows(controller);
  const view = new DebuggerLogView<ThreadRow>({
    canAutoScrollToEnd: false,
    generateRow: row => drawRow(controller, row),
    // The rows are kept while the running block moves on, so the mark is set here and not when the
    // element is made.
    renderRow: (root, row) =>
      void root.classList.toggle('kq-debugger-thread-running', row.type === 'thread-stack' && row.running)
  });
  const title = pageText({id: 'debugger/no-threads-running', defaultMessage: 'No threads are running'});
  view.explainEmptiness(createElement(EmptyState, {icon: ListTree, title}));
  view.outerElement.classList.add('kq-debugger-threads');

  let rows: ThreadRow[] = [];
  const rebuild = (): void => {
    if (view.visible) view.setRows((rows = listRows()));
  };
  /** With the heading of its thread, if both fit. */
  const showRunning = (): void => {
    // With room for 10 rows and row 50 running, a heading in rows 41 to 49 goes to the top, the
    // nearest one first. If there is none, row 45 does, which leaves the running block near the
    // middle. Nothing moves if the block is already in view.
    const running = rows.findIndex(row => row.type === 'thread-stack' && row.running);
    if (running < 0 || view.isInView(running, view.rowHeight)) return;
    const fitting = Math.floor(view.height / view.rowHeight);
    const heading = rows.findLastIndex(({type}, i) => i < running && i > running - fitting && type === 'thread-header');
    view.scrollTo(heading >= 0 ? heading : Math.max(0, running - fitting + 5));
  };

  // The theme's colour for errors is that of loops.
  const glower = new BlockGlower(10, '#ff0000');
  const glow = (): void => {
    const running = engine.getRunningThread();
    glower.setGlowingThreads(running ? [running] : []);
  };
  const ends = [
    addAfterStepCallback(() => {
      rebuild();
      glow();
    }),
    engine.onPauseChanged(rebuild),
    engine.onSingleStep(() => {
      rebuild();
      // Waits until the current call is over; `rows` is already new by then.
      queueMicrotask(showRunning);
    })
  ];

  return {
    id: 'threads',
    label: pageText({id: 'debugger/tab-threads', defaultMessage: 'Threads'}),
    icon: ListTree,
    content: view.outerElement,
    buttons: [],
    show() {
      // Has to come first, as `rebuild` does nothing while the view is hidden.
      view.show();
      rebuild();
    },
    hide: () => view.hide(),
    destroy() {
      for (const end of ends) end();
      // With the listeners gone nothing else would end the glow of the last running block.
      glower.setGlowingThreads([]);
    }
  };
}

function drawRow(
  {getTargetInfoById, createBlockLink, createBlockPreview}: DebuggerController,
  row: ThreadRow
): HTMLElement {
  const indent = element('span', 'kq-debugger-thread-indent');
  // Blocks stand one level below their heading: for a thread at depth 0 that is level 1. The line
  // for compiled threads already has depth 1 and so gets level 2.
  indent.style.setProperty('--level', String(row.type === 'thread-header' ? row.depth : row.depth + 1));
  const root = element('div', 'kq-debugger-log', indent);
  if (row.type === 'thread-header') {
    root.classList.add('kq-debugger-thread-title');
    // Only threads started by a block of another one have the icon.
    if (row.depth) root.append(element('span', 'kq-debugger-log-icon'));
    root.append(
      element('span', 'kq-debugger-thread-target-name', row.targetName),
      element(
        'span',
        'kq-debugger-thread-id',
        pageText({id: 'debugger/thread', defaultMessage: 'Thread {id}'}, {id: row.id})
      )
    );
  } else if (row.type === 'thread-stack') {
    const preview = createBlockPreview(row.targetId, row.blockId);
    if (preview) root.append(preview);
    root.append(createBlockLink(getTargetInfoById(row.targetId), row.blockId));
  } else {
    root.append(
      element(
        'span',
        'kq-debugger-thread-compiled',
        pageText({
          id: 'debugger/compiled-no-step',
          defaultMessage: "Compiled threads can't be stepped and have no stack information."
        })
      )
    );
  }
  return root;
}
