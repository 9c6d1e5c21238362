/** Scripts, comments and declarations at the top of a source, each of them whole. */
const WHOLE = /^(?:\n|(?:var|cloud|watch|comment) .*;\n|\/\/.*\n|(?:when|script|def) .*\{(?:\n(?:[ \t].*)?)*\}\n)+$/;
/** What each of them is about: a variable, an own block, or a script at its place. */
const SUBJECT = /^(?:(?:var|cloud) .*?(?= = )|def [^(]*|(?:when|script|watch) .*)/gm;

/** What two people have added to a sprite at one place of its source. Null where it may be the same thing twice. */
export function joinScripts(ours: string[], theirs: string[]): string[] | null {
  const texts = [ours, theirs].map(lines => `${lines.join('\n')}\n`);
  if (!texts.every(text => WHOLE.test(text))) return null;
  const [our, their] = texts.map(text => [...(text.match(SUBJECT) ?? []), ...scriptsIn(text)]);
  if (our.some(subject => their.includes(subject))) return null;
  const isParted = ours.at(-1) !== '}' || theirs[0] === '';
  // In the project's own text, too, no empty line stands between declarations.
  const isOneList =
    ours.at(-1) === '' && [ours.at(-2), theirs[0]].every(line => /^(var|cloud|watch|comment) /.test(line!));
  return [...(isOneList ? ours.slice(0, -1) : ours), ...(isParted ? [] : ['']), ...theirs];
}

/** Typed scripts have no place, but may be those that the project has got from the same text. */
const scriptsIn = (text: string): string[] =>
  text
    .replace(/ at -?\d+,-?\d+ \{$/gm, ' {')
    .split(/\n{2,}/)
    .map(script => script.trim())
    .filter(Boolean);
