import {paper} from '../graphics';
import {contextOf, makeCanvas, paintOn} from './canvas';
import {getDrawnItems} from './items';
import {getPaintingLayer, getRaster} from './layers';
import {readBoard} from './pixels';
import {loadItem, type SavedItem} from './saved-item';
import {saveDrawing, type DrawingSnapshot} from './snapshot';
import {joinTiles} from './tiles';

/**
 * Finds what has been done to the drawing since it was saved. The answer does the same to another version of the drawing,
 * and tells whether there was anything to do.
 */
export function takeChanges(before: DrawingSnapshot): () => boolean {
  return before.bitmap ? takePixels(joinTiles(before.bitmap)) : takeItems(before);
}

function takeItems(before: DrawingSnapshot): () => boolean {
  const {items} = saveDrawing(null, before);
  const [old, now] = [before.items, items].map(list => new Set(list.map(textOf)));
  const added = items.filter(item => !old.has(textOf(item)));
  const removed = before.items.filter(item => !now.has(textOf(item)));
  return () => {
    const layer = getPaintingLayer();
    for (let i = 0; i < Math.max(added.length, removed.length); i++) {
      const present = removed[i] && findAlike(loadItem(removed[i]));
      // What was changed stays between its neighbours.
      const place = present?.index ?? layer.children.length;
      present?.remove();
      if (added[i]) layer.insertChild(place, loadItem(added[i])).selected = false;
    }
    return added.length + removed.length > 0;
  };
}

/** What is selected is no other item. */
const textOf = ({json}: SavedItem): string => json.replaceAll('"selected":true', '');

/** Numbers have been rounded on their way. */
const findAlike = ({bounds}: paper.Item): paper.Item | undefined =>
  getDrawnItems().find(item =>
    (['x', 'y', 'width', 'height'] as const).every(side => Math.abs(item.bounds[side] - bounds[side]) < 0.1)
  );

function takePixels(before: ImageData): () => boolean {
  const [old, now] = [before, readBoard()].map(({data}) => new Uint32Array(data.buffer));
  return () => {
    const board = readBoard();
    const pixels = new Uint32Array(board.data.buffer);
    let hasChanged = false;
    for (let i = 0; i < now.length; i++) {
      if (now[i] === old[i]) continue;
      pixels[i] = now[i];
      hasChanged = true;
    }
    if (!hasChanged) return false;
    const canvas = makeCanvas(board.width, board.height);
    contextOf(canvas).putImageData(board, 0, 0);
    getRaster().clear();
    paintOn(getRaster()).drawImage(canvas, 0, 0);
    return true;
  };
}
