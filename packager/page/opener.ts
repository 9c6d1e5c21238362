/** What the program that opened the page says of itself in the address: its language and theme. */
export const ofOpener = (name: 'locale' | 'theme'): string | null => new URLSearchParams(location.search).get(name);
