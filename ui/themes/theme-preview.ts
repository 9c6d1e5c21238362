import {jsonSetting} from '../preferences/setting';
import {applyTheme, detectTheme, persistTheme, storedTheme} from './detect-theme';
import type {Theme} from './theme';
import {isRecord} from './theme-form';

/** The stored texts of the theme from before, and of the one that is being tried. */
interface Preview {
  before: string | null;
  shown: string | null;
}

/** A change of it makes every page look for its theme again. */
const preview = jsonSetting<Preview | null>('ov:theme-preview', null, stored =>
  isRecord(stored) ? (stored as unknown as Preview) : null
);

/** Held by the page that shows the preview, for as long as it lives. */
const LOCK = 'ov:theme-preview';
let own: AbortController | undefined;

/** Shows a theme everywhere until `endPreview`, or until this page ends in whatever way. */
export function startPreview(theme: Theme): void {
  endPreview();
  const {signal} = (own = new AbortController());
  // The lock comes first: without one, other pages take a preview for left behind.
  navigator.locks
    .request(
      LOCK,
      {signal},
      () =>
        new Promise<void>(release => {
          signal.addEventListener('abort', () => release());
          const before = storedTheme.get();
          preview.set({before, shown: null});
          persistTheme(theme);
          preview.set({before, shown: storedTheme.get()});
        })
    )
    .catch(() => {});
}

/** What was chosen meanwhile stays. */
export function endPreview(): void {
  own?.abort();
  own = undefined;
  const tried = preview.get();
  if (!tried) return;
  if (tried.shown === null || storedTheme.get() === tried.shown) {
    if (tried.before === null) storedTheme.reset();
    else storedTheme.set(tried.before);
  }
  preview.reset();
  applyTheme(detectTheme());
}

/** Ends a preview whose page is gone. Returns the way to stop watching. */
export function watchPreviews(onEnd: () => void): () => void {
  const stop = new AbortController();
  const wait = (): void => {
    if (!preview.get()) return;
    navigator.locks
      .request(LOCK, {signal: stop.signal}, async () => {
        // Of a preview that has just ended, the news may come later than the lock.
        await new Promise(resolve => setTimeout(resolve, 500));
        if (!preview.get()) return;
        endPreview();
        onEnd();
      })
      .catch(() => {});
  };
  wait();
  const end = preview.subscribe((_, isOwn) => {
    if (!isOwn) wait();
  });
  return () => {
    stop.abort();
    end();
  };
}
