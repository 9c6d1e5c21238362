import type {Editor} from '../editor';
import {paper} from '../graphics';
import type {PaintState} from '../state/types';
import {tools} from './catalogue';
import type {PaintTool} from './tool';

const handlers = ['onMouseDown', 'onMouseDrag', 'onMouseMove', 'onMouseUp', 'onKeyDown', 'onKeyUp'] as const;

/** Runs the tool of the current mode. */
export class ToolHost {
  readonly #editor: Editor;
  #tool: PaintTool | null = null;
  #pointer: paper.Tool | null = null;
  #isEnabled = false;

  constructor(editor: Editor) {
    this.#editor = editor;
  }

  start(): void {
    this.stop();
    this.#isEnabled = true;
    const tool = tools[this.#editor.state.mode]?.(this.#editor);
    if (!tool) return;
    const pointer = new paper.Tool();
    for (const name of handlers) {
      if (tool[name]) (pointer as unknown as Record<string, unknown>)[name] = (event: never) => tool[name]!(event);
    }
    if (tool.minDistance !== undefined) pointer.minDistance = tool.minDistance;
    if (tool.maxDistance !== undefined) pointer.maxDistance = tool.maxDistance;
    // Addons that change selected items report it through these.
    Object.assign(pointer, {boundingBoxTool: tool.boundingBoxTool, onUpdateImage: this.#editor.onUpdateImage});
    pointer.activate();
    this.#tool = tool;
    this.#pointer = pointer;
  }

  stop(): void {
    const tool = this.#tool;
    this.#tool = null;
    this.#isEnabled = false;
    this.#pointer?.remove();
    this.#pointer = null;
    tool?.deactivateTool();
  }

  /** After another tool had the pointer. */
  resume(): void {
    this.#pointer?.activate();
  }

  follow(state: PaintState, before: PaintState): void {
    if (!this.#isEnabled) return;
    if (state.mode !== before.mode) this.start();
    else this.#tool?.onStateChange?.(state, before);
  }
}
