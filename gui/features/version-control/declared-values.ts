/**
 * What sources say of values and places: it changes while a game runs, and by hand in the editor. Here it is compared value
 * by value, since the lines of two people who have played the same game are never the same.
 */

const string = '"(?:[^"\\\\]|\\\\.)*"';
const VARIABLE = new RegExp(`^((?:var|cloud) (?:${string}|\\S+) =) (.*?)( id ${string})?;$`);
const THING = new RegExp(`^(stage|sprite(?= ")|watch (?:var|list) ${string})(.*);$`);
const VALUE = new RegExp(
  ` (?:(?<flag>hidden|visible|draggable|large|slider|continuous)(?= |$)|(?<word>[a-z]+) (?<value>${string}|\\S+)|(?<name>${string}))`,
  'gy'
);
const COSTUME = new RegExp(`^(costume ${string} file ${string}).*;$`);
const CURRENT = / current;$/;

/** As the project itself writes them: in another order, a merge would seem to change the sprite. */
const ORDER =
  'large slider at size range continuous direction hidden draggable rotation volume tempo video transparency tts layer id'.split(
    ' '
  );

interface Declaration {
  line: string;
  /** What it is about. */
  subject: string;
  start: string;
  /** By the word in front of each; that of a variable, and the name of a sprite, have none. */
  values: ReadonlyMap<string, string>;
  end: string;
}

function readDeclaration(line: string): Declaration | null {
  const [, variable, value, id = ''] = VARIABLE.exec(line) ?? [];
  if (variable) return {line, subject: variable + id, start: variable, values: new Map([['', value]]), end: `${id};`};
  const [, start, more] = THING.exec(line) ?? [];
  if (!start) return null;
  const values = new Map<string, string>();
  let length = 0;
  for (const [text] of more.matchAll(VALUE)) length += text.length;
  if (length < more.length) return null;
  for (const {groups} of more.matchAll(VALUE)) {
    const {flag, word = '', value: given, name} = groups!;
    values.set(flag ?? word, flag ? '' : (given ?? name));
  }
  return {line, subject: `${start}${values.get('id') ?? ''}`, start, values, end: ';'};
}

/** What a line declares a value of; null for all others. */
export const subjectOf = (line: string): string | null => readDeclaration(line)?.subject ?? null;

const writeDeclaration = ({start, end}: Declaration, values: ReadonlyMap<string, string>): string =>
  [start, ...[...values].flat().filter(Boolean)].join(' ') + end;

type Declarations = Map<string, Declaration>;

function readDeclarations(text: string): Declarations {
  const found: Declarations = new Map();
  for (const line of text.split('\n')) {
    const declaration = readDeclaration(line);
    if (!declaration) continue;
    const {subject, start} = declaration;
    found.set(subject, declaration);
    // People need not write the ids of variables.
    if (start.endsWith('=') && !found.has(start)) found.set(start, declaration);
  }
  return found;
}

const changeDeclarations = (text: string, change: (declaration: Declaration) => string | undefined): string =>
  text
    .split('\n')
    .map(line => {
      const declaration = readDeclaration(line);
      return (declaration && change(declaration)) ?? line;
    })
    .join('\n');

/** The declaration of the costume that a target wears, up to its file. Empty for the first one. */
const currentCostume = (text: string): string =>
  text
    .split('\n')
    .flatMap(line => (CURRENT.test(line) && COSTUME.exec(line)?.[1]) || [])
    .at(-1) ?? '';

const wear = (text: string, current: string): string =>
  text
    .split('\n')
    .map(line => {
      const costume = COSTUME.exec(line)?.[1];
      if (costume === undefined) return line;
      return line.replace(CURRENT, ';').replace(/;$/, costume === current ? ' current;' : ';');
    })
    .join('\n');

/** The text with the values of the earlier one, wherever both declare the same thing. */
export function withFormerValues(text: string, earlier: string): string {
  const former = readDeclarations(earlier);
  const isRenamed = (a: Declaration, b: Declaration): boolean =>
    a.subject === 'sprite' && a.values.get('') !== b.values.get('');
  const changed = changeDeclarations(text, declaration => {
    const before = former.get(declaration.subject);
    return before && !isRenamed(before, declaration) ? before.line : undefined;
  });
  return wear(changed, currentCostume(earlier));
}

/** A text, and the one that it comes from. */
export interface Version {
  text: string;
  base: string;
}

/** Our text with the values that they have changed. Of those that both have changed, ours stay. */
export function takeValues(ours: Version, theirs: Version): string {
  const [ourBase, their, theirBase] = [ours.base, theirs.text, theirs.base].map(readDeclarations);
  const text = changeDeclarations(ours.text, declaration => {
    const {subject} = declaration;
    const [now, before, former] = [their, theirBase, ourBase].map(each => each.get(subject)?.values);
    if (!now) return undefined;
    const isTheirs = (word: string): boolean =>
      now.get(word) !== before?.get(word) && declaration.values.get(word) === former?.get(word);
    const words = [...new Set([...now.keys(), ...declaration.values.keys()])];
    words.sort((a, b) => ORDER.indexOf(a) - ORDER.indexOf(b));
    if (!words.some(isTheirs)) return undefined;
    const values = new Map<string, string>();
    for (const word of words) {
      const value = (isTheirs(word) ? now : declaration.values).get(word);
      if (value !== undefined) values.set(word, value);
    }
    return writeDeclaration(declaration, values);
  });
  return wear(text, chooseCostume(ours, theirs));
}

function chooseCostume(ours: Version, theirs: Version): string {
  const [our, ourBase, their, theirBase] = [ours.text, ours.base, theirs.text, theirs.base].map(currentCostume);
  return our === ourBase && their !== theirBase ? their : our;
}

/**
 * The three texts of a merge with the same values in all of them, so that only other lines can conflict. What a side has
 * deleted is not kept because the other one has played with it.
 */
export function settleValues(ours: string, base: string, theirs: string): [ours: string, base: string, theirs: string] {
  const sides = [ours, theirs].map(text => ({text, base})) as [Version, Version];
  const chosen = takeValues(...sides);
  const [inBoth, inTheirs] = [chosen, theirs].map(readDeclarations);
  for (const subject of inBoth.keys()) if (!inTheirs.has(subject)) inBoth.delete(subject);
  const lines = new Map([...readDeclarations(base), ...inBoth]);
  const current = chooseCostume(...sides);
  const settle = (text: string): string =>
    wear(
      changeDeclarations(text, ({subject}) => lines.get(subject)?.line),
      current
    );
  return [settle(chosen), settle(base), settle(theirs)];
}

/**
 * The three texts with our ids of variables and lists, and with our monitors where both have added one: scripts call them by
 * their names, and nobody could choose between two ids. A list and a variable are two things.
 */
export function settleIds(ours: string, base: string, theirs: string): [string, string, string] {
  const [our, former] = [ours, base].map(readDeclarations);
  const isList = ({values}: Declaration): boolean => values.get('')!.startsWith('[');
  const settle = (text: string): string =>
    changeDeclarations(text, declaration => {
      const {start, values} = declaration;
      const own = our.get(start);
      if (!own || !/^(var|cloud|watch) /.test(start)) return undefined;
      if (!start.endsWith('=')) return former.has(start) ? undefined : own.line;
      return isList(own) === isList(declaration) ? writeDeclaration(own, values) : undefined;
    });
  return [ours, settle(base), settle(theirs)];
}

const SPRITE = /^sprite ".*$/gm;

/** On which layer a sprite stands; null where the text does not say. */
export function layerIn(text: string): number | null {
  const [line = ''] = text.match(SPRITE) ?? [];
  const layer = readDeclaration(line)?.values.get('layer');
  return layer === undefined ? null : Number(layer);
}

export const withLayer = (text: string, layer: number): string =>
  text.replace(SPRITE, line => {
    const sprite = readDeclaration(line);
    return sprite ? writeDeclaration(sprite, new Map([...sprite.values, ['layer', String(layer)]])) : line;
  });
