/*
 * Shows the debugger's log as a list that can be filtered, exported and cleared. The controller
 * owns all rows; this tab keeps a second log, `passing`, with just the rows that meet the current
 * filter, and that is the one the view draws. A new row is tested and added to `passing` before
 * the view is told to grow, while a changed filter or a clear replaces `passing` altogether and
 * hands it to the view. React draws only the filter controls and the texts for an empty list,
 * while the rows are plain DOM elements.
 */
import {Download, Eraser, ScrollText, SearchX} from 'lucide-react';
import {useSyncExternalStore} from 'react';
import {createPortal} from 'react-dom';
import {Listeners} from '../../../../../common/listeners';
import {EmptySearch, EmptyState} from '../../../../../ui/controls/empty-state';
import {pageText} from '../../../../../ui/locales/page-text';
import {saveBlobAs} from '../../../../../ui/desktop/save-blob-as';
import type {DebuggerController} from '../controller';
import {DebuggerLog, type LogRow} from '../log';
import {element, shorten} from './element';
import {createTest, LogFilters, noFilter, severityCaptions, spriteNames, type LogFilter} from './log-filters';
import {DebuggerLogView} from './log-view';
import type {DebuggerTab} from './tab';

export function createLogsTab(controller: DebuggerController): DebuggerTab {
  const {vm, events, rows} = controller;
  let filter = noFilter;
  const filterListeners = new Listeners();
  let passes = createTest(filter);
  let passing = new DebuggerLog();
  const view = new DebuggerLogView<LogRow>({generateRow: row => drawRow(controller, row)});
  // The text depends on the cause: no rows at all, rows hidden by a search, or rows hidden by the
  // other filters. Only a search gets a button to clear it, and one of mere spaces counts as none.
  const explainEmptiness = (): void => {
    const {search} = filter;
    const [icon, title] = rows.length
      ? [SearchX, {id: 'debugger/no-matching-logs', defaultMessage: 'No matching logs'}]
      : [ScrollText, {id: 'debugger/no-logs', defaultMessage: 'No logs yet'}];
    view.explainEmptiness(
      rows.length && search.trim() ? (
        <EmptySearch query={search} onClear={() => setFilter({...filter, search: ''})} />
      ) : (
        <EmptyState icon={icon} title={pageText(title)} />
      )
    );
  };
  const refilter = (): void => {
    passing = new DebuggerLog();
    for (const row of rows) {
      if (passes(row)) passing.push(row);
    }
    explainEmptiness();
    view.setRows(passing);
  };

  // The test must be replaced before the rows are filtered again. The listeners come last, so that
  // `Filters` reads the new filter when it is told.
  const setFilter = (changed: LogFilter): void => {
    filter = changed;
    passes = createTest(filter);
    refilter();
    filterListeners.tell();
  };

  const ends = [
    events.listen('log', row => {
      // With its first row the log is no longer empty but may still show nothing. The text has to
      // change even if this row fails the filter, hence before the test.
      if (rows.length === 1) explainEmptiness();
      if (!passes(row)) return;
      passing.push(row);
      view.grow();
    }),
    events.listen('clear', () => {
      passing = new DebuggerLog();
      explainEmptiness();
      view.clear(passing);
    })
  ];

  const filterBar = element('div', 'kq-debugger-filter-bar');
  return {
    id: 'logs',
    label: pageText({id: 'debugger/tab-logs', defaultMessage: 'Logs'}),
    icon: ScrollText,
    content: element('div', 'kq-debugger-logs-content', filterBar, view.outerElement),
    Filters() {
      // The filter is replaced, not changed in place, so its identity tells React whether to draw
      // again.
      const shown = useSyncExternalStore(filterListeners.subscribe, () => filter);
      return createPortal(<LogFilters vm={vm} filter={shown} onChange={setFilter} />, filterBar);
    },
    buttons: [
      {
        label: pageText({id: 'debugger/export', defaultMessage: 'Export'}),
        icon: Download,
        // Takes all rows, including those that the filter hides.
        onClick: () => exportRows(rows)
      },
      {label: pageText({id: 'debugger/clear', defaultMessage: 'Clear'}), icon: Eraser, onClick: controller.clearLogs}
    ],
    show() {
      // The chosen sprite may have gone meanwhile.
      setFilter(spriteNames(vm).has(filter.sprite) ? filter : {...filter, sprite: ''});
      view.show();
      controller.setHasUnreadMessage(false);
    },
    hide: () => view.hide(),
    destroy: () => ends.forEach(end => end())
  };
}

function drawRow(controller: DebuggerController, row: LogRow): HTMLElement {
  const {type, internal, timestamp, targetInfo, blockId} = row;
  const root = element(
    'div',
    'kq-debugger-log',
    element('span', 'kq-debugger-log-time', timeOf(timestamp)),
    element('span', 'kq-debugger-log-icon')
  );
  // Without the comparison an undefined `internal` would count as no second argument, and `toggle`
  // would add the class.
  root.classList.toggle('kq-debugger-log-internal', internal === true);
  root.dataset.type = type;
  const preview = row.preview && blockId && targetInfo && previewOfValue(controller, targetInfo.originalId, blockId);
  if (preview) root.append(preview);
  root.append(drawText(row.text));
  if (targetInfo && blockId) root.append(controller.createBlockLink(targetInfo, blockId));
  return root;
}

/** The block that gave the logged value, unless that was typed in or chosen. */
function previewOfValue(
  {vm, getBlock, createBlockPreview}: DebuggerController,
  targetId: string | undefined,
  blockId: string
) {
  const target = vm.runtime.getTargetById(targetId);
  // Only the first input counts, so a block with several shows a preview of that one at most.
  const input = target && Object.values(getBlock(target, blockId)?.inputs ?? {})[0]?.block;
  return input && !getBlock(target, input)?.shadow ? createBlockPreview(target.id, input) : null;
}

function drawText(value: unknown): HTMLElement {
  const text = shorten(value);
  const drawn = element(
    'span',
    'kq-debugger-log-text',
    text || pageText({id: 'debugger/empty-string', defaultMessage: '(empty string)'})
  );
  // The tooltip stays empty for an empty text; the placeholder is not part of the value.
  drawn.title = text;
  drawn.classList.toggle('kq-debugger-log-text-empty', !text);
  return drawn;
}

function timeOf(timestamp: number): string {
  const date = new Date(timestamp);
  // In local time, each part with two digits: 9, 5 and 3 give 09:05:03.
  return [date.getHours(), date.getMinutes(), date.getSeconds()].map(part => String(part).padStart(2, '0')).join(':');
}

function exportRows(rows: DebuggerLog): void {
  const unknown = pageText({id: 'debugger/unknown-sprite', defaultMessage: 'Unknown sprite'});
  const captions = {
    log: pageText(severityCaptions.log),
    warn: pageText(severityCaptions.warn),
    error: pageText(severityCaptions.error)
  };
  const lines = Array.from(
    rows,
    ({targetInfo, text, type}) => `${targetInfo?.name ?? unknown}: ${String(text)} (${captions[type]})\n`
  );
  saveBlobAs('logs.txt', new Blob(lines, {type: 'text/plain'}));
}
