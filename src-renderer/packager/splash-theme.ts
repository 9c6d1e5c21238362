// The page must not flash white while the application loads.
let theme = 'system';
try {
  theme = localStorage.getItem('P4.theme') || theme;
} catch {
  // As if nothing were stored.
}
if (theme === 'system') theme = matchMedia('(prefers-color-scheme: dark)').matches ? 'dark' : 'light';
document.body.setAttribute('p4-splash-theme', theme);
export {};
