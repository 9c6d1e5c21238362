import type {VM} from '../../../vm/virtual-machine';
import {isOpen, openProject, type OpenProject} from '../../base/open-project';
import {initRepo} from './history/commits';
import {openProjectArchive, type ProjectInput} from '../../opening-and-saving/history-in-file';
import {hasEmbeddedRepo, hasHistoryOf, importHistory, importRepoFromSb3} from './project-files/embed-repo';
import {gitRegistry, type RegistryEntry} from './remotes/registry';
import {findOwnRepository, getFs, leaveRepository, repoExists} from './history/repository';
import {isOwner} from './files/whose-history';
import type {Author} from './tree-interface';
import {noteSpritesOfText} from './project-and-tree';
import {leaveOthers} from './unapplied';

export const IMPORT_POLICIES = Object.freeze({
  /** A file without a repository leaves the present one. */
  PRESERVE: 'preserve',
  /** The repository always follows the file. */
  SWITCH_WORKSPACE: 'switch-workspace'
} as const);
type ImportPolicy = (typeof IMPORT_POLICIES)[keyof typeof IMPORT_POLICIES];

export interface ImportResult {
  imported: boolean;
  policy: ImportPolicy;
  /** With "preserve". "failed": the file's history is damaged. "incomplete": some files of earlier versions are. */
  reason?: 'absent' | 'imported' | 'incomplete' | 'failed';
  projectId?: string | null;
}

interface ImportOptions {
  input: ProjectInput;
  /** Whose file it is. */
  project?: OpenProject;
  projectId?: string | null;
  policy?: ImportPolicy;
}

const REASONS = {none: 'failed', whole: 'imported', incomplete: 'incomplete'} as const;

/** What happens to the editor's repository when a project file is opened. */
export async function importRepo({
  input,
  project = openProject(),
  projectId = null,
  policy = 'preserve'
}: ImportOptions): Promise<ImportResult> {
  if (policy === 'switch-workspace') return {imported: await importRepoFromSb3(input), policy};
  // Another one has been opened meanwhile.
  if (!isOpen(project)) return {imported: false, policy, reason: 'absent', projectId};
  await findOwnRepository();
  await leaveOthers();
  await noteSpritesOfText(project);
  const archive = await openProjectArchive(input);
  if (!(await hasEmbeddedRepo(archive))) return {imported: false, policy, reason: 'absent', projectId};
  if (await repoExists()) {
    if (!(await isOwner(getFs().promises))) await leaveRepository();
    // Commits since the file was saved.
    else if (await hasHistoryOf(archive)) return {imported: true, policy, reason: 'imported', projectId};
  }
  const reason = REASONS[await importHistory(archive, project)];
  return {imported: reason !== 'failed', policy, reason, projectId};
}

export interface BindOptions {
  vm: VM;
  projectId?: string | null;
  defaultBranch?: string;
  author?: Author | null;
}

/** Notes what belongs to a project, and makes the repository if there is none. */
export async function bindProject({
  vm,
  projectId,
  defaultBranch = 'main',
  author
}: BindOptions): Promise<{existed: boolean; entry: RegistryEntry | null}> {
  const existed = await repoExists();
  if (!existed) await initRepo({defaultBranch, vm});
  return {existed, entry: projectId ? gitRegistry.upsertEntry(projectId, {defaultBranch, author}) : null};
}
