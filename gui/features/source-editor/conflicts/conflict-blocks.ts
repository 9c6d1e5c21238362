export type ConflictChoice = 'ours' | 'theirs' | 'both';

/** Two versions of some lines, between the markers of a merge. Lines are counted from 1; 0 says that one is missing. */
export interface ConflictBlock {
  startLine: number;
  ours: string[];
  baseLine: number;
  separatorLine: number;
  theirs: string[];
  endLine: number;
}

const START = /^<{7}(?: .*)?$/;
const BASE = /^\|{7}/;
const SEPARATOR = /^={7}$/;
const END = /^>{7}(?: .*)?$/;

/** Whole blocks only, in the order of their ends. */
export function parseConflicts(text: string): ConflictBlock[] {
  const found: ConflictBlock[] = [];
  // Nearly every text, at every key.
  if (!String(text).includes('<<<<<<<')) return found;
  let block: ConflictBlock | null = null;
  let lines: string[] = [];
  for (const [i, line] of String(text).split('\n').entries()) {
    if (START.test(line)) {
      block = {startLine: i + 1, ours: [], baseLine: 0, separatorLine: 0, theirs: [], endLine: 0};
      lines = block.ours;
    } else if (!block) {
      continue;
    } else if (BASE.test(line)) {
      block.baseLine = i + 1;
      // What both sides have come from is in neither of them.
      lines = [];
    } else if (SEPARATOR.test(line)) {
      block.separatorLine = i + 1;
      lines = block.theirs;
    } else if (END.test(line)) {
      found.push({...block, endLine: i + 1});
      block = null;
    } else {
      lines.push(line);
    }
  }
  return found;
}

export function conflictSideText({ours, theirs}: ConflictBlock, choice: ConflictChoice): string {
  const lines = {ours, theirs, both: [...ours, ...theirs]}[choice] ?? [...ours, ...theirs];
  return lines.join('\n');
}
