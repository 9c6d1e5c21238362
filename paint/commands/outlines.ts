/*
 * Tells and sets how the strokes of the selected items end and join. Queries and commands share
 * one list without raster pictures. The commands go through change, which touches the items that
 * differ from what is wanted and reports them as one edit.
 */
import {getSelectedDrawnItems} from '../drawing/selection';
import {getStyledItem} from '../drawing/items';
import type {Editor} from '../editor';
import {paper} from '../graphics';

export type Join = 'miter' | 'round' | 'bevel';

/** The selected items that can have an outline. Parts of a compound path share that of the whole. */
const outlined = (): paper.Item[] =>
  [...new Set(getSelectedDrawnItems().map(getStyledItem))].filter(item => !(item instanceof paper.Raster));

const isRound = (item: paper.Item): boolean => item.strokeCap === 'round';

export const canStyleEnds = (): boolean => outlined().length > 0;
/**
 * The first check is needed because every() is true for an empty list. With round and other ends
 * mixed, neither this nor haveSquareEnds holds.
 */
export const haveRoundEnds = (): boolean => canStyleEnds() && outlined().every(isRound);
export const haveSquareEnds = (): boolean => canStyleEnds() && !outlined().some(isRound);
export const haveJoin = (join: Join) => (): boolean =>
  canStyleEnds() && outlined().every(item => item.strokeJoin === join);

export const roundEnds = (editor: Editor): void =>
  change(
    editor,
    item => !isRound(item),
    item => {
      item.strokeCap = 'round';
    }
  );
/** Ends that reach beyond their line are square already. */
export const squareEnds = (editor: Editor): void =>
  change(editor, isRound, item => {
    item.strokeCap = 'butt';
  });
export const setJoin =
  (join: Join) =>
  (editor: Editor): void =>
    change(
      editor,
      item => item.strokeJoin !== join,
      item => {
        item.strokeJoin = join;
      }
    );

/**
 * When each item is already as wanted, nothing is reported and no empty edit arises.
 */
function change(editor: Editor, isMeant: (item: paper.Item) => boolean, apply: (item: paper.Item) => void): void {
  const items = outlined().filter(isMeant);
  for (const item of items) apply(item);
  if (!items.length) return;
  editor.setSelectedItems();
  editor.onUpdateImage();
}
