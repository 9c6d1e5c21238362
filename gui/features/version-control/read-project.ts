import {buildProject, type BuiltProject} from '../../../text-language';
import type {PackProblem} from '../../../text-language/pack/problems';
import {getFs, REPO_DIR} from './history/repository';
import {findShownPath} from './readable-names';
import type {SourceProblem} from './tree-interface';

interface ReadProject {
  built: BuiltProject;
  /** What of the text is not in the project. */
  problems: SourceProblem[];
}
interface Source extends Pick<Parameters<typeof buildProject>[0], 'fs' | 'dir'> {
  /** Of a tree that is not the working tree. */
  commit?: string;
}

/** The project that the text of a tree describes. */
export async function readProject({commit, ...tree}: Source = {fs: getFs(), dir: REPO_DIR}): Promise<ReadProject> {
  const found: PackProblem[] = [];
  const built = await buildProject({...tree, onProblems: problems => void found.push(...problems)});
  return {built, problems: await nameFiles(found, commit)};
}

export const nameFiles = (problems: readonly PackProblem[], commit?: string): Promise<SourceProblem[]> =>
  Promise.all(problems.map(async problem => ({...problem, shownPath: await findShownPath(problem.path, commit)})));
