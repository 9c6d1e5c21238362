import type {DrawFigure} from './figures';
import {paper} from '../graphics';

/**
 * An arrow from the press to the pointer, with Shift in steps of 45 degrees, with Control pointing back. While Alt is
 * held, it stays where it is and the pointer sets how thick it is, with Shift as well how long and wide its head is.
 */
export function startArrow(): DrawFigure {
  // Widths are measured from the axis to one side.
  const arrow = {length: 60, angle: 0, width: 24, headLength: 60, headWidth: 60};
  let centre: paper.Point | null = null;
  let sizing: paper.Point | null = null;
  return ({downPoint, point, modifiers}) => {
    if (!modifiers.alt) sizing = null;
    else sizing ??= point;
    if (sizing) {
      const {x, y} = point.subtract(sizing).abs();
      if (modifiers.shift) Object.assign(arrow, {headLength: x, headWidth: y});
      else arrow.width = Math.hypot(x, y);
    }
    if (!sizing || !centre) {
      const dragged = point.subtract(downPoint);
      const angle = modifiers.shift ? 45 * Math.round(dragged.angle / 45) : dragged.angle;
      Object.assign(arrow, {length: dragged.length, angle});
      centre = downPoint.add(new paper.Point({length: dragged.length / 2, angle}));
    }
    const path = outline(arrow);
    path.position = centre;
    path.rotate(modifiers.control ? arrow.angle + 180 : arrow.angle, centre);
    return path;
  };
}

function outline({
  length,
  width,
  headLength,
  headWidth
}: Record<'length' | 'width' | 'headLength' | 'headWidth', number>): paper.Path {
  const half = [
    [0, -width],
    [length, -width],
    [length, -headWidth]
  ];
  const segments = [...half, [length + headLength, 0], ...half.map(([x, y]) => [x, -y]).reverse()];
  return new paper.Path({segments, closed: true, insert: false});
}
