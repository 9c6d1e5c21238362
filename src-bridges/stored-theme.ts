/** The look that the editor has stored: a plain word, or a theme record. Nothing when it follows the system. */
export function readStoredTheme(): 'light' | 'dark' | undefined {
  try {
    const stored = localStorage.getItem('zp:theme');
    const theme = stored === 'light' || stored === 'dark' ? stored : stored && JSON.parse(stored).gui;
    return theme === 'light' || theme === 'dark' ? theme : undefined;
  } catch {
    return undefined;
  }
}
