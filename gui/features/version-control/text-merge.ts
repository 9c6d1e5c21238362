import {diff3Merge} from 'node-diff3';

/** What the sides of a conflict are called in its markers. */
export interface Labels {
  ours: string;
  theirs: string;
}

/**
 * Joins what both sides have changed since `base`. Lines that both have changed stand between markers, unless `join` knows
 * what comes of them.
 */
export function mergeText(
  ours: string,
  base: string,
  theirs: string,
  labels: Labels,
  join?: (ours: string[], base: string[], theirs: string[]) => string[] | null
): {text: string; hasConflict: boolean} {
  let hasConflict = false;
  const split = (text: string): string[] => text.split('\n');
  const lines = diff3Merge(split(ours), split(base), split(theirs)).flatMap(({ok, conflict}) => {
    if (ok) return ok;
    const {a, o, b} = conflict!;
    const joined = join?.(a, o, b);
    if (joined) return joined;
    hasConflict = true;
    return [`<<<<<<< ${labels.ours}`, ...a, '=======', ...b, `>>>>>>> ${labels.theirs}`];
  });
  return {text: lines.join('\n'), hasConflict};
}

/** Of other files, pictures and sounds above all, there is only the one version or the other. */
export const isTextFile = (path: string): boolean => /\.(plinken|json|svg|txt|md)$/i.test(path);
/** Files of the working tree that the project neither writes nor reads. */
export const isOutsideProject = (path: string): boolean =>
  /\.ignore\.plinken$/i.test(path) || !/\.plinken$|(^|\/)(assets|extensions|\.project)\//i.test(path);
export const toText = (content: Uint8Array): string => new TextDecoder().decode(content);
export const toBytes = (content: Uint8Array | string): Uint8Array =>
  typeof content === 'string' ? new TextEncoder().encode(content) : content;

export function isEqual(a: Uint8Array | string, b: Uint8Array | string): boolean {
  const [left, right] = [toBytes(a), toBytes(b)];
  return left.length === right.length && left.every((byte, i) => byte === right[i]);
}

/** Longer rows of these are the author's own. In Markdown one of "=" underlines a heading, whatever its length. */
export const hasConflictMarkers = (text: string, path: string): boolean =>
  (/\.md$/i.test(path) ? /^(<{7}|>{7})(?![<>])/m : /^(<{7}|={7}|>{7})(?![<=>])/m).test(text);
