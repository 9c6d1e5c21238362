export interface FileWriter {
  /** The writer keeps the bytes' memory. */
  write(data: Uint8Array): Promise<unknown>;
  /** Resolves when the file is whole. Until then the old one stays. */
  close(): Promise<unknown>;
  abort(): Promise<unknown>;
}
/** A file that can be written again: the desktop application's, which have an id, or the browser's own. */
export interface ProjectFile {
  readonly id?: string;
  readonly name: string;
  createWritable(): Promise<FileWriter>;
}
/** Rejects with an "AbortError" when the user cancels. */
export type SavePicker = (options?: {suggestedName?: string; [further: string]: unknown}) => Promise<ProjectFile>;
