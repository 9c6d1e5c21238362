/*
 * Turns the items handed over at the press around the middle of their frame, each drag adding only
 * the difference to the angle reached before. Releasing lets go of the items and reports the
 * change.
 */
import type {Bounds} from './bounds';
import type {Editor} from '../editor';
import {paper} from '../graphics';

/** The handle hangs straight below the middle. */
const START_ANGLE = 90;

export class BoundsRotator {
  readonly #editor: Editor;
  #items: readonly paper.Item[] = [];
  #pivot = new paper.Point(0, 0);
  #angle = START_ANGLE;

  constructor(editor: Editor) {
    this.#editor = editor;
  }

  onMouseDown({rect}: Bounds, items: readonly paper.Item[]): void {
    this.#items = items;
    this.#pivot = rect.center;
    this.#angle = START_ANGLE;
  }

  onMouseDrag(event: paper.ToolEvent): void {
    const pointed = event.point.subtract(this.#pivot).angle;
    const angle = event.modifiers.shift ? Math.round(pointed / 45) * 45 : pointed;
    // Going from 179 to -179 gives -358 degrees, which ends in the same place as 2.
    for (const item of this.#items) item.rotate(angle - this.#angle, this.#pivot);
    this.#angle = angle;
  }

  onMouseUp(): void {
    this.#items = [];
    this.#editor.onUpdateImage();
  }
}
