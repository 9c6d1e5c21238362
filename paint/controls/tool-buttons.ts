/*
 * Describes the paint tools as plain data, one nested list for vector costumes and one for
 * bitmaps. The inner arrays are the groups that ToolColumn parts with a rule, and their order is
 * the order on screen. Both lists draw on the same messages, so a vector tool and its bitmap
 * counterpart carry the same name. Nothing here listens for keys or changes the mode: the column
 * passes a clicked mode to the editor and uses the letters for its tooltips.
 */
import {
  Circle,
  Eraser,
  MousePointer2,
  MoveUpRight,
  PaintBucket,
  Paintbrush,
  PenTool,
  RectangleHorizontal,
  Shapes,
  Slash,
  Spline,
  Square,
  Triangle,
  Type,
  type LucideIcon
} from 'lucide-react';
import {defineMessages, type MessageDescriptor} from 'react-intl';
import type {Mode} from '../state/modes';

/**
 * Translations are looked up by id, so changing an id leaves its tool with the English default.
 * Property names and texts need not agree: `oval` reads "Circle", and `sussy` reads "Shapes".
 */
export const toolMessages = defineMessages({
  select: {id: 'paint.selectMode.select', defaultMessage: 'Select'},
  reshape: {id: 'paint.reshapeMode.reshape', defaultMessage: 'Reshape'},
  brush: {id: 'paint.brushMode.brush', defaultMessage: 'Brush'},
  eraser: {id: 'paint.eraserMode.eraser', defaultMessage: 'Eraser'},
  fill: {id: 'paint.fillMode.fill', defaultMessage: 'Fill'},
  text: {id: 'paint.textMode.text', defaultMessage: 'Text'},
  line: {id: 'paint.lineMode.line', defaultMessage: 'Line'},
  pen: {id: 'paint.penMode.pen', defaultMessage: 'Pen'},
  oval: {id: 'paint.ovalMode.oval', defaultMessage: 'Circle'},
  rect: {id: 'paint.rectMode.rect', defaultMessage: 'Rectangle'},
  roundedRect: {id: 'paint.roundedRectMode.roundedRect', defaultMessage: 'Rounded Rectangle'},
  triangle: {id: 'paint.triangleMode.triangle', defaultMessage: 'Triangle'},
  arrow: {id: 'paint.arrowMode.arrow', defaultMessage: 'Arrow'},
  sussy: {id: 'paint.shapeMode.shape', defaultMessage: 'Shapes'}
});

export interface ToolButton {
  /**
   * Serves as the React key too, and the first mode of a group as the key of the group, so a mode
   * may occur only once in a list.
   */
  readonly mode: Mode;
  /**
   * A descriptor rather than a finished text, since the language is known only once a component
   * formats it.
   */
  readonly label: MessageDescriptor;
  readonly icon: LucideIcon;
  /** The key that chooses the tool. */
  readonly letter?: string;
}

/** The tools of vector costumes, in groups. */
export const vectorTools: readonly (readonly ToolButton[])[] = [
  [
    {mode: 'SELECT', label: toolMessages.select, icon: MousePointer2, letter: 'S'},
    {mode: 'RESHAPE', label: toolMessages.reshape, icon: Spline, letter: 'A'}
  ],
  [
    {mode: 'BRUSH', label: toolMessages.brush, icon: Paintbrush, letter: 'B'},
    {mode: 'ERASER', label: toolMessages.eraser, icon: Eraser, letter: 'E'},
    {mode: 'FILL', label: toolMessages.fill, icon: PaintBucket, letter: 'F'},
    {mode: 'TEXT', label: toolMessages.text, icon: Type, letter: 'T'}
  ],
  [
    {mode: 'LINE', label: toolMessages.line, icon: Slash, letter: 'L'},
    {mode: 'PEN', label: toolMessages.pen, icon: PenTool, letter: 'P'},
    {mode: 'OVAL', label: toolMessages.oval, icon: Circle, letter: 'C'},
    {mode: 'RECT', label: toolMessages.rect, icon: Square, letter: 'R'},
    {mode: 'ROUNDED_RECT', label: toolMessages.roundedRect, icon: RectangleHorizontal},
    {mode: 'TRIANGLE', label: toolMessages.triangle, icon: Triangle},
    {mode: 'ARROW', label: toolMessages.arrow, icon: MoveUpRight},
    {mode: 'SUSSY', label: toolMessages.sussy, icon: Shapes}
  ]
];

/**
 * Letters repeat those of `vectorTools` without a clash between the tooltips, as the column shows
 * one list at a time. A group must not be empty, because the column reads `group[0]`.
 */
export const bitmapTools: readonly (readonly ToolButton[])[] = [
  [{mode: 'BIT_SELECT', label: toolMessages.select, icon: MousePointer2, letter: 'S'}],
  [
    {mode: 'BIT_BRUSH', label: toolMessages.brush, icon: Paintbrush, letter: 'B'},
    {mode: 'BIT_ERASER', label: toolMessages.eraser, icon: Eraser, letter: 'E'},
    {mode: 'BIT_FILL', label: toolMessages.fill, icon: PaintBucket, letter: 'F'},
    {mode: 'BIT_TEXT', label: toolMessages.text, icon: Type, letter: 'T'}
  ],
  [
    {mode: 'BIT_LINE', label: toolMessages.line, icon: Slash, letter: 'L'},
    {mode: 'BIT_OVAL', label: toolMessages.oval, icon: Circle, letter: 'C'},
    {mode: 'BIT_RECT', label: toolMessages.rect, icon: Square, letter: 'R'}
  ]
];
