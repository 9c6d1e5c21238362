/** Words in front of a question that say nothing about it. */
export const QUESTION_PREFIX = /^(what\s+is|what's|whats|how\s+much\s+is|convert|calculate|compute|find)\s+/i;

const TOKEN = /\d+\.?\d*|\.\d+|\*\*|[-+*/%()]/y;
/** Deeper brackets are no question of a person. */
const DEEPEST = 200;

const binary: Record<string, readonly [rank: number, run: (a: number, b: number) => number]> = {
  '+': [1, (a, b) => a + b],
  '-': [1, (a, b) => a - b],
  '*': [2, (a, b) => a * b],
  '/': [2, (a, b) => a / b],
  '%': [2, (a, b) => a % b]
};

/** The result of an expression like "2 * (3 + 4)", or null. */
export function evaluateCalculation(query: string): number | null {
  const text = query.replace(QUESTION_PREFIX, '').replace(/\s/g, '');
  const tokens = split(text);
  if (!tokens) return null;
  const parser = new Parser(tokens);
  const result = parser.sum(1, 0);
  return result !== null && parser.isDone && Number.isFinite(result) ? result : null;
}

function split(text: string): string[] | null {
  // Two signs that touch would be another operator.
  if (!text || !/^[\d+\-*/.()%]+$/.test(text) || /--|\+\+/.test(text)) return null;
  const tokens: string[] = [];
  TOKEN.lastIndex = 0;
  while (TOKEN.lastIndex < text.length) {
    const found = TOKEN.exec(text)?.[0];
    // No zeros in front: "08" may be meant as something else.
    if (!found || /^0\d/.test(found)) return null;
    tokens.push(found);
  }
  return tokens;
}

class Parser {
  #at = 0;
  constructor(private readonly tokens: readonly string[]) {}

  get isDone(): boolean {
    return this.#at === this.tokens.length;
  }

  #take(...wanted: string[]): string | null {
    const next = this.tokens[this.#at];
    if (!wanted.includes(next)) return null;
    this.#at++;
    return next;
  }

  /** Operators of this rank and of those that bind tighter. */
  sum(rank: number, depth: number): number | null {
    if (rank > 2) return this.#power(depth);
    let left = this.sum(rank + 1, depth);
    while (left !== null && binary[this.tokens[this.#at]]?.[0] === rank) {
      const [, run] = binary[this.tokens[this.#at++]];
      const right = this.sum(rank + 1, depth);
      left = right === null ? null : run(left, right);
    }
    return left;
  }

  #power(depth: number): number | null {
    if (depth > DEEPEST) return null;
    const sign = this.#take('+', '-');
    if (sign) {
      const value = this.#power(depth + 1);
      // It is not clear whether the sign of "-2**2" belongs to the base.
      if (value === null || this.#wasPower) return null;
      return sign === '-' ? -value : value;
    }
    const base = this.#operand(depth);
    this.#wasPower = false;
    if (base === null || !this.#take('**')) return base;
    const exponent = this.#power(depth + 1);
    this.#wasPower = true;
    return exponent === null ? null : base ** exponent;
  }
  #wasPower = false;

  #operand(depth: number): number | null {
    if (this.#take('(')) {
      const inside = this.sum(1, depth + 1);
      return this.#take(')') ? inside : null;
    }
    const next = this.tokens[this.#at] ?? '';
    if (!/[\d.]/.test(next)) return null;
    this.#at++;
    return Number(next);
  }
}
