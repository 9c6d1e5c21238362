/** The project text in an input that is not bytes: text already, or a project object of another part of the page. */
export function unpackText(input: unknown): string {
  return typeof input === 'string' ? input : JSON.stringify(input);
}
