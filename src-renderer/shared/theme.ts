// Runs before anything is drawn.
import {readStoredTheme} from '../../src-bridges/stored-theme';
import './close-by-escape';

function chooseTheme(): string {
  const root = document.documentElement;
  let stored: string | null = null;
  try {
    stored = localStorage.getItem('zp:theme');
  } catch {
    // As if nothing were stored.
  }
  // A stored value outranks the address and the page's own attribute; if it can't be interpreted,
  // the result is dark.
  if (stored) return readStoredTheme() ?? 'dark';
  const told = new URLSearchParams(location.search).get('theme') ?? root.dataset.theme;
  // Only "system" asks the browser; a missing or unknown name ends up dark below.
  if (told === 'system') return matchMedia('(prefers-color-scheme: light)').matches ? 'light' : 'dark';
  return told === 'light' ? 'light' : 'dark';
}

document.documentElement.dataset.theme = chooseTheme();
