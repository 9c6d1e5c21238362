/*
 * Reads and changes variables and lists, and shows or hides their monitors. Each block first
 * resolves its variable or list through the target, then works on the `value` of what it got.
 * Variable writes pass through one private method that also reports cloud variables. List edits
 * that change the array in place go through `splice` or `push` and clear `_monitorUpToDate`, the
 * flag by which a monitor's read tells whether it needs a new array. List positions count from 1
 * until they reach the array.
 */
import {Cast} from '../../common/cast';
import type {Variable} from '../../project/variable';
import type {BlockUtility} from '../engine/block-utility';
import type {Runtime} from '../engine/runtime';
import type {BlockArguments, BlockFunction, BlockPackage} from './block-package';

/**
 * Reads, writes and monitor changes all resolve the variable here, so none of them needs it to
 * exist beforehand.
 */
const variableOf = (args: BlockArguments, util: BlockUtility): Variable =>
  util.target.lookupOrCreateVariable(args.VARIABLE.id, args.VARIABLE.name);
/** Compiled scripts hand over the name alone. */
const listOf = ({LIST}: BlockArguments, util: BlockUtility): Variable =>
  util.target.lookupOrCreateList(LIST.id ?? '', LIST.name ?? LIST);

export class DataBlocks implements BlockPackage {
  constructor(private readonly runtime: Runtime) {}

  getPrimitives(): Record<string, BlockFunction> {
    return {
      data_variable: this.getVariable,
      data_setvariableto: this.setVariableTo,
      data_changevariableby: this.changeVariableBy,
      data_showvariable: this.showVariable,
      data_hidevariable: this.hideVariable,
      data_listcontents: this.getListContents,
      data_addtolist: this.addToList,
      data_deleteoflist: this.deleteOfList,
      data_deletealloflist: this.deleteAllOfList,
      data_insertatlist: this.insertAtList,
      data_replaceitemoflist: this.replaceItemOfList,
      data_itemoflist: this.getItemOfList,
      data_itemnumoflist: this.getItemNumOfList,
      data_lengthoflist: this.lengthOfList,
      data_listcontainsitem: this.listContainsItem,
      data_showlist: this.showList,
      data_hidelist: this.hideList,
      data_listjson: this.listjson,
      data_get_list_as: this.getListAs,
      data_set_list_to_array: this.setListToArray
    };
  }

  getVariable(args: BlockArguments, util: BlockUtility): unknown {
    return variableOf(args, util).value;
  }

  setVariableTo(args: BlockArguments, util: BlockUtility): void {
    this.#store(variableOf(args, util), args.VALUE, util);
  }

  changeVariableBy(args: BlockArguments, util: BlockUtility): void {
    const variable = variableOf(args, util);
    // Both sides are converted, so a variable holding the text "5" changed by "2" ends as the
    // number 7, not as "52".
    this.#store(variable, Cast.toNumber(variable.value) + Cast.toNumber(args.VALUE), util);
  }

  #store(variable: Variable, value: unknown, util: BlockUtility): void {
    variable.value = value;
    // The local value is set first, and the update carries the variable's name, not its id.
    if (variable.isCloud) util.ioQuery('cloud', 'requestUpdateVariable', [variable.name, value]);
  }

  showVariable(args: BlockArguments, util: BlockUtility): void {
    this.changeMonitorVisibility(variableOf(args, util).id, true);
  }

  hideVariable(args: BlockArguments, util: BlockUtility): void {
    this.changeMonitorVisibility(variableOf(args, util).id, false);
  }

  showList(args: BlockArguments, util: BlockUtility): void {
    // The id is taken from the resolved list, because the argument may be a bare name that has
    // none.
    this.changeMonitorVisibility(listOf(args, util).id, true);
  }

  hideList(args: BlockArguments, util: BlockUtility): void {
    this.changeMonitorVisibility(listOf(args, util).id, false);
  }

  changeMonitorVisibility(id: string, visible: boolean): void {
    // Visibility is changed as an edit of the monitor block's checkbox, the same route for
    // variables and lists.
    this.runtime.monitorBlocks.changeBlock({id, element: 'checkbox', value: visible}, this.runtime);
  }

  /** To its monitor a list answers its items, in a new sequence exactly when they changed. */
  getListContents(args: BlockArguments, util: BlockUtility): unknown {
    const list = listOf(args, util);
    if (util.thread.updateMonitor) {
      if (list._monitorUpToDate) return list.value;
      list._monitorUpToDate = true;
      return list.value.slice();
    }
    // For scripts the list becomes text. Single characters are joined directly, so a, b, c gives
    // "abc", while ab, c gives "ab c". One longer or empty item is enough to bring in the spaces.
    const items: string[] = list.value.map(Cast.toString);
    return items.join(items.every(item => item.length === 1) ? '' : ' ');
  }

  addToList(args: BlockArguments, util: BlockUtility): void {
    const list = listOf(args, util);
    list.value.push(args.ITEM);
    // Without this a monitor that is up to date would be handed the same array again and couldn't
    // tell that it grew.
    list._monitorUpToDate = false;
  }

  deleteOfList(args: BlockArguments, util: BlockUtility): void {
    const list = listOf(args, util);
    // `true` lets the index stand for the whole list, which only deleting supports; the other
    // edits pass `false`. An index that is neither LIST_ALL nor a number deletes nothing.
    const index = Cast.toListIndex(args.INDEX, list.value.length, true);
    if (index === Cast.LIST_ALL) list.value = [];
    else if (typeof index === 'number') splice(list, index, 1);
  }

  deleteAllOfList(args: BlockArguments, util: BlockUtility): void {
    // A new array instead of emptying the old one, since a monitor may hold the old one. Being a
    // different array, it also shows the change without the flag.
    listOf(args, util).value = [];
  }

  insertAtList(args: BlockArguments, util: BlockUtility): void {
    const list = listOf(args, util);
    // One more than the length is allowed, so that an item can go after the last. With 3 items,
    // index 4 becomes `splice(3, 0, item)` and appends.
    const index = Cast.toListIndex(args.INDEX, list.value.length + 1, false);
    if (typeof index === 'number') splice(list, index, 0, args.ITEM);
  }

  replaceItemOfList(args: BlockArguments, util: BlockUtility): void {
    const list = listOf(args, util);
    const index = Cast.toListIndex(args.INDEX, list.value.length, false);
    // Removes one item and inserts one at the same place, so the length stays the same.
    if (typeof index === 'number') splice(list, index, 1, args.ITEM);
  }

  getItemOfList(args: BlockArguments, util: BlockUtility): unknown {
    const {value} = listOf(args, util);
    const index = Cast.toListIndex(args.INDEX, value.length, false);
    // A position outside the list reads as empty text, and so does a null item, which a list set
    // from JSON can contain.
    return typeof index === 'number' ? (value[index - 1] ?? '') : '';
  }

  getItemNumOfList(args: BlockArguments, util: BlockUtility): number {
    const items: unknown[] = listOf(args, util).value;
    const isItem = this.runtime.runtimeOptions.caseSensitiveLists
      ? (item: unknown) => Cast.toString(item) === Cast.toString(args.ITEM)
      : (item: unknown) => Cast.compare(item, args.ITEM) === 0;
    // `findIndex` answers -1 for no match, so the sum is 0 for a missing item and otherwise the
    // position from 1 of the first match.
    return items.findIndex(isItem) + 1;
  }

  listContainsItem(args: BlockArguments, util: BlockUtility): boolean {
    // Most items are found as they are, without reading all those before them as numbers.
    return listOf(args, util).value.includes(args.ITEM) || this.getItemNumOfList(args, util) > 0;
  }

  lengthOfList(args: BlockArguments, util: BlockUtility): number {
    return listOf(args, util).value.length;
  }

  listjson(args: BlockArguments, util: BlockUtility): string {
    return JSON.stringify(listOf(args, util).value);
  }

  getListAs(args: BlockArguments, util: BlockUtility): string {
    const format = Cast.toString(args.FORMAT ?? args.TYPE ?? 'JSON').toUpperCase();
    // Any format other than JSON, in whatever case it is written, gives the items joined by a
    // comma and a space.
    return format === 'JSON' ? this.listjson(args, util) : listOf(args, util).value.join(', ');
  }

  /** From the text of a JSON list; any other text changes nothing. */
  setListToArray(args: BlockArguments, util: BlockUtility): void {
    const list = listOf(args, util);
    try {
      const items: unknown = JSON.parse(Cast.toString(args.ARRAY ?? args.VALUE));
      // Valid JSON such as an object or a single number is turned away here, before the list is
      // touched. Accepted items are stored as parsed, so numbers stay numbers and inner arrays
      // stay arrays.
      if (!Array.isArray(items)) return;
      list.value = items;
      list._monitorUpToDate = false;
    } catch {
      // No JSON.
    }
  }
}

function splice(list: Variable, position: number, remove: number, ...items: unknown[]): void {
  // `position` counts from 1: position 2 starts at array index 1. Callers must have checked the
  // range, because a position of 0 would become -1 and count from the end.
  list.value.splice(position - 1, remove, ...items);
  list._monitorUpToDate = false;
}
