import {clamp} from '../../common/numbers';
import type {DrawableTarget} from '../../project/drawable-target';
import type {Runtime} from '../engine/runtime';

export interface MouseData {
  x?: number;
  y?: number;
  canvasWidth?: number;
  canvasHeight?: number;
  isDown?: boolean;
  button?: number;
  wasDragged?: boolean;
}

/** The pointer over the stage. Its presses start the scripts of what was clicked. */
export class Mouse {
  _clientX = 0;
  _clientY = 0;
  _scratchX = 0;
  _scratchY = 0;
  /** The project reads the right button: the page then keeps its context menu away from the stage. */
  usesRightClickDown = false;
  readonly #buttons = new Set<number>();

  constructor(private readonly runtime: Runtime) {}

  postData(data: MouseData): void {
    const {stageWidth, stageHeight} = this.runtime;
    const {x, y, canvasWidth, canvasHeight} = data;
    if (x !== undefined && canvasWidth) {
      this._clientX = x;
      this._scratchX = clamp(stageWidth * (x / canvasWidth - 0.5), -stageWidth / 2, stageWidth / 2);
    }
    if (y !== undefined && canvasHeight) {
      this._clientY = y;
      this._scratchY = clamp(-stageHeight * (y / canvasHeight - 0.5), -stageHeight / 2, stageHeight / 2);
    }
    if (data.isDown === undefined) return;
    const wasDown = this.getIsDown();
    if (data.isDown) this.#buttons.add(data.button ?? 0);
    else this.#buttons.delete(data.button ?? 0);
    const isDown = this.getIsDown();
    if (isDown === wasDown || data.wasDragged) return;
    const inside = x! > 0 && x! < canvasWidth! && y! > 0 && y! < canvasHeight!;
    const clicked = inside && this.#pick(x!, y!);
    // What can be dragged waits for the release: the press may begin a drag.
    if (clicked && clicked.draggable !== isDown) {
      this.runtime.startHats(clicked.isStage ? 'event_whenstageclicked' : 'event_whenthisspriteclicked', null, clicked);
    }
  }

  getClientX(): number {
    return this._clientX;
  }

  getClientY(): number {
    return this._clientY;
  }

  getScratchX(): number {
    return this.#precise(this._scratchX);
  }

  getScratchY(): number {
    return this.#precise(this._scratchY);
  }

  getIsDown(): boolean {
    return this.#buttons.size > 0;
  }

  /** Buttons as the page numbers them: 0 the first, 1 the middle one, 2 the right one. */
  getButtonIsDown(button: number): boolean {
    if (button === 2) this.usesRightClickDown = true;
    return this.#buttons.has(button);
  }

  #precise(coordinate: number): number {
    // Adding 0 turns a negative zero, which would show as such, into zero.
    return this.runtime.runtimeOptions.miscLimits ? Math.round(coordinate) + 0 : coordinate;
  }

  #pick(x: number, y: number): DrawableTarget | undefined {
    const drawable = this.runtime.renderer?.pick(x, y) ?? -1;
    const picked = drawable === -1 ? undefined : this.runtime.targets.find(target => target.drawableID === drawable);
    return picked ?? this.runtime.getTargetForStage();
  }
}
