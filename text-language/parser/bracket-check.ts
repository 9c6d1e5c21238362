/** Brackets that do not match and strings that do not end. Lines count from 1, columns from 0. */
export class PlinkenSyntaxError extends Error {
  override readonly name = 'PlinkenSyntaxError';
  constructor(
    /** What is wrong, without the place. */
    readonly reason: string,
    readonly line: number,
    readonly col: number,
    message = `${reason} (line ${line}, col ${col})`,
    /** Every problem, on the error that stands for a whole file. */
    readonly all: readonly PlinkenSyntaxError[] = []
  ) {
    super(message);
  }
}

const PARTNERS: Record<string, string> = {')': '(', ']': '[', '}': '{'};

/** Fails if the text has any problem. `label` names the file. */
export function checkSyntax(text: string, label = '<plinken>'): void {
  const all = findSyntaxProblems(text);
  if (!all.length) return;
  const [{reason, line, col}] = all;
  const message = all.map(problem => `${label}: ${problem.message}`).join('\n');
  throw new PlinkenSyntaxError(reason, line, col, message, all);
}

/** A quick look at a whole file before it is parsed. It knows comments, strings and brackets, and nothing else. */
export function findSyntaxProblems(text: string | null | undefined): PlinkenSyntaxError[] {
  const source = text ?? '';
  const problems: PlinkenSyntaxError[] = [];
  const open: Array<{c: string; at: number}> = [];
  const report = (at: number, reason: string) => {
    const {line, col} = placeOf(source, at);
    problems.push(new PlinkenSyntaxError(reason, line, col));
  };
  let at = headerEnd(source);
  while (at < source.length) {
    const c = source[at];
    switch (c) {
      case '/':
        at = commentEnd(source, at);
        continue;
      case '"':
      case "'": {
        const isRaw = source.startsWith('"""', at);
        const end = isRaw ? rawStringEnd(source, at) : stringEnd(source, at);
        if (!end.closed) report(at, `unterminated ${isRaw ? '""" ' : ''}string`);
        at = end.at;
        continue;
      }
      case '(':
      case '[':
      case '{':
        open.push({c, at});
        break;
      case ')':
      case ']':
      case '}': {
        const opening = open.pop();
        if (!opening) report(at, `unexpected '${c}'`);
        else if (opening.c !== PARTNERS[c]) {
          const {line} = placeOf(source, opening.at);
          report(at, `mismatched '${c}' — expected close of '${opening.c}' from line ${line}`);
        }
      }
    }
    at++;
  }
  for (const bracket of open) report(bracket.at, `unclosed '${bracket.c}'`);
  return problems;
}

/** Where the text begins behind its header comment. */
export function headerEnd(text: string): number {
  const end = text.startsWith('/**') ? text.indexOf('*/') : -1;
  return end < 0 ? 0 : end + 2;
}

/** Where a statement ends that cannot be parsed: behind its braces, or else with its line. */
export function statementEnd(text: string, start: number): number {
  let depth = 0;
  let at = start;
  while (at < text.length) {
    const c = text[at];
    if (c === '/') {
      at = commentEnd(text, at);
      continue;
    }
    if (c === '"') {
      at = (text.startsWith('"""', at) ? rawStringEnd(text, at) : stringEnd(text, at)).at;
      continue;
    }
    at++;
    if (c === '{') depth++;
    else if ((c === '}' && --depth <= 0) || (c === '\n' && depth === 0)) break;
  }
  return at;
}

function commentEnd(text: string, at: number): number {
  const next = text[at + 1];
  if (next !== '/' && next !== '*') return at + 1;
  const end = next === '/' ? text.indexOf('\n', at) : text.indexOf('*/', at + 2) + 2;
  return end < (next === '/' ? 0 : 2) ? text.length : end;
}

function rawStringEnd(text: string, at: number): {at: number; closed: boolean} {
  const end = text.indexOf('"""', at + 3);
  return end < 0 ? {at: text.length, closed: false} : {at: end + 3, closed: true};
}

function stringEnd(text: string, start: number): {at: number; closed: boolean} {
  const quote = text[start];
  for (let at = start + 1; at < text.length; at++) {
    const c = text[at];
    if (c === '\\') at++;
    else if (c === quote || c === '\n') return {at: at + 1, closed: c === quote};
  }
  return {at: text.length, closed: false};
}

function placeOf(text: string, offset: number): {line: number; col: number} {
  let line = 1;
  let lineStart = 0;
  for (let newline = text.indexOf('\n'); newline >= 0 && newline < offset; newline = text.indexOf('\n', lineStart)) {
    line++;
    lineStart = newline + 1;
  }
  return {line, col: offset - lineStart};
}
