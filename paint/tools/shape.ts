/*
 * Builds a figure from a drag and hands it over as a selected item of the drawing. A press goes
 * first to the frame around the selection; if the frame declines, the selection is cleared and the
 * figure's draw function takes the gesture. The shape lives in the guide layer while it is dragged
 * and moves to the painting layer on release. Later changes of the figure's own option reshape the
 * selected path.
 */
import {BoundingBoxTool, hitSelection} from './bounding-box-tool';
import {figures, type DrawFigure, type Figure, type FigureMode} from './figures';
import {NudgeTool} from './nudge-tool';
import {ensureFillOrOutline} from './start-colors';
import type {PaintTool} from './tool';
import {getGuideLayer, getPaintingLayer} from '../drawing/layers';
import {getSelectedDrawnItems, selectWithContainers} from '../drawing/selection';
import {applyColorState} from '../drawing/style';
import type {Editor} from '../editor';
import {paper} from '../graphics';
import type {PaintState} from '../state/types';

/**
 * Divided by the zoom and compared with an area: at zoom 2, a shape below 1 square unit is dropped
 * on release. The sign of an area depends on the direction of the path, so it is ignored there.
 */
const TOLERANCE = 2;

/** Draws a closed shape with every drag. It stays selected, so that its frame and its options go on working on it. */
export class ShapeTool implements PaintTool {
  readonly boundingBoxTool: BoundingBoxTool;
  readonly onKeyDown: NudgeTool['onKeyDown'];
  readonly onKeyUp: NudgeTool['onKeyUp'];
  readonly #editor: Editor;
  readonly #figure: Figure;
  /** null while the frame around the selection has the gesture. */
  #draw: DrawFigure | null = null;
  #shape: paper.Path | paper.CompoundPath | null = null;

  constructor(editor: Editor, mode: FigureMode) {
    this.#editor = editor;
    this.#figure = figures[mode];
    this.boundingBoxTool = new BoundingBoxTool(editor, mode);
    const nudge = new NudgeTool(editor, this.boundingBoxTool);
    this.onKeyDown = nudge.onKeyDown;
    this.onKeyUp = nudge.onKeyUp;
    editor.clearSelectedItems();
    ensureFillOrOutline(editor);
  }

  onMouseDown(event: paper.ToolEvent): void {
    // Forgets the draw function of the previous gesture, or drags that belong to the frame would
    // go on drawing.
    this.#draw = null;
    if (this.boundingBoxTool.onMouseDown(event, {}, hitSelection())) return;
    this.#editor.clearSelectedItems();
    this.#draw = this.#figure.start();
  }

  onMouseDrag(event: paper.ToolEvent): void {
    if (!this.#draw) {
      this.boundingBoxTool.onMouseDrag(event);
      return;
    }
    const {state} = this.#editor;
    this.#shape?.remove();
    this.#shape = this.#draw(event, state);
    getGuideLayer().addChild(this.#shape);
    applyColorState(this.#shape, state.color);
  }

  onMouseUp(event: paper.ToolEvent): void {
    const shape = this.#shape;
    // The next drawing drag removes whatever is still held here, which would be the finished
    // shape.
    this.#shape = null;
    if (!this.#draw) this.boundingBoxTool.onMouseUp(event, hitSelection());
    else if (!shape) return;
    else if (Math.abs(shape.area) < TOLERANCE / paper.view.zoom) shape.remove();
    else {
      getPaintingLayer().addChild(shape);
      selectWithContainers(shape, true);
      this.#editor.setSelectedItems();
      this.#editor.onUpdateImage();
    }
  }

  onMouseMove(event: paper.ToolEvent): void {
    this.boundingBoxTool.onMouseMove(event, hitSelection());
  }

  onStateChange(state: PaintState, before: PaintState): void {
    if (state.selectedItems !== before.selectedItems) this.boundingBoxTool.onSelectionChanged(state.selectedItems);
    const {option, fit} = this.#figure;
    if (option && fit && state[option] !== before[option]) this.#refit(bounds => fit(bounds, state));
  }

  /** The selected shape takes its new options within its bounds. */
  #refit(fit: (bounds: paper.Rectangle) => paper.Path): void {
    const [item] = getSelectedDrawnItems();
    if (!(item instanceof paper.Path)) return;
    const {segments} = fit(item.bounds);
    // The item stays and just takes over the points, so it keeps its colours and its place in the
    // drawing. Whether it is closed is not part of the points and is set separately.
    item.segments = segments;
    item.closed = true;
    item.selected = true;
    this.#editor.setSelectedItems();
    this.#editor.onUpdateImage();
  }

  deactivateTool(): void {
    this.boundingBoxTool.deactivateTool();
  }
}
