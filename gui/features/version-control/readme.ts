import {getFs, REPO_DIR, repoExists} from './history/repository';

const FILE = 'README.md';

/** Empty when there is none. */
export async function readReadme(): Promise<string> {
  return getFs()
    .promises.readFile(`${REPO_DIR}/${FILE}`, 'utf8')
    .catch(() => '');
}

/** An empty one is deleted. It belongs to no project, so nothing has to be applied. */
export async function writeReadme(text?: string | null): Promise<void> {
  if (!(await repoExists())) throw new Error('Initialize a repository first');
  await getFs().promises.apply(REPO_DIR, new Map([[FILE, text || null]]));
}
