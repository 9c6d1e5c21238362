import type {StageRenderer} from '../platform/renderer';
import type {DrawableTarget} from '../project/drawable-target';
import type {PointerPosition} from '../ui/hooks/pointer-position';
import type {VM} from '../vm/virtual-machine';

type Pixels = ReturnType<StageRenderer['extractColor']>;
export type ColorInfo = Pixels & PointerPosition;

export interface StagePointerOptions {
  /** In the editor any sprite can be dragged, and its picture follows the pointer beyond the stage. */
  useEditorDragStyle: boolean;
  isColorPicking: boolean;
  onLoupe: (info: ColorInfo | null) => void;
  /** As #rrggbb. */
  onColor: (color: string) => void;
}

/** A mouse event or a finger. */
type Place = Pick<Touch, 'clientX' | 'clientY'>;

interface Drag {
  target: DrawableTarget;
  /** From the pointer to the sprite's centre, in stage units. */
  dx: number;
  dy: number;
  hasPicture: boolean;
}

const HOLD = 400;
const DRAG_DISTANCE = 3;
const MOVE_INTERVAL = 16;
const LOUPE_RADIUS = 20;

/**
 * What mouse, finger and wheel do on the stage: they are input of the project, drag sprites, or pick a colour.
 * Points are CSS pixels from the canvas's top left corner, and may lie outside it.
 */
export class StagePointer {
  #rect!: DOMRect;
  #pressedAt: PointerPosition | null = null;
  #lastAt: PointerPosition = {x: 0, y: 0};
  readonly #heldButtons = new Set<number>();
  /** The one that the pointer follows. */
  #finger: number | null = null;
  #holdTimer = 0;
  #drag: Drag | null = null;
  #lastMove = 0;
  #moveTimer = 0;
  #pickedAt: PointerPosition | null = null;
  #colorInfo: ColorInfo | null = null;
  #colorFrame = 0;
  readonly #events = new AbortController();

  constructor(
    private readonly vm: VM,
    private readonly canvas: HTMLCanvasElement,
    private readonly picture: HTMLCanvasElement,
    private readonly options: () => StagePointerOptions
  ) {
    const {signal} = this.#events;
    document.addEventListener('mousemove', event => this.#move(event), {signal});
    document.addEventListener('mouseup', event => this.#release(event, event.button), {signal});
    canvas.addEventListener('mousedown', event => this.#press(event, event.button), {signal});
    canvas.addEventListener('touchstart', event => this.#land(event), {signal, passive: false});
    document.addEventListener(
      'touchmove',
      event => {
        const finger = this.#followed(event);
        if (finger) this.#move(finger);
      },
      {signal, passive: true}
    );
    for (const end of ['touchend', 'touchcancel'] as const)
      document.addEventListener(end, event => this.#lift(event), {signal});
    // Another window takes the release.
    window.addEventListener('blur', () => this.#letGo(), {signal});
    canvas.addEventListener('wheel', ({deltaX, deltaY}) => vm.postIOData('mouseWheel', {deltaX, deltaY}), {
      signal,
      passive: true
    });
    canvas.addEventListener(
      'contextmenu',
      event => {
        if (vm.runtime.ioDevices.mouse.usesRightClickDown) event.preventDefault();
        // On Linux the browser's menu takes the release.
        if (!event.defaultPrevented) this.#letGo();
      },
      {signal}
    );
    window.addEventListener('resize', () => this.measure(), {signal});
    window.addEventListener('scroll', () => this.measure(), {signal, capture: true, passive: true});
    this.measure();
  }

  dispose(): void {
    this.#events.abort();
    clearTimeout(this.#holdTimer);
    clearTimeout(this.#moveTimer);
    cancelAnimationFrame(this.#colorFrame);
    // The sprite goes back to where it was.
    this.#drop(null);
  }

  /** The canvas may have moved on the page. */
  measure(): void {
    this.#rect = this.canvas.getBoundingClientRect();
  }

  /** The sprite at a point of the page, or the first of its clones' kind. */
  pickSprite(event: MouseEvent): DrawableTarget | null {
    this.measure();
    const target = this.#pick(this.#pointOf(event));
    return target ? (target.sprite.clones[0] ?? target) : null;
  }

  /** The loupe follows the pointer from its first press on. */
  watchColor(): () => void {
    const look = (): void => {
      if (this.#pickedAt) this.#showColor(this.#pickedAt);
      this.#colorFrame = requestAnimationFrame(look);
    };
    look();
    return () => {
      cancelAnimationFrame(this.#colorFrame);
      this.#pickedAt = null;
      this.#colorInfo = null;
      this.options().onLoupe(null);
    };
  }

  /** The pointer goes to each new finger, unless the present one drags a sprite. */
  #land(event: TouchEvent): void {
    for (const finger of event.changedTouches) {
      if (this.#drag) break;
      this.#letGo();
      this.#finger = finger.identifier;
      this.#press(finger);
    }
    if (this.options().isColorPicking) return;
    event.preventDefault();
    (document.activeElement as HTMLElement | null)?.blur();
  }

  #followed({changedTouches}: TouchEvent): Touch | undefined {
    return [...changedTouches].find(({identifier}) => identifier === this.#finger);
  }

  #lift(event: TouchEvent): void {
    const finger = this.#followed(event);
    if (!finger) return;
    this.#finger = null;
    this.#release(finger);
    const next = [...event.touches].findLast(({target}) => target === this.canvas);
    if (!next) return;
    this.#finger = next.identifier;
    this.#lastAt = this.#pointOf(next);
    this.#hold({wasDragged: true});
  }

  #hold({button, wasDragged}: {button?: number; wasDragged?: boolean}): void {
    this.#heldButtons.add(button ?? 0);
    this.#post(this.#lastAt, {isDown: true, button, wasDragged});
  }

  /** Ends a press without a click. */
  #letGo(): void {
    clearTimeout(this.#holdTimer);
    this.#pressedAt = null;
    this.#finger = null;
    this.#drop(this.#lastAt);
    for (const button of this.#heldButtons) this.#post(this.#lastAt, {isDown: false, button, wasDragged: true});
    this.#heldButtons.clear();
  }

  #press(place: Place, button?: number): void {
    this.measure();
    const point = this.#pointOf(place);
    this.#lastAt = point;
    if (this.options().isColorPicking) {
      this.#pickedAt = point;
      this.#showColor(point);
      return;
    }
    if (!button) {
      this.#pressedAt = point;
      clearTimeout(this.#holdTimer);
      this.#holdTimer = window.setTimeout(() => this.#beginDrag(point), HOLD);
    }
    this.#hold({button});
  }

  #move(place: Place): void {
    const point = this.#pointOf(place);
    this.#lastAt = point;
    if (this.options().isColorPicking) this.#pickedAt = point;
    const start = this.#pressedAt;
    if (start && !this.#drag && Math.hypot(point.x - start.x, point.y - start.y) > DRAG_DISTANCE) {
      clearTimeout(this.#holdTimer);
      this.#beginDrag(start);
    }
    if (start && this.#drag) this.#follow(this.#drag, point);
    this.#postMove(point);
  }

  /** Not more often than the project can notice, but where the pointer comes to rest it always learns. */
  #postMove(point: PointerPosition): void {
    clearTimeout(this.#moveTimer);
    const wait = this.#lastMove + MOVE_INTERVAL - performance.now();
    if (wait > 0) this.#moveTimer = window.setTimeout(() => this.#postMove(point), wait);
    else {
      this.#lastMove = performance.now();
      this.#post(point);
    }
  }

  #release(place: Place, button?: number): void {
    const point = this.#pointOf(place);
    this.#heldButtons.delete(button ?? 0);
    clearTimeout(this.#holdTimer);
    this.#pressedAt = null;
    const wasDragged = this.#drag !== null;
    this.#drop(point);
    this.#post(point, {isDown: false, button, wasDragged});
    const {isColorPicking, onColor} = this.options();
    if (!isColorPicking || !this.#isInside(point)) return;
    const {r, g, b} = (this.#colorInfo ?? this.#readColor(point)).color;
    onColor(`#${[r, g, b].map(value => value.toString(16).padStart(2, '0')).join('')}`);
  }

  #post({x, y}: PointerPosition, more?: {isDown: boolean; button?: number; wasDragged?: boolean}): void {
    // An older place that still waits would follow this one.
    clearTimeout(this.#moveTimer);
    const {width: canvasWidth, height: canvasHeight} = this.#rect;
    this.vm.postIOData('mouse', {...more, x, y, canvasWidth, canvasHeight});
  }

  #beginDrag(point: PointerPosition): void {
    if (this.#drag) return;
    const target = this.#pick(point);
    const hasPicture = this.options().useEditorDragStyle;
    if (!target || (!hasPicture && !target.draggable)) return;
    this.vm.startDrag(target.id);
    if (hasPicture) this.vm.points.bringToFront.run(target.id);
    else target.goToFront();
    const at = this.#toStage(point);
    this.#drag = {target, dx: target.x - at.x, dy: target.y - at.y, hasPicture};
    if (!hasPicture) return;
    this.#showPicture(target.drawableID!, point);
    // Only here and now: the project goes on showing the sprite.
    this.vm.renderer!.updateDrawableVisible(target.drawableID!, false);
    this.vm.renderer!.draw();
  }

  #follow({dx, dy, hasPicture}: Drag, point: PointerPosition): void {
    if (hasPicture) {
      this.picture.style.transform = `translate(${point.x}px, ${point.y}px)`;
      return;
    }
    const {x, y} = this.#toStage(point);
    this.vm.postSpriteInfo({x: x + dx, y: y + dy, force: true});
  }

  #drop(point: PointerPosition | null): void {
    if (!this.#drag) return;
    const {target, dx, dy, hasPicture} = this.#drag;
    this.#drag = null;
    if (hasPicture) {
      if (target.drawableID !== null) this.vm.renderer!.updateDrawableVisible(target.drawableID, target.visible);
      if (point && this.#isInside(point)) {
        const {x, y} = this.#toStage(point);
        this.vm.postSpriteInfo({x: x + dx, y: y + dy, force: true});
      }
      this.picture.width = this.picture.height = 0;
      this.picture.style.display = 'none';
    }
    this.vm.stopDrag(target.id);
    this.vm.renderer!.draw();
    // In the editor a moved sprite is a change to save.
    if (hasPicture) this.vm.runtime.emitProjectChanged();
  }

  #showPicture(drawable: number, point: PointerPosition): void {
    const {imageData, x, y, width, height} = this.vm.renderer!.extractDrawableScreenSpace(drawable);
    const {picture} = this;
    picture.width = imageData.width;
    picture.height = imageData.height;
    picture.getContext('2d')!.putImageData(imageData, 0, 0);
    Object.assign(picture.style, {
      display: 'block',
      width: `${width}px`,
      height: `${height}px`,
      left: `${x - point.x}px`,
      top: `${y - point.y}px`,
      transform: `translate(${point.x}px, ${point.y}px)`
    });
  }

  #pick({x, y}: PointerPosition): DrawableTarget | null {
    const drawable = this.vm.renderer!.pick(x, y);
    const id = drawable === -1 ? null : this.vm.getTargetIdForDrawableId(drawable);
    const target = id === null ? undefined : this.vm.runtime.getTargetById(id);
    return target && !target.isStage ? target : null;
  }

  #readColor({x, y}: PointerPosition): ColorInfo {
    return {x, y, ...this.vm.renderer!.extractColor(x, y, LOUPE_RADIUS)};
  }

  #showColor(point: PointerPosition): void {
    this.#colorInfo = this.#readColor(point);
    this.options().onLoupe(this.#colorInfo);
  }

  #pointOf({clientX, clientY}: Place): PointerPosition {
    return {x: clientX - this.#rect.left, y: clientY - this.#rect.top};
  }

  #isInside({x, y}: PointerPosition): boolean {
    return x > 0 && x < this.#rect.width && y > 0 && y < this.#rect.height;
  }

  #toStage({x, y}: PointerPosition): PointerPosition {
    const [width, height] = this.vm.renderer!.getNativeSize();
    // Whole pixels of a stage in its own size are whole units.
    return {
      x: (x - this.#rect.width / 2) * (width / this.#rect.width),
      y: (this.#rect.height / 2 - y) * (height / this.#rect.height)
    };
  }
}
