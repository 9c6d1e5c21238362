/*
 * Gives a list monitor a context menu through which its items are exported to a file or, where
 * editing is allowed, replaced from one. A right click gathers the entries and opens the menu
 * inside the `.sc-root` ancestor; choosing an entry closes the menu and then runs it. An open menu
 * also closes on a pointer press outside it, on Escape or when the window loses focus.
 */
import type {MonitorFields} from '../../project/monitor-record';
import {chooseFile} from '../../ui/desktop/choose-file';
import type {VM} from '../../vm/virtual-machine';
import {exportList, readListItems} from '../monitors/list-files';
import {setMonitorVariableValue} from '../monitors/monitor-variable';
import {element} from './element';
import styles from './scaffolding.module.css';
import {translate} from './texts';

const messages = {
  import: {id: 'gui.monitor.contextMenu.import', defaultMessage: 'import'},
  export: {id: 'gui.monitor.contextMenu.export', defaultMessage: 'export'},
  column: {
    id: 'gui.monitors.importListColumnPrompt',
    defaultMessage: 'Which column should be used (1-{numberOfColumns})?'
  }
};

/** Lists go into files, and come from files where they can be changed. */
export function offerListMenu(vm: VM, {id, targetId}: MonitorFields, root: HTMLElement, isEditable: boolean): void {
  const importList = async (): Promise<void> => {
    const file = await chooseFile();
    if (!file) return;
    const items = await readListItems(file, navigator.language, count =>
      prompt(translate(messages.column).replace('{numberOfColumns}', String(count)), '1')
    );
    // A falsy result leaves the list as it is, while an empty array still counts and is written.
    if (items) setMonitorVariableValue(vm, targetId, id!, items);
  };
  root.addEventListener('contextmenu', event => {
    event.preventDefault();
    const entries: Array<[string, () => unknown]> = [[translate(messages.export), () => exportList(vm, targetId, id!)]];
    if (isEditable) entries.unshift([translate(messages.import), () => importList().catch(error => alert(error))]);
    openMenu(event, root.closest('.sc-root')!, entries);
  });
}

function openMenu({clientX, clientY}: MouseEvent, owner: Element, entries: Array<[string, () => unknown]>): void {
  const menu = element('div', {className: `${styles.menu} sc-context-menu`, role: 'menu'});
  // One signal holds the window listeners, so closing the menu takes them away with it.
  const events = new AbortController();
  const close = (): void => {
    events.abort();
    menu.remove();
  };
  for (const [label, run] of entries) {
    const entry = element('button', {type: 'button', role: 'menuitem', textContent: label});
    entry.addEventListener('click', () => {
      close();
      run();
    });
    menu.append(entry);
  }
  owner.append(menu);
  // The size can be read only once the menu is in the document. In a window 800px wide, a menu of
  // 120px opened at 750 starts at 680; one wider than the window starts at 0.
  const {width, height} = menu.getBoundingClientRect();
  menu.style.left = `${Math.max(0, Math.min(clientX, innerWidth - width))}px`;
  menu.style.top = `${Math.max(0, Math.min(clientY, innerHeight - height))}px`;
  menu.querySelector('button')!.focus();
  const {signal} = events;
  window.addEventListener('pointerdown', event => !menu.contains(event.target as Node) && close(), {
    signal,
    capture: true
  });
  window.addEventListener('blur', close, {signal});
  menu.addEventListener('keydown', event => {
    if (event.key === 'Escape') close();
    const step = {ArrowDown: 1, ArrowUp: -1}[event.key];
    if (!step) return;
    event.preventDefault();
    const buttons = [...menu.querySelectorAll('button')];
    const at = buttons.indexOf(document.activeElement as HTMLButtonElement);
    // `at` accepts negative indices: going up from the first of two entries gives -1 % 2 = -1,
    // which is the last one.
    buttons.at((at + step) % buttons.length)!.focus();
  });
}
