import {isPointTextItem} from '../drawing/items';
import {getSelectedTopItems, selectWithContainers} from '../drawing/selection';
import type {Editor} from '../editor';
import {paper} from '../graphics';
import {outlineText} from './text-outline';

export type Combination = 'unite' | 'intersect' | 'subtract' | 'exclude';

export const canCombine = (): boolean => getSelectedTopItems().length > 1;

/**
 * Makes one shape of the selected ones, with the colours of the lowest, above which it is put. Texts take part with
 * their outlines; pictures and groups do not. With Shift, what took part goes.
 */
export const combineShapes =
  (combination: Combination) =>
  async (editor: Editor, {shiftKey}: {shiftKey: boolean}): Promise<void> => {
    const {costume} = editor;
    const items = getSelectedTopItems();
    if (items.length < 2) return;
    const shapes: {item: paper.Item; path: paper.PathItem}[] = [];
    for (const item of items) {
      const path = isPointTextItem(item) ? await outlineText(item, editor.state.customFonts) : item;
      if (path instanceof paper.PathItem) shapes.push({item, path});
      else if (item === items[0]) return;
    }
    // The texts took a while.
    if (costume.aborted || editor.status !== 'ready' || shapes.length < 2) return;
    if (shapes.some(({item}) => !item.isInserted())) return;
    const [{item: lowest, path: first}, ...others] = shapes;
    const result = others.reduce((path, other) => path[combination](other.path, {insert: false}), first);
    result.style = lowest.style;
    // The style of a text holds those of its letters, which no shape understands.
    const {fillColor, strokeColor, strokeWidth} = lowest;
    Object.assign(result, {fillColor, strokeColor, strokeWidth});
    result.insertAbove(lowest);
    if (shiftKey) for (const {item} of shapes) item.remove();
    selectWithContainers(result, true);
    editor.setSelectedItems();
    editor.onUpdateImage();
  };
