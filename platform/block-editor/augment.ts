import type * as Blockly from 'blockly/core';
import type {BlockComment} from './comments';
import type {Frame} from './frames';
import type {CodeOutline} from './outline/code';
import type {VariableScope} from './script-edits';

/** A script that is known but not drawn yet. */
export interface DeferredScript {
  /** Made when it is read; null once the script is gone. */
  readonly element: Element | null;
  readonly type: string;
  readonly x: number;
  readonly y: number;
  /** Guessed from its blocks. */
  readonly height: number;
}

declare module 'blockly/core' {
  interface BlockSvg {
    /** Category of the palette that the definition names. */
    category_: string | null;
    /** A reporter whose monitor the palette offers. */
    checkboxInFlyout?: boolean;
    /** The comment attached to the block. */
    comment: BlockComment | null;
    /** What the block keeps besides its inputs and fields. */
    mutation?: Element | null;
    getProcCode?(): string;
    /** An empty "not" in a condition, which other editors show as the constant "true". Here it can be completed. */
    booleanToggle?: boolean;
    hiddenByFrame?: boolean;
    /** Comments that wait until the script has been drawn. */
    lateComments?: Array<[element: Element, block: Blockly.BlockSvg]>;
    /** Draws also those blocks of the script that are far from the view, until the view moves. */
    showWhole(): void;
    /** Reads the colours in use anew. */
    updateColour(): void;
    getCategory(): string | null;
    /** Ids of the variables that the block names. */
    getVars(): string[];
    readonly svgPath_: SVGElement;
  }

  interface Gesture {
    doBlockClick_(): void;
    doWorkspaceClick_(event: PointerEvent): void;
  }

  interface WorkspaceSvg {
    /** Of the code area, for people without a mouse or a screen. */
    outline?: CodeOutline;
    isDeleteArea(event: PointerEvent | MouseEvent): 1 | 2 | null;
    hasBlockComments_: boolean;
    frames_: Map<string, Frame>;
    getFrameById(id: string): Frame | null;
    addFrame(
      id: string | null,
      title: string,
      place: {x: number; y: number},
      width?: number,
      height?: number,
      collapsed?: boolean,
      blockIds?: string[]
    ): Frame;
    showCommentMenu(comment: BlockComment, event: Event): void;
    showFrameMenu(frame: Frame, event: Event): void;
    toolboxRefreshEnabled_: boolean;
    changeVariableScope(id: string, scope: VariableScope): void;
    hasUndoStack(): boolean;
    hasRedoStack(): boolean;
    paste(element: Element): void;
    addComment(
      id: string | null,
      blockId: string | null,
      text?: string,
      place?: {x: number; y: number} | null,
      width?: number,
      height?: number,
      minimized?: boolean
    ): BlockComment | null;
    /** Scripts that wait to be drawn, by the id of their first block. */
    getDeferredScripts(): Map<string, DeferredScript>;
    openFrameOf(blockId: string): void;
    findDeferredScriptByBlockId(id: string): {x: number; y: number} | null;
    materializeScript(...ids: string[]): void;
    materializeAllScripts(): void;
    /** Draws also what is far from the view, until the view moves. */
    showAllScripts(): void;
    cancelDeferredRender(): void;
  }
}
