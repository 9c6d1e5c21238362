import type {Editor} from '../editor';
import type {PaintState} from '../state/types';
import type {BoundingBoxTool} from './bounding-box-tool';

/**
 * What works on the drawing while its mode is active. The host of the tools starts it, hands it the pointer and the
 * keys, tells it what changed in the state, and stops it. Presses come from the primary button. Every press, also of a
 * key, is followed by a release, even when another costume or tool is chosen in between; drags come only between the two.
 * Only when a second finger shows that no stroke was meant is the tool stopped without one, and the drawing put back.
 */
export interface PaintTool {
  onMouseDown?(event: paper.ToolEvent): void;
  onMouseDrag?(event: paper.ToolEvent): void;
  onMouseMove?(event: paper.ToolEvent): void;
  onMouseUp?(event: paper.ToolEvent): void;
  onKeyDown?(event: paper.KeyEvent): void;
  onKeyUp?(event: paper.KeyEvent): void;
  /** Takes the other mouse buttons, too. */
  readonly hasAllButtons?: boolean;
  /** Called after every change of the state: compare the members that matter. */
  onStateChange?(state: PaintState, before: PaintState): void;
  /** Takes back what the drawing only shows. Called before the drawing is saved. */
  dropPreview?(): void;
  /** Leaves nothing behind: commits or drops unfinished work, removes previews. */
  deactivateTool(): void;
  /** It works without a selection and shows none: undo brings none back. */
  readonly hasNoSelection?: boolean;
  /** Addons redraw the frame around the selection through this. */
  readonly boundingBoxTool?: BoundingBoxTool;
}

/** Starts a tool. Everything that it needs comes from the editor. */
export type StartTool = (editor: Editor) => PaintTool;
