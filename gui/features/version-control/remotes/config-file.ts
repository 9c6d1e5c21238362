import {isRecord} from '../../../../common/empty-record';
import {stripCredentials} from './remote-address';
import type {Remote} from './remotes';
import type {Author} from '../tree-interface';

/** What one repository says to another. */
export interface RepositoryConfig {
  defaultBranch: string;
  remotes: readonly Remote[];
  author: Author | null;
}

interface ConfigSource extends RepositoryConfig {
  title: string;
  projectId: string | null;
}

/** Under the project's title, as text that people can read. */
export function makeConfigFile({title, projectId, defaultBranch, remotes, author}: ConfigSource): {
  name: string;
  text: string;
} {
  const project = {
    projectId,
    defaultBranch,
    remotes: remotes.map(({name, url}) => ({name, url: stripCredentials(url)})),
    author: author && {name: author.name, email: author.email}
  };
  const plain = title.replace(/[\\/:*?"<>|.#\s]+/g, '-').replace(/^-+|-+$/g, '');
  const file = {
    app: 'ovelt',
    kind: 'ovelt-git-config',
    version: 2,
    exportedAt: new Date().toISOString(),
    projects: [project],
    // Again, for those who look for them here.
    defaultBranch,
    author: project.author,
    remotes: project.remotes
  };
  return {name: `${plain || 'project'}-git-config.json`, text: JSON.stringify(file, null, 2)};
}

const toText = (value: unknown): string => (typeof value === 'string' ? value : '');

/** Of this form or of that with several projects, of which the first counts. Null when it is neither. */
export function readConfigFile(text: string): RepositoryConfig | null {
  let file: unknown;
  try {
    file = JSON.parse(text);
  } catch {
    return null;
  }
  if (!isRecord(file)) return null;
  const first = Array.isArray(file.projects) && isRecord(file.projects[0]) ? file.projects[0] : {};
  const remotes = [file.remotes, first.remotes].find(Array.isArray);
  if (!remotes) return null;
  const author = [file.author, first.author].find(isRecord);
  return {
    defaultBranch: toText(file.defaultBranch) || toText(first.defaultBranch),
    remotes: remotes.filter(isRecord).flatMap(remote => {
      const [name, url] = [toText(remote.name), toText(remote.url)];
      return name && url ? [{name, url}] : [];
    }),
    author: author ? {name: toText(author.name), email: toText(author.email)} : null
  };
}
