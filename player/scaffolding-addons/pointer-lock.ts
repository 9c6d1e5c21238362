import {clamp} from '../../common/numbers';

const MOUSE_EVENTS = ['mousemove', 'mousedown', 'mouseup'] as const;

/**
 * A press on the stage takes the pointer, until Escape is pressed. Its movements then go on within the stage: the page
 * gets every event again as if a free pointer were there.
 */
export function lockPointer(canvas: HTMLCanvasElement): void {
  let place = {x: 0, y: 0};
  canvas.addEventListener('mousedown', ({clientX: x, clientY: y, isTrusted}) => {
    if (!isTrusted || document.pointerLockElement === canvas) return;
    place = {x, y};
    // Refused right after Escape; the next press asks again.
    Promise.resolve(canvas.requestPointerLock()).catch(() => {});
  });
  const repeat = (event: MouseEvent): void => {
    if (!event.isTrusted || document.pointerLockElement !== canvas) return;
    event.stopPropagation();
    const {left, right, top, bottom} = canvas.getBoundingClientRect();
    place = {
      x: clamp(place.x + (event.type === 'mousemove' ? event.movementX : 0), left, right),
      y: clamp(place.y + (event.type === 'mousemove' ? event.movementY : 0), top, bottom)
    };
    const {type, button, buttons} = event;
    canvas.dispatchEvent(
      new MouseEvent(type, {bubbles: true, cancelable: true, button, buttons, clientX: place.x, clientY: place.y})
    );
  };
  for (const type of MOUSE_EVENTS) window.addEventListener(type, repeat, {capture: true});
}
