/** Ids as one text. They may hold any character, commas too. */
export const joinIds = (ids: readonly string[]): string =>
  ids.map(id => id.replaceAll('%', '%25').replaceAll(',', '%2C')).join();

export const splitIds = (text: string): string[] =>
  text
    .split(',')
    .filter(Boolean)
    .map(id => id.replaceAll('%2C', ',').replaceAll('%25', '%'));
