import {distance} from 'fastest-levenshtein';

/** Of `candidates`, the one that was probably meant by `word`: at most `limit` letters differ. */
export function suggestName(word: string, candidates: Iterable<string>, limit = 2): string | null {
  let best: string | null = null;
  let fewest = limit + 1;
  for (const candidate of candidates) {
    const changes = distance(word.toLowerCase(), candidate.toLowerCase());
    if (changes >= fewest) continue;
    best = candidate;
    fewest = changes;
  }
  return best;
}

/** What an error message adds when something similar exists. */
export function didYouMean(word: string, candidates: Iterable<string>, show: (name: string) => string): string {
  const suggestion = suggestName(word, candidates);
  return suggestion === null ? '' : ` - did you mean '${show(suggestion)}'?`;
}
