const VERSION = /^v?(\d+)\.(\d+)\.(\d+)(?:-([0-9A-Za-z.-]+))?(?:\+.*)?$/;

export const isVersion = (text: string): boolean => VERSION.test(text);

/** Negative when `a` is the older one, as semantic versions count. */
export function compareVersions(a: string, b: string): number {
  const [left, right] = [a, b].map(text => {
    const parts = VERSION.exec(text);
    if (!parts) throw new Error(`Invalid version: ${text}`);
    return {numbers: parts.slice(1, 4).map(Number), tags: parts[4]?.split('.')};
  });
  for (let i = 0; i < 3; i++) if (left.numbers[i] !== right.numbers[i]) return left.numbers[i] - right.numbers[i];
  // A version before a release is older than the release.
  if (!left.tags || !right.tags) return Number(Boolean(right.tags)) - Number(Boolean(left.tags));
  for (let i = 0; i < Math.max(left.tags.length, right.tags.length); i++) {
    const order = compareTags(left.tags[i], right.tags[i]);
    if (order) return order;
  }
  return 0;
}

/** Numbers before words, and fewer tags before more. */
function compareTags(a: string | undefined, b: string | undefined): number {
  if (a === undefined || b === undefined) return Number(a !== undefined) - Number(b !== undefined);
  const [x, y] = [a, b].map(tag => (/^\d+$/.test(tag) ? Number(tag) : NaN));
  if (!Number.isNaN(x) && !Number.isNaN(y)) return x - y;
  if (Number.isNaN(x) !== Number.isNaN(y)) return Number.isNaN(x) ? 1 : -1;
  return a === b ? 0 : a < b ? -1 : 1;
}
