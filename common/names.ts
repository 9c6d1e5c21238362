export function withoutTrailingDigits(name: string): string {
  return name.replace(/\d+$/, '');
}

/** The name itself when it is free, else the name with the smallest number from 2 up that is free. */
export function unusedName(name: string, used: readonly string[]): string {
  return firstFree(name, candidate => used.includes(candidate));
}

/** As `unusedName`, with every comparison made without regard to case. */
export function caseInsensitiveUnusedName(name: string, used: readonly string[]): string {
  const taken = new Set(used.map(other => other.toLowerCase()));
  return firstFree(name, candidate => taken.has(candidate.toLowerCase()));
}

/**
 * Gives names as `unusedName` does, each of which is then taken. For thousands of equal ones: it goes on where it found
 * the last free number.
 */
export function createNameGiver(used: Iterable<string>): (name: string) => string {
  const taken = new Set(used);
  const last = new Map<string, number>();
  return name => {
    const stem = withoutTrailingDigits(name);
    const free = firstFree(name, candidate => taken.has(candidate), last.get(stem));
    if (free !== name) last.set(stem, Number(free.slice(stem.length)));
    taken.add(free);
    return free;
  };
}

function firstFree(name: string, isTaken: (candidate: string) => boolean, from = 2): string {
  if (!isTaken(name)) return name;
  const stem = withoutTrailingDigits(name);
  for (let i = from; ; i++) {
    if (!isTaken(stem + i)) return stem + i;
  }
}

export function splitFirst(text: string, separator: string): [before: string, after: string | null] {
  const at = text.indexOf(separator);
  return at < 0 ? [text, null] : [text.slice(0, at), text.slice(at + separator.length)];
}
