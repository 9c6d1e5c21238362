/** What a thrown value says; not all that is thrown is an `Error`. */
export const errorText = (error: unknown): string => (error instanceof Error ? error.message : String(error));
