/*
 * Polls the gamepads once per animation frame and turns their buttons and sticks into the keyboard
 * and mouse input that the VM takes. A frame gathers what is held and how far the sticks push,
 * moves the pointer, then posts only what differs from the frame before. The pointer's place is
 * kept here while a gamepad leads it, and given up once the real mouse moves. The polling goes on
 * until the function that `start` returns is called.
 */
import {clamp} from '../../common/numbers';
import type {VM} from '../../vm/virtual-machine';
import {defaultMapping, type AxisAction, type GamepadMapping} from './mapping';

const DEAD_ZONE = 0.5;
/** Sticks never rest exactly in their middle. */
const CURSOR_DEAD_ZONE = 0.2;
const PRESSED = 0.5;
/** Of the stage's width that the pointer crosses in a second. */
const CURSOR_SPEED = 0.8;

/** Lets gamepads play a project that knows only keys and the mouse. */
export class GamepadInput {
  /**
   * Looked up anew in each frame, so another mapping may be set while polling; keys held only
   * through the old one are then released.
   */
  mapping: GamepadMapping = defaultMapping();
  readonly #vm: VM;
  /** Keys, and "mouse", that gamepads hold now. */
  #held = new Set<string>();
  /**
   * Null while the project's own mouse leads; the next press or push then starts from where that
   * mouse is.
   */
  #cursor: {x: number; y: number} | null = null;
  #cursorElement: HTMLElement | null = null;
  #frame = 0;
  #lastFrame = 0;

  constructor(vm: VM) {
    this.#vm = vm;
  }

  /** Answers what ends it. */
  start(): () => void {
    const look = (now: number): void => {
      this.#frame = requestAnimationFrame(look);
      this.#read((now - this.#lastFrame) / 1000);
      this.#lastFrame = now;
    };
    // The first frame only sets the clock, so that the first reading covers 0 seconds and not the
    // whole time since the page opened.
    this.#frame = requestAnimationFrame(now => {
      this.#lastFrame = now;
      look(now);
    });
    const hideCursor = (event: MouseEvent): void => {
      // The project's own pointer moves again.
      if (event.movementX || event.movementY) this.#hideCursor();
    };
    document.addEventListener('mousemove', hideCursor);
    return () => {
      cancelAnimationFrame(this.#frame);
      document.removeEventListener('mousemove', hideCursor);
      // Releases everything, or keys would stay down in the project. This comes before hiding,
      // because releasing the mouse needs the pointer's place and would set it again.
      this.#hold(new Set());
      this.#hideCursor();
    };
  }

  #read(seconds: number): void {
    const held = new Set<string>();
    const movement = {x: 0, y: 0};
    for (const gamepad of navigator.getGamepads?.() ?? []) {
      if (!gamepad?.connected) continue;
      for (const [i, {pressed, value}] of gamepad.buttons.entries()) {
        const action = this.mapping.buttons[i];
        // Triggers may report a value without `pressed`: 0.6 counts as held, exactly 0.5 does not.
        if (!action || (!pressed && value <= PRESSED)) continue;
        if (action.type === 'key') held.add(action.high);
        else if (action.type === 'mousedown') held.add('mouse');
      }
      for (const [i, value] of gamepad.axes.entries()) {
        const action = this.mapping.axes[i];
        if (action) readAxis(action, value, held, movement);
      }
    }
    // Moving comes before pressing, so that a click in the same frame lands on the new place.
    if (movement.x || movement.y) this.#moveCursor(movement.x * seconds, movement.y * seconds);
    this.#hold(held);
  }

  /**
   * Two buttons with the same key share one entry, so the key goes up only when both are let go.
   */
  #hold(held: Set<string>): void {
    for (const key of this.#held) if (!held.has(key)) this.#post(key, false);
    for (const key of held) if (!this.#held.has(key)) this.#post(key, true);
    this.#held = held;
  }

  #post(key: string, isDown: boolean): void {
    if (key !== 'mouse') {
      this.#vm.postIOData('keyboard', {key, isDown});
      return;
    }
    this.#cursor ??= this.#projectPointer();
    this.#postCursor({isDown, button: 0});
  }

  /** In stage units from the top left corner, like everything below. */
  #projectPointer(): {x: number; y: number} {
    const {stageWidth, stageHeight, ioDevices} = this.#vm.runtime;
    return {x: ioDevices.mouse.getScratchX() + stageWidth / 2, y: stageHeight / 2 - ioDevices.mouse.getScratchY()};
  }

  #moveCursor(dx: number, dy: number): void {
    const {stageWidth, stageHeight} = this.#vm.runtime;
    const {x, y} = this.#cursor ?? this.#projectPointer();
    // Both directions use the width, which keeps the speed equal: on a stage 480 wide, a full push
    // for half a second moves 0.5 * 0.8 * 480 = 192 units.
    this.#cursor = {
      x: clamp(x + dx * CURSOR_SPEED * stageWidth, 0, stageWidth),
      y: clamp(y + dy * CURSOR_SPEED * stageWidth, 0, stageHeight)
    };
    this.#showCursor(this.#cursor);
    this.#postCursor();
  }

  #postCursor(more: {isDown?: boolean; button?: number} = {}): void {
    const {stageWidth: canvasWidth, stageHeight: canvasHeight} = this.#vm.runtime;
    // A press is picked on the canvas as it shows.
    const {width, height} = this.#vm.renderer!.canvas.getBoundingClientRect();
    const {x, y} = this.#cursor!;
    this.#vm.postIOData('mouse', {
      ...more,
      x: (x * width) / canvasWidth,
      y: (y * height) / canvasHeight,
      canvasWidth: width,
      canvasHeight: height
    });
  }

  #showCursor({x, y}: {x: number; y: number}): void {
    if (!this.#cursorElement) {
      this.#cursorElement = document.createElement('div');
      this.#cursorElement.innerHTML =
        '<svg viewBox="0 0 16 16" width="16" height="16"><path d="M1 1v12l3.4-3 2.2 4.6 2.2-1-2.2-4.6H11z" fill="#fff" stroke="#000"/></svg>';
      Object.assign(this.#cursorElement.style, {position: 'absolute', top: '0', left: '0', pointerEvents: 'none'});
    }
    if (!this.#cursorElement.isConnected) this.#vm.renderer!.overlayContainer.append(this.#cursorElement);
    this.#cursorElement.style.transform = `translate(${x}px, ${y}px)`;
  }

  #hideCursor(): void {
    this.#cursorElement?.remove();
    this.#cursor = null;
  }
}

function readAxis(action: AxisAction, value: number, held: Set<string>, movement: {x: number; y: number}): void {
  if (action.type === 'key') {
    const deadZone = action.deadZone ?? DEAD_ZONE;
    if (value >= deadZone) held.add(action.high);
    else if (value <= -deadZone) held.add(action.low);
  } else if (action.type === 'virtual_cursor' && Math.abs(value) > (action.deadZone ?? CURSOR_DEAD_ZONE)) {
    // Upwards is less in the page, and more on the stage.
    const axis = action.high.endsWith('y') ? 'y' : 'x';
    // Gamepads report a stick pushed down as positive. For '-y' both sides are true, so 1 stays 1
    // and the pointer goes down the page; '+y' turns it to -1.
    const isTurned = action.high.startsWith('-') !== (axis === 'y');
    movement[axis] += isTurned ? -value : value;
  }
}
