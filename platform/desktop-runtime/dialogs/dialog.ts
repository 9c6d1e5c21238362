import type {RuntimeOptions, SchemeService, ShellWindow, Size, WindowOptions} from '../api';
import type {BridgeLink} from '../bridge-link';
import type {Page} from '../page';
import html from './dialog.html?raw';

/** What dialogs need of the runtime. */
export interface DialogHost {
  options: RuntimeOptions;
  openWindow(options: WindowOptions, isDialog: true): ShellWindow & {page: Page};
}

const escape = (text: string): string => text.replaceAll('&', '&amp;').replaceAll('<', '&lt;');

export const dialogPages: SchemeService = {
  name: 'ovelt-dialog',
  answer: async ({searchParams}) => ({
    status: 200,
    headers: {'content-type': 'text/html', 'content-security-policy': "default-src 'none'; style-src 'unsafe-inline'"},
    body: Buffer.from(html.replace('<title>', () => `<title>${escape(searchParams.get('title') ?? '')}`))
  })
};

export interface Dialog<Data> {
  over?: ShellWindow;
  title: string;
  content: Size;
  smallest?: Size;
  /** Builds the page. It travels as text, so it uses nothing from outside itself. */
  show(shell: BridgeLink, data: Data): void;
  data: Data;
  answers?: Record<string, (...values: any[]) => unknown>;
  until?: Promise<void>;
}

/** A small window that asks something: what its page calls "done" with, or undefined when it was closed. */
export function showDialog<Result, Data>(host: DialogHost, dialog: Dialog<Data>): Promise<Result | undefined> {
  const theme = host.options.theme?.();
  const {over} = dialog;
  const background = host.options.firstWindow?.color ?? (theme === 'dark' ? '#1e1e1e' : '#ffffff');
  const window = host.openWindow(
    {
      content: dialog.content,
      smallest: dialog.smallest,
      resizable: dialog.smallest !== undefined,
      title: dialog.title,
      background,
      visible: true,
      throttled: true,
      rules: {},
      modal: true,
      ...(over && !over.isClosed() && {parent: over}),
      // A key that is held down from the window before must not answer, nor one that is meant for an input method.
      bridge: `addEventListener('keydown', event => {
      if (event.repeat && event.key === 'Enter') event.preventDefault();
      if (event.isComposing) event.stopImmediatePropagation();
    }, true);
    for (const type of ['pointerdown', 'keydown'])
      addEventListener(type, () => void shell.call('pressed', type === 'pointerdown'), true);
    addEventListener('DOMContentLoaded', () => {
      document.documentElement.lang = ${JSON.stringify(host.options.locale?.() ?? 'en')};
      document.documentElement.style.colorScheme = ${JSON.stringify(theme ?? '')};
      document.documentElement.style.setProperty('--before', '${background}');
      document.documentElement.className = 'filled';
      (${dialog.show})(shell, ${JSON.stringify(dialog.data)});
    });`
    },
    true
  );
  return new Promise((resolve, reject) => {
    let result: Result | undefined;
    let isByClick = false;
    for (const [name, answer] of Object.entries(dialog.answers ?? {})) window.page.answer(name, answer);
    window.page.answer('fit', (height: number) => window.setContent({width: dialog.content.width, height}));
    window.page.answer('pressed', (isClick: boolean) => {
      isByClick = isClick;
    });
    window.page.answer('done', (value: Result) => {
      result = value;
      // The second click of a double click must not reach what lies below the dialog.
      if (isByClick) void over?.page.run(`dispatchEvent(new Event('dialog-answered-by-click'))`).catch(() => {});
      void window.destroy();
    });
    window.page.on('gone', () => void window.destroy());
    window.on('closed', () => resolve(result));
    void dialog.until?.then(() => window.destroy());
    window.page.load(`ovelt-dialog://./?${new URLSearchParams({title: dialog.title})}`).catch(reject);
  });
}
