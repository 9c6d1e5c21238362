export interface DiffLine {
  type: 'add' | 'remove';
  content: string;
}
/** Lines that differ, without those around them. Starts count from 1. */
export interface Hunk {
  oldStart: number;
  oldLines: number;
  newStart: number;
  newLines: number;
  changes: DiffLine[];
}
export interface Diff {
  hunks: Hunk[];
  totalAdditions: number;
  totalDeletions: number;
}

/** More lines that differ are shown as replaced: to compare them would hold up the page. */
const MAX_DIFF_LINES = 2000;

/** Carriage returns count: a line with one differs from the same line without. */
function splitLines(text: string): string[] {
  const lines = text.split('\n');
  if (lines.at(-1) === '') lines.pop();
  return lines;
}

/** What has become of the older text. */
export function diffTexts(older: string, newer: string): Diff {
  const [before, after] = [splitLines(older), splitLines(newer)];
  const isLong = Math.max(before.length, after.length) > MAX_DIFF_LINES;
  const edits = isLong ? compareLong(before, after) : compare(before, after);
  const hunks: Hunk[] = [];
  for (const [i, {type, oldAt, newAt}] of edits.entries()) {
    const last = edits[i - 1];
    const isNext =
      last?.oldAt === oldAt - Number(last?.type === 'remove') && last.newAt === newAt - Number(last.type === 'add');
    if (!isNext) hunks.push({oldStart: oldAt + 1, oldLines: 0, newStart: newAt + 1, newLines: 0, changes: []});
    const hunk = hunks.at(-1)!;
    hunk[type === 'remove' ? 'oldLines' : 'newLines']++;
    hunk.changes.push({type, content: type === 'remove' ? before[oldAt] : after[newAt]});
  }
  const count = (wanted: DiffLine['type']): number => edits.filter(({type}) => type === wanted).length;
  return {hunks, totalAdditions: count('add'), totalDeletions: count('remove')};
}

/** A line that goes or comes, after so many lines of both texts. */
interface Edit {
  type: DiffLine['type'];
  oldAt: number;
  newAt: number;
}

/** Most of a long text stays as it was. */
function compareLong(before: string[], after: string[]): Edit[] {
  const shorter = Math.min(before.length, after.length);
  let start = 0;
  while (start < shorter && before[start] === after[start]) start++;
  let end = 0;
  while (end < shorter - start && before.at(-1 - end) === after.at(-1 - end)) end++;
  const [gone, come] = [before.slice(start, before.length - end), after.slice(start, after.length - end)];
  const edits =
    Math.max(gone.length, come.length) > MAX_DIFF_LINES
      ? [
          ...gone.map((_, oldAt): Edit => ({type: 'remove', oldAt, newAt: 0})),
          ...come.map((_, newAt): Edit => ({type: 'add', oldAt: gone.length, newAt}))
        ]
      : compare(gone, come);
  return edits.map(({type, oldAt, newAt}) => ({type, oldAt: oldAt + start, newAt: newAt + start}));
}

/**
 * The fewest edits that lead from one text to the other, by Myers' search: after each further edit, how many old lines can
 * be behind us on every diagonal, which is the number of old lines less that of new ones.
 */
function compare(before: string[], after: string[]): Edit[] {
  const middle = before.length + after.length + 1;
  const reached = new Int32Array(2 * middle + 1);
  /** What was reached before each edit, from diagonal -edits - 1 on. */
  const trace: Int32Array[] = [];
  const comesFromAbove = (line: Int32Array, at: number, diagonal: number, edits: number): boolean =>
    diagonal === -edits || (diagonal !== edits && line[at - 1] < line[at + 1]);
  for (let edits = 0; ; edits++) {
    trace.push(reached.slice(middle - edits - 1, middle + edits + 2));
    for (let diagonal = -edits; diagonal <= edits; diagonal += 2) {
      const at = middle + diagonal;
      let old = comesFromAbove(reached, at, diagonal, edits) ? reached[at + 1] : reached[at - 1] + 1;
      while (old < before.length && old - diagonal < after.length && before[old] === after[old - diagonal]) old++;
      reached[at] = old;
      if (old >= before.length && old - diagonal >= after.length) return walkBack();
    }
  }

  function walkBack(): Edit[] {
    const found: Edit[] = [];
    let diagonal = before.length - after.length;
    for (let edits = trace.length - 1; edits > 0; edits--) {
      const at = diagonal + edits + 1;
      const isAdded = comesFromAbove(trace[edits], at, diagonal, edits);
      diagonal += isAdded ? 1 : -1;
      const oldAt = trace[edits][at + (isAdded ? 1 : -1)];
      found.push({type: isAdded ? 'add' : 'remove', oldAt, newAt: oldAt - diagonal});
    }
    return found.toReversed();
  }
}
