/*
 * Turns the drag of a handle into a single matrix that leads from the frame at the press to its
 * present shape. BoundsScaler holds one ScaleDrag from press to release; that one gathers the
 * items in a temporary group, transforms the group on each move, and puts the items back at the
 * end. The change is reported only after that, when the group is gone from the drawing.
 */
import {handlePlaces, type Bounds} from './bounds';
import {getDragLimits} from '../drawing/board';
import {holdInside} from '../drawing/geometry';
import {compareStacking, getDrawnItems} from '../drawing/items';
import {getGuideLayer} from '../drawing/layers';
import type {Editor} from '../editor';
import {paper} from '../graphics';
import {isBitmap} from '../state/formats';

/**
 * Least size of a factor. A factor of 0 would flatten the items and leave a matrix that #apply
 * cannot invert on the next move.
 */
const SMALLEST = 0.0001;

/** Scales the selection by a handle of its frame; skews it with Control at the middle of a side. */
export class BoundsScaler {
  readonly #editor: Editor;
  #drag: ScaleDrag | null = null;

  constructor(editor: Editor) {
    this.#editor = editor;
  }

  onMouseDown(index: number, bounds: Bounds, items: readonly paper.Item[]): void {
    // A press during an open drag keeps the first one, whose group still holds the items.
    this.#drag ??= new ScaleDrag(
      index,
      bounds,
      items,
      getDragLimits(isBitmap(this.#editor.state.format)),
      this.#editor.props.canSkew?.() ?? true
    );
  }

  onMouseDrag(event: paper.ToolEvent): void {
    this.#drag?.move(event);
  }

  onMouseUp(): void {
    if (!this.#drag) return;
    this.#drag.end();
    this.#drag = null;
    this.#editor.onUpdateImage();
  }
}

class ScaleDrag {
  /** Holds the items and their frame while they are transformed, right below whatever lay above them. */
  readonly #group: paper.Group;
  readonly #items: readonly paper.Item[];
  readonly #above: paper.Item | undefined;
  readonly #bounds: Bounds;
  readonly #side: (typeof handlePlaces)[number];
  readonly #opposite: paper.Point;
  readonly #start: paper.Point;
  readonly #limits: paper.Rectangle;
  #corner: paper.Point;
  /**
   * Null until the first move, which measures its step from the event's own last point instead.
   */
  #last: paper.Point | null = null;
  #applied = new paper.Matrix();

  /**
   * Needs at least one item, since the first one names the layer when nothing lies above the
   * selection.
   */
  constructor(
    index: number,
    bounds: Bounds,
    items: readonly paper.Item[],
    limits: paper.Rectangle,
    private readonly canSkew: boolean
  ) {
    this.#bounds = bounds;
    this.#items = items;
    this.#limits = limits;
    this.#side = handlePlaces[index];
    // Handle 6, bottomRight, gives (6 + 4) % 8 = 2, topLeft.
    this.#opposite = bounds.rect[handlePlaces[(index + 4) % 8]];
    this.#corner = this.#start = bounds.rect[this.#side];
    this.#above = getDrawnItems().find(item => items.every(selected => compareStacking(selected, item) < 0));
    const {layer} = items[0];
    this.#group = new paper.Group({insert: false, data: {isHelperItem: true}});
    if (this.#above) this.#group.insertBelow(this.#above);
    else layer.addChild(this.#group);
    // The plus in the middle keeps its size.
    getGuideLayer().addChild(bounds.anchor);
    this.#group.addChildren([...items, bounds.path]);
  }

  move(event: paper.ToolEvent): void {
    const point = holdInside(event.point, this.#limits);
    // The corner follows the pointer's steps rather than its position, so a handle gripped off its
    // middle does not jump.
    this.#corner = this.#corner.add(point.subtract(this.#last ?? event.lastPoint));
    this.#last = point;
    const {shift, alt, control} = event.modifiers;
    this.#apply(
      this.canSkew && control && this.#side.endsWith('Center') ? this.#skew(event.point, alt) : this.#scale(shift, alt)
    );
  }

  /** From the frame at the start on, so that nothing adds up over a long drag. */
  #apply(matrix: paper.Matrix): void {
    this.#group.transform(matrix.appended(this.#applied.inverted()));
    this.#applied = matrix;
    this.#bounds.anchor.position = matrix.transform(this.#bounds.rect.center);
  }

  /**
   * With a frame of 100 by 50 and bottomRight dragged by 50 and 10, the factors are 1.5 and 1.2;
   * without Shift both become 1.5. With Alt the reach counts from the centre and is doubled,
   * giving 2 and 1.4 before they are evened out.
   */
  #scale(isFree: boolean, isCentred: boolean): paper.Matrix {
    const {center} = this.#bounds.rect;
    const pivot = isCentred ? center : this.#opposite;
    const size = this.#start.subtract(this.#opposite);
    const reach = this.#corner.subtract(pivot).multiply(isCentred ? 2 : 1);
    // A side handle has no extent along one axis, nor has a straight line; that axis keeps its
    // factor of 1.
    let x = Math.abs(size.x) > 1e-7 ? reach.x / size.x : 1;
    let y = Math.abs(size.y) > 1e-7 ? reach.y / size.y : 1;
    if (!this.#side.endsWith('Center') && !isFree) {
      const factor = Math.max(Math.abs(x), Math.abs(y));
      // Each axis keeps its own sign, so dragging past the fixed corner mirrors the items.
      x = factor * (x < 0 ? -1 : 1);
      y = factor * (y < 0 ? -1 : 1);
    }
    const atLeast = (factor: number) => Math.max(SMALLEST, Math.abs(factor)) * (factor < 0 ? -1 : 1);
    return new paper.Matrix().scale(atLeast(x), atLeast(y), pivot);
  }

  #skew(point: paper.Point, isCentred: boolean): paper.Matrix {
    const {rect} = this.#bounds;
    const moved = point.subtract(this.#start);
    const isUpright = this.#side === 'topCenter' || this.#side === 'bottomCenter';
    // Top and left lie on the negative side of the fixed edge, hence the minus. Around the centre
    // the distance is only half, hence the 2. Moving the bottom by 10 at a height of 50 shears by
    // 0.2.
    const sign = (this.#side === 'topCenter' || this.#side === 'leftCenter' ? -1 : 1) * (isCentred ? 2 : 1);
    const x = isUpright && rect.height ? (sign * moved.x) / rect.height : 0;
    const y = !isUpright && rect.width ? (sign * moved.y) / rect.width : 0;
    return new paper.Matrix().shear(x, y, isCentred ? rect.center : this.#opposite);
  }

  end(): void {
    this.#bounds.path.remove();
    // Each item goes directly below the group and so above the one before it, which keeps the
    // order of the list.
    for (const item of this.#items) item.insertBelow(this.#group);
    this.#group.remove();
  }
}
