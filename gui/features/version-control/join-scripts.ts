/** Scripts, comments and declarations at the top of a source, each of them whole, and the empty lines between them. */
const ITEM =
  /\n|(?:var|cloud|watch|comment) .*;\n|\/\/.*\n|(?:when|script|def) (?:[^{}\n]*\{[^{}\n]*|.*\{(?:\n(?:[ \t].*)?)*)\}\n/gy;
/** What each of them is about: a variable, an own block, or a script at its place. */
const SUBJECT = /^(?:(?:var|cloud) .*?(?= = )|def [^(]*|(?:when|script|watch) .*)/gm;

/** What comes of lines of a source that both sides have changed; null where somebody has to choose. */
export function joinLines(ours: string[], base: string[], theirs: string[]): string[] | null {
  // People and the project indent differently, which changes nothing.
  const [our, former, their] = [ours, base, theirs].map(wordsOf);
  if (former && our === former) return theirs;
  if (former && their === former) return ours;
  // A text that ends without an empty line has lost one.
  return former ? null : joinScripts(ours, theirs);
}

const wordsOf = (lines: string[]): string =>
  lines
    .map(line => line.trim().replace(/;$/, ''))
    .filter(Boolean)
    .join('\n');

/** What two people have added to a sprite at one place of its source. Null where it may be the same thing twice. */
function joinScripts(ours: string[], theirs: string[]): string[] | null {
  const [our, their] = [ours, theirs].map(readItems);
  if (!our || !their) return null;
  const added = withoutKnown(their, our);
  if (!added.some(item => item !== '\n')) return ours;
  const [known, others] = [our, added].map(items => {
    const text = items.join('');
    return [...(text.match(SUBJECT) ?? []), ...scriptsIn(text)];
  });
  if (known.some(subject => others.includes(subject))) return null;
  const isParted = !ours.at(-1)!.endsWith('}') || added[0] === '\n';
  // In the project's own text, too, no empty line stands between declarations.
  const isOneList =
    ours.at(-1) === '' && [ours.at(-2), added[0]].every(line => /^(var|cloud|watch|comment) /.test(line!));
  const lines = added.join('').slice(0, -1).split('\n');
  return [...(isOneList ? ours.slice(0, -1) : ours), ...(isParted ? [] : ['']), ...lines];
}

/** Null where there is anything else. */
function readItems(lines: string[]): string[] | null {
  const text = `${lines.join('\n')}\n`;
  const items = text.match(ITEM) ?? [];
  return items.join('').length === text.length ? items : null;
}

/** What both have in the same words is there once. The empty line behind it goes with it. */
function withoutKnown(items: readonly string[], known: readonly string[]): string[] {
  const words = (item: string): string => item.replace(/[\s;]/g, '');
  const ours = new Set(known.map(words).filter(Boolean));
  const isKnown = (item = ''): boolean => ours.has(words(item));
  const left = items.filter((item, i) => !isKnown(item) && !(item === '\n' && isKnown(items[i - 1])));
  return isKnown(items.at(-1)) && left.at(-1) === '\n' ? left.slice(0, -1) : left;
}

/** Typed scripts have no place, but may be those that the project has got from the same text. */
const scriptsIn = (text: string): string[] =>
  text
    .replace(/ at -?\d+,-?\d+ \{$/gm, ' {')
    .split(/\n{2,}/)
    .map(script => script.trim())
    .filter(Boolean);
