import {diffIndices} from 'node-diff3';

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
  // Most of a long text stays as it was.
  const shorter = Math.min(before.length, after.length);
  let start = 0;
  while (start < shorter && before[start] === after[start]) start++;
  let end = 0;
  while (end < shorter - start && before.at(-1 - end) === after.at(-1 - end)) end++;
  const [gone, come] = [before.slice(start, before.length - end), after.slice(start, after.length - end)];
  const isLong = Math.max(gone.length, come.length) > MAX_DIFF_LINES;
  const whole = [{buffer1: [0, gone.length], buffer2: [0, come.length]}];
  const found = gone.length || come.length ? (isLong ? whole : diffIndices(gone, come)) : [];
  const hunks = found.map(({buffer1: [oldAt, oldLines], buffer2: [newAt, newLines]}): Hunk => {
    const removed = gone.slice(oldAt, oldAt + oldLines).map((content): DiffLine => ({type: 'remove', content}));
    const added = come.slice(newAt, newAt + newLines).map((content): DiffLine => ({type: 'add', content}));
    return {
      oldStart: start + oldAt + 1,
      oldLines,
      newStart: start + newAt + 1,
      newLines,
      changes: [...removed, ...added]
    };
  });
  const count = (of: 'oldLines' | 'newLines'): number => hunks.reduce((sum, hunk) => sum + hunk[of], 0);
  return {hunks, totalAdditions: count('newLines'), totalDeletions: count('oldLines')};
}
