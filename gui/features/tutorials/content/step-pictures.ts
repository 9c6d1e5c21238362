/** Taken from the running editor by `node tools/take-tutorial-pictures.mjs`, in a folder for each language. */
const files = import.meta.glob<string>('./pictures/*/*.webp', {eager: true, query: '?url', import: 'default'});

/** The address of a step's picture. A language without pictures of its own shows the English ones. */
export const stepPicture = (key: string | undefined, locale = 'en'): string | undefined =>
  files[`./pictures/${locale}/${key}.webp`] ?? files[`./pictures/en/${key}.webp`];
