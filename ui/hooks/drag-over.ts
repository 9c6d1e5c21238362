import type {DragEvent} from 'react';

/** For a place that takes drops. One that follows quickly only arrives where the entering was taken, too. */
export const whileOver = (take: (event: DragEvent) => void) => ({onDragEnter: take, onDragOver: take});
