import type {PackProblem} from '../../../text-language/pack/problems';
import type {VM} from '../../../vm/virtual-machine';
import type {TypedText} from './files/waiting-text';

/**
 * The project as text, in the folder that git looks at: what the source editor and the terminal work on.
 *
 * Text that is written here need not be applied at once. When the project itself changes meanwhile, only the lines that
 * it has changed follow; those that were changed on both sides get conflict markers.
 */
export interface WorkingTree {
  /** All files, sorted. Paths are relative, with "/". None without a repository. */
  listWorktreeFiles(): Promise<string[]>;
  readWorktreeFile(path: string): Promise<Uint8Array>;
  /** Makes the folders that it needs. Rejects paths out of the tree or into ".git" with "Invalid workspace path". */
  writeWorktreeFile(path: string, content: string | Uint8Array): Promise<void>;
  /** A folder goes with all that is in it. */
  deleteWorktreeFile(path: string): Promise<void>;
  /** All of them, or none: null deletes a file. */
  changeWorktreeFiles(files: ReadonlyMap<string, Uint8Array | string | null>): Promise<void>;
  /** Notes text that is not written yet: it comes into the tree when the window has been killed. */
  keepTypedText(files: TypedText): Promise<void>;
  /** The text that the last commit has; null when it has no such file. */
  readHeadFile(path: string): Promise<string | null>;
  /**
   * Brings what the project has changed into the tree, and makes the repository if there is none. While a merge is
   * pending the tree stays as it is. Answers what `listWorktreeFiles` does.
   */
  preparePlinkenWorkspace(vm: VM): Promise<string[]>;
  /**
   * Prepares the tree, and loads the project that it describes. Rejects with `SourceProblems` when the text is not in
   * order; the running project then stays.
   */
  applyPlinkenWorkspace(vm: VM): Promise<void>;
  /** Rejects with `SourceProblems` when the text is not in order. */
  checkText(): Promise<void>;
}

export interface SourceProblem extends PackProblem {
  /** The path as the source editor's tabs show it: folders cannot tell the names of all sprites. */
  shownPath: string;
}

/** The problem with its place. */
export const problemText = ({shownPath, line, column, message}: SourceProblem): string =>
  `${[shownPath, line, column].filter(part => part !== undefined).join(':')}: ${message}`;

/** What in the text cannot become part of a project. Its message names the first problem. */
export class SourceProblems extends Error {
  constructor(readonly problems: readonly SourceProblem[]) {
    const others = problems.length > 1 ? ` (+${problems.length - 1})` : '';
    super(problemText(problems[0]) + others);
    this.name = 'SourceProblems';
  }
}

/** A merge that waits for the user to settle its conflicts. It outlives the page. */
export interface PendingMerge {
  /** Names of the branch that is merged into, and of the one that is merged. */
  ours: string;
  theirs: string;
  /** Their commits before the merge. */
  oursOid: string;
  theirsOid: string;
  message: string;
  /** Text files that have conflict markers in the working tree, or had them. */
  conflicts: string[];
  /** Files that are settled as a whole: media, and those that one side has deleted. Ours until chosen otherwise. */
  binary: string[];
}

export interface Merges {
  getPendingMerge(): Promise<PendingMerge | null>;
  /** Answers the merge's commit. Rejects with "Still has conflict markers: …" while some are left. */
  completeEditorMerge(options?: {author?: Author}): Promise<string>;
  /** Everything is as before the merge, but for the project: apply the tree afterwards if it had been changed. */
  abortEditorMerge(): Promise<void>;
}

/** Either may be empty. */
export interface Author {
  name: string;
  email: string;
}
