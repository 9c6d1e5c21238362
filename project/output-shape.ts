/** Edge shapes of blocks in the block editor's definitions. */
export const outputShape = {
  /** Boolean reporters. */
  OUTPUT_SHAPE_HEXAGONAL: 1,
  /** Reporters, and menus that accept reporters. */
  OUTPUT_SHAPE_ROUND: 2,
  /** Everything else. */
  OUTPUT_SHAPE_SQUARE: 3
} as const;
