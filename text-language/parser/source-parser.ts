import {statementEnd} from './bracket-check';
import {parseFiniteNumber, parseStringLiteral} from './literals';
import {ParseError} from './parse-error';
import {plainComment} from './records';
import type {Statement, SyntaxProblem} from './syntax';

interface LineComment {
  start: number;
  text: string;
  anchor: 'prev' | 'next';
}
/** What stands at an offset; null where nothing could be read. */
interface KnownStatement {
  statement: Statement | null;
  end: number;
  comments: readonly LineComment[];
}
const NO_COMMENTS: readonly LineComment[] = [];

const MAY_STAND_IN_BRACES = new Set<Statement['type']>(['call', 'localDecl', 'danglingNext', 'commentDecl']);

/**
 * A cursor over the text of a source file, and the lists of statements in it. There are no tokens: every reader takes
 * its characters from here, and looks ahead by going back to where it was.
 *
 * What is read never ends at an error: it is noted, and reading goes on with the next line.
 */
export class SourceParser {
  readonly errors: SyntaxProblem[] = [];
  private at = 0;
  private lineComments: LineComment[] = [];
  /** Comments before this offset are recorded; the cursor may come by them again. */
  private commentsReadTo = 0;
  private hasOpenComment = false;
  private newlineOffsets: number[] | null = null;
  /**
   * Statements that were read inside of braces. If these turn out not to close, their lines are read again outside of
   * them, at every level of nesting.
   */
  private readonly known = new Map<number, KnownStatement>();

  constructor(
    readonly text: string,
    private readonly parseStatement: (source: SourceParser) => Statement | null,
    private readonly attachLineComments = true
  ) {}

  fail(message: string, hint: string | null = null): never {
    throw new ParseError(message, hint);
  }

  failExpecting(what: string): never {
    return this.fail(`expected ${what} but found ${this.describeHere()}`);
  }

  describeHere(): string {
    if (this.eof()) return 'the end of the file';
    return this.peek() === '\n' ? 'the end of the line' : `'${this.peek()}'`;
  }

  /** The number of the line that holds an offset, from 1. */
  lineAt(offset: number): number {
    const newlines = (this.newlineOffsets ??= offsetsOfNewlines(this.text));
    let low = 0;
    let high = newlines.length;
    while (low < high) {
      const middle = (low + high) >> 1;
      if (newlines[middle] < offset) low = middle + 1;
      else high = middle;
    }
    return low + 1;
  }

  colAt(offset: number): number {
    return offset === 0 ? 1 : offset - this.text.lastIndexOf('\n', offset - 1);
  }

  eof(): boolean {
    return this.at >= this.text.length;
  }

  /** The character `ahead` places further; the empty text after the end. */
  peek(ahead = 0): string {
    return this.text.charAt(this.at + ahead);
  }

  next(): string {
    return this.text.charAt(this.at++);
  }

  /** Whether `text` stands at the cursor itself. */
  isAt(text: string): boolean {
    return this.text.startsWith(text, this.at);
  }

  snapshot(): number {
    return this.at;
  }

  restore(saved: number): void {
    this.at = saved;
  }

  /** Also skips comments. */
  skipWS(): void {
    const {text} = this;
    for (;;) {
      const code = text.charCodeAt(this.at);
      if (code === 32 || code === 10 || code === 13 || code === 9) {
        this.at++;
      } else if (code !== 47) {
        return;
      } else if (text.charCodeAt(this.at + 1) === 47) {
        this.takeLineComment();
      } else if (text.charCodeAt(this.at + 1) === 42) {
        const end = text.indexOf('*/', this.at + 2);
        if (end < 0) this.reportOpenComment();
        this.at = end < 0 ? text.length : end + 2;
      } else {
        return;
      }
    }
  }

  skipToEOL(): void {
    const end = this.text.indexOf('\n', this.at);
    this.at = end < 0 ? this.text.length : end + 1;
  }

  /** The identifier that follows, or the empty text. The cursor stays. */
  peekWord(): string {
    const saved = this.at;
    const word = this.tryIdentifier() ?? '';
    this.at = saved;
    return word;
  }

  tryIdentifier(): string | null {
    this.skipWS();
    const start = this.at;
    if (!isLetter(this.text.charCodeAt(start))) return null;
    return this.takeWordCharacters();
  }

  expectIdentifier(context = ''): string {
    return this.tryIdentifier() ?? this.failExpecting(`a name${context && ` ${context}`}`);
  }

  /** Letters, digits and "_", directly at the cursor; may be none. */
  takeWordCharacters(): string {
    const start = this.at;
    let end = start;
    for (;;) {
      const code = this.text.charCodeAt(end);
      if (!isLetter(code) && !isDigit(code)) break;
      end++;
    }
    this.at = end;
    return this.text.slice(start, end);
  }

  /** Takes `word` if it comes next. */
  tryWord(word: string): boolean {
    const saved = this.at;
    if (this.tryIdentifier() === word) return true;
    this.at = saved;
    return false;
  }

  expectChar(c: string, context = ''): void {
    if (!this.tryChar(c)) this.failExpecting(`'${c}'${context && ` ${context}`}`);
  }

  tryChar(c: string): boolean {
    this.skipWS();
    if (this.text.charAt(this.at) !== c) return false;
    this.at++;
    return true;
  }

  /** Takes a "=" that is not the beginning of "==". */
  tryAssign(): boolean {
    this.skipWS();
    if (this.peek() !== '=' || this.peek(1) === '=') return false;
    this.at++;
    return true;
  }

  /** Takes a "." that is not the beginning of "..", which joins texts. */
  tryDot(): boolean {
    if (this.peek() !== '.' || this.peek(1) === '.') return false;
    this.at++;
    return true;
  }

  /** A name, in quotes or not; null if there is none. */
  parseNameToken(): string | null {
    this.skipWS();
    return this.peek() === '"' ? parseStringLiteral(this) : this.tryIdentifier();
  }

  /** The name of an effect as fields hold it: `pan_left` is "PAN LEFT". In quotes it stays as it is. */
  parseEffectNameToken(): string | null {
    this.skipWS();
    if (this.peek() === '"') return parseStringLiteral(this);
    return this.tryIdentifier()?.replaceAll('_', ' ').toUpperCase() ?? null;
  }

  /** `at x, y`, if it is there. */
  tryAt(): {x: number; y: number} | {x: null; y: null} {
    if (!this.tryWord('at')) return {x: null, y: null};
    return this.parseNumberPair();
  }

  parseNumber(): number {
    this.skipWS();
    return parseFiniteNumber(this);
  }

  /** Two numbers with or without a comma. */
  parseNumberPair(): {x: number; y: number} {
    const x = this.parseNumber();
    this.tryChar(',');
    return {x, y: this.parseNumber()};
  }

  parseBraceBody(): Statement[] {
    this.expectChar('{');
    const body = this.parseStatementList(true);
    this.expectChar('}');
    return body;
  }

  parseStatementList(nested = false): Statement[] {
    const list: Statement[] = [];
    let havePrevious = false;
    for (;;) {
      this.skipWS();
      this.placeLineComments(list, havePrevious);
      if (this.eof()) return list;
      if (this.peek() === '}') {
        if (nested) return list;
        this.report(
          this.at,
          "unmatched '}' at the top level",
          'usually caused by an error earlier in the block above, or one too many closing braces'
        );
        this.at++;
        continue;
      }
      const start = this.at;
      const isImport = this.isAt('import') && this.peekWord() === 'import';
      const statement = isImport ? this.parseImport() : this.statementHere(nested);
      if (!statement) continue;
      if (nested && !MAY_STAND_IN_BRACES.has(statement.type)) {
        this.report(start, `'${wordAt(this.text, start)}' cannot stand inside braces`, 'move it out of the script');
        continue;
      }
      list.push(statement);
      havePrevious = true;
    }
  }

  /** `import "id" as name`. A line that only begins with the word is passed over. */
  private parseImport(): Statement | null {
    const start = this.at;
    this.tryIdentifier();
    this.skipWS();
    if (this.peek() !== '"') return this.skipLineOf(start);
    const id = parseStringLiteral(this);
    const alias = this.tryWord('as') ? this.expectIdentifier('for the import namespace') : null;
    this.tryChar(';');
    return {type: 'importDecl', id, alias, line: this.lineAt(start)};
  }

  /** The statement at the cursor. If there is none or it could not be read, null, and its line is skipped. */
  private statementHere(nested: boolean): Statement | null {
    const start = this.at;
    const known = this.known.get(start);
    if (known) {
      if (!known.statement) return this.skipLineOf(start);
      this.at = known.end;
      this.lineComments.push(...known.comments);
      this.commentsReadTo = Math.max(this.commentsReadTo, known.end);
      return known.statement;
    }
    let statement: Statement | null = null;
    try {
      statement = this.parseStatement(this);
    } catch (error) {
      if (error instanceof RangeError && !nested) return this.skipTooDeep(start);
      if (!(error instanceof ParseError)) throw error;
      this.report(Math.max(this.at, start), error.message, error.hint);
    }
    if (nested) {
      const comments = this.lineComments.length ? [...this.lineComments] : NO_COMMENTS;
      this.known.set(start, {statement, end: this.at, comments});
    }
    return statement ?? this.skipLineOf(start);
  }

  /** Text may be nested more deeply than the stack. Such a statement is left out as a whole. */
  private skipTooDeep(start: number): null {
    this.report(start, 'this is nested too deeply', null);
    this.lineComments = [];
    this.at = this.commentsReadTo = statementEnd(this.text, start);
    return null;
  }

  private skipLineOf(start: number): null {
    this.at = start;
    this.skipToEOL();
    // The lines that follow are read once more, with their comments.
    this.lineComments = this.lineComments.filter(comment => comment.start < this.at);
    this.commentsReadTo = Math.min(this.commentsReadTo, this.at);
    return null;
  }

  private report(offset: number, message: string, hint: string | null): void {
    this.errors.push({line: this.lineAt(offset), col: this.colAt(offset), message, hint});
  }

  /** It hides all scripts that follow. The cursor may come by it several times. */
  private reportOpenComment(): void {
    if (this.hasOpenComment) return;
    this.hasOpenComment = true;
    this.report(this.at, "this comment never closes - missing the ending '*/'", null);
  }

  private takeLineComment(): void {
    const start = this.at;
    const newline = this.text.indexOf('\n', start);
    this.at = newline < 0 ? this.text.length : newline;
    if (!this.attachLineComments || start < this.commentsReadTo) return;
    this.commentsReadTo = this.at;
    const before = this.text.slice(this.text.lastIndexOf('\n', start - 1) + 1, start);
    this.lineComments.push({
      start,
      text: this.text.slice(start + 2, this.at).trim(),
      anchor: start === 0 || /^[ \t\r]*$/.test(before) ? 'next' : 'prev'
    });
  }

  private placeLineComments(list: Statement[], havePrevious: boolean): void {
    if (!this.lineComments.length) return;
    for (const {text, anchor} of this.lineComments) {
      list.push({...plainComment(text, havePrevious ? anchor : 'next'), fromLineComment: true});
    }
    this.lineComments = [];
  }
}

function offsetsOfNewlines(text: string): number[] {
  const offsets: number[] = [];
  for (let at = text.indexOf('\n'); at >= 0; at = text.indexOf('\n', at + 1)) offsets.push(at);
  return offsets;
}

function wordAt(text: string, offset: number): string {
  return /\w*/.exec(text.slice(offset, offset + 50))![0];
}

function isLetter(code: number): boolean {
  return (code >= 97 && code <= 122) || (code >= 65 && code <= 90) || code === 95;
}
export function isDigit(code: number): boolean {
  return code >= 48 && code <= 57;
}
