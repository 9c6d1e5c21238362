import type {BoundingBoxTool} from './bounding-box-tool';
import {getDragLimits} from '../drawing/board';
import {boundsOf} from '../drawing/items';
import {getSelectedTopItems} from '../drawing/selection';
import type {Editor} from '../editor';
import {isForDrawing} from '../key-target';
import {paper} from '../graphics';
import {isBitmap} from '../state/formats';

/** By the name of the arrow key. */
export const directions: Readonly<Record<string, readonly [number, number]>> = {
  up: [0, -1],
  down: [0, 1],
  left: [-1, 0],
  right: [1, 0]
};

/** "i" and "o" move points across their path. */
export const isNudge = (key: string): boolean => key in directions || key === 'i' || key === 'o';

/** Moves the selection with the arrow keys. Tools forward their key events to it. */
export class NudgeTool {
  readonly #editor: Editor;
  readonly #boundingBoxTool: BoundingBoxTool;
  #hasMoved = false;

  constructor(editor: Editor, boundingBoxTool: BoundingBoxTool) {
    this.#editor = editor;
    this.#boundingBoxTool = boundingBoxTool;
  }

  readonly onKeyDown = (event: paper.KeyEvent): void => {
    const direction = directions[event.key];
    const items = getSelectedTopItems();
    if (!direction || !items.length || !isForTool(this.#editor, event)) return;
    const step = (event.modifiers.shift ? 15 : 1) / paper.view.zoom;
    const area = boundsOf(items);
    const limits = getDragLimits(isBitmap(this.#editor.state.format));
    // One unit of the selection stays within reach.
    const room = {
      up: area.bottom - limits.top - 1,
      down: limits.bottom - area.top - 1,
      left: area.right - limits.left - 1,
      right: limits.right - area.left - 1
    }[event.key as 'up' | 'down' | 'left' | 'right'];
    const offset = new paper.Point(direction[0], direction[1]).multiply(Math.min(step, room));
    for (const item of items) item.translate(offset);
    this.#hasMoved = true;
    this.#boundingBoxTool.setSelectionBounds();
    event.preventDefault();
  };

  /** One report for each key, however long it was held, and wherever the focus is by then. */
  readonly onKeyUp = (event: paper.KeyEvent): void => {
    if (!this.#hasMoved || !(event.key in directions)) return;
    this.#hasMoved = false;
    this.#editor.onUpdateImage();
  };
}

/** Sliders have use for arrows, though not for the letters of tools. */
export function isForTool(editor: Editor, event: paper.KeyEvent): boolean {
  const key = (event as unknown as {event: KeyboardEvent}).event;
  return !(key.target instanceof HTMLInputElement) && isForDrawing(editor, key);
}
