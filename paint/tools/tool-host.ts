import type {Editor} from '../editor';
import {paper} from '../graphics';
import type {PaintState} from '../state/types';
import {tools} from './catalogue';
import {isNudge} from './nudge-tool';
import type {PaintTool} from './tool';

/** Runs the tool of the current mode. */
export class ToolHost {
  readonly #editor: Editor;
  #tool: PaintTool | null = null;
  #pointer: paper.Tool | null = null;
  #isEnabled = false;
  /** The last event of the gesture that is under way. */
  #gesture: paper.ToolEvent | null = null;
  /** The state in which it began. */
  #before: PaintState | null = null;
  /** Those that move things, by their names, with the last event of each. */
  readonly #heldKeys = new Map<string, paper.KeyEvent>();

  constructor(editor: Editor) {
    this.#editor = editor;
  }

  start(): void {
    this.stop();
    this.#isEnabled = true;
    const tool = tools[this.#editor.state.mode](this.#editor);
    const pointer = new paper.Tool();
    Object.assign(pointer, {
      onMouseDown: (event: paper.ToolEvent) => {
        if (this.#gesture || !(tool.hasAllButtons || isPrimaryButton(event))) return;
        this.#gesture = event;
        this.#before = this.#editor.state;
        tool.onMouseDown?.(event);
      },
      onMouseDrag: (event: paper.ToolEvent) => {
        if (!this.#gesture) return;
        this.#gesture = event;
        tool.onMouseDrag?.(event);
      },
      onMouseMove: (event: paper.ToolEvent) => tool.onMouseMove?.(event),
      onMouseUp: (event: paper.ToolEvent) => {
        if (tool.hasAllButtons || isPrimaryButton(event)) this.#release(event);
      },
      onKeyDown: (event: paper.KeyEvent) => {
        // Others may never be heard of again: the key of a "!" is that of a "1" when Shift is released first.
        if (isNudge(event.key)) this.#heldKeys.set(event.key, event);
        tool.onKeyDown?.(event);
      },
      onKeyUp: (event: paper.KeyEvent) => {
        this.#heldKeys.delete(event.key);
        tool.onKeyUp?.(event);
        this.#editor.catchUp();
      },
      // Addons that change selected items report it through these.
      boundingBoxTool: tool.boundingBoxTool,
      onUpdateImage: this.#editor.onUpdateImage
    });
    pointer.activate();
    this.#tool = tool;
    this.#pointer = pointer;
  }

  stop(): void {
    this.endGesture();
    const tool = this.#tool;
    this.#tool = null;
    this.#isEnabled = false;
    this.#pointer?.remove();
    this.#pointer = null;
    tool?.deactivateTool();
  }

  get isInGesture(): boolean {
    return this.#gesture !== null || this.#heldKeys.size > 0;
  }

  /** As if the pointer and the keys were released, so that the work so far stays with its costume. */
  endGesture(): void {
    if (this.#gesture) this.#release(this.#gesture);
    const held = [...this.#heldKeys.values()];
    this.#heldKeys.clear();
    for (const event of held) this.#tool?.onKeyUp?.(event);
  }

  /** The tool hears no release. Answers the state from before the gesture, if there is one. */
  forgetGesture(): PaintState | null {
    const before = this.#gesture && this.#before;
    this.#gesture = null;
    return before;
  }

  #release(event: paper.ToolEvent): void {
    if (!this.#gesture) return;
    this.#gesture = null;
    this.#tool?.onMouseUp?.(event);
    this.#editor.catchUp();
  }

  get hasNoSelection(): boolean {
    return this.#tool?.hasNoSelection ?? false;
  }

  dropPreview(): void {
    this.#tool?.dropPreview?.();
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

/** ToolEvent lacks the DOM event in the library's types. */
const isPrimaryButton = (event: paper.ToolEvent): boolean =>
  !((event as unknown as {event: MouseEvent}).event.button > 0);
