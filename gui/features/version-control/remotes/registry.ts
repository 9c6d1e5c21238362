/*
 * Keeps the git settings of projects in one JSON setting, by project id. Changes copy the entries,
 * alter the copy and write it back whole. Both single changes and imported files pass through the
 * same entry maker, which turns untyped input into texts and takes logins out of addresses.
 * Exported files carry the same fields without the two times, and importing them sets those anew.
 */
import {isRecord, ownValue, setOwn} from '../../../../common/empty-record';
import {jsonSetting} from '../../../../ui/preferences/setting';
import {stripCredentials} from './remote-address';
import type {Remote} from './remotes';
import type {Author} from '../tree-interface';

/** What belongs to a project beside its repository. */
export interface RegistryEntry {
  projectId: string;
  defaultBranch: string;
  remotes: readonly Remote[];
  author: Author | null;
  createdAt: string;
  updatedAt: string;
}
interface Registry {
  version: number;
  entries: Record<string, RegistryEntry>;
}
/** What others say of a project; anything may stand in a file. */
export interface EntryPatch {
  defaultBranch?: unknown;
  remotes?: unknown;
  author?: unknown;
}
/** The file that carries these settings to other projects and computers. */
export interface ConfigFile {
  kind: 'ovelt-git-config';
  version: number;
  exportedAt: string;
  projects: Array<Pick<RegistryEntry, 'projectId' | 'defaultBranch' | 'remotes' | 'author'>>;
}

const registry = jsonSetting<Registry>('vn:git-registry', {version: 1, entries: {}}, stored =>
  isRecord(stored.entries)
    ? {version: stored.version || 1, entries: stored.entries as Registry['entries']}
    : {version: 1, entries: {}}
);

const entryOf = (id: string): RegistryEntry | null => ownValue(registry.get().entries, id) ?? null;

const write = (entries: Registry['entries']): void => void registry.set({version: 1, entries});

const toText = (value: unknown): string => (typeof value === 'string' ? value : '');

/**
 * Anything but an array gives no remotes, and items without a text name are dropped. One without a
 * text address stays, with an empty one.
 */
function toRemotes(value: unknown): Remote[] {
  if (!Array.isArray(value)) return [];
  return value
    .filter(item => isRecord(item) && toText(item.name))
    .map(({name, url}) => ({name, url: stripCredentials(toText(url))}));
}

/**
 * What the patch leaves out comes from the former entry. An empty default branch counts as left
 * out, and so does a null author, so neither can clear the former value; an empty list of remotes
 * does.
 */
function makeEntry(projectId: string, patch: EntryPatch, former: RegistryEntry | null): RegistryEntry {
  const now = new Date().toISOString();
  const author = patch.author ?? former?.author;
  return {
    projectId,
    defaultBranch: toText(patch.defaultBranch) || former?.defaultBranch || 'main',
    remotes: patch.remotes === undefined ? (former?.remotes ?? []) : toRemotes(patch.remotes),
    author: isRecord(author) ? {name: toText(author.name), email: toText(author.email)} : null,
    createdAt: former?.createdAt ?? now,
    updatedAt: now
  };
}

/** Which branch, remotes and author belong to which project, by its id. Other windows write here, too. */
export const gitRegistry = {
  readRegistry: registry.get,
  getEntry: entryOf,
  listEntries: (): RegistryEntry[] => Object.values(registry.get().entries),
  stripCredentials,

  upsertEntry(id: string, patch: EntryPatch = {}): RegistryEntry | null {
    if (!id) return null;
    const entry = makeEntry(id, patch, entryOf(id));
    // A copy, so that the entries held by the setting do not change before they are written.
    const entries = {...registry.get().entries};
    setOwn(entries, id, entry);
    write(entries);
    return entry;
  },

  removeEntry(id: string): boolean {
    if (!entryOf(id)) return false;
    write(Object.fromEntries(Object.entries(registry.get().entries).filter(([name]) => name !== id)));
    return true;
  },

  findByUrl(url: string): RegistryEntry[] {
    // Stored addresses have no login, so the wanted one loses its own before the two are compared
    // as exact text.
    const wanted = url && stripCredentials(url);
    return wanted ? gitRegistry.listEntries().filter(({remotes}) => remotes.some(remote => remote.url === wanted)) : [];
  },

  /** Of one project, or of all. */
  exportConfig({projectId}: {projectId?: string} = {}): ConfigFile {
    // An unknown id gives a file with an empty list of projects, not an error.
    const entries = projectId === undefined ? gitRegistry.listEntries() : [entryOf(projectId)];
    return {
      kind: 'ovelt-git-config',
      version: 1,
      exportedAt: new Date().toISOString(),
      projects: entries.flatMap(entry => {
        if (!entry) return [];
        const {projectId: id, defaultBranch, remotes, author} = entry;
        return [{projectId: id, defaultBranch, remotes, author}];
      })
    };
  },

  /** With an id, all that the file says becomes that project's. */
  importConfig(
    file: unknown,
    {overwriteProjectId}: {overwriteProjectId?: string} = {}
  ): {imported: number; projectIds: string[]} {
    if (!isRecord(file) || !Array.isArray(file.projects)) throw new Error('Invalid git configuration file');
    const entries = {...registry.get().entries};
    const projectIds: string[] = [];
    for (const project of file.projects) {
      const id = isRecord(project) && (overwriteProjectId || toText(project.projectId));
      if (!id) continue;
      // The former entry comes from the copy, not from the setting: with an overwriting id, two
      // projects in the file both go to that id, the second building on the first, and the count
      // is 2.
      setOwn(entries, id, makeEntry(id, project, ownValue(entries, id) ?? null));
      projectIds.push(id);
    }
    // One write after the loop, so an error in between leaves the registry as it was.
    write(entries);
    return {imported: projectIds.length, projectIds};
  }
};
