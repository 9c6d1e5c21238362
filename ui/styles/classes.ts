/** Class names in one text; what is false or empty is left out. */
export const classes = (...names: unknown[]): string =>
  names.filter(name => typeof name === 'string' && name).join(' ');
