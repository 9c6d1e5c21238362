import type {AccountTokens} from '../common/desktop-bridge';
import type {PageLink, ShellWindow} from '../platform/desktop-runtime';
import {keepSecret, readSecret} from './secrets';

const NAME = 'vn:account';
const none: AccountTokens = {account: '', session: ''};

/** The same for all pages, and there until the application ends. Undefined until a page needs it. */
let tokens: Promise<AccountTokens> | undefined;
/** Whether the key store has taken them. */
let isKept = true;
const pages = new Set<PageLink>();
let writing: Promise<unknown> = Promise.resolve();

/** Who is signed in, for a page of ours that can show it. */
export function serveAccount(window: ShellWindow): void {
  const {page} = window;
  window.on('closed', () => pages.delete(page));
  page.answer('readAccount', async (isSignedIn: boolean) => {
    pages.add(page);
    if (isSignedIn) tokens ??= readSecret(NAME).then(parse);
    return {tokens: (await tokens) ?? none, isKept};
  });
  page.answer('keepAccount', (changed: AccountTokens) => {
    tokens = Promise.resolve(changed);
    const tellOthers = async (): Promise<void> => {
      const known = await tokens;
      for (const other of pages) if (other !== page) other.tell('accountChanged', known, isKept);
    };
    void tellOthers();
    const write = async (): Promise<boolean> => {
      const wasKept = isKept;
      isKept = await keepSecret(NAME, changed.account && JSON.stringify(changed));
      if (isKept !== wasKept) void tellOthers();
      return isKept;
    };
    // In their order, whichever the key store finishes first.
    const written = writing.then(write);
    writing = written;
    return written;
  });
}

function parse(stored: string | null): AccountTokens {
  try {
    return stored ? {...none, ...JSON.parse(stored)} : none;
  } catch {
    return none;
  }
}
