/*
 * Draws the scenery around a picture: checkerboards, the frame with its shadow, and the crosshair.
 * Sizes are taken from the board at the moment of each call, so items drawn earlier don't follow a
 * later change of the stage. The checkerboards have no fill of their own until `applyTheme`
 * colours them.
 */
import {paper} from '../graphics';
import {artBoard, boardCentre, workspace} from './board';

export interface Backgrounds {
  readonly vector: paper.Group;
  readonly bitmap: paper.Group;
  applyTheme(theme: 'light' | 'dark'): void;
}

const SQUARE = 8;
const colors = {
  light: {bitmapBase: '#FFFFFF', vectorBase: '#FFFFFF', squares: '#D9E3F2', workspace: '#ECF1F9'},
  dark: {bitmapBase: '#111', vectorBase: '#111', squares: '#222', workspace: '#333'}
};

/** Checkerboards behind the drawing: of the art board for bitmaps, of the whole workspace for vectors. */
export function drawBackgrounds(layer: paper.Layer): Backgrounds {
  // Groups stack in the order of their children: the ground lies lowest, then the art board, then
  // the squares.
  const ground = rectangle(workspace());
  const around = checkerboard(workspace());
  const board = checkerboard(artBoard());
  const vector = new paper.Group([ground, ...around]);
  const bitmap = new paper.Group(board);
  layer.addChildren([vector, bitmap]);
  // The children are marked one by one, since a group doesn't hand these flags down.
  for (const item of [vector, bitmap, ...vector.children, ...bitmap.children])
    Object.assign(item, {locked: true, guide: true});
  return {
    vector,
    bitmap,
    applyTheme(theme) {
      const {bitmapBase, vectorBase, squares, workspace: outside} = colors[theme];
      const paint = (item: paper.Item, color: string) => (item.fillColor = new paper.Color(color));
      paint(ground, outside);
      paint(around[0], vectorBase);
      paint(board[0], bitmapBase);
      paint(around[1], squares);
      paint(board[1], squares);
    }
  };
}

/** The white art board, and the squares: one zigzag path whose even-odd filling leaves every second one empty. */
function checkerboard(area: paper.Rectangle): paper.Path[] {
  const base = rectangle(artBoard());
  // Rounded up to an even number, so the squares may reach past the area: a width of 960 gives 120
  // columns, and 100 gives 14, which cover 112.
  const columns = Math.ceil(area.width / SQUARE / 2) * 2;
  const rows = Math.ceil(area.height / SQUARE / 2) * 2;
  const points: number[][] = [];
  // Goes down the even columns and up the odd ones: (0, 0), (0, rows), (1, rows), (1, 0), (2, 0).
  // With even counts it ends at (columns, rows), where the next loop starts, and that one ends at
  // (0, 0), so the path closes without a slanted line.
  for (let x = 0; x <= columns; x++) points.push([x, x % 2 ? rows : 0], [x, x % 2 ? 0 : rows]);
  for (let y = rows; y >= 0; y--) points.push([y % 2 ? 0 : columns, y], [y % 2 ? columns : 0, y]);
  const squares = new paper.Path({segments: points, closed: true, fillRule: 'evenodd', opacity: 0.55, insert: false});
  // Until here the points count squares. Scaling about the origin instead of the path's centre
  // keeps the corner at (0, 0), so the translation puts it exactly on the area's corner.
  squares.scale(SQUARE, new paper.Point(0, 0));
  squares.translate(area.topLeft);
  return [base, squares];
}

/** The frame of the art board, in the colour of the theme, and its faint shadow. */
export function drawOutline(layer: paper.Layer): void {
  // The amount is split between both sides: the border runs 1 unit outside the board and the
  // shadow 5.
  const border = rectangle(artBoard().expand(2));
  const shadow = rectangle(artBoard().expand(10));
  border.strokeWidth = shadow.strokeWidth = 2;
  shadow.strokeColor = new paper.Color('#4280D7');
  shadow.opacity = 0.25;
  for (const item of [border, shadow]) Object.assign(item, {locked: true, guide: true});
  layer.addChildren([border, shadow]);
}

/** Marks the rotation centre: white below, so that it shows on every drawing. */
export function drawCrosshair(layer: paper.Layer, opacity: number): void {
  const strokes = (color: string, strokeWidth: number) =>
    [
      new paper.Path.Line(new paper.Point(0, -7), new paper.Point(0, 7)),
      new paper.Path.Line(new paper.Point(-7, 0), new paper.Point(7, 0)),
      new paper.Path.Circle(new paper.Point(0, 0), 5.5)
    ].map(path => Object.assign(path, {strokeColor: new paper.Color(color), strokeWidth, strokeCap: 'round'}));
  const crosshair = new paper.Group([...strokes('white', 6), ...strokes('black', 2)]);
  // Must precede the matrix: otherwise the library would work the matrix into the paths instead of
  // keeping it on the group.
  Object.assign(crosshair, {applyMatrix: false, opacity, locked: true, guide: true});
  crosshair.matrix = new paper.Matrix().translate(boardCentre());
  layer.addChild(crosshair);
  layer.data.dragCrosshair = crosshair;
}

const rectangle = (area: paper.Rectangle): paper.Path => new paper.Path.Rectangle({rectangle: area, insert: false});
