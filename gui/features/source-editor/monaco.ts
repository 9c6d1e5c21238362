import type * as Monaco from './monaco/widget';

export type {Monaco};

let loading: Promise<typeof Monaco> | null = null;

/** The code editor widget, which loads with its first use. Everybody on the page shares one. */
export const loadMonaco = (): Promise<typeof Monaco> =>
  (loading ??= load().catch(error => {
    // The next use tries again.
    loading = null;
    throw error;
  }));

async function load(): Promise<typeof Monaco> {
  // It reads its texts only while it loads.
  if (document.documentElement.lang.startsWith('zh')) await import('monaco-editor/nls/lang/zh-cn');
  return import('./monaco/widget');
}

/** Widget and terminal alike. Whoever measures characters has to wait until the font is there. */
export const CODE_FONT = '"JetBrains Mono", ui-monospace, Menlo, Consolas, monospace';
