/**
 * Builds a tree of the folders that hold the given files, then turns its topmost marked folders
 * into one command.
 */
interface Folder {
  isLeaf: boolean;
  children: Map<string, Folder>;
}

const createFolder = (): Folder => ({isLeaf: false, children: new Map()});

/** Lets the application into the folders of these files, and into no folder twice. */
export function getGrantCommand(paths: string[], appId: string): string {
  const root = createFolder();
  for (const path of paths) {
    let folder = root;
    // Drops the empty part before the first slash and the file name: /a/b/c.sb3 gives a and b.
    for (const name of path.split('/').slice(1, -1)) {
      const child = folder.children.get(name) ?? createFolder();
      folder.children.set(name, child);
      folder = child;
    }
    folder.isLeaf = true;
  }
  const grants = listLeaves(root, '/')
    .map(path => (path === '/' ? 'host' : path.replaceAll('\\', '\\\\')))
    .map(path => `--filesystem=${quote(path)}`);
  return `flatpak override ${quote(appId)} --user ${grants.join(' ')}`;
}

function listLeaves({isLeaf, children}: Folder, path: string): string[] {
  // Stops at a marked folder, so /a/ also covers a marked /a/b/.
  return isLeaf ? [path] : [...children].flatMap(([name, child]) => listLeaves(child, `${path}${name}/`));
}

/** For a shell. */
const quote = (text: string): string => `'${text.replaceAll("'", "'\"'\"'")}'`;
