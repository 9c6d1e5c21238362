const files: Record<string, string> = import.meta.glob('../static/default-assets/fonts/*.ttf', {
  query: '?inline',
  import: 'default',
  eager: true
});

/** A built-in font's file as a data address. All are most of a megabyte, so this module is only ever imported late. */
export const fontFile = (name: string): string | undefined => files[`../static/default-assets/fonts/${name}.ttf`];
