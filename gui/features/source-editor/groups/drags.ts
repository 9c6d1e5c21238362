import type {DragEvent} from 'react';
import type {Item} from '../explorer/tree';

/** What is dragged within the source editor: a tab of a group, or a file or folder of the explorer. */
export type Dragged = {kind: 'tab'; from: number; path: string} | ({kind: 'explorer'} & Item);

export function startDrag({dataTransfer}: DragEvent, dragged: Dragged): void {
  dataTransfer.effectAllowed = 'move';
  dataTransfer.setData('text/plain', JSON.stringify(dragged));
}

/** Null for what comes from elsewhere. */
export function readDrag({dataTransfer}: DragEvent): Dragged | null {
  try {
    const read = JSON.parse(dataTransfer.getData('text/plain'));
    if (typeof read?.path !== 'string') return null;
    if (read.kind === 'explorer') return read;
    return typeof read.from === 'number' ? {...read, kind: 'tab'} : null;
  } catch {
    return null;
  }
}
