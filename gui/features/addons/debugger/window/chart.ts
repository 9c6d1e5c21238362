/*
 * Draws a small card with a title, a value text and a line chart of the last 20 samples. The chart
 * reads the very array that push and clear alter in place, so samples can be gathered cheaply and
 * appear with the next redraw. Whoever makes a chart must destroy it in the end, to free what
 * Chart.js holds for the canvas.
 */
import {CategoryScale, Chart, Filler, LinearScale, LineController, LineElement, PointElement, Tooltip} from 'chart.js';
import {getDebuggerSetting} from '../settings';
import {element} from './element';
import './charts.css';

// Chart.js draws only with parts that have been registered; a new chart type or plugin needs its
// own entry here.
Chart.register(CategoryScale, Filler, LinearScale, LineController, LineElement, PointElement, Tooltip);

const SAMPLES = 20;
/** The line has a gap there. */
const NO_SAMPLE = null;

export interface HistoryChart {
  /** Title, value and chart. */
  card: HTMLElement;
  /** The largest sample, or 0. */
  getHighest(): number;
  /**
   * The new sample, the value text and the axis are set separately; the line itself changes on
   * redraw.
   */
  push(value: number): void;
  setValue(text: string): void;
  setHighest(suggested: number): void;
  clear(): void;
  redraw(): void;
  destroy(): void;
}

/** A line of the last samples. The tooltip names the value of a point. */
export function createHistoryChart(title: string, highest: number, tooltip: (value: number) => string): HistoryChart {
  const {card, canvas, setValue} = createChartCard(title);
  // Read once: a change of the setting reaches only charts made afterwards.
  const isFancy = getDebuggerSetting('fancy_graphs');
  const data: Array<number | null> = Array.from({length: SAMPLES}, () => NO_SAMPLE);
  const y = {
    min: 0,
    suggestedMax: highest,
    grid: {color: 'rgba(128, 128, 128, 0.15)'},
    ticks: {color: 'rgba(128, 128, 128, 0.8)', font: {size: 10}}
  };
  // The labels count back to the newest sample: 19 for the first place, 0 for the last.
  const chart = new Chart(canvas, {
    type: 'line',
    data: {
      labels: data.map((_value, i) => SAMPLES - 1 - i),
      datasets: [
        {
          data,
          borderWidth: 2,
          borderColor:
            getComputedStyle(document.documentElement).getPropertyValue('--looks-secondary').trim() || '#4c97ff',
          backgroundColor: 'rgba(128, 128, 128, 0.08)',
          fill: isFancy,
          pointRadius: 0,
          tension: 0.3
        }
      ]
    },
    options: {
      animation: isFancy ? undefined : false,
      maintainAspectRatio: false,
      interaction: {mode: 'index', intersect: false},
      scales: {x: {grid: {display: false}, ticks: {display: false}}, y},
      plugins: {
        legend: {display: false},
        tooltip: {
          displayColors: false,
          callbacks: {title: () => '', label: ({raw}) => tooltip(Number(raw))}
        }
      }
    }
  });
  return {
    card,
    setValue,
    // Number turns a gap into 0, so gaps, 30 and 12 give 30, and a chart without samples gives 0.
    getHighest: () => Math.max(...data.map(Number)),
    push(value) {
      // One goes and one comes, which keeps the samples level with the 20 labels.
      data.shift();
      data.push(value);
    },
    // Only a suggestion: the axis still stretches for a larger sample.
    setHighest(suggested) {
      chart.options.scales!.y!.suggestedMax = suggested;
    },
    clear: () => void data.fill(NO_SAMPLE),
    redraw: () => chart.update(),
    destroy: () => chart.destroy()
  };
}

function createChartCard(title: string) {
  const value = element('span', 'kq-debugger-chart-value');
  const canvas = element('canvas', 'kq-debugger-chart');
  const card = element(
    'section',
    'kq-debugger-chart-card',
    element('header', 'kq-debugger-chart-header', element('h2', '', title), value),
    element('div', 'kq-debugger-chart-body', canvas)
  );
  return {
    card,
    canvas,
    setValue: (text: string) => {
      value.textContent = text;
    }
  };
}
