/** What the user has typed in the source editor, while that is there. */
export interface OpenText {
  /** Some of it is not part of the project yet. */
  isWaiting(): boolean;
  /** Makes it part of the project, unless it has errors. Never rejects. */
  apply(): Promise<void>;
  /** Another project comes, and nobody has asked the user: in the working tree, the text waits for his answer. */
  keep(): void;
  /** Somebody else has changed the working tree: it becomes the project, and open files follow it. Never rejects. */
  refreshAndApply(): Promise<void>;
  /** Into the working tree, whose lock the caller has. */
  write(): Promise<void>;
  /** The files of these folders are in others now. */
  move(folders: ReadonlyMap<string, string>): void;
}

let current: OpenText | null = null;

export const setOpenText = (text: OpenText | null): void => {
  current = text;
};
export const openText = (): OpenText | null => current;
