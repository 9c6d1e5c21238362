import {COLUMN_WIDTH, ROW_HEIGHT} from '../../../text-language/pack/compile-scripts';
import {statementEnd} from '../../../text-language/parser/bracket-check';

/** A declaration, a comment or a script. */
interface Piece {
  /** Its first line, or all in front of the braces of a script, without the place. */
  head: string;
  /** Empty where the text does not say one. */
  place: string;
  /** The steps in their braces. */
  body: string;
  /** What parts it from the text in front of it. */
  gap: string;
}
interface Source {
  /** What stands in front of the pieces. */
  start: string;
  pieces: Piece[];
  end: string;
}
type Three<T> = [ours: T, base: T, theirs: T];

const HEADER = /^\/\*\*[^]*?\*\/\s*/;
const SCRIPT = /^(?:when \w|script(?: at |\s*\{)|def\s*@)/gm;
const DECLARATION =
  /^(?:(?:import|use|platform|stage|sprite|var|cloud|watch|comment|sound)\b|(?:costume|backdrop) .* file |\/\/)/;

function findScript(text: string, from = 0): number {
  SCRIPT.lastIndex = from;
  return SCRIPT.exec(text)?.index ?? text.length;
}

const afterHeader = (text: string): number => HEADER.exec(text)?.[0].length ?? 0;

/** Steps in front of all scripts, which stand in no braces. */
const looseSteps = (text: string): string[] =>
  text
    .slice(afterHeader(text), findScript(text))
    .split('\n')
    .filter(line => line.trim() && !DECLARATION.test(line));

function readSource(text: string, from: number): Source {
  const whole = text.trimEnd();
  const starts = findPieces(whole, from);
  const start = whole.slice(0, starts[0]);
  let before = start;
  const pieces = starts.map((at, i): Piece => {
    const piece = whole.slice(at, starts[i + 1]);
    const gap = before.slice(before.trimEnd().length);
    before = piece;
    return {...readPiece(piece.trimEnd()), gap};
  });
  return {start: start.trimEnd(), pieces, end: text.slice(whole.length)};
}

/** What is no piece belongs to the one that it follows. */
function findPieces(text: string, from: number): number[] {
  const starts: number[] = [];
  let script = findScript(text, from);
  for (let at = from; at < text.length;) {
    const isScript = at === script;
    const isLine = at === 0 || text[at - 1] === '\n';
    if (isScript || (isLine && DECLARATION.test(lineAt(text, at)))) starts.push(at);
    if (isScript) script = findScript(text, at + 1);
    // What does not close would take along all that follows.
    at = Math.min(statementEnd(text, at), script);
    while (at < script && !text[at].trim()) at++;
  }
  return starts;
}

const lineAt = (text: string, at: number): string => text.slice(at, text.indexOf('\n', at) + 1 || undefined);

/** Texts in the first line of a script may have braces. */
const HEAD = /^(?:[^"{]|"(?:[^"\\\n]|\\.)*")*/;
const PLACE = / at -?[\d.]+[ ,]+-?[\d.]+$/;

function readPiece(text: string): Omit<Piece, 'gap'> {
  if (DECLARATION.test(text)) return {head: text, place: '', body: ''};
  const [start] = HEAD.exec(text)!;
  // What is being typed may have no braces yet.
  const head = (start === text ? lineAt(text, 0) : start).trimEnd();
  const [place = ''] = PLACE.exec(head) ?? [];
  return {head: head.slice(0, head.length - place.length), place, body: text.slice(head.length)};
}

const WORDS = /"""[^]*?"""|"(?:[^"\\\n]|\\.)*"|\w+|[^\s;]/g;
/** Spaces, line ends and semicolons between them say nothing. */
const wordsOf = (text: string): string => (text.match(WORDS) ?? []).join(' ');

const textOf = ({head, place, body}: Piece): string => head + place + body;
const saysOf = ({head, body}: Piece): string => wordsOf(head + body);
const NAME = /^(?:def\s*@\w+|(?:var|cloud) .*?(?= *=)|(?:costume|backdrop|sound) "(?:[^"\\]|\\.)*"|(?:sprite|stage)\b)/;
/** What a source can have only once; empty for all else. */
const nameOf = ({head}: Piece): string => NAME.exec(head)?.[0] ?? '';
const placeOf = ({head, place}: Piece): string => place && head + place;
const subjectOf = (piece: Piece): string => nameOf(piece) || placeOf(piece);
function startOf({head, body}: Piece): string {
  const step = wordsOf(/\w.*/.exec(body)?.[0] ?? '');
  return step && head + step;
}

/** What tells the sprite of a source from others: its steps, and the ids of its variables. */
export function traitsIn(text: string): string[] {
  const {pieces} = readSource(text, findScript(text));
  const ids = Array.from(text.matchAll(/^(?:var|cloud) .*( id ".*");$/gm), ([, id]) => id);
  return [...looseSteps(text), ...ids, ...pieces.filter(({body}) => body).map(saysOf)];
}

/** By which a piece is known again, the surest first. By the first three it still says the same. */
const KEYS: Array<(piece: Piece) => string> = [
  textOf,
  piece => wordsOf(textOf(piece)),
  saysOf,
  nameOf,
  placeOf,
  startOf,
  ({body}) => wordsOf(body)
];
const SAME = 3;

/** Finds the pieces of the former text in the one of a side. */
class Pairs {
  readonly #partners = new Map<Piece, Piece>();
  readonly #changed = new Set<Piece>();

  constructor(former: readonly Piece[], now: readonly Piece[]) {
    let [left, right] = [former, now];
    for (const [i, keyOf] of KEYS.entries()) {
      if (!left.length || !right.length) return;
      const waiting = new Map<string, Piece[]>();
      for (const piece of right.toReversed()) {
        const key = keyOf(piece);
        if (waiting.has(key)) waiting.get(key)!.push(piece);
        else if (key) waiting.set(key, [piece]);
      }
      for (const piece of left) {
        const found = waiting.get(keyOf(piece))?.pop();
        if (found) this.join(piece, found, i >= SAME);
      }
      [left, right] = [left, right].map(pieces => pieces.filter(piece => !this.find(piece)));
    }
  }

  join(former: Piece, now: Piece, isChanged: boolean): void {
    this.#partners.set(former, now).set(now, former);
    if (isChanged) this.#changed.add(now);
  }

  /** The one of the other text. */
  find = (piece: Piece | undefined): Piece | undefined => piece && this.#partners.get(piece);
  /** Whether one of the side's text says something else than before, and not only somewhere else. */
  isChanged = (piece: Piece): boolean => this.#changed.has(piece);
}

/** What there is once in the merged text. */
interface Row {
  /** Undefined for a side that does not have it. */
  texts: Three<string | undefined>;
  piece: Piece;
  isNew: boolean;
}
const alike = (text: string): Row['texts'] => [text, text, text];

/**
 * The three texts of a merge with the same pieces in all of them, in the same order. What both sides have added is there, ours
 * first. Only what both have changed in different ways differs, and may conflict.
 */
export function settlePieces(...texts: Three<string>): Three<string> {
  const hasLoose = texts.some(text => looseSteps(text).length > 0);
  const sources = texts.map(text => readSource(text, hasLoose ? findScript(text) : afterHeader(text))) as Three<Source>;
  if (!sources.some(({pieces}) => pieces.length)) return texts;
  const {rows} = new Joint(sources.map(({pieces}) => pieces) as Three<Piece[]>, texts[1] !== '');
  const end = sources[0].end || sources[2].end;
  return sources.map(({start}, side) => {
    let text = start;
    for (const {texts: own, piece} of rows) {
      if (own[side] !== undefined) text += (text && (piece.gap || '\n\n')) + own[side];
    }
    return text + end;
  }) as Three<string>;
}

/** The pieces of both sides in one list. */
class Joint {
  readonly rows: Row[] = [];
  readonly #rowOf = new Map<Piece, Row>();
  /** What we have added, by what it is and by what it says. */
  readonly #added = new Map<string, Row>();
  readonly #inOurs: Pairs;
  readonly #inTheirs: Pairs;

  constructor(
    [our, former, their]: Three<Piece[]>,
    private readonly hasBase: boolean
  ) {
    this.#inOurs = new Pairs(former, our);
    this.#inTheirs = new Pairs(former, their);
    for (const piece of former) this.#findChangedByBoth(piece, our, their);
    for (const piece of our) this.#takeOurs(piece);
    let last: Row | undefined;
    for (const piece of their) last = this.#rowOf.get(piece) ?? this.#takeTheirs(piece, last);
  }

  /** A typed script has no place by which it would be known again when its first steps are new. */
  #findChangedByBoth(piece: Piece, our: Piece[], their: Piece[]): void {
    if (!piece.body || subjectOf(piece)) return;
    const sides = [this.#inOurs, this.#inTheirs];
    const found = sides.map(pairs => pairs.find(piece));
    if (found.every(Boolean) || found.some((now, i) => now && !sides[i].isChanged(now))) return;
    const partners = [our, their].map((pieces, i) => {
      const isLike = (other: Piece): boolean => other.body !== '' && other.head === piece.head;
      return found[i] ?? pieces.find(other => isLike(other) && !sides[i].find(other));
    });
    if (partners.every(Boolean)) for (const [i, now] of partners.entries()) sides[i].join(piece, now!, true);
  }

  #takeOurs(piece: Piece): void {
    const before = this.#inOurs.find(piece);
    const their = this.#inTheirs.find(before);
    // Who has deleted a script does not mind that the other one has moved it.
    if (before && !their && !this.#inOurs.isChanged(piece)) return;
    const row: Row = {texts: alike(textOf(piece)), piece, isNew: !before};
    this.rows.push(row);
    if (!before) {
      for (const key of [subjectOf(piece), saysOf(piece)]) if (key) this.#added.set(key, row);
    } else if (!their) {
      row.texts = [textOf(piece), textOf(before), undefined];
    } else {
      row.texts = this.#join(piece, before, their);
      this.#rowOf.set(their, row);
    }
  }

  #join(our: Piece, before: Piece, their: Piece): Row['texts'] {
    const isMoved = our.place !== '' && our.place !== before.place;
    const place = (!isMoved && their.place) || our.place || before.place;
    const [ours, former, theirs] = [our, before, their].map(piece => textOf({...piece, place}));
    if (!this.#inTheirs.isChanged(their)) {
      // Neither says anything new, but one may have written it in another way.
      return alike(this.#inOurs.isChanged(our) || ours !== former ? ours : theirs);
    }
    return this.#inOurs.isChanged(our) && saysOf(our) !== saysOf(their) ? [ours, former, theirs] : alike(theirs);
  }

  #takeTheirs(piece: Piece, last: Row | undefined): Row | undefined {
    const before = this.#inTheirs.find(piece);
    const text = textOf(piece);
    if (before) {
      return this.#inTheirs.isChanged(piece) ? this.#insert([undefined, textOf(before), text], piece, last) : last;
    }
    const same = this.#added.get(saysOf(piece));
    if (same) {
      if (!same.piece.place) same.texts = alike(textOf({...same.piece, place: piece.place}));
      return same;
    }
    const rival = this.#added.get(subjectOf(piece));
    if (!rival) return this.#insert(alike(text), piece, last);
    // Scripts that are typed without a place all get the same ones, whoever types them, and so do those that both have cleaned
    // up: theirs will get another one.
    if (this.hasBase && !nameOf(piece) && (isPlaceInRow(piece.place) || firstWord(piece) !== firstWord(rival.piece))) {
      return this.#insert(alike(textOf({...piece, place: ''})), piece, last);
    }
    rival.texts = [rival.texts[0], undefined, text];
    return rival;
  }

  /** Behind the one that it follows in their text, and behind what we have added there. */
  #insert(texts: Row['texts'], piece: Piece, last: Row | undefined): Row {
    let at = last ? this.rows.indexOf(last) + 1 : 0;
    while (this.rows[at]?.isNew) at++;
    const before = this.rows[at - 1]?.piece;
    const isInList = before !== undefined && !before.body && !piece.body;
    const row = {texts, piece: isInList ? {...piece, gap: '\n'} : piece, isNew: true};
    this.rows.splice(at, 0, row);
    return row;
  }
}

const firstWord = ({body}: Piece): string => /\w+/.exec(body)?.[0] ?? '';

function isPlaceInRow(place: string): boolean {
  const [x, y] = (place.match(/-?[\d.]+/g) ?? []).map(Number);
  return x % COLUMN_WIDTH === 0 && y % ROW_HEIGHT === 0;
}
