/**
 * What the drawing is made of. Changing to BITMAP or VECTOR converts it; the others say that it already has that
 * format, as after opening a costume and after undo.
 */
export const formats = ['BITMAP', 'BITMAP_SKIP_CONVERT', 'VECTOR', 'VECTOR_SKIP_CONVERT'] as const;
export type CostumeFormat = (typeof formats)[number];

export const isBitmap = (format: CostumeFormat | null): boolean =>
  format === 'BITMAP' || format === 'BITMAP_SKIP_CONVERT';
export const isVector = (format: CostumeFormat | null): boolean =>
  format === 'VECTOR' || format === 'VECTOR_SKIP_CONVERT';
