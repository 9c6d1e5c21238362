import {isRecord} from '../../../../../common/empty-record';
import type {VM} from '../../../../../vm/virtual-machine';
import {findStageComment, writeStageComment} from '../../../../base/workspace/stage-comment';

export interface Item {
  text: string;
  isDone: boolean;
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
