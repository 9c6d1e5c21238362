import {ensureFillGradient} from './start-colors';
import type {PaintTool} from './tool';
import {findFillTarget, type FillTarget} from '../drawing/fill-target';
import {makeHover} from '../drawing/hover';
import {getCompoundPathOf, getStyledItem, isPointTextItem} from '../drawing/items';
import {buildGradientColor} from '../drawing/style';
import type {Editor} from '../editor';
import {paper} from '../graphics';

/** What shows the new colour already, and how to take that back. */
interface Preview extends FillTarget {
  readonly colored: paper.Item;
  restore(): void;
}

/** Colours areas and outlines of a vector drawing. What is under the pointer shows its new colour before the press. */
export class FillTool implements PaintTool {
  readonly hasNoSelection = true;
  readonly #editor: Editor;
  #preview: Preview | null = null;

  constructor(editor: Editor) {
    this.#editor = editor;
    editor.clearSelectedItems();
    ensureFillGradient(editor);
  }

  onMouseMove({point}: paper.ToolEvent): void {
    const target = findFillTarget(point);
    const shown = this.#preview;
    const isSame = target?.part === shown?.part && target?.key === shown?.key;
    if (!isSame) {
      this.dropPreview();
      this.#preview = target && this.#start(target);
      this.#editor.setHoveredItem(target && makeHover(target.part).id);
    }
    // The middle of a radial gradient follows the pointer.
    if (this.#preview && (!isSame || this.#editor.state.color.fillColor.gradientType === 'RADIAL')) this.#color(point);
  }

  onMouseDown(event: paper.ToolEvent): void {
    this.onMouseMove(event);
  }

  onMouseDrag(event: paper.ToolEvent): void {
    this.onMouseMove(event);
  }

  onMouseUp(): void {
    const preview = this.#preview;
    this.#preview = null;
    this.#editor.clearHoveredItem();
    if (!preview) return;
    const {part, colored, isHole} = preview;
    if (isHole) keepHoleFill(part as paper.Path, colored as paper.Path);
    else if (colored.data.isHoleFill && !colored.fillColor) removeHoleFill(colored);
    this.#editor.onUpdateImage();
  }

  dropPreview(): void {
    this.#preview?.restore();
    this.#preview = null;
  }

  deactivateTool(): void {
    this.dropPreview();
    this.#editor.clearHoveredItem();
  }

  #start(target: FillTarget): Preview | null {
    const {part, key, isHole} = target;
    if (isHole) {
      const {primary, gradientType} = this.#editor.state.color.fillColor;
      if (primary === null && gradientType === 'SOLID') return null;
      const colored = coverHole(part as paper.Path);
      return {...target, colored, restore: () => void colored.remove()};
    }
    const colored = getStyledItem(part);
    const before = colored[key];
    return {...target, colored, restore: () => void (colored[key] = before)};
  }

  #color(point: paper.Point): void {
    const {colored, key} = this.#preview!;
    const {primary, secondary, gradientType} = this.#editor.state.color.fillColor;
    const color = buildGradientColor(primary, secondary, gradientType, colored.bounds, point, colored.strokeWidth);
    // A text without any colour could not be clicked again.
    colored[key] = color ?? (isPointTextItem(colored) ? new paper.Color(0, 0, 0, 0) : null);
  }
}

/** A shape over the hole, a trace larger, so that nothing shines through at its edge. */
function coverHole(hole: paper.Path): paper.Path {
  const cover = new paper.Path({segments: hole.segments, closed: true, insert: false});
  const {width, height} = cover.bounds;
  cover.scale((width + 0.2) / width, (height + 0.2) / height);
  cover.clockwise = true;
  Object.assign(cover.data, {noHover: true, isHoleFill: true});
  cover.insertAbove(getCompoundPathOf(hole)!);
  return cover;
}

/** In the colour around it, the hole closes. In another one its cover stays as a shape of its own. */
function keepHoleFill(hole: paper.Path, cover: paper.Path): void {
  const compound = getCompoundPathOf(hole)!;
  const {fillColor} = compound;
  if (compound.hasStroke() || !fillColor || fillColor.gradient || !cover.fillColor!.equals(fillColor)) {
    delete cover.data.noHover;
    return;
  }
  cover.remove();
  hole.remove();
  compound.reduce({});
}

function removeHoleFill(cover: paper.Item): void {
  const {parent} = cover;
  cover.remove();
  if (!(parent instanceof paper.Layer) && parent.children.length === 1) parent.reduce({});
}
