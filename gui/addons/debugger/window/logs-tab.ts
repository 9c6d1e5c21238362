/*
 * Builds the tab that lists the logged rows and filters them by search text, severity and sprite.
 * The controller's log holds the rows, and the tab keeps a second log of those that pass, which is
 * what the scrolling view shows. A new row is tested alone and added at the end, while a changed
 * filter builds the second log anew. The tab listens from its creation until it is destroyed, also
 * while hidden.
 */
import {Download, Eraser, ScrollText} from 'lucide-react';
import {pageText} from '../../../../ui/locales/page-text';
import {saveBlobAs} from '../../../../ui/desktop/save-blob-as';
import type {DebuggerController} from '../controller';
import {DebuggerLog, type LogRow} from '../log';
import {element, shorten} from './element';
import {DebuggerLogView} from './log-view';
import type {DebuggerTab} from './tab';

const severities = ['log', 'warn', 'error'] as const;
type Severity = (typeof severities)[number];
const ALL = 'all';

export function createLogsTab(controller: DebuggerController): DebuggerTab {
  const {vm, events, rows} = controller;
  const captions = severityCaptions();
  const shown = new Set<Severity>(severities);
  let search = '';
  let sprite = ALL;

  // A row has to pass all three filters. The search text is already in lower case, so only the
  // row's text is converted. Rows without a target pass only while all sprites are chosen.
  const passes = ({type, targetInfo, text}: LogRow): boolean =>
    shown.has(type) &&
    (sprite === ALL || targetInfo?.name === sprite) &&
    (!search || String(text).toLowerCase().includes(search));
  let passing = new DebuggerLog();
  const view = new DebuggerLogView<LogRow>({generateRow: row => drawRow(controller, row)});
  // Tells a log without rows from one whose rows are all filtered out.
  const explainEmptiness = (): void => {
    view.placeholderElement.textContent = rows.length
      ? pageText({id: 'debugger/no-matching-logs', defaultMessage: 'No matching logs'})
      : pageText({id: 'debugger/no-logs', defaultMessage: 'No logs yet'});
  };
  const refilter = (): void => {
    passing = new DebuggerLog();
    for (const row of rows) {
      if (passes(row)) passing.push(row);
    }
    explainEmptiness();
    view.setRows(passing);
  };

  const searchField = element('input', 'field kq-debugger-search');
  searchField.type = 'search';
  searchField.placeholder = pageText({id: 'debugger/search-logs', defaultMessage: 'Search logs'});
  searchField.ariaLabel = searchField.placeholder;
  searchField.addEventListener('input', () => {
    search = searchField.value.trim().toLowerCase();
    refilter();
  });

  const toggles = severities.map(severity => {
    const button = element('button', `kq-debugger-severity kq-debugger-severity-${severity}`, captions[severity]);
    const update = (): void => {
      button.classList.toggle('kq-debugger-severity-active', shown.has(severity));
      button.ariaPressed = String(shown.has(severity));
    };
    button.type = 'button';
    button.addEventListener('click', () => {
      // `delete` returns false when the severity was not in the set, so one click takes it out and
      // the next puts it back. With all three off no row passes.
      if (!shown.delete(severity)) shown.add(severity);
      update();
      refilter();
    });
    update();
    return button;
  });

  const allSprites = pageText({id: 'debugger/all-sprites', defaultMessage: 'All sprites'});
  const spriteList = element('select', 'field kq-debugger-sprite-select');
  spriteList.ariaLabel = allSprites;
  spriteList.addEventListener('change', () => {
    sprite = spriteList.value;
    refilter();
  });
  // Clones are left out, and their rows are found under the sprite's name. If the chosen sprite
  // has been deleted or renamed, the choice falls back to all sprites, so the rows have to be
  // filtered again afterwards, as `show` does.
  const listSprites = (): void => {
    const names = new Set(
      vm.runtime.targets.filter(({isOriginal, isStage}) => isOriginal && !isStage).map(target => target.getName())
    );
    if (!names.has(sprite)) sprite = ALL;
    // A long name can only be cut off in an element of its own.
    const chosen = element('button', '', document.createElement('selectedcontent'));
    spriteList.replaceChildren(chosen, new Option(allSprites, ALL), ...[...names].map(name => new Option(name, name)));
    // The options were just replaced, so the choice has to be set again.
    spriteList.value = sprite;
  };

  const ends = [
    events.listen('log', row => {
      // The controller adds the row before it sends the event, so a length of 1 means the first
      // row. The placeholder must change even if the filters hide that row.
      if (rows.length === 1) explainEmptiness();
      if (!passes(row)) return;
      passing.push(row);
      view.grow();
    }),
    events.listen('clear', () => {
      // The controller has emptied its own log by now; this one has to follow, or the old rows
      // would stay in view.
      passing = new DebuggerLog();
      explainEmptiness();
      view.clear(passing);
    })
  ];

  const filters = element(
    'div',
    'kq-debugger-filter-bar',
    searchField,
    element('div', 'kq-debugger-severity-group', ...toggles),
    spriteList
  );
  return {
    id: 'logs',
    label: pageText({id: 'debugger/tab-logs', defaultMessage: 'Logs'}),
    icon: ScrollText,
    content: element('div', 'kq-debugger-logs-content', filters, view.outerElement),
    buttons: [
      {
        label: pageText({id: 'debugger/export', defaultMessage: 'Export'}),
        icon: Download,
        onClick: () => exportRows(rows)
      },
      {label: pageText({id: 'debugger/clear', defaultMessage: 'Clear'}), icon: Eraser, onClick: controller.clearLogs}
    ],
    // The order matters: listing the sprites can reset the sprite filter, which the filtering then
    // uses, and the view lays out nothing until it is shown.
    show() {
      listSprites();
      refilter();
      view.show();
      controller.setHasUnreadMessage(false);
    },
    hide: () => view.hide(),
    destroy: () => ends.forEach(end => end())
  };
}

const severityCaptions = (): Record<Severity, string> => ({
  log: pageText({id: 'debugger/severity-log', defaultMessage: 'log'}),
  warn: pageText({id: 'debugger/severity-warn', defaultMessage: 'warn'}),
  error: pageText({id: 'debugger/severity-error', defaultMessage: 'error'})
});

/**
 * Called when a row comes into view, and again if it returns after scrolling away, since the view
 * drops the elements of rows out of sight.
 */
function drawRow(controller: DebuggerController, row: LogRow): HTMLElement {
  const {type, internal, timestamp, targetInfo, blockId} = row;
  const root = element(
    'div',
    'kq-debugger-log',
    element('span', 'kq-debugger-log-time', timeOf(timestamp)),
    element('span', 'kq-debugger-log-icon')
  );
  root.classList.toggle('kq-debugger-log-internal', internal === true);
  root.dataset.type = type;
  // Looks the block up in the original sprite, not in the clone that logged.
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
  // Only the first input counts. For a typed "hello" it holds a shadow block, so there is no
  // preview, as the text would just appear twice. A reporter dropped into the input is no shadow
  // and is drawn.
  const input = target && Object.values(getBlock(target, blockId)?.inputs ?? {})[0]?.block;
  return input && !getBlock(target, input)?.shadow ? createBlockPreview(target.id, input) : null;
}

/**
 * An empty value gets a caption and a class of its own, so that the row does not look blank.
 */
function drawText(value: unknown): HTMLElement {
  const text = shorten(value);
  const drawn = element(
    'span',
    'kq-debugger-log-text',
    text || pageText({id: 'debugger/empty-string', defaultMessage: '(empty string)'})
  );
  drawn.title = text;
  drawn.classList.toggle('kq-debugger-log-text-empty', !text);
  return drawn;
}

/**
 * Local time with two digits for each part: five past nine and seven seconds gives 09:05:07.
 */
function timeOf(timestamp: number): string {
  const date = new Date(timestamp);
  return [date.getHours(), date.getMinutes(), date.getSeconds()].map(part => String(part).padStart(2, '0')).join(':');
}

/**
 * Writes the whole log, whatever the filters hide, and each text in full where the list shortens
 * it. A row reads "Bee: hello (log)", with the severity in the language of the page. Each line
 * brings its own line break, because a blob joins its parts with nothing between them.
 */
function exportRows(rows: DebuggerLog): void {
  const captions = severityCaptions();
  const unknown = pageText({id: 'debugger/unknown-sprite', defaultMessage: 'Unknown sprite'});
  const lines = Array.from(
    rows,
    ({targetInfo, text, type}) => `${targetInfo?.name ?? unknown}: ${String(text)} (${captions[type]})\n`
  );
  saveBlobAs('logs.txt', new Blob(lines, {type: 'text/plain'}));
}
