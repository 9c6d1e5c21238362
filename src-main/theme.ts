export type Theme = 'light' | 'dark';

let theme: Theme | undefined;
let reported = (): void => {};

/** Resolves when the first editor page has begun and has said how it looks. */
export const editorHasBegun = new Promise<void>(resolve => {
  reported = resolve;
});

/** The look of the editor, as its page last reported it. Unknown before the first one has loaded. */
export const getTheme = (): Theme | undefined => theme;

export function setTheme(chosen: unknown): void {
  if (chosen === 'light' || chosen === 'dark') theme = chosen;
  reported();
}

/** The address of a small page, told how to look. */
export const themed = (url: string): string => `${url}?theme=${theme ?? 'system'}`;
