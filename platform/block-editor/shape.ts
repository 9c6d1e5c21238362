/** How blocks are drawn, apart from their colours. Sizes are shares of the usual ones. */
export interface BlockShape {
  padding: number;
  corners: number;
  notch: number;
  text: number;
  hasBoldText: boolean;
  /** Families as a style sheet names them, if the page draws all texts in others than the usual ones. */
  font: string;
  /** Input blocks of these types are rectangles. */
  squares: ReadonlySet<string>;
  /** Hat blocks have a cat's ears and face. */
  hasCats: boolean;
}

const USUAL_FONT = '"Helvetica Neue", Helvetica, Arial, sans-serif';

/** The shape in use in every workspace; `changeShape` changes it. */
export const shape: BlockShape = {
  padding: 1,
  corners: 1,
  notch: 1,
  text: 1,
  hasBoldText: false,
  font: '',
  squares: new Set(),
  hasCats: false
};

/** Of the texts on blocks. Sizes are in points. */
export const blockFont = (): {size: number; weight: string; family: string} => ({
  size: 12 * shape.text,
  weight: shape.hasBoldText ? '700' : '500',
  family: shape.font || USUAL_FONT
});
