const DIGITS = '0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz';

/** Short ids in a fixed order, so that one source always gives one file. */
export class BlockIdGenerator {
  private count = 0;

  next(): string {
    this.count++;
    return this.peek();
  }

  /** The id that was given out last. */
  peek(): string {
    let text = '';
    let rest = this.count;
    do {
      text = DIGITS[rest % DIGITS.length] + text;
      rest = Math.floor(rest / DIGITS.length);
    } while (rest);
    return `~${text}`;
  }
}
