import type {ComponentType} from 'react';

/**
 * What stands around the canvas. Controls take no properties: they find everything through `useEditor` and `usePaint`.
 */
export const places: Readonly<Record<'costumeBar' | 'styleBar' | 'overlays', readonly ComponentType[]>> = {
  /** The first bar: the costume's name, undo, groups and layers. */
  costumeBar: [],
  /** The second bar: colours and outline width, then whatever the current tool offers. */
  styleBar: [],
  /** Over the drawing, as large as its view. */
  overlays: []
};
