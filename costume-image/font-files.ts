/** The files of the built-in fonts as data addresses. Most of a megabyte, so this module is only ever imported late. */
export const fontFiles: Record<string, string> = import.meta.glob('../static/default-assets/fonts/*.ttf', {
  query: '?inline',
  import: 'default',
  eager: true
});
