/** A theme can come with a project, so the texts in it are only ever text. */
export function cssString(text: string): string {
  return `"${text.replace(/["\\<\n\r\f\0]/g, c => `\\${c.codePointAt(0)!.toString(16)} `)}"`;
}
