import type {FurtherFile} from '../../serialization/sb3/asset-lists';
import {fetchViaParent, isParentBridge} from './parent-fetch';
import type {FileSystem} from '../../text-language/file-system';
import type {VM} from '../../vm/virtual-machine';
import type {OpenProject} from '../base/open-project';
import type {ProjectFile} from '../base/project-file';
import type {ProjectInput} from './history-in-file';

type Bytes = ArrayBuffer | Uint8Array;

export interface EmbeddedHistory {
  files: FurtherFile[];
  /** To be called when the file is whole: what it holds can no longer be lost. */
  wasSaved(): Promise<void>;
}
export interface VersionControl {
  repoExists(): Promise<boolean>;
  /** Whether there is a history here that is not known to be the open project's. */
  hasOthersHistory(): Promise<boolean>;
  /** Replaces the repository that the editor keeps. */
  cloneRepo(options: {url: string}): Promise<{fs: FileSystem; dir: string}>;
  /** What a project file holds of the repository; null when there is none. */
  openHistory(project: OpenProject, mayAsk: boolean): Promise<EmbeddedHistory | null>;
  /** The project was saved into this file, which need not be the one that it came from. */
  noteSavedFile(file: ProjectFile, project: OpenProject, hasHistory: boolean): Promise<void>;
  /** "preserve": a project without a repository leaves the present one as it is. */
  importRepo(options: {
    input: ProjectInput;
    project: OpenProject;
    projectId?: string | null;
    policy: 'preserve';
  }): Promise<{imported: boolean; reason?: 'absent' | 'imported' | 'incomplete' | 'failed'}>;
  refreshRepository(options: {vm: VM}): Promise<unknown>;
  refreshHistory(): Promise<unknown>;
}

export type TextLanguage = Pick<
  typeof import('../../text-language'),
  'writeProjectToPlinkenTree' | 'buildSb3FromPlinkenTree'
>;

/** A project of the community platform. */
export interface PlatformProject {
  id: string;
  title?: string;
  projectJsonUrl?: string;
  assetsCDN?: string;
  assetsBase?: string;
  /** Digests (SHA-256) of the addresses of extensions that the platform trusts for this project. */
  trustedExtensions?: string[];
  /** The user who is logged in made it. */
  isOwner?: boolean;
  [further: string]: unknown;
}
/** What the platform stores of a project since its last upload, in bytes. */
export interface Upload {
  /** All of it. */
  sizeBytes?: number;
  storedJsonBytes?: number;
  assetBytes?: number;
  jsonBytes?: number;
}
export interface Platform {
  getProjectForEditor(id: string): Promise<{project: PlatformProject}>;
  getProject(id: string): Promise<{project: Upload}>;
  getCurrentProject(): PlatformProject | null;
  /** Address of the copy that the platform keeps of an extension's script. */
  extensionSourceUrl(project: PlatformProject, url: string): Promise<string>;
  fetchProjectBytes(url: string): Promise<Bytes>;
}

/** The page around an editor that is embedded in one. */
export interface ParentPage {
  fetchViaParent(url: string): Promise<Bytes>;
}

/**
 * What opening and saving ask of features that have code of their own. Each enters itself here. Until then, what needs
 * it is off.
 */
export const projectServices: {
  versionControl?: () => Promise<VersionControl>;
  /** Whether there may be anything for it to do. Whoever has never used it need not load it. Asks the user nothing. */
  mayHaveRepository?: () => Promise<boolean>;
  textLanguage?: () => Promise<TextLanguage>;
  platform?: () => Promise<Platform>;
  parentPage?: () => Promise<ParentPage>;
} = {
  textLanguage: () => import('../../text-language'),
  ...(isParentBridge() && {parentPage: async () => ({fetchViaParent})})
};
