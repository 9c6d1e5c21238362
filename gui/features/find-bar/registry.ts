/** A match in a source file of the text language. */
export interface CodeHit {
  filepath: string;
  line: number;
  column: number;
  preview: string;
}

/** While an editor of source files is shown, the find bar searches those. */
export interface CodeSearchProvider {
  /** Marks the matches in the open file; an empty text removes the marks. */
  search(text: string, isCaseSensitive: boolean): void;
  searchAll(text: string, isCaseSensitive: boolean): Promise<CodeHit[]>;
  /** So many matches on in the open file, or back. */
  step(delta: number): void;
  open(hit: CodeHit): void;
}

/** `expand` shows the whole bar, where there was no room for it, and begins a search. */
export interface FindBarControls {
  expand(): void;
  collapse(): void;
}

function slot<T>(): [get: () => T | null, set: (value: T | null) => void] {
  let held: T | null = null;
  return [
    () => held,
    value => {
      held = value;
    }
  ];
}

export const [getCodeSearchProvider, setCodeSearchProvider] = slot<CodeSearchProvider>();
export const [getFindBarControls, setFindBarControls] = slot<FindBarControls>();
