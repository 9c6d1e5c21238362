import {startArrow} from './arrow';
import {figureOutlines, type FigureName} from '../drawing/figure-outlines';
import {boxFromDrag} from '../drawing/geometry';
import {paper} from '../graphics';
import type {PaintState} from '../state/types';

/** Makes the outline of a drag as far as it has come. It belongs to no layer yet. */
export type DrawFigure = (event: paper.ToolEvent, state: PaintState) => paper.Path | paper.CompoundPath;

export interface Figure {
  /** Called at every press. */
  start(): DrawFigure;
  /** The options, for which a shape that is still selected is fitted into its bounds anew. */
  readonly option?: 'rectMode' | 'roundedRectMode' | 'triangleMode';
  fit?(bounds: paper.Rectangle, state: PaintState): paper.Path;
}

export type FigureMode = 'RECT' | 'ROUNDED_RECT' | 'OVAL' | 'TRIANGLE' | 'ARROW' | 'SUSSY';

export const figures: Readonly<Record<FigureMode, Figure>> = {
  RECT: fitted(drawRectangle('rectMode'), 'rectMode'),
  ROUNDED_RECT: fitted(drawRectangle('roundedRectMode'), 'roundedRectMode'),
  OVAL: fitted(rectangle => new paper.Path.Ellipse({rectangle, insert: false})),
  TRIANGLE: fitted(drawPolygon, 'triangleMode'),
  ARROW: {start: startArrow},
  SUSSY: {start: () => drawCatalogueFigure}
};

function fitted(fit: NonNullable<Figure['fit']>, option?: Figure['option']): Figure {
  return {start: () => (event, state) => fit(boxFromDrag(event), state), fit, option};
}

function drawRectangle(option: 'rectMode' | 'roundedRectMode'): NonNullable<Figure['fit']> {
  return (rectangle, state) =>
    new paper.Path.Rectangle({rectangle, radius: state[option].roundedCornerSize, insert: false});
}

/** A regular polygon with a corner at the top. Points between its corners, nearer or further out, make it a star. */
function drawPolygon(bounds: paper.Rectangle, {triangleMode}: PaintState): paper.Path {
  const {trianglePolyCount: sides, trianglePointCount: ratio} = triangleMode;
  const at = (turn: number, radius: number) =>
    new paper.Point(Math.sin(2 * Math.PI * turn), -Math.cos(2 * Math.PI * turn)).multiply(radius);
  const segments = Array.from({length: sides}, (_, i) =>
    ratio === 1 ? [at(i / sides, 50)] : [at(i / sides, 50), at((i + 0.5) / sides, 50 * ratio)]
  ).flat();
  const path = new paper.Path({segments, closed: true, insert: false});
  path.bounds = bounds;
  return path;
}

/** With Shift the figure keeps its proportions within the drag. */
const drawCatalogueFigure: DrawFigure = ({downPoint, point, modifiers}, {sussyMode}) => {
  const outline = figureOutlines[sussyMode.shape as FigureName] ?? figureOutlines.smile;
  const figure = new paper.CompoundPath({pathData: outline, insert: false});
  // Holes run the other way round, so that they stay holes under every fill rule.
  (figure as unknown as {reorient(nonZero: boolean, clockwise: boolean): void}).reorient(false, true);
  const dragged = point.subtract(downPoint);
  let {x: width, y: height} = dragged.abs();
  if (modifiers.shift) {
    const ratio = figure.bounds.width / figure.bounds.height;
    if (width / height > ratio) width = height * ratio;
    else height = width / ratio;
  }
  const corner = downPoint.add(new paper.Point(dragged.x < 0 ? -width : width, dragged.y < 0 ? -height : height));
  figure.bounds = new paper.Rectangle(downPoint, corner);
  if (modifiers.alt) figure.position = downPoint;
  return figure;
};
