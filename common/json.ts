/** JSON that also carries NaN and the infinities, and is read forgivingly: comments, trailing commas, raw control characters. */

export function stringify(value: unknown): string {
  // Undefined and symbols become null here, so they keep their place in a list.
  if (value === null || value === undefined || typeof value === 'symbol') return 'null';
  switch (typeof value) {
    case 'string':
      return JSON.stringify(value);
    case 'boolean':
      return String(value);
    case 'number':
      // NaN and the infinities come out as bare words, which JSON.parse refuses and the lenient
      // reader takes.
      return Object.is(value, -0) ? '0' : String(value);
    case 'bigint':
      throw new Error('Can not stringify bigint');
    case 'object':
      break;
    default:
      throw new Error(`Can not stringify: ${String(value)}`);
  }
  // Array.from also visits the holes of a sparse list and writes them as null; map would leave
  // nothing between the commas.
  if (Array.isArray(value)) return `[${Array.from(value, stringify).join(',')}]`;
  const members = Object.entries(value)
    .filter(([, member]) => member !== undefined)
    .map(([key, member]) => `${JSON.stringify(key)}:${stringify(member)}`);
  return `{${members.join(',')}}`;
}

/**
 * The strict parser goes first, and its error is the one thrown when both fail. Callers therefore
 * never see the line and column that the lenient reader reports.
 */
export function parse(text: string): any {
  try {
    return JSON.parse(text);
  } catch (standardError) {
    try {
      return _parse(text);
    } catch {
      throw standardError;
    }
  }
}

/** The lenient reader alone: one value from the start of the text; what follows it is ignored. */
export function _parse(text: string): any {
  return new LenientReader(text).value();
}

const escapes: Record<string, string> = {'"': '"', '/': '/', '\\': '\\', b: '\b', f: '\f', n: '\n', r: '\r', t: '\t'};
const words: ReadonlyArray<[string, unknown]> = [
  ['null', null],
  ['true', true],
  ['false', false],
  ['Infinity', Infinity],
  ['NaN', NaN]
];

class LenientReader {
  /**
   * Index of the next unread character. Each reading method starts on the first character of its
   * token and leaves this just past the last one.
   */
  private at = 0;
  constructor(private readonly text: string) {}

  value(): unknown {
    this.skipSpace();
    // Fails at the end of the text, so empty input is an error and not undefined.
    const c = this.peek();
    if (c === '"') return this.string();
    if (c === '{') return this.object();
    if (c === '[') return this.array();
    if (/[-0-9]/.test(c)) return this.number();
    for (const [word, value] of words) {
      if (this.text.startsWith(word, this.at)) {
        this.at += word.length;
        return value;
      }
    }
    return this.fail(`Unexpected character '${c}'`);
  }

  private fail(message: string): never {
    const before = this.text.slice(0, this.at);
    const line = before.split('\n').length;
    const column = this.at - (before.lastIndexOf('\n') + 1) + 1;
    throw new SyntaxError(`${message} (Line ${line}, Column ${column})`);
  }

  private peek(): string {
    return this.at < this.text.length ? this.text[this.at] : this.fail('Unexpected end of input');
  }

  private skipSpace(): void {
    // Loops because spaces and comments can follow each other in any order.
    for (;;) {
      while (this.at < this.text.length && /\s/.test(this.text[this.at])) this.at++;
      if (this.text.startsWith('//', this.at)) {
        const end = this.text.indexOf('\n', this.at);
        this.at = end < 0 ? this.text.length : end + 1;
      } else if (this.text.startsWith('/*', this.at)) {
        const end = this.text.indexOf('*/', this.at + 2);
        if (end < 0) {
          this.at = this.text.length;
          this.fail('Unexpected end of input');
        }
        this.at = end + 2;
      } else {
        return;
      }
    }
  }

  private number(): number {
    if (this.text.startsWith('-Infinity', this.at)) {
      this.at += '-Infinity'.length;
      return -Infinity;
    }
    const start = this.at++;
    // Takes every character that could belong to a number and leaves the judgement to Number:
    // "1e-5" passes, while "1-2" is taken whole and refused.
    while (this.at < this.text.length && /[0-9.eE+-]/.test(this.text[this.at])) this.at++;
    const digits = this.text.slice(start, this.at);
    const value = Number(digits);
    return Number.isNaN(value) ? this.fail(`Not a number: ${digits}`) : value;
  }

  private string(): string {
    let result = '';
    this.at++;
    for (;;) {
      const c = this.peek();
      this.at++;
      if (c === '"') return result;
      result += c === '\\' ? this.escape() : c;
    }
  }

  private escape(): string {
    const c = this.peek();
    this.at++;
    if (c === 'u') {
      let code = 0;
      for (let i = 0; i < 4; i++) {
        const digit = this.peek();
        if (!/[0-9a-fA-F]/.test(digit)) this.fail(`Invalid hex code: ${digit}`);
        // For 4f60 the code grows 4, 79, 1270, 20320. A character outside the basic plane takes
        // two such escapes, whose halves join up in the result.
        code = code * 16 + parseInt(digit, 16);
        this.at++;
      }
      return String.fromCharCode(code);
    }
    return Object.hasOwn(escapes, c) ? escapes[c] : this.fail(`Invalid escape code: \\${c}`);
  }

  private array(): unknown[] {
    const items: unknown[] = [];
    this.at++;
    this.skipSpace();
    // Checked again after each separator, which is what lets "[1,]" end after its comma.
    while (this.peek() !== ']') {
      items.push(this.value());
      this.separator(']');
    }
    this.at++;
    return items;
  }

  private object(): Record<string, unknown> {
    const members: Record<string, unknown> = {};
    this.at++;
    this.skipSpace();
    while (this.peek() !== '}') {
      // Only checks the quote; the string reader steps over it itself.
      this.expect('"');
      const key = this.string();
      this.skipSpace();
      this.expect(':');
      this.at++;
      // A plain assignment to "__proto__" would change the object's prototype in place of adding a member.
      Object.defineProperty(members, key, {value: this.value(), writable: true, enumerable: true, configurable: true});
      this.separator('}');
    }
    this.at++;
    return members;
  }

  /**
   * Leaves the position on the next item or on the closing bracket, which the caller's loop then
   * sees. Without a comma only the bracket will do, so "[1 2]" fails at the 2.
   */
  private separator(closing: string): void {
    this.skipSpace();
    if (this.peek() === ',') {
      this.at++;
      this.skipSpace();
    } else {
      this.expect(closing);
    }
  }

  private expect(wanted: string): void {
    const c = this.peek();
    if (c !== wanted) this.fail(`Expected '${wanted}' but found '${c}'`);
  }
}
