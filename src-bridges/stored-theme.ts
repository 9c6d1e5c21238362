/**
 * Works out light or dark from what the page keeps in localStorage: a bare word, or JSON whose own
 * gui goes before that of an inline or kept custom theme. Unreadable data counts as nothing
 * stored.
 */
interface Themed {
  gui?: unknown;
}

/** Whether the editor's stored look is light or dark. Nothing when it follows the system. */
export function readStoredTheme(): 'light' | 'dark' | undefined {
  try {
    const stored = localStorage.getItem('zp:theme');
    if (!stored) return undefined;
    // These bare words are not JSON; parsing them would throw and give undefined.
    if (stored === 'light' || stored === 'dark') return stored;
    const {gui, inlineCustomTheme, customThemeUuid} = JSON.parse(stored);
    const custom: Themed | undefined = inlineCustomTheme ?? keptThemes().find(({uuid}) => uuid === customThemeUuid);
    const chosen = gui ?? custom?.gui;
    if (chosen === 'light') return 'light';
    return chosen === 'dark' || chosen === 'midnight' ? 'dark' : undefined;
  } catch {
    return undefined;
  }
}

const keptThemes = (): Array<Themed & {uuid: string}> => JSON.parse(localStorage.getItem('zp:custom-themes') ?? '[]');
