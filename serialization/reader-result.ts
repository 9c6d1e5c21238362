import type {DrawableTarget} from '../project/drawable-target';

/** The extensions that a project's blocks belong to, and where it says that they can be loaded from. */
export interface ProjectExtensions {
  extensionIDs: Set<string>;
  extensionURLs: Map<string, string>;
}

/** What every reader makes of a file. The targets are not part of the running project yet. */
export interface ReaderResult {
  targets: DrawableTarget[];
  extensions: ProjectExtensions;
}
