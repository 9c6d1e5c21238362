import type {PointerPosition} from '../hooks/pointer-position';

/** What is being dragged out of a list of tiles. */
export interface TileDrag<Kind extends string = string> {
  dragging: boolean;
  /** Of the pointer, on the page. */
  currentOffset: PointerPosition | null;
  dragType: Kind | null;
  index: number | null;
  /** Address of the picture under the pointer. */
  img: string | null;
  payload: any;
}

export const noDrag: TileDrag<never> = {
  dragging: false,
  currentOffset: null,
  dragType: null,
  index: null,
  img: null,
  payload: null
};
