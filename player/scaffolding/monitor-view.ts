/*
 * Builds the readout that fits a monitor's mode: a large value, a labelled value, a labelled value
 * with a slider, or a list. `createReadout` chooses once from the record; afterwards the caller
 * passes new records to the view's `update`, which changes the existing elements. The slider view
 * wraps the default one and also writes back, setting the variable as the handle moves.
 */
import {defaultBlockColours} from '../../common/block-colours';
import type {MonitorFields} from '../../project/monitor-record';
import type {VM} from '../../vm/virtual-machine';
import {categoryColor, opcodeLabels} from '../monitors/labels';
import {displayValue} from '../monitors/monitor-value';
import {setMonitorVariableValue} from '../monitors/monitor-variable';
import styles from '../monitors/monitor.module.css';
import {element} from './element';
import {createListView} from './monitor-list-view';

/** What one mode of a monitor shows. */
export interface ReadoutView {
  readonly element: HTMLElement;
  update(record: MonitorFields, label: string): void;
}

function createValue(opcode: string, className: string): HTMLElement {
  const value = element('span', {className: `${className} sc-monitor-value-color`});
  const {background, text} = categoryColor(defaultBlockColours, opcodeLabels.getLabel(opcode).category);
  value.style.color = text;
  // Variables have the colour that the project's maker has chosen.
  if (!opcode.startsWith('data_')) value.style.backgroundColor = background;
  return value;
}

/**
 * Compares first, so an update that brings the same text leaves the DOM untouched.
 */
function show(target: HTMLElement, value: unknown): void {
  const text = String(displayValue(value));
  if (target.textContent !== text) target.textContent = text;
}

/**
 * The label given to `update` is ignored here: this view shows the value alone.
 */
function createLargeView({opcode}: MonitorFields): ReadoutView {
  const value = createValue(opcode!, styles['large-value']);
  value.style.display = 'block';
  return {element: value, update: record => show(value, record.value)};
}

function createDefaultView({opcode}: MonitorFields): ReadoutView {
  const name = element('span', {className: styles.label});
  const value = createValue(opcode!, styles.value);
  return {
    element: element('div', {className: styles.default}, element('div', {className: styles.row}, name, value)),
    update(record, label) {
      if (name.textContent !== label) name.textContent = label;
      show(value, record.value);
    }
  };
}

function createSliderView(vm: VM, given: MonitorFields): ReadoutView {
  const readout = createDefaultView(given);
  const slider = element('input', {type: 'range', className: styles.slider});
  let isHeld = false;
  slider.addEventListener('pointerdown', () => (isHeld = true));
  // A cancelled pointer gives no `pointerup`; without the second event the slider would count as
  // held and stop following the record.
  for (const end of ['pointerup', 'pointercancel']) slider.addEventListener(end, () => (isHeld = false));
  // The keys are the game's again, unless they have led here.
  slider.addEventListener('click', () => slider.blur());
  slider.addEventListener('input', () => setMonitorVariableValue(vm, given.targetId, given.id!, Number(slider.value)));
  readout.element.append(element('div', {className: styles.row}, slider));
  return {
    element: readout.element,
    update(record, label) {
      readout.update(record, label);
      slider.ariaLabel = label;
      // The range must be set before the value, which the browser clamps to it: with the maximum
      // still at 100, a value of 150 would become 100 even if the record allows 200.
      Object.assign(slider, {
        min: String(record.sliderMin),
        max: String(record.sliderMax),
        step: record.isDiscrete ? '1' : '0.01'
      });
      // What comes back while the user moves the handle is older than where it is.
      if (!isHeld) slider.value = String(record.value);
    }
  };
}

/**
 * `isEditable` matters for lists only; a slider sets its variable regardless of it.
 */
export function createReadout(vm: VM, record: MonitorFields, isEditable: boolean): ReadoutView {
  switch (record.mode) {
    case 'list':
      return createListView(vm, record, isEditable);
    case 'slider':
      return createSliderView(vm, record);
    case 'large':
      return createLargeView(record);
    // Records without a mode end up here as well.
    default:
      return createDefaultView(record);
  }
}
