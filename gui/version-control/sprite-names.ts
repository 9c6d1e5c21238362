import {MAIN_FILE, spriteNameIn} from '../../text-language/source-tree';
import {getFs, readCommitted, readHead, REPO_DIR} from './history/repository';
import {toText} from './text-merge';

/**
 * The name of the sprite that a file belongs to, where its folder is called otherwise: folders have plain letters only.
 * Without a commit, as the working tree has it, or the last commit where the sprite is gone.
 */
export async function findSpriteName(path: string, commit?: string): Promise<string | null> {
  const [folder] = path.split('/', 1);
  if (folder === path) return null;
  const file = `${folder}/${MAIN_FILE}`;
  const present = commit
    ? null
    : await getFs()
        .promises.readFile(`${REPO_DIR}/${file}`)
        .catch(() => null);
  const oid = commit ?? (await readHead());
  const source = present ?? (oid && (await readCommitted(oid, file)));
  const name = source && spriteNameIn(toText(source));
  return name && name !== folder ? name : null;
}
