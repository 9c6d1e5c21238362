import {Listeners} from '../../common/listeners';

/** A value that parts of the page share. Components read it with `useSetting`, which takes anything of this form. */
export class Store<T> {
  #value: T;
  readonly #listeners = new Listeners();

  constructor(initial: T) {
    this.#value = initial;
  }

  readonly get = (): T => this.#value;

  set(value: T): void {
    if (Object.is(value, this.#value)) return;
    this.#value = value;
    this.#listeners.tell();
  }

  readonly subscribe = this.#listeners.subscribe;
}
