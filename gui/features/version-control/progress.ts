/** How far a long operation has come. The counts are missing where there is nothing to count. */
export interface GitProgress {
  phase: string;
  /** In the editor's language. */
  message: string;
  completed?: number;
  total?: number;
}
export type OnProgress = (progress: GitProgress) => void;
