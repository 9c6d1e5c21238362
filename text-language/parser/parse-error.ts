/** Why a piece of text could not be read, and what may help. */
export class ParseError extends Error {
  override readonly name = 'ParseError';
  constructor(
    message: string,
    readonly hint: string | null = null,
    /** Where it happened, once known. Lines and columns count from 1. */
    readonly place: {line: number; col: number} | null = null
  ) {
    super(message);
  }
}
