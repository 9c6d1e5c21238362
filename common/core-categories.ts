/** What the opcodes of the built-in blocks begin with, up to the first "_". All others belong to extensions. */
export const coreCategories: ReadonlySet<string> = new Set([
  'argument',
  'assets',
  'colour',
  'control',
  'data',
  'event',
  'looks',
  'math',
  'motion',
  'operator',
  'procedures',
  'sensing',
  'sound'
]);
