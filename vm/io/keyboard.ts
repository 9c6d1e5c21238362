import {Cast} from '../../common/cast';
import type {Runtime} from '../engine/runtime';

/** Keys of the page that the blocks' menus call otherwise. */
const menuNames: Record<string, string> = {
  ' ': 'space',
  ArrowLeft: 'left arrow',
  Left: 'left arrow',
  ArrowUp: 'up arrow',
  Up: 'up arrow',
  ArrowRight: 'right arrow',
  Right: 'right arrow',
  ArrowDown: 'down arrow',
  Down: 'down arrow',
  Enter: 'enter',
  Backspace: 'backspace',
  Delete: 'delete',
  Del: 'delete',
  Shift: 'shift',
  CapsLock: 'caps lock',
  ScrollLock: 'scroll lock',
  Control: 'control',
  Escape: 'escape',
  Esc: 'escape',
  Insert: 'insert',
  Home: 'home',
  End: 'end',
  PageUp: 'page up',
  PageDown: 'page down'
};
const longNames = new Set(Object.values(menuNames));
const arrowCodes: Record<number, string> = {
  32: 'space',
  37: 'left arrow',
  38: 'up arrow',
  39: 'right arrow',
  40: 'down arrow'
};

export interface KeyData {
  key: string | number;
  keyCode?: number;
  isDown: boolean;
}

/** Emits "KEY_PRESSED" with the key's menu name at every press, also at those of a key that repeats itself. */
export class Keyboard {
  /**
   * Pressed keys by their key code: with Shift pressed in between, a key is released under another name than the one
   * under which it went down.
   */
  readonly #pressed = new Map<string | number, string>();
  #last = '';

  constructor(private readonly runtime: Runtime) {}

  postData({key, keyCode, isDown}: KeyData): void {
    const name =
      typeof key === 'number' ? nameOfCode(key) : (menuNames[key] ?? (key.length === 1 ? key.toLowerCase() : ''));
    const code = keyCode || name;
    if (!isDown) {
      this.#pressed.delete(code);
    } else if (name) {
      if (!this.#pressed.has(code)) this.#pressed.set(code, name);
      this.#last = name;
      this.runtime.emit('KEY_PRESSED', name);
    }
  }

  /** The key by its menu name, by any text that starts with its letter, or by its key code; "any" for any key. */
  getKeyIsDown(key: unknown): boolean {
    if (key === 'any') return this.#pressed.size > 0;
    const name = nameOfArgument(key);
    for (const pressed of this.#pressed.values()) {
      if (pressed === name) return true;
    }
    return false;
  }

  getLastKeyPressed(): string {
    return this.#last;
  }
}

function nameOfCode(code: number): string {
  return arrowCodes[code] ?? (code >= 48 && code <= 90 ? String.fromCharCode(code).toLowerCase() : '');
}

function nameOfArgument(key: unknown): string {
  if (typeof key === 'number') {
    // Single digits are the keys of that name.
    const name = nameOfCode(key);
    if (name) return name;
  }
  const text = Cast.toString(key);
  if (longNames.has(text)) return text;
  return text === ' ' ? 'space' : text.slice(0, 1).toLowerCase();
}
