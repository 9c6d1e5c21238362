import {NamedPoint} from '../../../common/named-point';
import type {CodeWorkspace} from '../../../platform/block-editor';

let shown: CodeWorkspace | null = null;

/** The code area's; null while there is none. */
export const mainWorkspace = (): CodeWorkspace | null => shown;

/** The code area is there, with its palette. Another one may follow it. */
export const codeAreaOpening = new NamedPoint((workspace: CodeWorkspace): void => {
  shown = workspace;
});

/** It is about to go, and still works. */
export const codeAreaClosing = new NamedPoint((workspace: CodeWorkspace): void => {
  if (shown === workspace) shown = null;
});
