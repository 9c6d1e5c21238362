import {isRecord} from '../../../../../common/empty-record';
import type {VM} from '../../../../../vm/virtual-machine';
import {findStageComment, writeStageComment} from '../../../../base/workspace/stage-comment';

export interface Item {
  text: string;
  isDone: boolean;
}

/** An item as it is shown. Others may change the list while somebody edits an entry, so its place does not tell which it is. */
export interface Entry extends Item {
  readonly id: number;
}

let lastId = 0;
export const newEntry = (item: Item): Entry => ({...item, id: ++lastId});

/** Entries whose text was known stay what they were. */
export function recognise(items: readonly Item[], known: readonly Entry[]): Entry[] {
  const left = [...known];
  return items.map(item => {
    const at = left.findIndex(({text}) => text === item.text);
    return at < 0 ? newEntry(item) : {...item, id: left.splice(at, 1)[0].id};
  });
}

const PREFIX = 'TODO_LIST:';

/** Null when it is no list, or one that cannot be read: such a comment stays as it is. */
export function readItems(text: string): Item[] | null {
  if (!text.startsWith(PREFIX)) return null;
  try {
    const items: unknown = JSON.parse(text.slice(PREFIX.length));
    if (!Array.isArray(items)) return null;
    return items.flatMap(item =>
      isRecord(item) && typeof item.text === 'string' ? {text: item.text, isDone: item.isDone === true} : []
    );
  } catch {
    return null;
  }
}
const isList = (text: string): boolean => readItems(text) !== null;

/** They stand in a comment of the stage, and so in the project's file. */
export const itemsOf = (vm: VM): Item[] => readItems(findStageComment(vm, isList)?.text ?? '') ?? [];
export const keepItems = (vm: VM, items: readonly Item[]): void =>
  writeStageComment(vm, isList, PREFIX + JSON.stringify(items));
