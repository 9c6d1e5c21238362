import {SelectTool} from './select';
import type {StartTool} from './tool';
import type {Mode} from '../state/modes';

/** The tool of each mode. */
export const tools: Partial<Record<Mode, StartTool>> = {
  SELECT: editor => new SelectTool(editor)
};
