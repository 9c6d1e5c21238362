let handler: (() => void) | null = null;

/** The editor's layout answers, as long as it is there. */
export function setShowCodeTabHandler(show: (() => void) | null): void {
  handler = show;
}

export const showCodeTab = (): void => handler?.();

let present: readonly number[] = [];

/** The tabs beside the stage, by their index. */
export const setTabs = (indexes: readonly number[]): void => {
  present = indexes;
};
export const hasTab = (index: number): boolean => present.includes(index);
