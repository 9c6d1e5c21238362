import {isRecord} from '../../../common/empty-record';
import {renewRest, REST_FILE} from '../../../text-language/project-rest';
import {SOURCE_ENDING} from '../../../text-language/source-tree';
import {settleIds, settleValues} from './declared-values';
import {settleMedia} from './media-lines';
import {settlePieces} from './settle-pieces';
import {mergeText, type Labels} from './text-merge';

type Three = [ours: string, base: string, theirs: string];
type Value = unknown;

/** Joins what both sides have changed in a text file since `base`, as `mergeText` does. Declared values and new scripts never conflict. */
export function mergeFile(
  path: string,
  ours: string,
  base: string,
  theirs: string,
  labels: Labels
): ReturnType<typeof mergeText> {
  // Users have never seen this file, and could not settle a conflict in it: two new sprites would be one.
  const text = path === REST_FILE ? mergeRest(ours, base, theirs) : null;
  if (text !== null) return {text, hasConflict: false};
  const isSource = path.endsWith(SOURCE_ENDING);
  const steps = isSource ? [settleHeader, settleIds, settleValues, settleMedia, settlePieces] : [];
  const texts = steps.reduce((texts, settle) => settle(...texts), [ours, base, theirs] as Three);
  return mergeText(...texts, labels, isSource ? joinLines : undefined);
}

/** As the project writes it. Others than this one say where a script stands, and how it begins. */
const HEADER = /^\/\*\*\n \* target: .*\n \* targetId: .*\n \*\/\n\n?/;

/** The three texts of a merge with the same header, or with none where people have written ours without one. */
function settleHeader(...texts: Three): Three {
  const [ours, base, theirs] = texts.map(text => HEADER.exec(text)?.[0] ?? '');
  const header = ours && ours === base && theirs ? theirs : ours;
  return texts.map(text => header + text.replace(HEADER, '')) as Three;
}

/** People and the project indent differently, which changes nothing. */
function joinLines(ours: string[], base: string[], theirs: string[]): string[] | null {
  const [our, former, their] = [ours, base, theirs].map(wordsIn);
  if (our === former) return theirs;
  return their === former ? ours : null;
}

const wordsIn = (lines: string[]): string =>
  lines
    .map(line => line.trim().replace(/;$/, ''))
    .filter(Boolean)
    .join('\n');

function mergeRest(...texts: Three): string | null {
  try {
    const [ours, base, theirs] = texts.map(text => (text ? renewRest(JSON.parse(text)) : undefined));
    return `${JSON.stringify(mergeValues(ours, base, theirs), null, 2)}\n`;
  } catch {
    return null;
  }
}

const isSame = (a: Value, b: Value): boolean => JSON.stringify(a) === JSON.stringify(b);

/** Of a value that both have changed, ours stays. */
function mergeValues(ours: Value, base: Value, theirs: Value): Value {
  if (isSame(theirs, base) || isSame(ours, theirs)) return ours;
  if (isSame(ours, base)) return theirs;
  if (Array.isArray(ours) && Array.isArray(theirs)) return mergeLists(ours, Array.isArray(base) ? base : [], theirs);
  if (!isRecord(ours) || !isRecord(theirs)) return ours;
  const former = isRecord(base) ? base : {};
  const names = new Set([...Object.keys(ours), ...Object.keys(theirs)]);
  const members = Array.from(names, name => [name, mergeValues(ours[name], former[name], theirs[name])] as const);
  return Object.fromEntries(members.filter(([, value]) => value !== undefined));
}

/** In our order, without what they have removed; what they have added comes last. */
function mergeLists(ours: Value[], base: Value[], theirs: Value[]): Value[] {
  const [known, before, now] = [ours, base, theirs].map(list => new Set(list.map(entry => JSON.stringify(entry))));
  const isLeft = (key: string): boolean => now.has(key) || !before.has(key);
  return [
    ...ours.filter(entry => isLeft(JSON.stringify(entry))),
    ...theirs.filter(entry => !before.has(JSON.stringify(entry)) && !known.has(JSON.stringify(entry)))
  ];
}
