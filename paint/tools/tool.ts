import type {Editor} from '../editor';
import type {PaintState} from '../state/types';
import type {BoundingBoxTool} from './bounding-box-tool';

/**
 * What works on the drawing while its mode is active. The host of the tools starts it, hands it the pointer and the
 * keys, tells it what changed in the state, and stops it.
 */
export interface PaintTool {
  onMouseDown?(event: paper.ToolEvent): void;
  onMouseDrag?(event: paper.ToolEvent): void;
  onMouseMove?(event: paper.ToolEvent): void;
  onMouseUp?(event: paper.ToolEvent): void;
  onKeyDown?(event: paper.KeyEvent): void;
  onKeyUp?(event: paper.KeyEvent): void;
  /** Distances in drawing units between drag events. */
  readonly minDistance?: number;
  readonly maxDistance?: number;
  /** Called after every change of the state: compare the members that matter. */
  onStateChange?(state: PaintState, before: PaintState): void;
  /** Leaves nothing behind: commits or drops unfinished work, removes previews. */
  deactivateTool(): void;
  /** Addons redraw the frame around the selection through this. */
  readonly boundingBoxTool?: BoundingBoxTool;
}

/** Starts a tool. Everything that it needs comes from the editor. */
export type StartTool = (editor: Editor) => PaintTool;

/** ToolEvent lacks the DOM event's type in the library's types. */
export const isPrimaryButton = (event: paper.ToolEvent): boolean =>
  !((event as unknown as {event: MouseEvent}).event.button > 0);
