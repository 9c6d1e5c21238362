/*
 * Shows a list monitor by drawing only the rows that the scroll position brings into view, plus
 * the row being edited. Reported values, scrolling and changes in the `ListEditor` all lead to
 * `draw`, which asks the editor for the items, removes rows that are no longer needed and places
 * the rest by a transform inside a holder as high as the whole list. Clicks and keys go the other
 * way, to the editor, which holds the edited index and text. The `isDrawing` flag separates
 * changes made by drawing from those made by the user.
 */
import {defaultBlockColours} from '../../common/block-colours';
import type {MonitorFields} from '../../project/monitor-record';
import type {VM} from '../../vm/virtual-machine';
import {ListEditor} from '../monitors/list-editor';
import {DEFAULT_HEIGHT, DEFAULT_WIDTH, FRAME_HEIGHT, listRows} from '../monitors/list-rows';
import {itemText} from '../monitors/monitor-value';
import styles from '../monitors/monitor.module.css';
import {element} from './element';
import {translate} from './texts';
import type {ReadoutView} from './monitor-view';

const messages = {
  add: {id: 'vn.monitor.addListItem', defaultMessage: 'Add list item'},
  remove: {id: 'vn.monitor.deleteListItem', defaultMessage: 'Delete list item'},
  length: {id: 'gui.monitor.listMonitor.listLength', defaultMessage: 'length {length}'},
  empty: {id: 'gui.monitor.listMonitor.empty', defaultMessage: '(empty)'}
};

/**
 * `input` is set while the row shows its field and null while it shows text; `drawRow` relies on
 * this to choose between making a field, updating it and going back to text.
 */
interface Row {
  element: HTMLElement;
  index: HTMLElement;
  /** Holds the text, or the field in which it is edited. */
  value: HTMLElement;
  input: HTMLInputElement | null;
}

/** The items of a list, of which only the rows in view exist. Players may let their users change them. */
export function createListView(vm: VM, {id, targetId}: MonitorFields, isEditable: boolean): ReadoutView {
  // Keyed by the item's index, counted from 0. A row stays with its index, not its item: when
  // items shift, `drawRow` changes the text in place.
  const rows = new Map<number, Row>();
  let reported: unknown;
  let isDrawing = false;
  const editor = new ListEditor(vm, targetId, id!, () => draw());

  const label = element('div', {className: styles['list-header']});
  const holder = element('div');
  holder.style.position = 'relative';
  const empty = element('div', {className: styles['list-empty'], textContent: translate(messages.empty)});
  const body = element('div', {className: styles['list-body'], onscroll: () => draw()}, holder, empty);
  const length = element('span', {className: styles['list-length']});
  const footer = element('div', {className: styles['list-footer']}, length);
  if (isEditable) {
    const title = translate(messages.add);
    footer.prepend(
      element('button', {
        type: 'button',
        className: styles['add-button'],
        textContent: '+',
        title,
        'aria-label': title,
        onclick: () => editor.add()
      })
    );
  }

  const makeRow = (index: number): Row => {
    const number = element('span', {className: styles['list-index'], textContent: String(index + 1)});
    const value = element('span', {className: `${styles['list-value']} sc-monitor-row-value-outer`});
    value.style.color = defaultBlockColours.text;
    const row = element('div', {className: styles['list-row']}, number, value);
    if (isEditable) value.addEventListener('click', () => editor.activate(index));
    return {element: row, index: number, value, input: null};
  };
  // The listeners carry no index, because the editor itself knows which item is being edited.
  const makeInput = (row: Row, text: string): HTMLInputElement => {
    const input = element('input', {type: 'text', value: text, autocomplete: 'off', spellcheck: false});
    input.addEventListener('input', () => editor.input(input.value));
    input.addEventListener('keydown', event => editor.press(event));
    // Drawing takes fields away, which is no leaving.
    input.addEventListener('blur', () => !isDrawing && editor.leave());
    const remove = element('button', {type: 'button', textContent: '×', 'aria-label': translate(messages.remove)});
    // The field keeps the focus: leaving it would write the item that goes.
    remove.addEventListener('pointerdown', event => {
      event.preventDefault();
      editor.remove();
    });
    row.value.replaceChildren(input, remove);
    return input;
  };
  const drawRow = (row: Row, item: unknown, edited: string | null): void => {
    row.element.classList.toggle('sc-monitor-row-value-editing', edited !== null);
    if (edited === null) {
      const text = String(itemText(item));
      // An unchanged row is left alone. The check for a child matters for empty items: the text of
      // a new row is '' as well, yet it still lacks its span.
      if (!row.input && row.value.textContent === text && row.value.firstChild) return;
      row.input = null;
      row.value.replaceChildren(element('span', {className: styles['list-item'], textContent: text}));
    } else if (!row.input) {
      row.input = makeInput(row, edited);
      // A field can take the focus only inside the document, so `drawAt` adds the row to the
      // holder before it calls `drawRow`.
      row.input.focus();
      row.input.select();
    } else if (row.input.value !== edited) {
      // Assigning only on a difference leaves the caret alone while the user types.
      row.input.value = edited;
    }
  };

  const draw = (): void => {
    // Removing or focusing fields can fire events in the middle of a draw; a second draw must not
    // start while the rows are half changed.
    if (isDrawing) return;
    isDrawing = true;
    const {edited} = editor;
    const items = editor.itemsOf(reported);
    const {height, first, last, placeOf, scrollTo} = listRows(items.length, body.clientHeight, body.scrollTop);
    empty.hidden = items.length > 0;
    holder.style.height = `${height}px`;
    length.textContent = translate(messages.length).replace('{length}', String(items.length));
    const isNeeded = (index: number): boolean => (index >= first && index < last) || index === edited?.index;
    for (const [index, row] of rows) {
      if (isNeeded(index) && index < items.length) continue;
      row.element.remove();
      rows.delete(index);
    }
    // `last` is exclusive and so equals the number shown on the last row in view: when it is 100,
    // the index columns are at least 3ch wide and the values line up.
    const digits = `${String(last).length}ch`;
    const drawAt = (index: number): void => {
      let row = rows.get(index);
      if (!row) {
        rows.set(index, (row = makeRow(index)));
        holder.append(row.element);
      }
      row.element.style.transform = `translateY(${placeOf(index)}px)`;
      row.index.style.minWidth = digits;
      drawRow(row, items[index], edited?.index === index ? String(edited.text) : null);
    };
    for (let index = first; index < last; index++) drawAt(index);
    // The row that is being edited keeps its text and the focus wherever the user scrolls.
    if (edited && (edited.index < first || edited.index >= last)) drawAt(edited.index);
    // Scrolls only when the edit has moved to another item; otherwise a redraw would pull the user
    // back to the field after scrolling away.
    const wanted = edited && edited.index !== shownEdited ? scrollTo(edited.index) : null;
    shownEdited = edited?.index ?? -1;
    isDrawing = false;
    // Moving the scroll position fires `onscroll`, which draws the rows of the new range.
    if (wanted !== null) body.scrollTop = wanted;
  };
  // Index of the item that was edited at the last draw, or -1 for none. `draw` uses this variable,
  // so nothing may draw before this line has run.
  let shownEdited = -1;

  return {
    element: element('div', {className: styles['list-monitor']}, label, body, footer),
    // Must be called as a method, since it reaches its element through `this`. The body gets its
    // size before `draw`, which reads `clientHeight` to find the rows in view.
    update(record, name) {
      label.textContent = name;
      // A size of 0 counts as missing and gives the default, too.
      const width = record.width || DEFAULT_WIDTH;
      const height = record.height || DEFAULT_HEIGHT;
      Object.assign(this.element.style, {width: `${width}px`, height: `${height}px`});
      Object.assign(body.style, {width: `${width - 2}px`, height: `${height - FRAME_HEIGHT}px`});
      reported = record.value;
      draw();
    }
  };
}
