export const A_IS_NEWER = 1;
export const B_IS_NEWER = 2;

/** Which of two versions is the newer one; 0 when neither is. */
export function compareVersions(a: string, b: string): 0 | typeof A_IS_NEWER | typeof B_IS_NEWER {
  const [left, right] = [a, b].map(version => {
    const [numbers, tag] = version.split('-');
    return {numbers: numbers.split('.').map(Number), tag};
  });
  for (let i = 0; i < 3; i++) {
    if (left.numbers[i] > right.numbers[i]) return A_IS_NEWER;
    if (left.numbers[i] < right.numbers[i]) return B_IS_NEWER;
  }
  if (left.tag === right.tag) return 0;
  // A version before a release is older than the release.
  if (left.tag === undefined || right.tag === undefined) return left.tag === undefined ? A_IS_NEWER : B_IS_NEWER;
  return left.tag > right.tag ? A_IS_NEWER : B_IS_NEWER;
}
