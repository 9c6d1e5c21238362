import paper from 'paper/dist/paper-core';

declare global {
  interface Window {
    /** The drawing of the paint editor, its items and its active tool, for addons. */
    paintGraphics?: typeof paper;
  }
}

if (typeof window !== 'undefined') window.paintGraphics = paper;

/** What the library keeps to itself. */
interface TextInsides extends paper.PointText {
  _getLayout(): {y: number; pieces: {content: string; font: string; tracking: string; x: number; y: number}[]}[];
  _getBounds(
    matrix: {_transformBounds(box: paper.Rectangle): paper.Rectangle} | null,
    options: {stroke?: boolean}
  ): paper.Rectangle;
  _draw(context: CanvasRenderingContext2D, ...others: unknown[]): void;
}

const insides = paper.PointText.prototype as TextInsides;
const getLineBounds = insides._getBounds;
let ruler: CanvasRenderingContext2D | undefined;

// To the library a text is as high as its lines and as wide as its letters move on, though some paint beyond that: the
// lower end of a "y", for example. The frame of a costume, which goes by the stroke bounds, would cut them off.
insides._getBounds = function (matrix, options) {
  if (!options.stroke) return getLineBounds.call(this, matrix, options);
  ruler ??= document.createElement('canvas').getContext('2d')!;
  let bounds = getLineBounds.call(this, null, options);
  // At sharp corners, such as those of a "W", outlines reach out farther.
  const outline = this.strokeColor ? this.strokeWidth * (this.strokeJoin === 'miter' ? this.miterLimit : 1) : 0;
  for (const line of this._getLayout()) {
    for (const {content, font, tracking, x, y} of line.pieces) {
      Object.assign(ruler, {font, letterSpacing: tracking});
      const size = ruler.measureText(content);
      const left = x - size.actualBoundingBoxLeft;
      const top = line.y + y - size.actualBoundingBoxAscent;
      const letters = new paper.Rectangle(
        left,
        top,
        x + size.actualBoundingBoxRight - left,
        line.y + y + size.actualBoundingBoxDescent - top
      );
      if (letters.area) bounds = bounds.unite(letters.expand(outline));
    }
  }
  return matrix ? matrix._transformBounds(bounds) : bounds;
};

const {_draw: draw} = insides;

// The library moves its canvas to each line, and the gradient with it. In a costume one gradient runs through all lines.
insides._draw = function (context, ...others) {
  if (!this.fillColor?.gradient && !this.strokeColor?.gradient) return draw.call(this, context, ...others);
  let [left, top] = [0, 0];
  const {fillText, strokeText} = context;
  const changed = {
    translate: (x: number, y: number) => void ([left, top] = [x, y]),
    fillText: (text: string, x: number, y: number) => fillText.call(context, text, left + x, top + y),
    strokeText: (text: string, x: number, y: number) => strokeText.call(context, text, left + x, top + y)
  };
  Object.assign(context, changed);
  try {
    draw.call(this, context, ...others);
  } finally {
    for (const name of Object.keys(changed)) Reflect.deleteProperty(context, name);
  }
};

const {transform} = paper.PointText.prototype;

// The library takes the gradients of all other items along.
paper.PointText.prototype.transform = function (this: paper.PointText, matrix, ...others) {
  const colors = matrix ? [this.fillColor, this.strokeColor] : [];
  for (const color of colors) if (color?.gradient) color.transform(matrix);
  return transform.call(this, matrix, ...others);
};

/** The vector graphics library. Its types are the global `paper.Item`, `paper.Path` and so on. */
export {paper};
