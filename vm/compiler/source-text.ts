import {vmLog} from '../../common/logger';

/** How compiled scripts reach the pen extension, and the pen of their target. */
export const PEN_EXT = 'runtime.ext_pen';
export const PEN_STATE = `${PEN_EXT}._getPenState(target)`;

/** The text as it stands between double quotes in the compiled source. */
export function sanitize(value: unknown): string {
  if (typeof value !== 'string') vmLog.warn(`sanitize got unexpected type: ${typeof value}`);
  return JSON.stringify(String(value)).slice(1, -1);
}

/** A literal that reads back as the same value. */
export function toLiteral(value: string | number | boolean): string {
  if (typeof value === 'string') return JSON.stringify(value);
  return Object.is(value, -0) ? '-0' : String(value);
}

/** A source of fresh names: the prefix with 0, 1, 2 … */
export class VariablePool {
  #count = 0;

  constructor(readonly prefix: string) {}

  next(): string {
    return this.prefix + this.#count++;
  }
}

/** A stack of blocks that is being written. */
export class Frame {
  /** The block being written is the stack's last one. */
  isLastBlock = false;

  /**
   * `isLoop`: the stack is the body of a loop. `isWatched`: what runs it looks whether its last block waited for a
   * promise.
   */
  constructor(
    readonly isLoop: boolean,
    readonly isWatched = false
  ) {}
}
