/**
 * Functions that the page may replace on the published library object. The code of this folder calls them here;
 * library.ts puts the published object in place of these first versions.
 */
export let published: Record<string, any> = {};
export function publish(library: object): void {
  published = library;
}
