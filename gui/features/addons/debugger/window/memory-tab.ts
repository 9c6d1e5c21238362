/*
 * Shows how much data the running project holds: cards with current figures, two charts of their
 * history and a list of variables. After each step that `sampleSteps` reports, the stats are
 * collected anew and the cards updated; once a second the same stats also feed the charts, and the
 * list is rebuilt. Showing the tab fills the cards and the list at once, without adding to the
 * charts. Hiding it stops the samples but keeps the history, and destroying it ends the sampling
 * before the charts go.
 */
import {Eraser, MemoryStick} from 'lucide-react';
import {Cast} from '../../../../../common/cast';
import {pageText} from '../../../../../ui/locales/page-text';
import type {VM} from '../../../../../vm/virtual-machine';
import type {DebuggerController} from '../controller';
import {createHistoryChart, type HistoryChart} from './chart';
import {element, shorten} from './element';
import {collectMemoryStats, type MemoryStats} from './memory-stats';
import {sampleSteps} from './sampling';
import type {DebuggerTab} from './tab';

/**
 * The charts' axes do not shrink below this, so small changes in a small project do not look like
 * big ones.
 */
const SMALLEST_AXIS = 1000;
/**
 * Limits the elements built at each refresh, as the whole list is made anew every time.
 */
const MOST_VARIABLES = 300;
const LISTED_ITEMS = 8;

export function createMemoryTab(controller: DebuggerController): DebuggerTab {
  const {vm} = controller;
  const figures = createFigures();
  const variables = element('div', 'kq-memory-variables-list');
  const chars = createHistoryChart(
    pageText({id: 'debugger/memory-variable-data-chart-title', defaultMessage: 'Variable data size'}),
    SMALLEST_AXIS,
    count =>
      pageText({id: 'debugger/memory-variable-data-chart-tooltip', defaultMessage: '{chars} chars'}, {chars: count})
  );
  const items = createHistoryChart(
    pageText({id: 'debugger/memory-list-items-chart-title', defaultMessage: 'List items'}),
    SMALLEST_AXIS,
    count => pageText({id: 'debugger/memory-list-items-chart-tooltip', defaultMessage: '{items} items'}, {items: count})
  );

  const showStats = (): MemoryStats => {
    const stats = collectMemoryStats(vm);
    for (const update of figures.updates) update(stats);
    return stats;
  };
  const sampling = sampleSteps(controller, (_now, isDue) => {
    const stats = showStats();
    // The cards change only where a figure did, so they can follow every step. The list and the
    // charts are drawn in full and wait for the second.
    if (!isDue) return;
    renderVariableList(vm, variables);
    addSample(chars, stats.variableChars);
    addSample(items, stats.listItems);
  });

  return {
    id: 'memory',
    label: pageText({id: 'debugger/tab-memory', defaultMessage: 'Memory'}),
    icon: MemoryStick,
    content: element(
      'div',
      'kq-memory-tab-content',
      figures.section,
      chars.card,
      items.card,
      element(
        'h2',
        'kq-memory-section-title',
        pageText({id: 'debugger/memory-variables-total', defaultMessage: 'Variables'})
      ),
      variables
    ),
    buttons: [
      {
        label: pageText({id: 'debugger/memory-clear-charts', defaultMessage: 'Clear charts'}),
        icon: Eraser,
        onClick() {
          for (const chart of [chars, items]) {
            chart.clear();
            chart.redraw();
          }
        }
      }
    ],
    show() {
      sampling.setActive(true);
      // No steps are reported while the project is paused, so without these two calls the tab
      // could show old figures until it goes on.
      showStats();
      renderVariableList(vm, variables);
    },
    hide: () => sampling.setActive(false),
    destroy() {
      sampling.stop();
      chars.destroy();
      items.destroy();
    }
  };
}

function addSample(chart: HistoryChart, value: number): void {
  chart.push(value);
  chart.setValue(String(value));
  // Leaves a fifth of room above the highest value: 5000 gives an axis up to 6000, while 500 would
  // give 600 and so stays at 1000. The value is pushed first and the chart redrawn last, so that
  // the axis fits what is drawn.
  chart.setHighest(Math.max(SMALLEST_AXIS, 1.2 * chart.getHighest()));
  chart.redraw();
}

function createFigures() {
  const cards = [
    card(
      pageText({id: 'debugger/memory-clones-current', defaultMessage: 'Clones'}),
      'clones',
      'cloneCount',
      count => count > 250,
      count => count >= 300
    ),
    card(pageText({id: 'debugger/memory-variables-total', defaultMessage: 'Variables'}), 'variables', 'variableCount'),
    card(
      pageText({id: 'debugger/memory-variable-data-total', defaultMessage: 'Variable chars'}),
      'variable-data',
      'variableChars'
    ),
    card(pageText({id: 'debugger/memory-lists-total', defaultMessage: 'Lists'}), 'lists', 'listCount'),
    card(
      pageText({id: 'debugger/memory-list-items-total', defaultMessage: 'List items'}),
      'list-items',
      'listItems',
      count => count > 5000,
      count => count > 10_000
    )
  ];
  return {
    section: element('div', 'kq-memory-info-section', ...cards.map(({root}) => root)),
    updates: cards.map(({update}) => update)
  };
}

function card(
  title: string,
  name: string,
  figure: keyof MemoryStats,
  isMuch?: (value: number) => boolean,
  isTooMuch?: (value: number) => boolean
) {
  const value = element('span', 'kq-memory-info-value', '0');
  const root = element(
    'div',
    `kq-memory-info-card kq-memory-${name}`,
    element('h3', 'kq-memory-info-title', title),
    value
  );
  // Matches the '0' in the element, so a first figure of 0 needs no update.
  let shown = 0;
  return {
    root,
    update(stats: MemoryStats) {
      const now = stats[figure];
      if (now === shown) return;
      shown = now;
      value.textContent = String(now);
      // A card without limits yields undefined, which `toggle` would take as a missing argument
      // and flip the class at every change. Above the higher limit a card has both classes.
      root.classList.toggle('kq-memory-warning', isMuch?.(now) === true);
      root.classList.toggle('kq-memory-critical', isTooMuch?.(now) === true);
    }
  };
}

/** The stage's first. */
function renderVariableList({runtime}: VM, list: HTMLElement): void {
  const rows: HTMLElement[] = [];
  const stage = pageText({id: 'debugger/memory-stage', defaultMessage: 'Stage'});
  for (const target of runtime.targets) {
    // Clones are left out, so a sprite's variables are listed once, with the values of the
    // original.
    if (!target.isOriginal) continue;
    for (const {type, name, value} of Object.values(target.variables)) {
      // Leaves only the inner loop. Later targets are still visited, but each stops here at its
      // first variable.
      if (rows.length === MOST_VARIABLES) break;
      if (type !== '' && type !== 'list') continue;
      const text = shorten(type === 'list' ? describeList(value) : value);
      rows.push(
        element(
          'div',
          `kq-memory-variable-row${type === 'list' ? ' kq-memory-variable-list' : ''}`,
          cell('scope', target.isStage ? stage : target.getName()),
          cell('name', name),
          cell('value', text)
        )
      );
    }
  }
  if (!rows.length) {
    rows.push(
      element(
        'p',
        'kq-memory-variables-empty',
        pageText({id: 'debugger/memory-no-variables', defaultMessage: 'No variables'})
      )
    );
  }
  // Replaces all rows in one go, so nothing of the former list remains.
  list.replaceChildren(...rows);
}

/** What does not fit is in its tooltip. */
function cell(name: string, text: string): HTMLElement {
  const made = element('span', `kq-memory-variable-${name}`, text);
  made.title = text;
  return made;
}

function describeList(value: unknown): string {
  const items: unknown[] = Array.isArray(value) ? value : [];
  // The number is that of all items, but only the first eight are turned into text, which keeps
  // long lists cheap. Three items give `[3] a, b, c`; a value that is no array counts as an empty
  // list.
  return `[${items.length}] ${items.slice(0, LISTED_ITEMS).map(Cast.toString).join(', ')}`;
}
