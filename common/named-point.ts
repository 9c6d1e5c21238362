import {callGuarded, type Stop} from './event-emitter';

type Operation = (...args: any[]) => any;
type Before<F extends Operation> = (...args: Parameters<F>) => void;
type After<F extends Operation> = (result: Awaited<ReturnType<F>>, ...args: Parameters<F>) => void;
type Instead<F extends Operation> = (goOn: F, ...args: Parameters<F>) => ReturnType<F>;

/** A named place where others add to an operation what is theirs, and can end it again. */
export class NamedPoint<F extends Operation> {
  /** The operation with everything that was added. While that is nothing, it is the operation itself. */
  run: F;
  readonly #work: F;
  readonly #keep: () => (f: () => void) => void;
  #before: ReadonlyArray<Before<F>> = [];
  #after: ReadonlyArray<After<F>> = [];
  #instead: ReadonlyArray<Instead<F>> = [];

  /** What `keep` answers runs the additions that have to wait for a promise, as things stood when the operation was called. */
  constructor(work: F, keep: () => (f: () => void) => void = () => f => f()) {
    this.run = this.#work = work;
    this.#keep = keep;
  }

  before(f: Before<F>): Stop {
    this.#before = [...this.#before, f];
    return this.#renew(() => {
      this.#before = without(this.#before, f);
    });
  }

  /** Called when the operation is done, with its result. It isn't called when the operation fails. */
  after(f: After<F>): Stop {
    this.#after = [...this.#after, f];
    return this.#renew(() => {
      this.#after = without(this.#after, f);
    });
  }

  /** `goOn` does what happens without this addition. The last one added is asked first. */
  instead(f: Instead<F>): Stop {
    this.#instead = [...this.#instead, f];
    return this.#renew(() => {
      this.#instead = without(this.#instead, f);
    });
  }

  #renew(end: Stop): Stop {
    this.run = this.#combine();
    return () => {
      end();
      this.run = this.#combine();
    };
  }

  #combine(): F {
    const [before, after] = [this.#before, this.#after];
    const work = this.#instead.reduce((goOn, f) => ((...args: Parameters<F>) => f(goOn, ...args)) as F, this.#work);
    if (!before.length && !after.length) return work;
    return ((...args: Parameters<F>) => {
      for (const f of before) callGuarded(f, args);
      const keep = after.length ? this.#keep() : null;
      const result = work(...args);
      if (!keep) return result;
      const tell = (value: Awaited<ReturnType<F>>): typeof value => {
        for (const f of after) callGuarded(f, [value, ...args]);
        return value;
      };
      if (!(result instanceof Promise)) return tell(result);
      return result.then(value => {
        keep(() => void tell(value));
        return value;
      });
    }) as F;
  }
}

function without<T>(list: readonly T[], item: T): readonly T[] {
  const at = list.lastIndexOf(item);
  return at < 0 ? list : list.toSpliced(at, 1);
}
