/** A file that both sides have changed in ways that do not go together. */
export interface Conflict {
  path: string;
  /** Blobs; null where a side has deleted the file. */
  ours: string | null;
  theirs: string | null;
  /** Both versions between markers. Media, and files that one side has deleted, are settled as a whole and have none. */
  text?: string;
}

export interface MergedTrees {
  /** What has to be done to our side: blob or text by path, null for what goes. */
  changes: Map<string, string | {text: string} | null>;
  conflicts: Conflict[];
}
