import type {ComponentType} from 'react';
import {FillColorControl, OutlineColorControl} from './color-control';
import {CostumeBar} from './costume-bar';
import {EyeDropper} from './loupe';
import {OutlineWidth} from './outline-width';
import {ToolOptions} from './tool-options';

/**
 * What stands around the canvas. Controls take no properties: they find everything through `useEditor` and `usePaint`.
 */
export const places: Readonly<Record<'costumeBar' | 'styleBar' | 'overlays', readonly ComponentType[]>> = {
  /** The first bar: the costume's name, undo, groups and layers. */
  costumeBar: [CostumeBar],
  /** The second bar: colours and outline width, then whatever the current tool offers. */
  styleBar: [FillColorControl, OutlineColorControl, OutlineWidth, ToolOptions],
  /** Over the drawing, as large as its view. */
  overlays: [EyeDropper]
};
