import type {VM} from '../../vm/virtual-machine';
import {itemText, type ListItem} from './monitor-value';
import {getMonitorVariable, getMonitorVariableValue, setMonitorVariableValue} from './monitor-variable';

interface EditedRow {
  index: number;
  text: ListItem;
  /** Only then it is written: scripts may have changed the item meanwhile. */
  isTyped: boolean;
}
type Key = Pick<KeyboardEvent, 'key' | 'shiftKey' | 'isComposing' | 'preventDefault'>;

/** Which row of a list monitor is being edited, and what its keys do. Every write replaces the list by a changed copy. */
export class ListEditor {
  #edited: EditedRow | null = null;

  constructor(
    private readonly vm: VM,
    private readonly targetId: string | null,
    private readonly id: string,
    private readonly onChange: () => void
  ) {}

  get edited(): EditedRow | null {
    // Scripts may have taken the row away.
    const length = getMonitorVariable(this.vm, this.targetId, this.id)?.value.length ?? 0;
    if (this.#edited && this.#edited.index >= length) this.#edited = null;
    return this.#edited;
  }

  /** The reported items are a moment behind, too late for a row that was just added to be typed into. */
  itemsOf(reported: unknown): readonly unknown[] {
    const items = Array.isArray(reported) ? reported : [];
    return this.edited ? (getMonitorVariable(this.vm, this.targetId, this.id)?.value ?? items) : items;
  }

  activate(index: number): void {
    if (index !== this.edited?.index) this.#edit(index);
  }

  input(text: string): void {
    if (this.#edited) this.#edit(this.#edited.index, text);
  }

  /** The field has lost the focus. */
  leave(): void {
    this.#commit();
    this.#edited = null;
    this.onChange();
  }

  press(event: Key): void {
    const {edited} = this;
    if (!edited || event.isComposing) return;
    const step = {ArrowDown: 1, ArrowUp: -1, Tab: event.shiftKey ? -1 : 1}[event.key];
    if (step) {
      event.preventDefault();
      const {length} = this.#commit();
      this.#edit((edited.index + step + length) % length);
    } else if (event.key === 'Enter') {
      event.preventDefault();
      const index = edited.index + (event.shiftKey ? 0 : 1);
      this.#write(this.#commit().toSpliced(index, 0, ''), index);
    } else if (event.key === 'Escape') {
      // The row keeps what it had.
      this.#edited = null;
      this.onChange();
    }
  }

  remove(): void {
    if (!this.edited) return;
    const list = this.#read().toSpliced(this.edited.index, 1);
    this.#write(list, Math.min(this.edited.index, list.length - 1));
  }

  /** A new row at the end. */
  add(): void {
    const list = this.#read();
    this.#write([...list, ''], list.length);
  }

  #read(): ListItem[] {
    return getMonitorVariableValue(this.vm, this.targetId, this.id) ?? [];
  }

  #write(list: ListItem[], index: number): void {
    setMonitorVariableValue(this.vm, this.targetId, this.id, list);
    this.#edit(index);
  }

  #edit(index: number, text?: ListItem): void {
    const list = this.#read();
    this.#edited = index in list ? {index, text: text ?? itemText(list[index]), isTyped: text !== undefined} : null;
    this.onChange();
  }

  /** The list as it is once the edited row is written; scripts may have shortened it meanwhile. */
  #commit(): ListItem[] {
    const list = this.#read();
    const {edited} = this;
    if (edited?.isTyped && itemText(list[edited.index]) !== edited.text) {
      list[edited.index] = edited.text;
      setMonitorVariableValue(this.vm, this.targetId, this.id, list);
    }
    return list;
  }
}
