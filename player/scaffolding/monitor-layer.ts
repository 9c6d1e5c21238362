/*
 * Keeps an overlay of monitor elements in step with the virtual machine. On `MONITORS_UPDATE` it
 * first drops the elements whose record is gone, hidden or of another mode, then creates what is
 * missing, fills in the values and sets the positions. The `shown` map ties record ids to their
 * elements and is the state that these steps share.
 */
import {isNumber} from '../../common/numbers';
import type {MonitorFields} from '../../project/monitor-record';
import type {MonitorStateMap} from '../../project/monitor-state-map';
import type {VM} from '../../vm/virtual-machine';
import {monitorLabel} from '../monitors/labels';
import {placeNewMonitor, rectAt, type MonitorRect} from '../monitors/monitor-places';
import styles from '../monitors/monitor.module.css';
import {element} from './element';
import {offerListMenu} from './list-menu';
import {createReadout, type ReadoutView} from './monitor-view';

interface Shown {
  root: HTMLElement;
  mode: MonitorFields['mode'];
  readout: ReadoutView;
}

/** The values that the project shows over its stage. */
export function createMonitorLayer(vm: VM, isEditable: () => boolean): HTMLElement {
  const layer = element('div', {className: 'sc-monitor-overlay'});
  const shown = new Map<string, Shown>();

  const create = (record: MonitorFields): Shown => {
    // Editability is read once, at creation, so a later change reaches only monitors that are
    // created afterwards.
    const readout = createReadout(vm, record, isEditable());
    const root = element(
      'div',
      {className: `${styles['monitor-container']} sc-monitor-root`, 'data-id': record.id, 'data-opcode': record.opcode},
      readout.element
    );
    if (record.mode === 'list') offerListMenu(vm, record, root, isEditable());
    layer.append(root);
    return {root, mode: record.mode, readout};
  };
  /** Where the record says, else where there is room. */
  const place = (record: MonitorFields, {root}: Shown): void => {
    const {x, y} = record;
    if (isNumber(x) && isNumber(y)) {
      Object.assign(root.style, {left: `${x}px`, top: `${y}px`});
      return;
    }
    // The monitor itself is left out, as `update` has already entered it in `shown`.
    const others = Object.fromEntries(
      [...shown].flatMap(([id, {root: other}]): Array<[string, MonitorRect]> =>
        other === root ? [] : [[id, rectOf(other)]]
      )
    );
    const {upperStart} = placeNewMonitor(
      {monitors: others, savedMonitorPositions: {}},
      record.id!,
      root.offsetWidth,
      root.offsetHeight
    );
    Object.assign(root.style, {left: `${upperStart.x}px`, top: `${upperStart.y}px`});
    // Hands the chosen place to the runtime, since positions are otherwise taken from the records.
    vm.runtime.requestUpdateMonitor({id: record.id, ...upperStart});
  };

  const update = (monitors: MonitorStateMap): void => {
    for (const [id, {root, mode}] of shown) {
      const record = monitors.get(id);
      if (record?.visible && record.mode === mode) continue;
      // A readout is built for one mode, so a changed mode needs a new element, which the second
      // loop makes. Deleting the current entry does not disturb the iteration of a Map.
      root.remove();
      shown.delete(id);
    }
    for (const record of monitors.values()) {
      if (!record.visible) continue;
      let monitor = shown.get(record.id!);
      if (!monitor) shown.set(record.id!, (monitor = create(record)));
      // The text comes before the place, because `place` may measure the element, whose size
      // depends on its content.
      monitor.readout.update(record, monitorLabel(vm, record).label);
      place(record, monitor);
    }
  };
  vm.on('MONITORS_UPDATE', update);
  return layer;
}

/**
 * Offset measures ignore CSS transforms, so the rectangles stay in stage units even when the layer
 * around them is scaled.
 */
const rectOf = ({offsetLeft: x, offsetTop: y, offsetWidth, offsetHeight}: HTMLElement): MonitorRect =>
  rectAt({x, y}, offsetWidth, offsetHeight);
