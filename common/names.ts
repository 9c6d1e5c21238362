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

function firstFree(name: string, isTaken: (candidate: string) => boolean): string {
  if (!isTaken(name)) return name;
  const stem = withoutTrailingDigits(name);
  for (let i = 2; ; i++) {
    if (!isTaken(stem + i)) return stem + i;
  }
}

export function splitFirst(text: string, separator: string): [before: string, after: string | null] {
  const at = text.indexOf(separator);
  return at < 0 ? [text, null] : [text.slice(0, at), text.slice(at + separator.length)];
}
