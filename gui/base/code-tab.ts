let showText: (() => void) | null = null;
let showScripts: (() => Promise<boolean>) | null = null;

/** The editor's layout answers, as long as it is there. */
export function setShowCodeTabHandler(show: (() => void) | null): void {
  showText = show;
}
export function setShowBlocksHandler(show: (() => Promise<boolean>) | null): void {
  showScripts = show;
}

/** The project as text, in the Code tab. */
export const showCodeTab = (): void => showText?.();

/** The Code tab with its blocks. Answers false when the user would rather mend his text first. */
export const showBlocks = async (): Promise<boolean> => (await showScripts?.()) ?? false;

let isText = false;
export const setTextShown = (isShown: boolean): void => {
  isText = isShown;
};
/** The Code tab has text in place of blocks. */
export const isTextShown = (): boolean => isText;

let present: readonly number[] = [];

/** The tabs beside the stage, by their index. */
export const setTabs = (indexes: readonly number[]): void => {
  present = indexes;
};
export const hasTab = (index: number): boolean => present.includes(index);
