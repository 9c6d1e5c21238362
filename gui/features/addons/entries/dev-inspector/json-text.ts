/** The line in which a text of JSON cannot be read on; null for one that is whole. */
export function badLine(text: string): number | null {
  try {
    JSON.parse(text);
    return null;
  } catch (error) {
    const place = /position (\d+)/.exec(String(error))?.[1];
    // A text that ends too early names no place.
    return text.slice(0, place === undefined ? text.length : Number(place)).split('\n').length;
  }
}
