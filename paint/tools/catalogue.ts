/*
 * Maps each mode to a function that builds its tool for a given editor. Nothing is built until
 * such a function is called, and each call gives a fresh tool with no state from an earlier one.
 * The Record type demands an entry for every Mode, so a new mode does not compile until it has a
 * tool here.
 */
import {BitBrushTool} from './bitmap/brush';
import {BitFillTool} from './bitmap/fill';
import {BitSelectTool} from './bitmap/select';
import {BitShapeTool} from './bitmap/shape';
import {BrushTool} from './brush';
import {FillTool} from './fill';
import {LineTool} from './line';
import {ReshapeTool} from './reshape';
import {SelectTool} from './select';
import {ShapeTool} from './shape';
import {TextTool} from './text';
import type {StartTool} from './tool';
import type {Mode} from '../state/modes';

/** The tool of each mode. */
export const tools: Readonly<Record<Mode, StartTool>> = {
  SELECT: editor => new SelectTool(editor),
  RESHAPE: editor => new ReshapeTool(editor),
  BRUSH: editor => new BrushTool(editor, false),
  // Same class as the brush; the flag makes the finished stroke cut instead of merge.
  ERASER: editor => new BrushTool(editor, true),
  FILL: editor => new FillTool(editor),
  TEXT: editor => new TextTool(editor, false),
  LINE: editor => new LineTool(editor, 'line'),
  PEN: editor => new LineTool(editor, 'pen'),
  OVAL: editor => new ShapeTool(editor, 'OVAL'),
  RECT: editor => new ShapeTool(editor, 'RECT'),
  ROUNDED_RECT: editor => new ShapeTool(editor, 'ROUNDED_RECT'),
  TRIANGLE: editor => new ShapeTool(editor, 'TRIANGLE'),
  ARROW: editor => new ShapeTool(editor, 'ARROW'),
  SUSSY: editor => new ShapeTool(editor, 'SUSSY'),
  BIT_SELECT: editor => new BitSelectTool(editor),
  BIT_BRUSH: editor => new BitBrushTool(editor, 'brush'),
  BIT_ERASER: editor => new BitBrushTool(editor, 'eraser'),
  BIT_FILL: editor => new BitFillTool(editor),
  // Shares its class with TEXT, told apart by the flag.
  BIT_TEXT: editor => new TextTool(editor, true),
  // Lines on bitmaps come from the brush tool, unlike LINE, which has a class shared with PEN.
  BIT_LINE: editor => new BitBrushTool(editor, 'line'),
  BIT_OVAL: editor => new BitShapeTool(editor, 'BIT_OVAL'),
  BIT_RECT: editor => new BitShapeTool(editor, 'BIT_RECT')
};
