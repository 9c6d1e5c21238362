/** An element of the preview. Texts are plain. */
export interface Piece {
  tag: string;
  attributes?: Record<string, string>;
  children: Array<Piece | string>;
}

/**
 * The rules work on the text one after the other, and each sees what the ones before have left. So elements stand in it
 * as marks: characters that nobody types, whose meaning a table keeps.
 */
const FIRST_MARK = 0xf0000;
/**
 * The u flag makes a mark count as one character instead of two halves.
 */
const MARK = /[\u{f0000}-\u{ffffd}]/gu;

interface Mark {
  kind: 'open' | 'close' | 'void';
  tag: string;
  attributes?: Record<string, string>;
  /** What stood there. */
  source: string;
}

export function readMarkdown(given: string): Array<Piece | string> {
  const marks: Mark[] = [];
  // push returns the new length, so the first mark gets the code FIRST_MARK itself and the table
  // index can be computed back.
  const mark = (one: Mark): string => String.fromCodePoint(FIRST_MARK + marks.push(one) - 1);
  const meaning = (character: string): Mark => marks[character.codePointAt(0)! - FIRST_MARK];
  const plain = (text: string): string => text.replace(MARK, character => meaning(character).source);
  const around = (tag: string, start: string, inside: string, end = ''): string =>
    mark({kind: 'open', tag, source: start}) + inside + mark({kind: 'close', tag, source: end});
  const alone = (tag: string, source: string, attributes?: Record<string, string>): string =>
    mark({kind: 'void', tag, attributes, source});

  // Such characters in the given text must go first, as the table has no meaning for them.
  let text = given.replace(MARK, '').replaceAll('\r', '');
  const line = (start: string, tag: string): void => {
    // The start may be a pattern, so what really stood there is cut from the match. It must not
    // contain a group, which would take the place of rest.
    text = text.replace(new RegExp(`^${start}(.*)$`, 'gm'), (all: string, rest: string) =>
      around(tag, all.slice(0, all.length - rest.length), rest)
    );
  };
  const span = (sign: string, tag: string): void => {
    // Escapes just the stars and backticks used here; a sign with other special characters would
    // need them added.
    const quoted = sign.replace(/[*`]/g, '\\$&');
    text = text.replace(new RegExp(`${quoted}(.+?)${quoted}`, 'g'), (_, rest: string) => around(tag, sign, rest, sign));
  };

  // Comes before the emphasis rules, which would read *** as a star in italics.
  text = text.replace(/^(---|\*\*\*)$/gm, rule => alone('hr', rule));
  // A mark then stands at the start of the line, so '> # a' is a quote with the text '# a', not a
  // heading.
  line('> ', 'blockquote');
  line('### ', 'h3');
  line('## ', 'h2');
  line('# ', 'h1');
  // Longer signs go first: the rule for ** would take '*d' out of '***d***' and leave one star
  // over.
  text = text.replace(/\*\*\*(.+?)\*\*\*/g, (_, rest: string) =>
    around('strong', '**', around('em', '*', rest, '*'), '**')
  );
  span('**', 'strong');
  span('*', 'em');
  span('~~', 'del');
  span('__', 'u');
  // Unlike the spans, this one may run over several lines. It precedes the single backtick for the
  // same reason as above.
  text = text.replace(/```([\s\S]+?)```/g, (_, rest: string) => around('pre', '```', rest, '```'));
  span('`', 'code');
  // Only addresses of the web: any other kind stays text.
  const address = (written: string): string | null => {
    const url = URL.parse(plain(written).trim());
    return url && /^https?:$/.test(url.protocol) ? url.href : null;
  };
  // Goes before links, whose pattern would match the same text from the bracket on.
  text = text.replace(/!\[(.*?)\]\((.+?)\)/g, (all: string, alt: string, written: string) => {
    const src = address(written);
    return src ? alone('img', all, {src, alt: plain(alt)}) : all;
  });
  text = text.replace(/\[(.+?)\]\((.+?)\)/g, (all: string, label: string, written: string) => {
    const href = address(written);
    if (!href) return all;
    const attributes = {href, target: '_blank', rel: 'noopener noreferrer'};
    return (
      mark({kind: 'open', tag: 'a', attributes, source: '['}) +
      label +
      mark({kind: 'close', tag: 'a', source: `](${written})`})
    );
  });
  line('[*-] ', 'li');
  // Must follow the line rules, which find their lines by these breaks.
  text = text.replaceAll('\n', () => alone('br', '\n'));
  const isItem = (kind: Mark['kind']) => (character: string) =>
    (character.codePointAt(0) ?? 0) >= FIRST_MARK &&
    meaning(character).tag === 'li' &&
    meaning(character).kind === kind;
  // Split by code points, so a mark is one entry.
  const characters = [...text];
  // One list spans from the first item to the last, with whatever lies between them.
  const [start, end] = [characters.findIndex(isItem('open')), characters.findLastIndex(isItem('close'))];
  if (start >= 0) {
    characters[end] += mark({kind: 'close', tag: 'ul', source: ''});
    characters[start] = mark({kind: 'open', tag: 'ul', source: ''}) + characters[start];
  }
  return build(characters.join(''), meaning);
}

/** Marks of elements that cross each other close with the outer one. */
function build(text: string, meaning: (character: string) => Mark): Array<Piece | string> {
  const root: Piece = {tag: '', children: []};
  const open = [root];
  // The group in the pattern keeps the marks as parts of their own; neighbouring marks leave empty
  // strings, which are skipped.
  for (const part of text.split(/([\u{f0000}-\u{ffffd}])/u)) {
    const {children} = open.at(-1)!;
    if (!part) continue;
    if (part.codePointAt(0)! < FIRST_MARK) {
      children.push(part);
      continue;
    }
    const {kind, tag, attributes} = meaning(part);
    const piece: Piece = {tag, ...(attributes && {attributes}), children: []};
    if (kind === 'close') {
      const at = open.findLastIndex(one => one.tag === tag);
      // Cutting the stack also closes what was opened inside. If strong closes while em is open,
      // both end, and the later end of em finds nothing and is ignored. The root at 0 is never
      // removed.
      if (at > 0) open.length = at;
    } else {
      children.push(piece);
      if (kind === 'open') open.push(piece);
    }
  }
  return root.children;
}
