/** White letters can be read on each of them, on light and on dark ground. */
const colours = ['#5c4fb8', '#1f62a8', '#0d6f60', '#93398c', '#a4402b', '#8a5600', '#4d6b1c', '#54606f'];

/** One name always has the same colour, on every computer. */
export function colourOf(name: string): string {
  let sum = 0;
  for (const letter of name) sum = (sum * 31 + letter.codePointAt(0)!) >>> 0;
  return colours[sum % colours.length];
}

/** The first letters of a name, without the sign of an account. */
export function initialsOf(name: string | undefined, count: number): string {
  return [...(name ?? '').replace(/^@/, '')].slice(0, count).join('').toUpperCase() || '?'.repeat(count);
}
