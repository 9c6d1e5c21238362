let handler: (() => void) | null = null;

/** The editor's layout answers, as long as it is there. */
export function setShowCodeTabHandler(show: (() => void) | null): void {
  handler = show;
}

export const showCodeTab = (): void => handler?.();
