/** Paths of a source tree. "\" counts as "/", and Windows' drives are roots: the tree may stand on any disk. */

export function toForwardSlashes(path: string | null | undefined): string {
  return String(path ?? '').replaceAll('\\', '/');
}

/** The root with the "/" that ends it; empty for relative paths. */
function rootOf(path: string): string {
  const drive = /^[A-Za-z]:(?=\/|$)/.exec(path);
  if (drive) return `${drive[0]}/`;
  return path.startsWith('/') ? '/' : '';
}

export function isAbsolutePath(path: string): boolean {
  return rootOf(toForwardSlashes(path)) !== '';
}

export function normalizeTreePath(path: string): string {
  const text = toForwardSlashes(path);
  const root = rootOf(text);
  const parts: string[] = [];
  for (const part of text.slice(root.length).split('/')) {
    if (part === '' || part === '.') continue;
    if (part !== '..') parts.push(part);
    else if (parts.length && parts.at(-1) !== '..') parts.pop();
    else if (!root) parts.push(part);
  }
  return root + parts.join('/') || '.';
}

export function joinPath(...parts: string[]): string {
  return normalizeTreePath(parts.filter(Boolean).join('/'));
}

export function dirnamePath(path: string): string {
  const normal = normalizeTreePath(path);
  const root = rootOf(normal);
  const end = normal.lastIndexOf('/');
  if (end < 0) return '.';
  return end < root.length ? root : normal.slice(0, end);
}

export function basenamePath(path: string): string {
  const text = toForwardSlashes(path).replace(/\/+$/, '');
  return text.slice(text.lastIndexOf('/') + 1);
}

/** What stands behind the last dot of a file's name, in small letters. */
export function endingOf(path: string): string | undefined {
  return /[^/]\.([^./]+)$/.exec(path)?.[1].toLowerCase();
}

export function resolvePath(base: string, path: string): string {
  return isAbsolutePath(path) ? normalizeTreePath(path) : joinPath(base, path);
}

/** How to get from a folder to a path. Empty when both are the same. */
export function relativePath(from: string, to: string): string {
  const [start, end] = [from, to].map(path =>
    normalizeTreePath(path)
      .split('/')
      .filter(part => part && part !== '.')
  );
  let shared = 0;
  while (shared < start.length && start[shared] === end[shared]) shared++;
  return [...start.slice(shared).fill('..'), ...end.slice(shared)].join('/');
}
